import { Injectable } from '@angular/core';
import { pickWhenSet, whenSet } from '#core/backend/address';
import type { Versioned } from '#core/backend/changed-meanwhile';
import { BackendService, mixin } from './backend-service';
import type { PartRecord } from './catalogue';
import type { ExpenseEntry } from './ledgers';
import type { Page } from './paging';
import type { StockMaster } from './stock';

const VENDORS = 'oms/garage_vendor';
const PRICES = 'oms/vendor_price';
const CREDIT_NOTES = 'oms/vendor_credit_note';

export interface CreateVendorRequest extends Versioned {
  garage_id: number;
  vendor_name: string;
  email?: string;
  phone?: string;
  address?: string;
  street?: string;
  additional_street?: string;
  building_number?: string;
  additional_number?: string;
  neighbourhood?: string;
  city?: string;
  state?: string;
  /** The postal code. */
  pin?: string;
  country_code?: string;
  pan?: string;
  tax_number?: string;
  group_tax_number?: string;
}
export interface GarageVendor extends CreateVendorRequest {
  /** Other records call it `vendor_id`. */
  garage_vendor_id: number;
  /** What the vendor owes the garage for returned parts. */
  credit_amount?: number;
}
export interface VendorDue {
  garage_vendor_id: number;
  vendor_name: string;
  total_due_amount: number;
  /**
   * Purchases for which the vendor was paid too much. Older backends don't send them, and leave out vendors to whom nothing else is due.
   */
  overpaid_purchases?: ExpenseEntry[];
}

/** A purchase price agreed with a vendor. */
export interface VendorPrice {
  vendor_price_id: number;
  part_id: number;
  vendor_id: number;
  purchase_price: number;
  part_response: PartRecord;
  stock_master_response?: StockMaster;
}
export interface VendorPriceRequest {
  garage_ids: number[];
  vendor_price_dto: Pick<VendorPrice, 'part_id' | 'vendor_id' | 'purchase_price'>[];
}
export interface VendorPriceFilter {
  part_name?: string;
  category_name?: string;
}

/** Parts that are returned to their vendor. */
export interface VendorCreditNote {
  items: VendorCreditNoteItem[];
  garage_id: number;
  purchase_order_id: number;
  vendor_id: number;
  expense_id: number;
  /** Including tax. */
  total_amount: number;
  tax_amount: number;
  created_at?: string;
  /** The number of the credit note. */
  external_id?: string;
  pdf?: string;
}
export interface VendorCreditNoteItem {
  part_id: number;
  part_name: string;
  part_number?: string;
  /** The price of one unit, including tax. */
  purchase_price: number;
  mrp_per_quantity?: number;
  tax_category_id?: number;
  /** The returned quantity. */
  purchase_quantity: number;
  total_amount_return: number;
  total_tax: number;
}
export interface CreditNoteFilter {
  vendor_id?: number;
  purchase_order_id?: number;
  page_number?: number;
}
/** How much of a part was bought with a purchase order, and how much of it was returned. */
export interface PartReturnCount {
  part_id: number;
  total: number;
  returned: number;
}

export abstract class Vendors extends BackendService {
  getAllGaragePartVendors(garage_id = this.garageId) {
    return this.get<GarageVendor[]>(VENDORS, { garage_id });
  }
  getGarageVendorsV2(garage_id: number, vendor_name: string | undefined, page_number = 0, vendor_ids: readonly number[] = []) {
    const query = { garage_id, page_number, vendor_name: whenSet(vendor_name), vendor_ids: whenSet(vendor_ids) };
    return this.get<Page<GarageVendor, 'garage_vendors'>>(`${VENDORS}/v2`, query);
  }
  createGarageVendor(vendor: CreateVendorRequest) {
    return this.post<GarageVendor>(VENDORS, vendor);
  }
  updateGarageVendor(vendor: CreateVendorRequest, vendorId: number) {
    return this.put<GarageVendor>(`${VENDORS}/${vendorId}`, vendor);
  }
  /** Returns only vendors with open or overpaid purchases. */
  getVendorTotalDue(garage_id: number, page_number: number, vendor_ids: readonly number[] = []) {
    const query = { garage_id, page_number, vendor_ids: whenSet(vendor_ids) };
    return this.get<Page<VendorDue, 'vendor_due_responses'>>('oms/expense/vendor/due', query);
  }

  getVendorPricingV2(garage_id: number, vendor_id: number, page_number = 0, filter: VendorPriceFilter = {}) {
    const query = { garage_id, vendor_id, page_number, ...pickWhenSet(filter, 'part_name', 'category_name') };
    return this.get<Page<VendorPrice>>(PRICES, query);
  }
  CreateVendorPrice(prices: VendorPriceRequest) {
    return this.post<VendorPrice[]>(PRICES, prices);
  }
  deleteCustomVendorParts(vendorPriceId: number) {
    return this.delete<object>(`${PRICES}/${vendorPriceId}`);
  }

  getVendorCreditNote(garage_id: number, filter: CreditNoteFilter) {
    const query = { garage_id, ...pickWhenSet(filter, 'vendor_id', 'purchase_order_id', 'page_number') };
    return this.get<Page<VendorCreditNote>>(CREDIT_NOTES, query);
  }
  createReturnVendorMemo(note: VendorCreditNote) {
    return this.post<VendorCreditNote>(CREDIT_NOTES, note);
  }
  getVendorPartReturnQuantity(garage_id: number, purchase_order_id: number) {
    return this.get<{ item_count: PartReturnCount[] }>(`${CREDIT_NOTES}/return_quantity`, { garage_id, purchase_order_id });
  }
}

@Injectable({ providedIn: 'root' })
export class VendorService extends mixin(Vendors) {}
