import { Injectable } from '@angular/core';
import { offers } from './backend-service';
import { Orders } from './orders';

/** For choosing an order. */
@Injectable({ providedIn: 'root' })
export class OrderSearchService extends offers(Orders) {}
