import { toLocalTimeInStandardFormat } from '#core/words/dates';
import { text } from '#core/words/text';
import { newUuid } from '#core/backend/uuid';
import type { Order } from '#backend/orders';
import type { Payment } from '#backend/payments';
import type { InvoiceType } from '#backend/value-types';
import { dueOfSide, isSplit } from '#rules/money/due';
import { isPastTerm, type Terms } from '#rules/money/overdue';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { insuranceInvoiceNumber, invoiceNumber } from '#rules/orders/invoice-number';

/** How many orders can be paid at once. */
export const MAX_ORDERS = 50;

/** An order for which the customer, or the insurer, still has to pay. */
export interface Due {
  order_id: number;
  order: Order;
  due: number;
  /** What this page has already paid without getting a response. */
  own?: number;
  /** The invoice that is paid. */
  invoice_id?: number;
  /** The label and number of that invoice. */
  billed_as?: { label: string; number?: number };
  /** In UTC. */
  billed_at?: string;
}

/** `sent`: the payments from this page that got no response. */
export function dueOf(order: Order, side: InvoiceType, sent: readonly Payment[] = []): Due {
  const { order_id, invoice, insurance_invoice, invoice_id, insurance_invoice_id, payments = [] } = order;
  const [bill, id, billed_as] =
    side === 'INSURANCE'
      ? [insurance_invoice, insurance_invoice_id, { label: text('Insurance invoice'), number: insuranceInvoiceNumber(order) }]
      : [invoice, invoice_id, { label: text('Invoice'), number: invoiceNumber(order) }];
  const own = sumOf(payments.filter(({ uuid }) => sent.some((payment) => payment.uuid === uuid)).map(({ amount }) => amount));
  return { order_id, order, due: dueOfSide(order, payments, side).due, own, invoice_id: id, billed_as, billed_at: bill?.created_at };
}

/** What was due before the payments from this page. */
const dueBefore = ({ due, own = 0 }: Due) => round(due + own);

/** The order after its payment from this page turned out to be stored. */
export function withOwn(due: Due, sent: readonly Payment[]): Due {
  const own = sent.find(({ order_id }) => order_id === due.order_id)?.amount;
  return own ? { ...due, due: round(dueBefore(due) - own), own } : due;
}

/** The payment for a selected order, for all or a part of what is due. */
export interface Share {
  /** As typed. */
  amount: Amount;
  /** What was due when the order was selected, regardless of payments from this page that got no response. */
  due: number;
  /** The payment's idempotency key. Another amount gets a new one. */
  uuid: string;
}
/** By order id, in the order in which they were selected. */
export type Shares = ReadonlyMap<number, Share>;

/** The fields that apply to the payments of all orders. */
export interface DuesForm {
  method_id?: number;
  reference_number?: string;
  day?: string;
}

const newShare = (due: Due, amount: Amount = due.due): Share => ({ amount, due: dueBefore(due), uuid: newUuid() });

const cents = (amount: Amount) => Math.round(round(toNumber(amount)) * 100);
export const sumOf = (amounts: Iterable<Amount>) => [...amounts].reduce<number>((sum, amount) => sum + cents(amount), 0) / 100;

/** Selects an order with everything that is due, or deselects it. */
export function toggleDue(shares: Shares, due: Due): Shares {
  const next = new Map(shares);
  if (!next.delete(due.order_id)) next.set(due.order_id, newShare(due));
  return next;
}

/** Selects further orders from the top of the list, up to the limit. */
export function selectMore(shares: Shares, dues: readonly Due[]): Shares {
  const others = dues.filter(({ order_id }) => !shares.has(order_id)).slice(0, MAX_ORDERS - shares.size);
  return new Map([...shares, ...others.map((due) => [due.order_id, newShare(due)] as const)]);
}

export function amountError(amount: Amount, due: number): string | undefined {
  if (toNumber(amount) < 0) return text('Paid amount cannot be negative');
  return toNumber(amount) > due ? text('Amount paid cannot be greater than due amount') : undefined;
}

/** Entering an amount selects the order. An invalid amount counts as 0. */
export function withAmount(shares: Shares, due: Due, typed: Amount): Shares {
  const { order_id } = due;
  const amount = amountError(typed, due.due) ? 0 : typed;
  const isNew = !shares.has(order_id);
  if (isNew && (!toNumber(amount) || shares.size >= MAX_ORDERS)) return shares;
  return new Map(shares).set(order_id, newShare(due, amount));
}

/** Without the orders that are no longer listed, or for which another amount is due by now. */
export const stillDue = (shares: Shares, dues: readonly Due[]): Shares => {
  const latest = new Map(dues.map((due) => [due.order_id, dueBefore(due)]));
  return new Map([...shares].filter(([order_id, { due }]) => latest.get(order_id) === due));
};

/** Whether these payments settle the orders. The backend completes an order if less than 1 is due. */
export const isPaidBy = (payments: readonly Payment[], shares: Iterable<[number, Share]>): boolean =>
  [...shares].every(([id, { due }]) => payments.some(({ order_id, amount }) => order_id === id && round(due - amount) < 1));

/**
 * New payments of the same amounts, in addition to those that are already `stored`. A share isn't changed if more was typed than is left,
 * or if a colleague has recorded a payment, too. `stillDue` then removes it.
 */
export function repeatedShares(shares: Shares, stored: readonly Pick<Payment, 'order_id' | 'amount'>[], dues: readonly Due[]): Shares {
  const paid = new Map(stored.map(({ order_id, amount }) => [order_id, amount]));
  const latest = new Map(dues.map((due) => [due.order_id, due]));
  return new Map(
    [...shares].map(([order_id, selected]) => {
      const latestDue = latest.get(order_id);
      const isPayable = latestDue?.due === round(selected.due - (paid.get(order_id) ?? 0)) && !amountError(selected.amount, latestDue.due);
      return [order_id, isPayable ? newShare(latestDue, selected.amount) : selected];
    }),
  );
}

/** What a customer leaves unpaid and won't be asked for again, because the backend completes orders if less than 1 is due on each side. */
export function writtenOff(shares: Shares, dues: readonly Due[]): number {
  const remainders = dues.flatMap(({ order_id, order, due }) => {
    const paid = cents(shares.get(order_id)?.amount) / 100;
    const isInsurerDone = !isSplit(order) || dueOfSide(order, order.payments ?? [], 'INSURANCE').due < 1;
    return paid > 0 && isInsurerDone ? round(due - paid) : [];
  });
  return sumOf(remainders.filter((rest) => rest < 1));
}

/** One payment for each selected order with an amount. */
export const paymentsOf = (
  shares: Shares,
  dues: readonly Due[],
  common: Pick<Payment, 'payment_channel' | 'transaction_date' | 'reference_number' | 'user_id'>,
): Payment[] => {
  const bills = new Map(dues.map(({ order_id, invoice_id }) => [order_id, invoice_id]));
  return [...shares]
    .filter(([, { amount }]) => cents(amount) > 0)
    .map(([order_id, { amount, uuid }]) => ({
      order_id,
      invoice_id: bills.get(order_id),
      uuid,
      amount: cents(amount) / 100,
      transaction_status: 'SUCCESS',
      ...common,
    }));
};

/** Uses the garage's time zone. */
export function isOverdue({ billed_at }: Due, terms: Terms, now: string, zone: string | undefined): boolean {
  const [from, to] = [billed_at, now].map((time) => toLocalTimeInStandardFormat(time, zone) ?? undefined);
  return isPastTerm(from, to!, terms);
}
