import type * as app from '#backend/purchase-orders';
import {
  flag,
  flags,
  ignored,
  defineRecord,
  listOf,
  number,
  numbers,
  read,
  text,
  texts,
  times,
  type Reader,
  type RecordOf,
  type StoresAll,
} from '../engine/records';

interface OrderedPart {
  part_id?: number;
  part_name?: string;
  part_number?: string;
  quantity?: number;
  purchase_price?: number;
  purchase_tax_category_id?: number;
  tax_category_id?: number;
  mrp?: number;
}
/** A line of a purchase order contains the part from the catalogue and more. All of it is stored, with the figures as numbers. */
const orderedPart: Reader<OrderedPart> = (value) => ({
  ...(value as object),
  ...read({ ...numbers('part_id quantity purchase_price purchase_tax_category_id tax_category_id mrp'), part_name: text }, value),
});

export const PurchaseOrder = defineRecord(
  'purchase order',
  'purchase_order_id',
  {
    ...numbers('vendor_id total_amount order_id external_order_id'),
    ...texts('comment vehicle_name registration_number vin_number'),
    items: listOf(orderedPart),
  },
  {
    ...texts('purchase_reference_number status approved_by_name approval_comment vendor_invoice_link external_id currency'),
    ...numbers('approved_by conversion_rate'),
    date: text,
    send_email: flag,
  },
) satisfies StoresAll<app.CreatePurchaseOrderRequest>;
export type PurchaseOrder = RecordOf<typeof PurchaseOrder>;

/** A delivered part. Details of the whole delivery are repeated in each of its rows. */
export const StockPurchase = defineRecord(
  'stock purchase',
  'stock_purchase_id',
  {
    ...numbers('part_id purchase_quantity purchase_quantity_original purchase_price purchase_tax_category_id tax_value'),
    ...numbers('mrp_per_quantity tax_category_id margin'),
    ...flags('vendor_specific'),
  },
  {
    ...numbers('purchase_order_id vendor_id payment_amount tax_amount'),
    // the stock of the part before the delivery, and the average cost of a piece at that time
    ...numbers('stock_before average_before'),
    ...texts('payment_reference_number comments invoice_pdf_link'),
    ...times('purchase_date'),
  },
);
export type StockPurchase = RecordOf<typeof StockPurchase>;

export const CreditNote = defineRecord(
  'vendor credit note',
  'vendor_credit_note_id',
  {
    ...numbers('purchase_order_id vendor_id expense_id total_amount tax_amount'),
    items: listOf((item) =>
      read(
        {
          ...numbers('part_id purchase_price mrp_per_quantity tax_category_id purchase_quantity total_amount_return total_tax'),
          ...texts('part_name part_number'),
        },
        item,
      ),
    ),
  },
  { ...texts('external_id pdf') },
);
export type CreditNote = RecordOf<typeof CreditNote>;

/** A line in a request that stores a delivery. `before` contains the prices and taxes that the form began with, if the request has them. */
type DeliveredLine = Partial<StockPurchase> & { before?: Partial<StockPurchase> };
const pricesBefore = numbers(
  'mrp_per_quantity_original tax_category_id_original purchase_price_original purchase_tax_category_id_original',
);
const deliveredLine = (line: unknown): DeliveredLine => ({
  ...StockPurchase.read(line),
  ...read({ stock_purchase_id: number, ...ignored('purchase_reference_number') }, line),
  before: Object.fromEntries(Object.entries(read(pricesBefore, line)).map(([name, value]) => [name.replace('_original', ''), value])),
});

export const stockInBody = {
  ...numbers('vendor_id purchase_order_id payment_amount tax_amount purchase_item_tax paid_amount conversion_rate'),
  ...texts('payment_mode payment_reference_number comments invoice_pdf_link currency'),
  ...times('purchase_date'),
  send_email: flag,
  purchase_items: listOf(deliveredLine),
};
