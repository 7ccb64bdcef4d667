import { Injectable } from '@angular/core';
import { mixin } from './backend-service';
import { Appointments } from './appointments';
import { Catalogue } from './catalogue';
import { Customers } from './customers';
import { Engagement } from './engagement';
import { Garages } from './garages';
import { Integrations } from './integrations';
import { Invoices } from './invoices';
import { Ledgers } from './ledgers';
import { Lists } from './lists';
import { OrderLog } from './order-log';
import { Orders } from './orders';
import { Packages } from './packages';
import { Payments } from './payments';
import { PurchaseOrders } from './purchase-orders';
import { Stock } from './stock';
import { StockIn } from './stock-in';
import { Users } from './users';
import { Vehicles } from './vehicles';
import { Vendors } from './vendors';

/** For pages that need many kinds of requests. Use a smaller service where possible, because it loads faster. */
@Injectable({ providedIn: 'root' })
export class GarageService extends mixin(
  Users,
  Garages,
  Lists,
  Customers,
  Vehicles,
  Orders,
  OrderLog,
  Invoices,
  Payments,
  Appointments,
  Catalogue,
  Stock,
  PurchaseOrders,
  StockIn,
  Vendors,
  Packages,
  Ledgers,
  Engagement,
  Integrations,
) {}
