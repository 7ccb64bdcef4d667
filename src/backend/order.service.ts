import { Injectable } from '@angular/core';
import { mixin } from './backend-service';
import { Invoices } from './invoices';
import { OrderLog } from './order-log';
import { Orders } from './orders';
import { Payments } from './payments';

/** Orders with their log, invoices and payments. */
@Injectable({ providedIn: 'root' })
export class OrderService extends mixin(Orders, OrderLog, Invoices, Payments) {}
