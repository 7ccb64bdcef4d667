import type { PointsReason } from '#backend/discounts';
import { round } from '#rules/money/rounding';
import { returnedQuantities } from '#rules/orders/returned';
import { CodeUse, DiscountCode } from './discount-codes';
import { change, zoneOf, type Call } from './engine/call';
import { addHours, localToUtc, utcNow, utcToLocal } from './engine/times';
import { earnLapsing, lapsedOf, takePoints } from './lapsing-points';
import { totals } from './money';
import { BILLED, linesOf, Order, OrderReturn } from './records/orders';
import { balanceOf, movePoints } from './wallets';

/** The terms of the order's discount code: those stored with the order, otherwise the current ones. */
function termsOf({ store }: Call, { discount_code_id, whole_discount }: Order) {
  const code = discount_code_id ? store.get(DiscountCode, discount_code_id) : undefined;
  return code && (whole_discount ?? code);
}

/** The cashback that an order earns with its code when it is paid. */
function earnedCashback(call: Call, order: Order): number {
  const terms = termsOf(call, order);
  if (!terms?.is_discount_in_loyalty) return 0;
  const { total } = totals(linesOf(order));
  const { loyalty_discount_type, loyalty_discount_value: value = 0, max_cashback, loyalty_minimum_order_amount = 0 } = terms;
  if (total < loyalty_minimum_order_amount) return 0;
  const cashback = loyalty_discount_type === 'PERCENTAGE' ? (total * value) / 100 : value;
  return round(Math.min(cashback, max_cashback || cashback));
}

/** In days. Users who enter such a long time mean that the cashback never expires. */
const HUNDRED_YEARS = 36_500;

/** The end of the last day on which cashback that is earned now can be spent. Undefined if it never expires. */
function expiryTime(call: Call, order: Order): string | undefined {
  const { loyalty_validity: days = 0 } = termsOf(call, order) ?? {};
  const today = utcToLocal(utcNow(), zoneOf(call)).slice(0, 10);
  return days && days < HUNDRED_YEARS ? localToUtc(addHours(`${today}T23:59:59`, 24 * days), zoneOf(call)) : undefined;
}

/** The share of the order's value that wasn't returned, from 0 to 1. */
function unreturnedShare({ store }: Call, order: Order): number {
  const lines = linesOf(order);
  const returned = returnedQuantities(lines, store.all(OrderReturn, { parent_order_id: order.order_id }).flatMap(linesOf));
  const kept = lines.map((line, index) => ({ ...line, quantity: (line.quantity ?? 0) - returned[index]! }));
  const { total } = totals(lines);
  // a free order can earn points as well
  return total ? totals(kept).total / total : Number(kept.some(({ quantity }) => quantity > 0));
}

/**
 * Adjusts the customer's points to what the order has earned for the items that weren't returned. Points that were already spent can't be
 * taken back. They count as received if the order earns cashback again. Expired points aren't taken back either.
 */
function adjustPoints(call: Call, order: Order, use: CodeUse, reason: PointsReason): void {
  const { customer_id = order.customer_id, cashback_amount: received = 0, cashback_earned = received } = use;
  const due = round(cashback_earned * unreturnedShare(call, order));
  const balance = balanceOf(call, customer_id);
  const remaining = Math.max(due, round(received - lapsedOf(call, order.order_id)));
  const points = due > received ? round(due - received) : Math.max(round(due - remaining), -balance);
  movePoints(call, { ...order, customer_id }, points, points < 0 ? reason : undefined);
  if (points < 0) takePoints(call, customer_id, -points, order.order_id);
  else if (points) earnLapsing(call, { customer_id, order_id: order.order_id, points, last_time: expiryTime(call, order) });
  change(call, CodeUse, use, { customer_id, cashback_earned, cashback_amount: round(received + points) });
}

const useOf = ({ store }: Call, { order_id }: Order) => store.all(CodeUse, { order_id })[0];

/** Adds the cashback of a paid order to the customer's wallet. */
export function payCashback(call: Call, order: Order): void {
  const use = useOf(call, order);
  const { customer_id } = order;
  if (use) adjustPoints(call, order, { ...use, customer_id, cashback_earned: earnedCashback(call, order) }, 'INVOICE_CHANGED');
}

/** Takes back the cashback of an order whose invoice is no longer valid. */
export function takeCashback(call: Call, order: Order): void {
  const use = useOf(call, order);
  if (use?.cashback_amount) adjustPoints(call, order, { ...use, cashback_earned: 0 }, 'INVOICE_CHANGED');
}

/** Takes back the share of the cashback that was earned with returned items. */
export function shareCashback(call: Call, order: Order): void {
  const use = useOf(call, order);
  if (use?.cashback_amount) adjustPoints(call, order, use, 'ITEMS_RETURNED');
}

/**
 * Called when points have returned to the wallet of the order's customer. Takes back cashback that couldn't be taken back earlier, because
 * it had been spent.
 */
export function takeOwedCashback(call: Call, { customer_id }: Order): void {
  for (const use of call.store.all(CodeUse, { customer_id })) {
    const order = use.cashback_amount && call.store.get(Order, use.order_id!);
    if (order) adjustPoints(call, order, use, BILLED.includes(order.order_status ?? '') ? 'ITEMS_RETURNED' : 'INVOICE_CHANGED');
  }
}
