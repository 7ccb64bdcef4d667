import type { Dated } from '#core/backend/changed-meanwhile';
import { BackendService } from './backend-service';
import type { ExpenseEntry } from './ledgers';

const STOCK_PURCHASES = 'oms/stock_purchase';

/** Prices and taxes that a line began with: only what differs from them changes its part. */
export interface PricesBefore {
  mrp_per_quantity_original?: number;
  tax_category_id_original?: number;
  purchase_price_original?: number;
  purchase_tax_category_id_original?: number;
}
/** One purchased part. */
export interface StockPurchaseItem extends PricesBefore {
  part_id: number;
  purchase_quantity: number;
  purchase_quantity_original?: number;
  /** Of one unit, with tax. */
  purchase_price: number;
  purchase_tax_category_id?: number | null;
  /** The purchase tax in percent. */
  tax_value?: number | null;
  /** The selling price, and its tax. */
  mrp_per_quantity?: number;
  tax_category_id?: number;
  /** Percent. */
  margin?: number | null;
  /** The price comes from the vendor's own list. */
  vendor_specific?: boolean;
  /** The stored row that it replaces. */
  stock_purchase_id?: number;
}
/** Money is in the garage's currency, also with a rate. `updated_at` is that of the purchase order. */
export interface StockPurchaseRequest extends Dated {
  garage_id: number;
  vendor_id?: number;
  purchase_order_id?: string;
  purchase_date: string;
  purchase_items: StockPurchaseItem[];
  /** Freight and the like. */
  expenses: ExpenseEntry[];
  /** Of parts and expenses, with tax. */
  payment_amount: number;
  tax_amount: number;
  /** The tax of the parts alone. */
  purchase_item_tax?: number;
  /** Not in a change: what was paid stays. */
  paid_amount?: number;
  payment_mode?: string;
  /** The vendor's invoice number. */
  payment_reference_number?: string;
  comments?: string;
  /** Addresses of pictures, joined by ",". */
  invoice_pdf_link?: string;
  send_email?: boolean;
  /** The symbol of the currency that was paid in. */
  currency?: string;
  conversion_rate?: number;
}
/** One purchased part as it is stored; what belongs to the whole purchase stands on every row. */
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
    const options = { isMarked: true, unique: 'purchase_order_id' };
    return this.put<StockPurchase[]>(`${STOCK_PURCHASES}/v1`, this.inUtc(purchase, 'purchase_date'), undefined, options);
  }
  /** What came in under this invoice number before. */
  getStockPurchaseByInvoiceNumber(garage_id: number, payment_reference_number: string) {
    return this.get<StockPurchase[]>(`${STOCK_PURCHASES}/v2`, { garage_id, payment_reference_number });
  }
  getStockInExpenseByPurchaseOrderId(purchaseOrderId: number) {
    return this.get<{ stock_purchases: StockPurchase[]; expenses: ExpenseEntry[] }>(`${STOCK_PURCHASES}/${purchaseOrderId}`);
  }
  /** Answers the document's address. */
  getStockInCsv(purchaseOrderId: number, garage_id: number) {
    return this.get<string>(`${STOCK_PURCHASES}/regenerate/${purchaseOrderId}`, { garage_id }, { responseType: 'text' });
  }
}
