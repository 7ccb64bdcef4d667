import { Injectable } from '@angular/core';
import { offers } from './backend-service';
import { Orders } from './orders';

/** Finds orders, for pages that only choose one. */
@Injectable({ providedIn: 'root' })
export class OrderSearchService extends offers(Orders) {}
