import { Injectable } from '@angular/core';
import { offers } from './backend-service';
import { Appointments } from './appointments';
import { CustomerPrices } from './catalogue-prices';
import { Customers } from './customers';
import { Engagement } from './engagement';
import { OrderLog } from './order-log';
import { Orders } from './orders';
import { Vehicles } from './vehicles';

/** Customers and what hangs on them. */
@Injectable({ providedIn: 'root' })
export class CustomerService extends offers(Customers, Vehicles, Orders, OrderLog, Appointments, CustomerPrices, Engagement) {}
