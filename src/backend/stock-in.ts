import type { Versioned } from '#core/backend/changed-meanwhile';
import { BackendService } from './backend-service';
import type { ExpenseEntry } from './ledgers';

const STOCK_PURCHASES = 'oms/stock_purchase';

/** The prices and taxes of a line before the user edited it. Only values that differ from them change the part in the catalogue. */
export interface PricesBefore {
  mrp_per_quantity_original?: number;
  tax_category_id_original?: number;
  purchase_price_original?: number;
  purchase_tax_category_id_original?: number;
}
/** A line of a purchase. */
export interface StockPurchaseItem extends PricesBefore {
  part_id: number;
  purchase_quantity: number;
  purchase_quantity_original?: number;
  /** The price of one unit, including tax. */
  purchase_price: number;
  purchase_tax_category_id?: number | null;
  /** The purchase tax in percent. */
  tax_value?: number | null;
  /** The selling price. `tax_category_id` is its tax. */
  mrp_per_quantity?: number;
  tax_category_id?: number;
  /** In percent. */
  margin?: number | null;
  /** The price comes from the vendor's price list. */
  vendor_specific?: boolean;
  /** The stored line that is replaced. */
  stock_purchase_id?: number;
}
/** Amounts are in the garage's currency, even if `conversion_rate` is set. `updated_at` is the one of the purchase order. */
export interface StockPurchaseRequest extends Versioned {
  garage_id: number;
  vendor_id?: number;
  purchase_order_id?: string;
  purchase_date: string;
  purchase_items: StockPurchaseItem[];
  /** Additional costs, such as freight. */
  expenses: ExpenseEntry[];
  /** The total of parts and expenses, including tax. */
  payment_amount: number;
  tax_amount: number;
  /** The tax of the parts, without that of the expenses. */
  purchase_item_tax?: number;
  /** Undefined when a stored purchase is changed, because its payments stay. */
  paid_amount?: number;
  payment_mode?: string;
  /** The vendor's invoice number. */
  payment_reference_number?: string;
  comments?: string;
  /** URLs of pictures, separated by ",". */
  invoice_pdf_link?: string;
  send_email?: boolean;
  /** The symbol of the currency that was paid in. */
  currency?: string;
  conversion_rate?: number;
}
/** A stored line of a purchase. Members that belong to the whole purchase are repeated on every line. */
export interface StockPurchase extends StockPurchaseItem {
  stock_purchase_id: number;
  purchase_order_id: number;
  purchase_reference_number?: string;
  vendor_id?: number;
  purchase_date: string;
  payment_amount?: number;
  tax_amount?: number;
  payment_reference_number?: string;
  comments?: string;
  invoice_pdf_link?: string;
}

export abstract class StockIn extends BackendService {
  createPurchaseStockIn(purchase: StockPurchaseRequest) {
    return this.post<StockPurchase[]>(`${STOCK_PURCHASES}/v1`, this.inUtc(purchase, 'purchase_date'));
  }
  updatePurchaseStockIn(purchase: StockPurchaseRequest) {
    const options = { hasIdempotencyKey: true, unique: 'purchase_order_id' };
    return this.put<StockPurchase[]>(`${STOCK_PURCHASES}/v1`, this.inUtc(purchase, 'purchase_date'), undefined, options);
  }
  /** Returns what was purchased with this invoice number so far. */
  getStockPurchaseByInvoiceNumber(garage_id: number, payment_reference_number: string) {
    return this.get<StockPurchase[]>(`${STOCK_PURCHASES}/v2`, { garage_id, payment_reference_number });
  }
  getStockInExpenseByPurchaseOrderId(purchaseOrderId: number) {
    return this.get<{ stock_purchases: StockPurchase[]; expenses: ExpenseEntry[] }>(`${STOCK_PURCHASES}/${purchaseOrderId}`);
  }
  /** Returns the URL of the document. */
  getStockInCsv(purchaseOrderId: number, garage_id: number) {
    return this.get<string>(`${STOCK_PURCHASES}/regenerate/${purchaseOrderId}`, { garage_id }, { responseType: 'text' });
  }
}
