import { Injectable } from '@angular/core';
import { pickWhenSet } from '#core/backend/address';
import type { Versioned } from '#core/backend/changed-meanwhile';
import { BackendService, mixin } from './backend-service';
import type { Page } from './paging';
import type { JobCardNumber, PartType, PurchaseOrderStatus } from './value-types';
import type { GarageVendor } from './vendors';

const PURCHASE_ORDERS = 'oms/purchase_order';

export interface PurchaseOrderItem {
  part_id: number;
  part_name: string;
  part_number?: string;
  part_display_name?: string;
  type?: PartType;
  unit?: string;
  garage_id?: number;
  quantity: number;
  /** The price of one unit, including tax. */
  purchase_price: number;
  /** The price without tax, despite its name. */
  purchase_price_tax?: number;
  /** In percent. */
  purchase_price_tax_value?: number | null;
  purchase_tax_category_id?: number | null;
  /** The selling price. `tax_category_id` is its tax. */
  mrp?: number;
  tax_category_id?: number;
  /** The price comes from the vendor's price list. */
  vendor_specific?: boolean;
  image_link?: string;
}
/** Fields that the user left empty are sent as null. */
export interface PurchaseOrderItemRequest extends Omit<PurchaseOrderItem, 'quantity' | 'purchase_price' | 'purchase_price_tax'> {
  quantity: number | null;
  purchase_price: number | null;
  purchase_price_tax?: number | null;
}
export interface PurchaseOrderForm extends Versioned {
  garage_id: number;
  vendor_id: number;
  comment?: string;
  total_amount: number;
  items: PurchaseOrderItemRequest[];
}
/** A new purchase order can refer to the repair order that the parts are needed for. This can't be changed later. */
export interface CreatePurchaseOrderRequest extends PurchaseOrderForm {
  order_id?: number;
  external_order_id?: JobCardNumber;
  vehicle_name?: string;
  registration_number?: string;
  vin_number?: string;
}
export interface PurchaseOrder extends CreatePurchaseOrderRequest {
  items: PurchaseOrderItem[];
  purchase_order_id: number;
  purchase_reference_number?: string;
  garage_vendor?: GarageVendor;
  date: string;
  status: PurchaseOrderStatus;
  approved_by?: number;
  approved_by_name?: string;
  /** Why the purchase order was rejected. */
  approval_comment?: string;
  /** The URL of the document. */
  vendor_invoice_link?: string;
  /** Set if another system uses the purchase order. It can't be deleted then. */
  external_id?: string;
  /** The currency's symbol. */
  currency?: string;
  conversion_rate?: number;
  send_email?: boolean;
  /** The user who made the last change. Payments for the purchase count as changes, too. */
  updated_by?: number;
}
/** An approval or rejection is sent with the whole purchase order, except for the members that the backend sets itself. */
export type PurchaseOrderDecision = Omit<
  PurchaseOrder,
  'purchase_order_id' | 'purchase_reference_number' | 'garage_vendor' | 'currency' | 'conversion_rate'
>;
export interface PurchaseOrderFilter {
  status?: PurchaseOrderStatus;
  vendor_id?: number | readonly number[];
  statuses?: readonly PurchaseOrderStatus[];
}
/** An earlier purchase of a part. */
export interface PartPurchaseHistoryEntry {
  purchase_date: string;
  purchase_price: number;
  purchase_quantity: number;
  modified_by_type: string;
  vendor_name?: string;
}

export abstract class PurchaseOrders extends BackendService {
  getAllPurchaseOrders(garage_id: number, page: number, filter: PurchaseOrderFilter = {}) {
    const query = { garage_id, page, ...pickWhenSet(filter, 'status', 'vendor_id', 'statuses') };
    return this.get<Page<PurchaseOrder, 'purchase_order_responses'>>(`${PURCHASE_ORDERS}/v3`, query);
  }
  /** Returns approved purchase orders, which are open for stock-in, or completed ones. */
  getAllOpenPurchaseOrders(garage_id: number, status: 'APPROVED' | 'COMPLETED' = 'APPROVED') {
    return this.get<PurchaseOrder[]>(`${PURCHASE_ORDERS}/v2`, { status, garage_id });
  }
  getPurchaseOrderById(purchaseOrderId: number) {
    return this.get<PurchaseOrder>(`${PURCHASE_ORDERS}/${purchaseOrderId}`);
  }
  createPurchaseOrder(order: CreatePurchaseOrderRequest, is_notification_required: boolean) {
    return this.post<PurchaseOrder>(PURCHASE_ORDERS, order, { is_notification_required });
  }
  editPurchaseOrder(order: PurchaseOrderForm, purchaseOrderId: number) {
    return this.put<PurchaseOrder>(`${PURCHASE_ORDERS}/${purchaseOrderId}`, order);
  }
  updatePurchaseOrderByPOId(purchaseOrderId: number, decision: PurchaseOrderDecision, is_notification_required: boolean) {
    return this.put<PurchaseOrder>(`${PURCHASE_ORDERS}/status/${purchaseOrderId}`, decision, { is_notification_required });
  }
  deletePurchaseOrder(purchaseOrderId: number) {
    return this.delete<object>(`${PURCHASE_ORDERS}/${purchaseOrderId}`);
  }
  getStockPurchase(partId: number) {
    return this.get<PartPurchaseHistoryEntry[]>(`oms/stock_purchase/part/${partId}`);
  }
}

@Injectable({ providedIn: 'root' })
export class PurchaseOrderService extends mixin(PurchaseOrders) {}
