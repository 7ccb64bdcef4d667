import { toLocalTimeInStandardFormat } from '#core/words/dates';
import { text } from '#core/words/text';
import { newUuid } from '#core/backend/uuid';
import type { Order } from '#backend/orders';
import type { Payment } from '#backend/payments';
import type { InvoiceType } from '#backend/words';
import { dueOfSide, isSplit } from '#rules/money/due';
import { isPastTerm, type Terms } from '#rules/money/overdue';
import { round, toNumber, type Amount } from '#rules/money/rounding';
import { insuranceInvoiceNumber, invoiceNumber } from '#rules/orders/invoice-number';

/** So many orders can be paid at once. */
export const MAX_ORDERS = 50;

/** An order of which one side of the bill is unpaid. */
export interface Due {
  order_id: number;
  order: Order;
  due: number;
  /** What this page has paid of it without getting an answer. */
  own?: number;
  /** The bill that a payment settles. */
  invoice_id?: number;
  /** What stands on that bill. */
  billed_as?: { label: string; number?: number };
  /** In UTC. */
  billed_at?: string;
}

/** `sent`: the payments from here of which no answer came. */
export function dueOf(order: Order, side: InvoiceType, sent: readonly Payment[] = []): Due {
  const { order_id, invoice, insurance_invoice, invoice_id, insurance_invoice_id, payments = [] } = order;
  const [bill, id, billed_as] =
    side === 'INSURANCE'
      ? [insurance_invoice, insurance_invoice_id, { label: text('Insurance invoice'), number: insuranceInvoiceNumber(order) }]
      : [invoice, invoice_id, { label: text('Invoice'), number: invoiceNumber(order) }];
  const own = sumOf(payments.filter(({ uuid }) => sent.some((payment) => payment.uuid === uuid)).map(({ amount }) => amount));
  return { order_id, order, due: dueOfSide(order, payments, side).due, own, invoice_id: id, billed_as, billed_at: bill?.created_at };
}

/** What is owed when nobody else pays or changes anything. */
const owed = ({ due, own = 0 }: Due) => round(due + own);

/** The order once it is known that what was sent of it is stored. */
export function withOwn(due: Due, sent: readonly Payment[]): Due {
  const own = sent.find(({ order_id }) => order_id === due.order_id)?.amount;
  return own ? { ...due, due: round(owed(due) - own), own } : due;
}

/** An order that is to be paid, wholly or in part. */
export interface Share {
  /** As typed. */
  amount: Amount;
  /** What the order owed when it was chosen, beside what was paid from here without an answer. */
  due: number;
  /** The mark of this payment with this amount: sent again, it is stored once. */
  uuid: string;
}
/** By order, in the order in which they were chosen. */
export type Shares = ReadonlyMap<number, Share>;

/** What holds for the payments of all orders. */
export interface DuesForm {
  method_id?: number;
  reference_number?: string;
  day?: string;
}

const share = (due: Due, amount: Amount = due.due): Share => ({ amount, due: owed(due), uuid: newUuid() });

const cents = (amount: Amount) => Math.round(round(toNumber(amount)) * 100);
export const sumOf = (amounts: Iterable<Amount>) => [...amounts].reduce<number>((sum, amount) => sum + cents(amount), 0) / 100;

/** Chooses an order with all that it owes, or leaves it out again. */
export function toggled(shares: Shares, due: Due): Shares {
  const next = new Map(shares);
  if (!next.delete(due.order_id)) next.set(due.order_id, share(due));
  return next;
}

/** Adds the first orders to those that are chosen, until there are as many as can be paid at once. */
export function filled(shares: Shares, dues: readonly Due[]): Shares {
  const others = dues.filter(({ order_id }) => !shares.has(order_id)).slice(0, MAX_ORDERS - shares.size);
  return new Map([...shares, ...others.map((due) => [due.order_id, share(due)] as const)]);
}

export function amountError(amount: Amount, due: number): string | undefined {
  if (toNumber(amount) < 0) return text('Paid amount cannot be negative');
  return toNumber(amount) > due ? text('Amount paid cannot be greater than due amount') : undefined;
}

/** An amount chooses its order by itself. A wrong one counts as nothing. */
export function withAmount(shares: Shares, due: Due, typed: Amount): Shares {
  const { order_id } = due;
  const amount = amountError(typed, due.due) ? 0 : typed;
  const isNew = !shares.has(order_id);
  if (isNew && (!toNumber(amount) || shares.size >= MAX_ORDERS)) return shares;
  return new Map(shares).set(order_id, share(due, amount));
}

/** Without the orders that are no longer listed, or owe something else by now. */
export const stillDue = (shares: Shares, dues: readonly Due[]): Shares => {
  const latest = new Map(dues.map((due) => [due.order_id, owed(due)]));
  return new Map([...shares].filter(([order_id, { due }]) => latest.get(order_id) === due));
};

/** Whether these payments leave nothing of the orders: the backend ends one of which less than 1 is missing. */
export const isPaidBy = (payments: readonly Payment[], shares: Iterable<[number, Share]>): boolean =>
  [...shares].every(([id, { due }]) => payments.some(({ order_id, amount }) => order_id === id && round(due - amount) < 1));

/**
 * The same amounts beside payments that were stored of the same orders, as payments of their own. Where more is typed than these have left,
 * or somebody else has paid, too, a share stays as it is: it is due no longer.
 */
export function besides(shares: Shares, stored: readonly Pick<Payment, 'order_id' | 'amount'>[], dues: readonly Due[]): Shares {
  const paid = new Map(stored.map(({ order_id, amount }) => [order_id, amount]));
  const latest = new Map(dues.map((due) => [due.order_id, due]));
  return new Map(
    [...shares].map(([order_id, one]) => {
      const left = latest.get(order_id);
      const isLeft = left?.due === round(one.due - (paid.get(order_id) ?? 0)) && !amountError(one.amount, left.due);
      return [order_id, isLeft ? share(left, one.amount) : one];
    }),
  );
}

/** What a customer leaves unpaid of orders that end all the same: the backend ends those of which less than 1 is missing on each side. */
export function writtenOff(shares: Shares, dues: readonly Due[]): number {
  const rests = dues.flatMap(({ order_id, order, due }) => {
    const paid = cents(shares.get(order_id)?.amount) / 100;
    const isInsurerDone = !isSplit(order) || dueOfSide(order, order.payments ?? [], 'INSURANCE').due < 1;
    return paid > 0 && isInsurerDone ? round(due - paid) : [];
  });
  return sumOf(rests.filter((rest) => rest < 1));
}

/** One payment for each chosen order with an amount. */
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

/** By the garage's clock. */
export function isOverdue({ billed_at }: Due, terms: Terms, now: string, zone: string | undefined): boolean {
  const [from, to] = [billed_at, now].map((time) => toLocalTimeInStandardFormat(time, zone) ?? undefined);
  return isPastTerm(from, to!, terms);
}
