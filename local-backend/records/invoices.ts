import { change, type Call } from '../engine/call';
import { flag, kind, listOf, numbers, texts, times, type RecordOf } from '../engine/records';
import { choose } from '../engine/search';
import { order, partLine, serviceLine, type Order } from './orders';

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
  { ...numbers('order_id paid_before'), ...texts('invoice_type invoice_link'), is_void: flag },
);
export type Invoice = RecordOf<typeof invoice>;

/** The day on it, which may be another than that on which somebody wrote it. */
export const BILLED_AT = ['invoice_date', 'created_at'] as const;
export const billedAt = ({ invoice_date, created_at }: Invoice) => invoice_date ?? created_at;

export const invoicesOf = ({ store }: Call, { order_id }: Order) => store.all(invoice, { order_id }).filter(({ is_void }) => !is_void);

/** Whether an insurer was billed for it. An order that is void names that bill no longer. */
export const isInsured = (
  { store }: Call,
  { order_id, order_status, insurance_invoice_id }: Pick<Order, 'order_id' | 'order_status' | 'insurance_invoice_id'>,
) => !!insurance_invoice_id || (order_status === 'CANCELLED' && store.all(invoice, { order_id, invoice_type: 'INSURANCE' }).length > 0);

const byInsurer = choose(order, 'order_id', 'order_status', 'insurance_company_id', 'insurance_invoice_id');
/** The orders that some insurer was billed for, or this one. */
export const insuredOrders = (call: Call, insurer?: number) =>
  byInsurer(call, (one) => (!insurer || one.insurance_company_id === insurer) && isInsured(call, one));

export function makeVoid(call: Call, bills: Invoice[]): void {
  for (const bill of bills) change(call, invoice, bill, { is_void: true });
}
