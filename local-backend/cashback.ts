import type { PointsReason } from '#backend/discounts';
import { round } from '#rules/money/rounding';
import { returnedOf } from '#rules/orders/returned';
import { CodeUse, DiscountCode } from './discount-codes';
import { change, zoneOf, type Call } from './engine/call';
import { later, localToUtc, utcNow, utcToLocal } from './engine/times';
import { earnLapsing, lapsedOf, takeFirst } from './lapsing-points';
import { totals } from './money';
import { BILLED, linesOf, Order as orders, OrderReturn, type Order } from './records/orders';
import { balanceOf, movePoints } from './wallets';

/** The terms on which an order has its code. */
function termsOf({ store }: Call, { discount_code_id, whole_discount }: Order) {
  const code = discount_code_id ? store.get(DiscountCode, discount_code_id) : undefined;
  return code && (whole_discount ?? code);
}

/** What a paid order brings its customer by its code. */
function earned(call: Call, order: Order): number {
  const terms = termsOf(call, order);
  if (!terms?.is_discount_in_loyalty) return 0;
  const { total } = totals(linesOf(order));
  const { loyalty_discount_type, loyalty_discount_value: value = 0, max_cashback, loyalty_minimum_order_amount = 0 } = terms;
  if (total < loyalty_minimum_order_amount) return 0;
  const cashback = loyalty_discount_type === 'PERCENTAGE' ? (total * value) / 100 : value;
  return round(Math.min(cashback, max_cashback || cashback));
}

/** Whoever types as many days means that the cashback has no end. */
const HUNDRED_YEARS = 36_500;

/** The end of the last day on which cashback that is given now can be spent, if there is one. */
function lastTime(call: Call, order: Order): string | undefined {
  const { loyalty_validity: days = 0 } = termsOf(call, order) ?? {};
  const today = utcToLocal(utcNow(), zoneOf(call)).slice(0, 10);
  return days && days < HUNDRED_YEARS ? localToUtc(later(`${today}T23:59:59`, 24 * days), zoneOf(call)) : undefined;
}

/** The share of an order, by what it cost, that hasn't come back. */
function keptShare({ store }: Call, order: Order): number {
  const lines = linesOf(order);
  const returned = returnedOf(lines, store.all(OrderReturn, { parent_order_id: order.order_id }).flatMap(linesOf));
  const kept = lines.map((line, index) => ({ ...line, quantity: (line.quantity ?? 0) - returned[index]! }));
  const { total } = totals(lines);
  // an order may cost nothing and earn points all the same
  return total ? totals(kept).total / total : Number(kept.some(({ quantity }) => quantity > 0));
}

/**
 * Brings the customer's wallet to what an order has earned, for the goods that didn't come back. Points that are spent already can't be
 * taken back: they count as given when the order earns anew. So do those that have lapsed, which aren't taken once more.
 */
function settle(call: Call, order: Order, use: CodeUse, reason: PointsReason): void {
  const { customer_id = order.customer_id, cashback_amount: input = 0, cashback_earned = input } = use;
  const due = round(cashback_earned * keptShare(call, order));
  const balance = balanceOf(call, customer_id);
  const left = Math.max(due, round(input - lapsedOf(call, order.order_id)));
  const points = due > input ? round(due - input) : Math.max(round(due - left), -balance);
  movePoints(call, { ...order, customer_id }, points, points < 0 ? reason : undefined);
  if (points < 0) takeFirst(call, customer_id, -points, order.order_id);
  else if (points) earnLapsing(call, { customer_id, order_id: order.order_id, points, last_time: lastTime(call, order) });
  change(call, CodeUse, use, { customer_id, cashback_earned, cashback_amount: round(input + points) });
}

const useOf = ({ store }: Call, { order_id }: Order) => store.all(CodeUse, { order_id })[0];

/** Once an order is paid, a code with cashback puts some of it into the customer's wallet. */
export function payCashback(call: Call, order: Order): void {
  const use = useOf(call, order);
  const { customer_id } = order;
  if (use) settle(call, order, { ...use, customer_id, cashback_earned: earned(call, order) }, 'INVOICE_CHANGED');
}

/** An order whose invoice holds no longer has earned nothing. */
export function takeCashback(call: Call, order: Order): void {
  const use = useOf(call, order);
  if (use?.cashback_amount) settle(call, order, { ...use, cashback_earned: 0 }, 'INVOICE_CHANGED');
}

/** Items that came back take their share of the cashback with them. */
export function shareCashback(call: Call, order: Order): void {
  const use = useOf(call, order);
  if (use?.cashback_amount) settle(call, order, use, 'ITEMS_RETURNED');
}

/**
 * Points came back into the wallet of an order's customer. Whichever order had to give back what it earned while that was spent takes it
 * now.
 */
export function takeOwed(call: Call, { customer_id }: Order): void {
  for (const use of call.store.all(CodeUse, { customer_id })) {
    const order = use.cashback_amount && call.store.get(orders, use.order_id!);
    if (order) settle(call, order, use, BILLED.includes(order.order_status ?? '') ? 'ITEMS_RETURNED' : 'INVOICE_CHANGED');
  }
}
