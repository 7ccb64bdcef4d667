import { Injectable } from '@angular/core';
import { mixin } from './backend-service';
import { Catalogue } from './catalogue';
import { Lists } from './lists';

/** The parts and services that the garage sells, with their taxes. */
@Injectable({ providedIn: 'root' })
export class GarageItemsNewService extends mixin(Catalogue, Lists) {}
