import { Injectable } from '@angular/core';
import { offers } from './backend-service';
import { Invoices } from './invoices';
import { OrderLog } from './order-log';
import { Orders } from './orders';
import { Payments } from './payments';

/** An order from its making to its last payment. */
@Injectable({ providedIn: 'root' })
export class OrderService extends offers(Orders, OrderLog, Invoices, Payments) {}
