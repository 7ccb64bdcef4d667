import type { InvoiceType } from '../../backend/words';
import { round, toNumber, type Amount } from './rounding';

/** Returned advances are negative. What was paid back for returned goods carries their id and is no payment of the order. */
export interface PaidAmount {
  amount?: Amount;
  invoice_id?: number | string | null;
  order_return_id?: number | string | null;
  payment_channel?: string;
}
export interface OrderDue {
  total_invoice_amount?: Amount;
  discount?: Amount;
  paid_amount?: Amount;
  invoice?: { adjustment?: Amount; discount?: Amount; total?: Amount } | null;
}
/** An order whose bill may be split between its customer and an insurer. */
export interface SplitDue extends OrderDue {
  split_bill_enabled?: boolean;
  invoice_id?: number;
  insurance_invoice_id?: number;
  insurance_invoice?: { total?: Amount } | null;
}
export interface DueAmounts {
  total: number;
  /** Comes off the total. */
  discount: number;
  paid: number;
  due: number;
}

export const paidAmount = (payments: readonly PaidAmount[]): number =>
  round(payments.reduce((sum, { amount, order_return_id }) => (order_return_id ? sum : sum + toNumber(amount)), 0));

/** What an order costs and what is missing, the same on every page. With the payments at hand they count, else the order's own sum. */
export function dueAmounts(order: OrderDue, payments?: readonly PaidAmount[]): DueAmounts {
  const total = toNumber(order.total_invoice_amount) + toNumber(order.invoice?.adjustment);
  const discount = toNumber(order.discount) || toNumber(order.invoice?.discount);
  const paid = payments ? paidAmount(payments) : toNumber(order.paid_amount);
  return { total: round(total), discount: round(discount), paid: round(paid), due: round(total - discount - paid) };
}

/**
 * The payments of one side of a split bill, whose total is its own invoice's. What was paid before there was an invoice is the
 * customer's.
 */
export const paymentsOfSide = <P extends PaidAmount>(payments: readonly P[], side: InvoiceType, insurance_invoice_id: Amount): P[] =>
  payments.filter(({ invoice_id }) => (!!invoice_id && String(invoice_id) === String(insurance_invoice_id)) === (side === 'INSURANCE'));

export const isSplit = ({ split_bill_enabled, invoice_id, insurance_invoice_id }: SplitDue) =>
  !!(split_bill_enabled && invoice_id && insurance_invoice_id);

/** Each side of a split bill owes what its own invoice says; any other order is its customer's alone. */
export function dueOfSide(order: SplitDue, payments: readonly PaidAmount[], side: InvoiceType): DueAmounts {
  if (!isSplit(order)) return dueAmounts(order, payments);
  const invoice = side === 'INSURANCE' ? order.insurance_invoice : order.invoice;
  return dueAmounts({ total_invoice_amount: invoice?.total }, paymentsOfSide(payments, side, order.insurance_invoice_id));
}

/** What the garage still has of one side's payments: what was paid back for returned goods is gone, too. */
export function keptOfSide(order: SplitDue, payments: readonly PaidAmount[], side: InvoiceType) {
  const own = isSplit(order) ? paymentsOfSide(payments, side, order.insurance_invoice_id) : payments;
  const sum = (isMeant: (channel?: string) => boolean) =>
    round(own.reduce((all, { amount, payment_channel }) => (isMeant(payment_channel) ? all + toNumber(amount) : all), 0));
  const points = sum((channel) => channel === 'LOYALTY_POINT');
  const money = sum((channel) => channel !== 'LOYALTY_POINT');
  return { money, points, total: round(money + points) };
}

/** Money goes back first. What was paid with points beyond it goes back as points, never as money. */
export function payBack(amount: number, kept: { money: number; points: number }) {
  const points = Math.max(0, Math.min(round(amount - Math.max(0, kept.money)), kept.points));
  return { money: round(amount - points), points };
}
