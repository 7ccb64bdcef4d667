import { Injectable } from '@angular/core';
import { pickWhenSet, whenSet } from '#core/backend/address';
import type { Versioned } from '#core/backend/changed-meanwhile';
import { BackendService } from './backend-service';
import type { PartBreakupItem, ServiceBreakupItem } from './orders';
import type { Page } from './paging';
import type { DiscountCodeType, DiscountType, ItemType, JobCardNumber, Weekday } from './value-types';

const CODES = 'coupon/discount_code';
const PROMOTIONS = 'coupon/discount_code/v1';
const LOYALTY = 'loyalty/loyalty';

export type PromotionItemType = ItemType | 'SERVICE_CATEGORY' | 'PART_CATEGORY';
/** A promotion of the kind "buy some of this and get a discount on that". */
export interface PromotionRule {
  buy_type: PromotionItemType;
  /** The number of a service or part, the name of a category, or "0" for any item. */
  buy_item_number: string;
  buy_quantity: number;
  get_type: PromotionItemType;
  get_item_number: string;
  get_quantity: number;
  /** In percent. 100 means free. */
  discount: number;
}
export interface DiscountCode extends Versioned {
  discount_code_id?: number;
  /** The code that the customer tells the garage. */
  discount_code: string;
  type?: DiscountCodeType;
  promotion_name?: string;
  description?: string;
  status: boolean;
  publish_to_portal?: boolean;
  valid_from: string;
  valid_till?: string | null;
  /** The code never expires. */
  life_time?: boolean;
  max_usage_count?: number | null;
  unlimited?: boolean;
  used_count?: number;
  applicable_days?: Weekday[];
  /** Null means the whole order. */
  applicable_for?: ItemType | 'ALL' | null;
  services_list?: number[];
  parts_list?: number[];
  discount_type?: DiscountType | null;
  discount_value?: number | null;
  minimum_order_amount?: number | null;
  max_discount?: number | null;
  /** The code gives cashback. It is credited to the customer's wallet as loyalty points. */
  is_discount_in_loyalty?: boolean;
  loyalty_discount_type?: DiscountType | null;
  loyalty_discount_value?: number | null;
  /** In days. */
  loyalty_validity?: number | null;
  loyalty_minimum_order_amount?: number | null;
  max_cashback?: number | null;
  garage_id: number[];
  group_id?: number;
  /** If empty, all customers can use the code. */
  customer_ids?: number[];
  assigned_to_user?: number | null;
  is_customer_selection_checked?: boolean;
  promotion_rule?: PromotionRule | null;
}
export interface DiscountCodeQuery {
  type: 'ALL' | 'COUPON' | 'LOYALTY';
  page_number?: number;
  discount_code_id?: number;
  discount_code?: string;
  customer_id?: number;
  remove_expired?: boolean;
}
export interface PromotionQuery {
  page_number?: number;
  group_id?: number;
  discount_code?: string;
}
/** The lines of an order, to calculate the discounts of a promotion. */
export interface OrderBreakupRequest {
  services_break_up: ServiceBreakupItem[];
  parts_break_up: PartBreakupItem[];
  customer_id: number;
  garage_id: number;
  discount_code_id: number;
  time_zone?: string;
  /** Without tax. */
  total_order_amount?: number;
  /** In the garage's time zone. */
  appointment_date?: string;
  is_update?: boolean;
  /**
   * The rule that applied when the order was stored. Only used with `is_update`. Without it, and with older backends, the code's current
   * rule is applied.
   */
  promotion_rule?: PromotionRule | null;
}
/** A row of a cart, to find promotions for it. */
export interface PromotionSuggestionQuery {
  buy_type: ItemType;
  buy_quantity: number;
  garage_id: number;
  group_id?: number;
  customer_id: number;
  part_id?: number;
  part_number?: string;
  service_id?: number;
  service_number?: string;
  time_zone?: string;
}
/** One use of a discount code. */
export interface CodeConsumption {
  external_order_id: JobCardNumber;
  customer_name?: string;
  discount_amount?: number;
  cashback_amount?: number;
  created_at: string;
}

export interface LoyaltyWallet {
  loyalty_id: number;
  customer_id: number;
  /** One point is worth one unit of the garage's currency. */
  point_balance: number;
}
export type LoyaltyDirection = 'CREDIT' | 'DEBIT';
/** Why the cashback for an order was taken back or has expired. */
export type PointsReason = 'ITEMS_RETURNED' | 'INVOICE_CHANGED' | 'LAPSED';
export interface LoyaltyTransaction {
  transaction_log_id: number;
  loyalty_id: number;
  transaction_type: LoyaltyDirection;
  balance_used: number;
  /** Only set if cashback was taken back or has expired. Some backends never send it. */
  reason?: PointsReason;
  external_order_id?: JobCardNumber;
  vehicle_id?: number;
  created_at: string;
}
export interface LoyaltyFilter {
  page_number?: number;
  customer_id?: number;
  loyalty_id?: number;
  transaction_type?: LoyaltyDirection;
}

type CodePage = Page<DiscountCode, 'discount_code_responses'>;

/** Discount codes, promotions and the customers' wallets. */
@Injectable({ providedIn: 'root' })
export class DiscountCodeService extends BackendService {
  getAllDiscountCode(garage_id: number, filter: DiscountCodeQuery) {
    const { type, page_number } = filter;
    const filters = pickWhenSet(filter, 'discount_code_id', 'discount_code', 'customer_id', 'remove_expired');
    return this.get<CodePage>(CODES, { garage_id, type, page_number, ...filters });
  }
  createDiscountCode(code: DiscountCode) {
    return this.post<DiscountCode>(CODES, this.inUtc(code, 'valid_from', 'valid_till'));
  }
  updateDiscountCode(code: DiscountCode & { discount_code_id: number }) {
    return this.put<DiscountCode>(`${CODES}/${code.discount_code_id}`, this.inUtc(code, 'valid_from', 'valid_till'));
  }
  /** Returns an empty object if the garage has no such code. */
  validateDiscountCode(discount_code: string, garage_id: number) {
    return this.get<Partial<DiscountCode>>(`${CODES}/validate`, { garage_id, discount_code });
  }
  getConsumption(discount_code_id: number, page_number: number) {
    return this.get<Page<CodeConsumption>>('coupon/discount_code_usage_log', { discount_code_id, page_number });
  }

  getPromotionCode(garage_id: number, filter: PromotionQuery) {
    const query = { garage_id, page_number: filter.page_number ?? 0, ...pickWhenSet(filter, 'group_id', 'discount_code') };
    return this.get<CodePage>(PROMOTIONS, query);
  }
  getPromotionCodeFromPromotoinId(garage_id: number, discount_code_id: number, group_id?: number) {
    return this.get<CodePage>(PROMOTIONS, { garage_id, type: 'ALL', discount_code_id, group_id: whenSet(group_id) });
  }
  createPromotionCode(code: DiscountCode) {
    return this.post<DiscountCode>(PROMOTIONS, this.inUtc(code, 'valid_from', 'valid_till'), undefined, { unique: 'discount_code' });
  }
  updatePromotionCode(codeId: number, code: DiscountCode) {
    return this.put<DiscountCode>(`${PROMOTIONS}/${codeId}`, this.inUtc(code, 'valid_from', 'valid_till'));
  }
  /** Returns the lines with the promotion's discounts. Fails if the code isn't valid for them. */
  applyPromotionCode(request: OrderBreakupRequest) {
    const address = `${CODES}/promotion/apply`;
    return this.postRepeatable<Pick<OrderBreakupRequest, 'services_break_up' | 'parts_break_up'>>(address, request);
  }
  getSuggestionForServiceAndParts(query: PromotionSuggestionQuery) {
    return this.postRepeatable<PromotionRule[]>(`${CODES}/promotion/suggest`, query);
  }

  getCustomerLoyaltyInformation(garage_id: number, customer_id?: number) {
    return this.get<{ loyalty_response: LoyaltyWallet[] }>(LOYALTY, { garage_id, customer_id: whenSet(customer_id) });
  }
  getLoyaltyTransactions(garage_id: number, filter: LoyaltyFilter) {
    const { page_number = 0 } = filter;
    const query = { garage_id, page_number, ...pickWhenSet(filter, 'customer_id', 'loyalty_id', 'transaction_type') };
    return this.get<Page<LoyaltyTransaction, 'loyalty_transaction_logs'>>(`${LOYALTY}_transaction_log`, query);
  }
}
