import { Injectable } from '@angular/core';
import { offers } from './backend-service';
import { Catalogue } from './catalogue';
import { Lists } from './lists';

/** What the garage sells, and how it is taxed. */
@Injectable({ providedIn: 'root' })
export class GarageItemsNewService extends offers(Catalogue, Lists) {}
