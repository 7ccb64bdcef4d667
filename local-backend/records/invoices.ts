import { change, type Call } from '../engine/call';
import { flag, kind, listOf, numbers, texts, times, type RecordOf } from '../engine/records';
import { partLine, serviceLine, type Order } from './orders';

export const invoice = kind(
  'invoice',
  'invoice_id',
  {
    ...texts('uuid comments'),
    ...numbers('total labour_total parts_total discount gst_amount adjustment warranty_id salvage_charge claim_charge'),
    ...times('invoice_date'),
    parts_list: listOf(partLine),
    labour_list: listOf(serviceLine),
  },
  { ...numbers('order_id'), ...texts('invoice_type invoice_link'), is_void: flag },
);
export type Invoice = RecordOf<typeof invoice>;

/** The day on it, which may be another than that on which somebody wrote it. */
export const BILLED_AT = ['invoice_date', 'created_at'] as const;
export const billedAt = ({ invoice_date, created_at }: Invoice) => invoice_date ?? created_at;

export const invoicesOf = ({ store }: Call, { order_id }: Order) => store.all(invoice, { order_id }).filter(({ is_void }) => !is_void);

export function makeVoid(call: Call, bills: Invoice[]): void {
  for (const bill of bills) change(call, invoice, bill, { is_void: true });
}
