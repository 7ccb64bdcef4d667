import { Injectable } from '@angular/core';
import { mixin } from './backend-service';
import { Appointments } from './appointments';
import { CustomerPrices } from './catalogue-prices';
import { Customers } from './customers';
import { Engagement } from './engagement';
import { OrderLog } from './order-log';
import { Orders } from './orders';
import { Vehicles } from './vehicles';

/** Customers with their vehicles, orders, appointments, prices and reminders. */
@Injectable({ providedIn: 'root' })
export class CustomerService extends mixin(Customers, Vehicles, Orders, OrderLog, Appointments, CustomerPrices, Engagement) {}
