import type * as app from '#backend/invoices';
import { invoiceNumber } from '#rules/orders/invoice-number';
import { Garage } from '../engine/accounts';
import { change, garageOf, type Call } from '../engine/call';
import { flag, defineRecord, listOf, numbers, plain, texts, times, type RecordOf, type StoresAll } from '../engine/records';
import { findBy } from '../engine/search';
import { Order, OrderReturn, partLine, serviceLine } from './orders';

export const Invoice = defineRecord(
  'invoice',
  'invoice_id',
  {
    ...texts('uuid comments'),
    ...numbers('total labour_total parts_total discount gst_amount adjustment warranty_id salvage_charge claim_charge'),
    ...times('invoice_date'),
    parts_list: listOf(partLine),
    labour_list: listOf(serviceLine),
  },
  { ...numbers('order_id paid_before invoice_number'), ...texts('invoice_type invoice_link'), is_void: flag },
) satisfies StoresAll<app.Invoice>;
export type Invoice = RecordOf<typeof Invoice>;

const taxNumberOf = ({ tax_number }: Garage) => plain(tax_number).replace(/[\s-]/g, '');

/**
 * The next number of the garage's invoices or credit notes. Tax offices want numbers without gaps. Garages of a group that share a tax number
 * also share the sequence, all others have their own.
 */
function nextNumber(call: Call, latestOf: (garage_id: number) => number | undefined): number {
  const garage = garageOf(call);
  const branches = call.store.all(Garage, { garage_group_id: garage.garage_group_id });
  const sharing = branches.filter((branch) => taxNumberOf(branch) && taxNumberOf(branch) === taxNumberOf(garage));
  return Math.max(...[garage, ...sharing].map(({ garage_id }) => latestOf(garage_id) ?? 0)) + 1;
}
// the newest record of a garage has its highest number
export const nextInvoiceNumber = (call: Call) => nextNumber(call, (id) => invoiceNumber(call.store.latest(Invoice, id) ?? {}));
export const nextCreditNoteNumber = (call: Call) => nextNumber(call, (id) => call.store.latest(OrderReturn, id)?.credit_note_number);

/** The date on an invoice may differ from the day on which it was created. */
export const BILLED_AT = ['invoice_date', 'created_at'] as const;
export const billedAt = ({ invoice_date, created_at }: Pick<Invoice, (typeof BILLED_AT)[number]>) => invoice_date ?? created_at;

export const invoicesOf = ({ store }: Call, { order_id }: Order) => store.all(Invoice, { order_id }).filter(({ is_void }) => !is_void);

/** Whether an insurer was billed for the order. A cancelled order has no `insurance_invoice_id` any more. */
export const isInsured = (
  { store }: Call,
  { order_id, order_status, insurance_invoice_id }: Pick<Order, 'order_id' | 'order_status' | 'insurance_invoice_id'>,
) => !!insurance_invoice_id || (order_status === 'CANCELLED' && store.all(Invoice, { order_id, invoice_type: 'INSURANCE' }).length > 0);

const byInsurer = findBy(Order, 'order_id', 'order_status', 'insurance_company_id', 'insurance_invoice_id');
/** The orders for which this insurer was billed. Without `insurer`, any insurer. */
export const insuredOrders = (call: Call, insurer?: number) =>
  byInsurer(call, (item) => (!insurer || item.insurance_company_id === insurer) && isInsured(call, item));

export function voidInvoices(call: Call, bills: Invoice[]): void {
  for (const bill of bills) change(call, Invoice, bill, { is_void: true });
}
