import { Injectable } from '@angular/core';
import { pickWhenSet, whenSet, type Query } from '#core/backend/address';
import type { Versioned } from '#core/backend/changed-meanwhile';
import { wholeDays } from '#core/words/dates';
import { BackendService, mixin } from './backend-service';
import type { CustomerData } from './customers';
import type { DiscountCode } from './discounts';
import type { Invoice } from './invoices';
import type { GarageTag, TaxCategory } from './lists';
import type { Page } from './paging';
import type { StoredPayment } from './payments';
import type { UserCar } from './vehicles';
import type { ItemType, JobCardNumber, OrderStatus, OrderType, PartStockStatus } from './value-types';

const ORDERS = 'oms/order';
const SEARCH = 'oms/order/search';
const SUB_STATUSES = 'oms/order_sub_status';
const CANCEL_REASONS = 'oms/cancel_reason';
const RETURNS = 'oms/order_return';

/** The common members of service and part lines. */
export interface BreakupItem {
  quantity: number;
  /** The price of one unit, without tax. */
  unit_price: number;
  /** The entered rate times the quantity, before discount. */
  price: number;
  /** In percent. */
  discount?: number;
  /** The line's own discount, in percent. Only set if `discount` also includes a discount on the whole order. */
  own_discount?: number;
  /** The discount that comes from the order's packages, in percent. */
  by_package?: number;
  tax_category?: TaxCategory;
  /** The rate was entered with tax. */
  tax_inclusive?: boolean;
  /** The insurer's share, in percent. */
  insurance_percentage?: number;
  customer_percentage?: number;
  /** A note for the customer about the item in this order. */
  description?: string;
  done?: boolean;
}
export interface PartBreakupItem extends BreakupItem {
  part_id: number;
  part_name: string;
  part_number?: string;
  hsn?: string;
  unit?: string;
  part_stock_status?: PartStockStatus;
}
export interface ServiceBreakupItem extends BreakupItem {
  service_id: number;
  service_name: string;
  service_number?: string;
  sac?: string;
  /** Hours of labour. */
  hours?: number;
}
/** The customer's signature, or the value of a field that the garage has added to its orders. */
export interface OrderProperty {
  key: string;
  value: string;
}
export interface OrderPackage {
  package_id: number;
  package_name: string;
  price: number;
  /** The lines that the order got from the package, since the package may have changed. Older orders don't have them. */
  services_json?: ServiceBreakupItem[];
  parts_json?: PartBreakupItem[];
}

/**
 * The discount on a whole order, entered by the user or taken from a discount code with the terms at that time. The lines only contain it
 * as percents. If a line changes, the percents that equal a fixed amount must be calculated again.
 */
export type WholeDiscount = Pick<
  DiscountCode,
  | 'discount_type'
  | 'discount_value'
  | 'max_discount'
  | 'applicable_for'
  | 'services_list'
  | 'parts_list'
  | 'minimum_order_amount'
  | 'promotion_rule'
  | 'is_discount_in_loyalty'
  | 'loyalty_discount_type'
  | 'loyalty_discount_value'
  | 'loyalty_minimum_order_amount'
  | 'max_cashback'
  | 'loyalty_validity'
>;

/** A service or part that the order got from an inspection, at the price that the customer approved. */
export interface InspectedItem {
  inspection_id: number;
  item_type: ItemType;
  item_id: number;
  quantity: number;
  estimated_cost?: number;
}

interface OrderBase extends Versioned {
  order_type: OrderType;
  garage_id: number;
  customer_id: number;
  user_car_id?: number;
  appointment_id?: number | null;
  inspection_id?: number;
  /** Undefined if the order got nothing from an inspection, or if the backend doesn't store it. */
  inspected_items?: InspectedItem[];
  services_break_up: ServiceBreakupItem[];
  parts_break_up: PartBreakupItem[];
  packages?: OrderPackage[];
  /** The total of the services without tax. `parts_estimate` is the same for parts. */
  labour_estimate?: number;
  parts_estimate?: number;
  total_invoice_amount: number;
  discount_code_id?: number | null;
  discount_code?: string | null;
  /** Undefined if there is no discount on the whole order, or if the backend doesn't store it. */
  whole_discount?: WholeDiscount | null;
  /** Discounts are shown on the lines, not below them. */
  item_wise_discount?: boolean;
  /** The maintenance contract whose discount is applied to the order. */
  customer_amc_package_id?: number;
  /** The order is the sale of a maintenance contract. */
  amc_invoice?: boolean;
  split_bill_enabled?: boolean;
  insurance_company_id?: number;
  order_fulfilment_date?: string;
  /** When the vehicle is promised to be ready. */
  estimated_delivery_time?: string;
  purchase_date?: string;
  odometer_reading?: number;
  fuel_tank_value?: number;
  /** URLs of the pictures. */
  pre_service_images?: string[];
  post_service_images?: string[];
  /** The customer's requests, separated by ",". */
  comments?: string;
  /** One numbered recommendation per line. */
  garage_recommendation?: string;
  order_properties?: OrderProperty[];
}
/** The data to create or replace an order. */
export interface OrderRequest extends OrderBase {
  /** Created once by the page. If a new order is sent several times, it is stored once, with the content that was sent last. */
  uuid?: string;
  status?: OrderStatus;
  tag_ids?: number[];
}
/** An order as the backend returns it. */
export interface Order extends OrderBase {
  order_id: number;
  external_order_id: JobCardNumber;
  obfuscated_order_id?: string;
  order_status: OrderStatus;
  /** The name of one of the garage's own sub-statuses. */
  order_sub_status?: string;
  tags?: GarageTag[];
  user_info_response?: CustomerData;
  user_vehicle_info_response?: UserCar;
  /** 1 if the order is on credit. */
  credit_order?: 0 | 1;
  paid_amount: number;
  due_amount: number;
  /** Not yet subtracted from `total_invoice_amount`. */
  discount: number;
  invoice_id?: number;
  /** The numbers of the two invoices. Undefined if an invoice has none. */
  invoice_number?: number;
  insurance_invoice_number?: number;
  invoice?: Invoice;
  insurance_invoice_id?: number;
  insurance_invoice?: Invoice;
  paid_amount_customer?: number;
  paid_amount_insurance?: number;
  payments?: StoredPayment[];
  /** Loyalty points among the payments that have expired since. They can't be spent again after a refund. Older backends don't send it. */
  lapsed_points?: number;
  /** The insurer that paid for the order. The vehicle may have another one now. */
  insured_by?: Partial<UserCar>;
  /** Lines of which something was returned, as they were billed. They keep their price and tax; only their quantity can be raised. */
  billed_lines?: (PartBreakupItem | ServiceBreakupItem)[];
  /** The URL of the estimate. */
  estimate_invoice_link?: string;
  review?: { rating: number; comments?: string };
  cancel_reason?: string;
  created_at: string;
  created_by?: number;
  created_by_name?: string;
  /** Only set on orders of another branch. */
  garage_name?: string;
}
export interface OrderStatusChange {
  status: OrderStatus;
  discount_code_id?: number | null;
  discount_code?: string | null;
  cancel_reason?: string;
}
/** Who took a part from stock, or why it was put back. */
export type PartIssuer = { issuer_id: number; issuer_name: string } | { comment: string };
export interface PartApproval extends Versioned {
  garage_id: number;
  parts_break_up: PartBreakupItem[];
  discount_code?: string | null;
  discount_code_id?: number | null;
  /** By the part's id. */
  issuer_detail?: Record<string, PartIssuer>;
}

/** Filters a list of orders. With only `date_from`, the period has no end. */
export interface OrderFilter {
  statuses?: readonly OrderStatus[];
  is_credit_order?: boolean | null;
  date_from?: string;
  date_to?: string;
  sort_by?: 'orderId' | 'estimatedDeliveryTime' | 'orderFulfilmentDateTime' | 'completionDate' | 'invoiceId';
  /** Highest or newest first. */
  reverse_order?: boolean;
  tag_ids?: readonly number[];
  page?: number;
  include_invoice?: boolean;
  include_payment?: boolean;
  user_id?: number;
  order_id?: number;
  /** Only orders with parts that must be handed out. */
  part_approval?: boolean;
  insurance_company_id?: number;
}
/** Finds orders by their ids, or by the customer, insurer or contract that they belong to. */
export interface OrderQuery {
  include_customer?: boolean;
  include_invoice?: boolean;
  include_payment?: boolean;
  include_review?: boolean;
  page?: number;
  order_id?: number;
  user_id?: number;
  date_from?: string;
  date_to?: string;
  obfuscated_order_id?: string;
  garage_user_ids?: readonly number[];
  order_type?: OrderType;
  statuses?: readonly OrderStatus[];
  tag_ids?: readonly number[];
  insurance_company_id?: number;
  /** The id of the customer's contract, not of the package that it is based on. */
  amc_package_id?: number;
}
export interface OrderHistoryQuery {
  external_order_id?: JobCardNumber;
  invoice_id?: string;
  date_from?: string;
  date_to?: string;
}

/** A sub-status that the garage has defined. */
export interface OrderSubStatus extends Versioned {
  order_sub_status_id?: number;
  garage_id: number;
  name: string;
  color: string;
  /** The position in lists. */
  sequence_number: number | null;
  /** Whether users can choose it for orders. */
  status: boolean;
}
export interface CancelReason extends Versioned {
  id?: number;
  garage_id: number;
  reason: string;
}

/** A return of sold items. */
export interface OrderReturnRequest {
  parent_order_id: number;
  external_order_id: JobCardNumber;
  garage_id: number;
  customer_id: number;
  user_car_id?: number;
  order_type: OrderType;
  comments?: string;
  parts_break_up: PartBreakupItem[];
  services_break_up: ServiceBreakupItem[];
  parts_amount: number;
  parts_tax_amount: number;
  labour_amount: number;
  labour_tax_amount: number;
  total_amount: number;
  payment_method: string;
  /** How the insurer's share is refunded, if the customer gets a refund, too. Older backends use `payment_method` for both. */
  insurer_payment_method?: string;
  payment_reference_number?: string;
}
export interface OrderReturn extends OrderReturnRequest {
  order_return_id: number;
  pdf_link?: string;
  created_at: string;
  user_info_response?: CustomerData;
  user_vehicle_info_response?: UserCar;
}

export abstract class Orders extends BackendService {
  createOrder(order: OrderRequest, is_notification_required = false) {
    return this.post<Order>(`${ORDERS}/order`, this.toSend(order), { is_notification_required });
  }
  updateOrder(orderId: number, order: OrderRequest, is_notification_required = false, is_feedback_required = false) {
    const query = { is_notification_required, is_feedback_required };
    return this.put<Order>(`${ORDERS}/${orderId}`, this.toSend(order), query);
  }
  /** Adds lists of item ids, which the backend requires. They are empty, because the lines contain the items. */
  private toSend(order: OrderRequest) {
    const inUtc = this.inUtc(order, 'estimated_delivery_time', 'order_fulfilment_date', 'purchase_date');
    return { ...inUtc, parts_ids: [], service_ids: [] };
  }
  updateOrderWithStatus(change: OrderStatusChange, orderId: number, is_notification_required = false) {
    const { discount_code_id, discount_code } = change;
    const code = discount_code_id && discount_code ? { discount_code_id, discount_code } : {};
    return this.put<Order>(`${ORDERS}/${orderId}`, change, { is_notification_required, ...code });
  }
  /** Stores which lines are done. */
  updateOrderProgress(orderId: number, lines: Partial<Pick<Order, 'services_break_up' | 'parts_break_up'>>) {
    return this.put<Order>(`${ORDERS}/${orderId}/progress`, lines);
  }
  updatPartApprovaleOrder(orderId: number, approval: PartApproval) {
    return this.put<Order>(`${ORDERS}/${orderId}/part_approval`, approval);
  }
  updateOrderSubstatus(order_id: number, status: string) {
    return this.put<object>(`${ORDERS}/sub_status`, {}, { order_id, status });
  }
  updateOrderTags(orderId: number, tagIds: readonly number[]) {
    return this.put<Order>(`${ORDERS}/${orderId}/tags`, tagIds);
  }
  createGatepass(orderId: number) {
    return this.post<{ gate_pass_link: string }>(`${ORDERS}/${orderId}/gate_pass`, {});
  }
  /** Returns an empty object if there is none. */
  getGatePassForOrder(orderId: number) {
    return this.get<{ gate_pass_link?: string }>(`${ORDERS}/${orderId}/gate_pass`);
  }
  /** Returns the URL of the document. */
  getTechnicianCopy(orderId: number) {
    return this.get<string>(`${ORDERS}/${orderId}/technician_copy`);
  }

  getOrdersForGarageV3(garage_id: number, filter: OrderFilter) {
    return this.get<Page<Order, 'orders'>>(`${SEARCH}/v3`, this.orderQuery(garage_id, filter));
  }
  /** Returns the same orders, but only with the members that a list shows. */
  getOrdersForGarageV4(garage_id: number, filter: OrderFilter) {
    return this.get<Page<Order>>(`${ORDERS}/summary`, { ...this.orderQuery(garage_id, filter), page: filter.page });
  }
  private orderQuery(garage_id: number, filter: OrderFilter): Query {
    const { statuses, is_credit_order } = filter;
    const [date_from = this.utc(filter.date_from) ?? undefined, date_to] = this.daysInUtc(filter.date_from, filter.date_to);
    return {
      garage_id,
      statuses: whenSet(statuses),
      is_credit_order: is_credit_order ?? undefined,
      date_from,
      date_to,
      sort_by: filter.sort_by,
      reverse_order: filter.reverse_order,
      ...pickWhenSet(filter, 'tag_ids', 'page'),
      include_review: whenSet(statuses?.includes('COMPLETED')),
      ...pickWhenSet(filter, 'include_invoice', 'include_payment', 'user_id', 'order_id', 'part_approval', 'insurance_company_id'),
    };
  }
  getOrderSearchV3(garage_id: number, query: OrderQuery) {
    const { include_customer = false, include_invoice = false, include_payment = false, include_review = false, page } = query;
    // unlike above, the days are sent in the garage's time zone
    const [date_from, date_to] = wholeDays(query.date_from, query.date_to);
    return this.get<Page<Order, 'orders'>>(`${SEARCH}/v3`, {
      garage_id,
      include_customer,
      include_invoice,
      include_payment,
      include_review,
      page,
      ...pickWhenSet(query, 'order_id', 'user_id'),
      date_from,
      date_to,
      ...pickWhenSet(query, 'obfuscated_order_id', 'garage_user_ids', 'order_type', 'statuses', 'tag_ids', 'insurance_company_id'),
      ...pickWhenSet(query, 'amc_package_id'),
    });
  }
  /** Returns a customer's orders, for a page that can do without them. */
  getOrdersV3(garage_id: number, user_id: number, statuses: readonly OrderStatus[]) {
    return this.getQuietly<Page<Order, 'orders'>>(`${SEARCH}/v3`, { garage_id, user_id, statuses });
  }
  /** Finds orders by job card number, invoice number or period. Without any of them, returns all orders. */
  getOrderSearch(query: OrderHistoryQuery, page = 0, garage_id = this.garageId) {
    const [date_from, date_to] = wholeDays(query.date_from, query.date_to);
    const numbers = pickWhenSet(query, 'external_order_id', 'invoice_id');
    const sent = { garage_id, page, include_invoice: true, ...numbers, date_from, date_to };
    return this.get<Page<Order, 'orders'>>(`${SEARCH}/history`, sent);
  }
  /** Returns a vehicle's orders from all branches of the group. */
  getOrdersByVehicleId(garage_id: number, page: number, reg_number: string, from?: string, to?: string) {
    const [date_from, date_to] = this.daysInUtc(from, to);
    const query = { garage_id, page, reg_number, include_review: true, date_from, date_to };
    return this.get<Page<Order, 'orders'>>(`${SEARCH}/group`, query);
  }
  delayedOrder(
    page: number,
    statuses: readonly OrderStatus[],
    { sort_by, reverse_order, ...filter }: Pick<OrderFilter, 'sort_by' | 'reverse_order' | 'tag_ids'> = {},
  ) {
    const sorting = { sort_by: whenSet(sort_by), reverse_order: sort_by && reverse_order };
    return this.get<Page<Order, 'orders'>>(`${ORDERS}/delay`, {
      garage_id: this.garageId,
      page,
      statuses,
      ...sorting,
      ...pickWhenSet(filter, 'tag_ids'),
    });
  }
  getOrderCount(garage_id: number) {
    return this.get<{ order_status: OrderStatus; count: number }[]>(`${ORDERS}/count`, { garage_id });
  }
  getTotalOrdersDueAmount(garageId = this.garageId) {
    return this.get<{ total_due: number; credit_total_due: number }>(`${ORDERS}/due/v2`, { garageId });
  }
  getOrderDataByOrderId(order_id: number) {
    return this.get<Order>(`${ORDERS}/data`, { order_id });
  }

  getAllSubStatuses(garage_id: number) {
    return this.get<OrderSubStatus[]>(`${SUB_STATUSES}/all`, { garage_id });
  }
  getActiveSubStatuses(garage_id: number) {
    return this.get<OrderSubStatus[]>(`${SUB_STATUSES}/active`, { garage_id });
  }
  createSubStatus(subStatus: OrderSubStatus) {
    return this.post<OrderSubStatus>(SUB_STATUSES, subStatus);
  }
  editSubstatus(subStatus: OrderSubStatus, subStatusId: number) {
    return this.putRow<OrderSubStatus>(`${SUB_STATUSES}/${subStatusId}`, subStatus);
  }
  /** Returns the reasons for cancelling orders and voiding invoices. */
  getRejection(garageId = this.garageId) {
    return this.get<CancelReason[]>(CANCEL_REASONS, { garageId });
  }
  createRejection(reason: CancelReason) {
    return this.post<CancelReason>(CANCEL_REASONS, reason);
  }
  updateRejection(reason: CancelReason, reasonId: number) {
    return this.putRow<CancelReason>(`${CANCEL_REASONS}/${reasonId}`, reason);
  }

  orderReturn(request: OrderReturnRequest) {
    return this.post<OrderReturn>(RETURNS, request);
  }
  getOrderReturnByOrderId(garage_id: number, page: number, parent_order_id: number) {
    return this.get<Page<OrderReturn>>(RETURNS, { garage_id, page, parent_order_id });
  }
  getOrderReturnbyCustomer(garage_id: number, page: number, user_car_id?: number, customer_id?: number) {
    const query = { garage_id, page, user_car_id: whenSet(user_car_id), customer_id: whenSet(customer_id) };
    return this.get<Page<OrderReturn>>(RETURNS, query);
  }
}

/** For pages that only need orders. `OrderService` also contains invoices and payments, which takes longer to load. */
@Injectable({ providedIn: 'root' })
export class OrderSearchService extends mixin(Orders) {}
