import type { InvoiceType } from '#backend/value-types';
import { OPEN } from '#rules/orders/status';
import { lineAmounts, type PricedLine } from './line';
import { round, toNumber, type Amount } from './rounding';
import { splitBill, type SplitLine } from './split';
import { discountName } from './totals';

/**
 * A payment, or a refund if the amount is negative. A refund for returned goods has an `order_return_id` and doesn't count as a payment of
 * the order.
 */
export interface PaidAmount {
  amount?: Amount;
  invoice_id?: number | string | null;
  order_return_id?: number | string | null;
  payment_channel?: string;
  /** Who paid. Needed for void orders, which no longer refer to their invoices. Older backends don't send it. */
  payer?: InvoiceType;
}
export interface OrderDue {
  order_status?: string;
  total_invoice_amount?: Amount;
  discount?: Amount;
  paid_amount?: Amount;
  invoice?: { adjustment?: Amount; discount?: Amount; gst_amount?: Amount; total?: Amount } | null;
}
/** An order whose bill may be split between the customer and an insurer. */
export interface SplitDue extends OrderDue {
  split_bill_enabled?: boolean;
  invoice_id?: number;
  insurance_invoice_id?: number;
  insurance_invoice?: { total?: Amount; salvage_charge?: Amount; claim_charge?: Amount } | null;
  services_break_up?: readonly SplitLine[];
  parts_break_up?: readonly SplitLine[];
  paid_amount_customer?: Amount;
  paid_amount_insurance?: Amount;
}
export interface DueAmounts {
  total: number;
  /** Already taken off `due`, but not off `total`. */
  discount: number;
  paid: number;
  /** Negative if the only payer has paid too much. */
  due: number;
  /**
   * To be refunded, in addition to `due`: if one side of a split bill has paid too much, that doesn't reduce what the other side owes. All
   * payments of a cancelled order are refunded.
   */
  overpaid?: number;
}

const sumPayments = (payments: readonly PaidAmount[]) => round(payments.reduce((sum, { amount }) => sum + toNumber(amount), 0));

/** The sum of the payments, without refunds for returned goods. */
export const paidAmount = (payments: readonly PaidAmount[]): number =>
  sumPayments(payments.filter(({ order_return_id }) => !order_return_id));

/** The sum refunded for returned goods. */
export const returnedAmount = (payments: readonly PaidAmount[]): number => round(paidAmount(payments) - sumPayments(payments));

function wholeDue(order: OrderDue, payments?: readonly PaidAmount[]): DueAmounts {
  const total = toNumber(order.total_invoice_amount) + toNumber(order.invoice?.adjustment);
  const discount = toNumber(order.discount) || toNumber(order.invoice?.discount);
  const paid = round(payments ? paidAmount(payments) : toNumber(order.paid_amount));
  const sums = { total: round(total), discount: round(discount), paid };
  if (order.order_status !== 'CANCELLED') return { ...sums, due: round(total - discount - paid) };
  return { ...sums, due: 0, overpaid: payments ? sumPayments(payments) : paid };
}

/** The label of the discount. A discount on lines is taken off before tax, the total discount of older bills after tax. */
export const discountNameOf = ({ discount, invoice }: OrderDue) => discountName(toNumber(discount) && invoice?.gst_amount);

/**
 * Whether tax was calculated after the discount. `total_invoice_amount` is the sum before the discount is subtracted, but its tax was
 * calculated after it. So it is neither a sum on the bill nor the price before the discount.
 */
export const isBeforeTax = ({
  discount,
  services_break_up = [],
  parts_break_up = [],
}: OrderDue & { services_break_up?: readonly PricedLine[]; parts_break_up?: readonly PricedLine[] }): boolean =>
  !!toNumber(discount) && [...services_break_up, ...parts_break_up].some((line) => lineAmounts(line).tax);

/** The amounts due and overpaid on several bills. An overpaid bill doesn't pay for another one. */
export const sumDues = (bills: readonly Pick<DueAmounts, 'due' | 'overpaid'>[]) => ({
  due: round(bills.reduce((sum, { due }) => sum + Math.max(0, due), 0)),
  overpaid: round(bills.reduce((sum, { due, overpaid = 0 }) => sum + Math.max(0, -due) + overpaid, 0)),
});

/** What an order costs and what is still due. All pages use this. Without `payments`, the paid amounts stored with the order are used. */
export function dueAmounts(order: SplitDue, payments?: readonly PaidAmount[]): DueAmounts {
  const whole = wholeDue(order, payments);
  const knowsSides = order.invoice && order.insurance_invoice && (payments ?? order.paid_amount_customer !== undefined);
  if (!isSplit(order) || !knowsSides) return whole;
  return { ...whole, ...sumDues((['CUSTOMER', 'INSURANCE'] as const).map((side) => dueOfSide(order, payments, side))) };
}

/** The amount shown as received: 0 if a cancelled order was fully refunded. */
export const receivedOf = ({ order_status }: OrderDue, { paid, overpaid }: DueAmounts) =>
  order_status === 'CANCELLED' && !overpaid ? 0 : paid;

const payerOf = ({ payer, invoice_id }: PaidAmount, insurance_invoice_id: Amount): InvoiceType =>
  payer ?? (invoice_id && String(invoice_id) === String(insurance_invoice_id) ? 'INSURANCE' : 'CUSTOMER');

/** One side's payments and refunds. Payments made before there was an invoice belong to the customer. */
export const paymentsOfSide = <P extends PaidAmount>(payments: readonly P[], side: InvoiceType, insurance_invoice_id: Amount): P[] =>
  payments.filter((payment) => payerOf(payment, insurance_invoice_id) === side);

export const isSplit = ({ split_bill_enabled, invoice_id, insurance_invoice_id }: SplitDue) =>
  !!(split_bill_enabled && invoice_id && insurance_invoice_id);

/** The total of one side of a split bill. The invoices of a reopened order don't contain what has changed since, but its lines do. */
function totalOfSide(order: SplitDue, side: InvoiceType): Amount {
  const { order_status, invoice, insurance_invoice, services_break_up, parts_break_up } = order;
  const isReopened = OPEN.some((status) => status === order_status);
  if (!isReopened || !services_break_up || !parts_break_up) return (side === 'INSURANCE' ? insurance_invoice : invoice)?.total;
  const charges = { salvage: insurance_invoice?.salvage_charge, deductibles: insurance_invoice?.claim_charge };
  return splitBill(services_break_up, parts_break_up, charges)[side].payable;
}

/**
 * What one side owes. Each side of a split bill owes its own invoice and gets its own payments back if the order is cancelled. An order
 * that isn't split belongs to the customer.
 */
export function dueOfSide(order: SplitDue, payments: readonly PaidAmount[] | undefined, side: InvoiceType): DueAmounts {
  const theirs = payments && paymentsOfSide(payments, side, order.insurance_invoice_id);
  if (!isSplit(order)) return wholeDue(order, order.order_status === 'CANCELLED' ? theirs : payments);
  const paid_amount = side === 'INSURANCE' ? order.paid_amount_insurance : order.paid_amount_customer;
  return wholeDue({ order_status: order.order_status, total_invoice_amount: totalOfSide(order, side), paid_amount }, theirs);
}

/** Payment channels that aren't money: a customer's loyalty points and a vendor's credit. */
const POINTS = ['LOYALTY_POINT', 'CREDIT_POINT'];

/** What remains of the payments after all refunds, as money and as points. */
export function refundableOf(payments: readonly PaidAmount[]) {
  const points = sumPayments(payments.filter(({ payment_channel = '' }) => POINTS.includes(payment_channel)));
  const money = sumPayments(payments.filter(({ payment_channel = '' }) => !POINTS.includes(payment_channel)));
  return { money, points, total: round(money + points) };
}
export const refundableOfSide = ({ insurance_invoice_id }: SplitDue, payments: readonly PaidAmount[], side: InvoiceType) =>
  refundableOf(paymentsOfSide(payments, side, insurance_invoice_id));

/** Splits a refund into money and points. Money is refunded first. Points are always refunded as points, never as money. */
export function splitRefund(amount: number, kept: { money: number; points: number }) {
  const points = Math.max(0, Math.min(round(amount - Math.max(0, kept.money)), kept.points));
  return { money: round(amount - points), points };
}

/** Splits refunded points into those that can still be spent and those that have expired. Expired points are refunded last. */
export function splitPoints(points: number, kept: { points: number }, lapsed = 0) {
  const lasting = Math.max(0, Math.min(points, round(kept.points - lapsed)));
  return { lasting, lapsed: round(points - lasting) };
}
