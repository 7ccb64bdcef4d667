import type { InvoiceType } from '#backend/words';
import { lineAmounts, type PricedLine } from './line';
import { round, toNumber, type Amount } from './rounding';
import { discountName } from './totals';

/** Returned advances are negative. What was paid back for returned goods carries their id and is no payment of the order. */
export interface PaidAmount {
  amount?: Amount;
  invoice_id?: number | string | null;
  order_return_id?: number | string | null;
  payment_channel?: string;
  /** Whose money it is: an order that is void names its bills no longer. Older backends leave it out. */
  payer?: InvoiceType;
}
export interface OrderDue {
  order_status?: string;
  total_invoice_amount?: Amount;
  discount?: Amount;
  paid_amount?: Amount;
  invoice?: { adjustment?: Amount; discount?: Amount; gst_amount?: Amount; total?: Amount } | null;
}
/** An order whose bill may be split between its customer and an insurer. */
export interface SplitDue extends OrderDue {
  split_bill_enabled?: boolean;
  invoice_id?: number;
  insurance_invoice_id?: number;
  insurance_invoice?: { total?: Amount } | null;
  paid_amount_customer?: Amount;
  paid_amount_insurance?: Amount;
}
export interface DueAmounts {
  total: number;
  /** Comes off the total. */
  discount: number;
  paid: number;
  /** Below 0, the order's only payer has paid too much. */
  due: number;
  /** To be given back beside what is due: one side of a split bill pays nothing of the other's, and a cancelled order costs nothing. */
  overpaid?: number;
}

const sumPayments = (payments: readonly PaidAmount[]) => round(payments.reduce((sum, { amount }) => sum + toNumber(amount), 0));

/** What was paid for the order, though some of it may have gone back for returned goods. */
export const paidAmount = (payments: readonly PaidAmount[]): number =>
  sumPayments(payments.filter(({ order_return_id }) => !order_return_id));

/** What went back for returned goods. */
export const returnedAmount = (payments: readonly PaidAmount[]): number => round(paidAmount(payments) - sumPayments(payments));

function wholeDue(order: OrderDue, payments?: readonly PaidAmount[]): DueAmounts {
  const total = toNumber(order.total_invoice_amount) + toNumber(order.invoice?.adjustment);
  const discount = toNumber(order.discount) || toNumber(order.invoice?.discount);
  const paid = round(payments ? paidAmount(payments) : toNumber(order.paid_amount));
  const sums = { total: round(total), discount: round(discount), paid };
  if (order.order_status !== 'CANCELLED') return { ...sums, due: round(total - discount - paid) };
  return { ...sums, due: 0, overpaid: payments ? sumPayments(payments) : paid };
}

/** What comes off the lines does so before tax, what an older bill takes off as a whole after it. */
export const discountNameOf = ({ discount, invoice }: OrderDue) => discountName(toNumber(discount) && invoice?.gst_amount);

/**
 * An order's total holds what its lines take off, beside which the discount stands. With tax after the discount that sum is on no bill, and no
 * price before the discount.
 */
export const isBeforeTax = ({
  discount,
  services_break_up = [],
  parts_break_up = [],
}: OrderDue & { services_break_up?: readonly PricedLine[]; parts_break_up?: readonly PricedLine[] }): boolean =>
  !!toNumber(discount) && [...services_break_up, ...parts_break_up].some((line) => lineAmounts(line).tax);

/** What several bills leave to be paid and to be given back. What is too much for one of them pays for no other. */
export const sumDues = (bills: readonly Pick<DueAmounts, 'due' | 'overpaid'>[]) => ({
  due: round(bills.reduce((sum, { due }) => sum + Math.max(0, due), 0)),
  overpaid: round(bills.reduce((sum, { due, overpaid = 0 }) => sum + Math.max(0, -due) + overpaid, 0)),
});

/** What an order costs and what is missing, the same on every page. With the payments at hand they count, else the order's own sums. */
export function dueAmounts(order: SplitDue, payments?: readonly PaidAmount[]): DueAmounts {
  const whole = wholeDue(order, payments);
  const knowsSides = order.invoice && order.insurance_invoice && (payments ?? order.paid_amount_customer !== undefined);
  if (!isSplit(order) || !knowsSides) return whole;
  return { ...whole, ...sumDues((['CUSTOMER', 'INSURANCE'] as const).map((side) => dueOfSide(order, payments, side))) };
}

/** What people read as received. Of a cancelled order whose money has all gone back, that is nothing. */
export const receivedOf = ({ order_status }: OrderDue, { paid, overpaid }: DueAmounts) =>
  order_status === 'CANCELLED' && !overpaid ? 0 : paid;

const payerOf = ({ payer, invoice_id }: PaidAmount, insurance_invoice_id: Amount): InvoiceType =>
  payer ?? (invoice_id && String(invoice_id) === String(insurance_invoice_id) ? 'INSURANCE' : 'CUSTOMER');

/** What one side has paid and got back. What was paid before there was an invoice is the customer's. */
export const paymentsOfSide = <P extends PaidAmount>(payments: readonly P[], side: InvoiceType, insurance_invoice_id: Amount): P[] =>
  payments.filter((payment) => payerOf(payment, insurance_invoice_id) === side);

export const isSplit = ({ split_bill_enabled, invoice_id, insurance_invoice_id }: SplitDue) =>
  !!(split_bill_enabled && invoice_id && insurance_invoice_id);

/** Each side of a split bill owes what its own invoice says, and has its own money back once it is void; any other order is its customer's alone. */
export function dueOfSide(order: SplitDue, payments: readonly PaidAmount[] | undefined, side: InvoiceType): DueAmounts {
  const theirs = payments && paymentsOfSide(payments, side, order.insurance_invoice_id);
  if (!isSplit(order)) return wholeDue(order, order.order_status === 'CANCELLED' ? theirs : payments);
  const [invoice, paid_amount] =
    side === 'INSURANCE' ? [order.insurance_invoice, order.paid_amount_insurance] : [order.invoice, order.paid_amount_customer];
  return wholeDue({ order_status: order.order_status, total_invoice_amount: invoice?.total, paid_amount }, theirs);
}

/** A customer's points and a vendor's credit, which are no money. */
const POINTS = ['LOYALTY_POINT', 'CREDIT_POINT'];

/** What is still there of these payments: what was paid back for returned goods is gone, too. */
export function keptOf(payments: readonly PaidAmount[]) {
  const points = sumPayments(payments.filter(({ payment_channel = '' }) => POINTS.includes(payment_channel)));
  const money = sumPayments(payments.filter(({ payment_channel = '' }) => !POINTS.includes(payment_channel)));
  return { money, points, total: round(money + points) };
}
export const keptOfSide = ({ insurance_invoice_id }: SplitDue, payments: readonly PaidAmount[], side: InvoiceType) =>
  keptOf(paymentsOfSide(payments, side, insurance_invoice_id));

/** Money goes back first. What was paid with points beyond it goes back as points, never as money. */
export function payBack(amount: number, kept: { money: number; points: number }) {
  const points = Math.max(0, Math.min(round(amount - Math.max(0, kept.money)), kept.points));
  return { money: round(amount - points), points };
}

/** What of the points that go back can be spent again. Those that have lapsed meanwhile go back last. */
export function pointsBack(points: number, kept: { points: number }, lapsed = 0) {
  const lasting = Math.max(0, Math.min(points, round(kept.points - lapsed)));
  return { lasting, lapsed: round(points - lasting) };
}
