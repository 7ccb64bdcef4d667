import { Injectable } from '@angular/core';
import { mixin } from './backend-service';
import { Catalogue } from './catalogue';
import { Ledgers } from './ledgers';
import { Lists } from './lists';
import { Payments } from './payments';
import { PurchaseOrders } from './purchase-orders';
import { Stock } from './stock';
import { StockIn } from './stock-in';
import { Vendors } from './vendors';

/** Parts and services, with their purchases, stock and payments. */
@Injectable({ providedIn: 'root' })
export class GarageInventoryService extends mixin(Lists, Payments, Catalogue, Stock, PurchaseOrders, StockIn, Vendors, Ledgers) {}
