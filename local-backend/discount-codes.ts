import type * as app from '#backend/discounts';
import { isUsedUp, refusedCode, type CodeRefusal } from '#rules/codes/checks';
import { withOwnDiscount, redistributeDiscount, orderDiscountOf } from '#rules/codes/redistribute-discount';
import { discountOfCode } from '#rules/codes/stored-code';
import { round } from '#rules/money/rounding';
import { rowsFromLines, type OrderLines } from '#rules/orders/cart';
import { linesWithReturns } from '#rules/orders/returned';
import { list, page, type Requests } from './engine/answers';
import { add, change, find, zoneOf, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, contains, where, type Filters } from './engine/filters';
import { search } from './engine/search';
import {
  flag,
  flags,
  ignored,
  defineRecord,
  listOf,
  number,
  numbers,
  read,
  text,
  texts,
  times,
  type RecordOf,
  type StoresAll,
} from './engine/records';
import { localToUtc, utcNow, weekday } from './engine/times';
import { sum } from './money';
import { Appointment } from './records/appointments';
import { Part, Service } from './records/catalogue';
import { codeTerms, promotionRule, type PromotionRule } from './records/code-terms';
import { Customer } from './records/customers';
import { billedLines, linesOf, Order, partLine, serviceLine, type Line, type ServiceLine } from './records/orders';

export const DiscountCode = defineRecord(
  'discount code',
  'discount_code_id',
  {
    ...codeTerms,
    ...texts('discount_code type promotion_name description'),
    ...flags('status publish_to_portal life_time unlimited is_customer_selection_checked'),
    ...numbers('max_usage_count group_id assigned_to_user'),
    ...times('valid_from valid_till'),
    applicable_days: listOf(text),
    customer_ids: listOf(number),
  },
  {},
  ['discount_code'],
) satisfies StoresAll<Omit<app.DiscountCode, 'used_count'>>;
type DiscountCode = RecordOf<typeof DiscountCode>;

/**
 * An order that uses a code. `cashback_earned` is what the order earned when it was paid, `cashback_amount` what the customer has received
 * and not given back.
 */
export const CodeUse = defineRecord(
  'use of a code',
  'id',
  {},
  numbers('discount_code_id order_id customer_id cashback_amount cashback_earned'),
);
export type CodeUse = RecordOf<typeof CodeUse>;

const usesOf = ({ store }: Call, { discount_code_id }: DiscountCode) => store.all(CodeUse, { discount_code_id });
const codeView = ({ garage_id, ...code }: DiscountCode, call: Call) => ({
  ...code,
  garage_id: [garage_id],
  used_count: usesOf(call, code).length,
});

/** Stores which code an order uses. Cancelled orders don't count as uses. */
export function countUse(call: Call, { order_id, order_status, discount_code_id }: Order): void {
  const usedCodeId = (order_status !== 'CANCELLED' && discount_code_id) || undefined;
  const [use] = call.store.all(CodeUse, { order_id });
  if (use?.discount_code_id === usedCodeId) return;
  if (!use) add(call, CodeUse, { order_id, discount_code_id: usedCodeId });
  // the customer's cashback stays recorded, even if the order has another code or none now
  else if (usedCodeId || use.cashback_amount) change(call, CodeUse, use, { discount_code_id: usedCodeId, created_at: utcNow() });
  else call.store.remove(use.id);
}

/** Refuses a text that another code has already. */
function checkText(call: Call, { discount_code = '' }: Partial<DiscountCode>, stored?: DiscountCode): void {
  const duplicate = findByText(call, discount_code);
  if (duplicate && duplicate.discount_code_id !== stored?.discount_code_id) throw new Refusal('This discount code already exists');
}
const findByText = (call: Call, query = '') =>
  search(DiscountCode)(call).find(({ discount_code = '' }) => discount_code.toLowerCase() === query.trim().toLowerCase());

function createCode(call: Call) {
  const input = DiscountCode.read(call.body);
  checkText(call, input);
  return codeView(add(call, DiscountCode, { type: 'COUPON', ...input }), call);
}
function updateCode(call: Call) {
  const stored = find(call, DiscountCode, call.params['id']);
  const input = DiscountCode.read(call.body);
  checkText(call, input, stored);
  return codeView(change(call, DiscountCode, stored, input), call);
}

const isForCustomer = ({ customer_ids = [] }: DiscountCode, customer_id: number | undefined) =>
  !customer_ids.length || customer_ids.includes(customer_id ?? 0);
const filters: Filters<DiscountCode> = {
  discount_code_id: among('discount_code_id'),
  discount_code: contains('discount_code', 'promotion_name'),
  customer_id: where((code, input) => isForCustomer(code, Number(input))),
  remove_expired: where(({ status, valid_till }) => !!status && (!valid_till || valid_till >= utcNow())),
};
const codes = search(DiscountCode, {
  ...filters,
  type: where(
    ({ type, is_discount_in_loyalty }, input) =>
      input === 'ALL' || ((input === 'LOYALTY') === !!is_discount_in_loyalty && type !== 'PROMOTION'),
  ),
});
const promotions = search(DiscountCode, { ...filters, type: where(({ type }, input) => input === 'ALL' || type === input) });

const REFUSALS: Record<CodeRefusal, string> = {
  inactive: 'This code is not active',
  early: 'This code is not valid yet',
  expired: 'This code has expired',
  weekday: 'This code does not apply on this day',
  uses: 'You have exhausted all discount code',
  customer: 'Discount code not applicable for you',
  minimum: 'Total estimate must be greater than Minimum order value for Coupon code',
  value: 'Discount code is not applicable as discount value is higher than order value',
  cashbackMinimum: 'Total estimate must be greater than minimum order value for Loyalty cashback',
};
interface Use {
  customer_id?: number;
  /** Without an amount, conditions on it aren't checked. */
  total_order_amount?: number;
  time?: string;
}
function findRefusalReason(call: Call, code: DiscountCode, { customer_id, total_order_amount: value = Infinity, time = utcNow() }: Use) {
  const used_count = usesOf(call, code).length;
  return refusedCode({ ...code, used_count }, { time, weekday: weekday(time, zoneOf(call)), customer_id, value });
}
function checkCode(call: Call, code: DiscountCode, use: Use): void {
  const refusalReason = findRefusalReason(call, code, use);
  if (refusalReason) throw new Refusal(REFUSALS[refusalReason]);
}

/** Refuses a code that isn't valid for the order. A code that the order already has, or was booked with, stays valid. */
export function checkOrderCode(call: Call, input: Partial<Order>, before?: Order): void {
  const { discount_code_id, appointment_id, customer_id = before?.customer_id } = input;
  if (!discount_code_id || discount_code_id === before?.discount_code_id) return;
  const appointment = appointment_id ? call.store.get(Appointment, appointment_id) : undefined;
  const code = find(call, DiscountCode, discount_code_id);
  if (appointment?.discount_code_id !== discount_code_id) checkCode(call, code, { customer_id });
}

/** Refuses a code that isn't valid for the appointment. It may have ended while the user was booking. */
export function checkBookedCode(call: Call, { discount_code_id, customer_id, scheduled_date }: Partial<Appointment>): void {
  if (discount_code_id) checkCode(call, find(call, DiscountCode, discount_code_id), { customer_id, time: scheduled_date });
}

/** Refuses to reopen a cancelled order if other orders have used up its code in the meantime. */
export function checkReopening(call: Call, { discount_code_id }: Order): void {
  const code = discount_code_id ? call.store.get(DiscountCode, discount_code_id) : undefined;
  if (code && isUsedUp({ ...code, used_count: usesOf(call, code).length })) throw new Refusal(REFUSALS.uses);
}

/** Whether a line matches one side of a promotion rule: an item number, a category, or "0" for any item of the type. */
const matchesItem =
  (call: Call, type = '', name = '') =>
  (line: Line): boolean => {
    const isPart = 'part_id' in line;
    if (isPart !== type.startsWith('PART')) return false;
    if (type.endsWith('CATEGORY')) {
      const master = isPart ? call.store.get(Part, line.part_id!) : call.store.get(Service, (line as ServiceLine).service_id!);
      return master?.component_category === name;
    }
    return name === '0' || name === (isPart ? line.part_number : (line as ServiceLine).service_number);
  };

/**
 * Applies a promotion such as "buy two, get one for half the price". If only a part of a line's quantity is discounted, the line gets the
 * average discount.
 */
function applyRule<L extends Line>(call: Call, rule: PromotionRule, all: Line[], lines: L[]): L[] {
  const isBought = matchesItem(call, rule.buy_type, rule.buy_item_number);
  const isGift = matchesItem(call, rule.get_type, rule.get_item_number);
  const count = (selected: Line[]) => sum(selected.map(({ quantity }) => quantity));
  const { get_quantity = 1, discount = 0 } = rule;
  // a rule for any item has no quantity, but at least one item must be bought
  const buy_quantity = rule.buy_quantity || 1;
  if (count(all.filter(isBought)) < buy_quantity) return lines;
  // an item that counts as bought can't be the discounted one as well
  let atFullPrice = Math.max(0, buy_quantity - count(all.filter((line) => isBought(line) && !isGift(line))));
  let remaining = get_quantity;
  return lines.map((line) => {
    const { quantity = 1 } = line;
    if (!isGift(line) || !quantity) return line;
    const atFullPriceHere = Math.min(atFullPrice, quantity);
    const discounted = Math.min(remaining, quantity - atFullPriceHere);
    atFullPrice -= atFullPriceHere;
    remaining -= discounted;
    return discounted ? { ...line, discount: round((discount * discounted) / quantity, 4) } : line;
  });
}

/** The lines of a changed order, with the discount on the whole order distributed again. */
export function redistributeDiscounts(call: Call, order: Order): Pick<Order, 'services_break_up' | 'parts_break_up'> {
  const { services_break_up = [], parts_break_up = [], whole_discount: wholeDiscount } = order;
  if (!wholeDiscount) return { services_break_up, parts_break_up };
  const { promotion_rule: rule } = wholeDiscount;
  const billed = linesWithReturns(linesOf(order), billedLines(call, order));
  if (!rule) {
    const share = redistributeDiscount(linesOf(order), wholeDiscount, billed);
    return { services_break_up: services_break_up.map(share), parts_break_up: parts_break_up.map(share) };
  }
  const all = linesOf(order).map(withOwnDiscount);
  const share = <L extends Line>(lines: L[]): L[] => {
    const ownLines = lines.map(withOwnDiscount);
    // a line keeps its own discount if that is at least as high as the promotion's
    return applyRule(call, rule, all, ownLines).map((line, index) => {
      if (billed.includes(lines[index]!)) return lines[index]!;
      const { discount: own_discount = 0 } = ownLines[index]!;
      return (line.discount ?? 0) > own_discount ? { ...line, own_discount } : ownLines[index]!;
    });
  };
  return { services_break_up: share(services_break_up), parts_break_up: share(parts_break_up) };
}

const cart = {
  services_break_up: listOf(serviceLine),
  parts_break_up: listOf(partLine),
  ...numbers('customer_id discount_code_id total_order_amount'),
  appointment_date: text,
  /** The order is already stored with this code and keeps it. */
  is_update: flag,
  promotion_rule: promotionRule,
  ...ignored('time_zone'),
};

function applyPromotion(call: Call) {
  const requested = read(cart, call.body);
  const code = find(call, DiscountCode, requested.discount_code_id);
  const { appointment_date, customer_id, is_update, total_order_amount } = requested;
  const time = appointment_date ? localToUtc(appointment_date, zoneOf(call)) : utcNow();
  if (!is_update) checkCode(call, code, { time, customer_id, total_order_amount });
  const { services_break_up = [], parts_break_up = [] } = requested;
  const rule = (is_update && requested.promotion_rule) || code.promotion_rule;
  if (!rule) return { services_break_up, parts_break_up };
  const all = linesOf(requested);
  return { services_break_up: applyRule(call, rule, all, services_break_up), parts_break_up: applyRule(call, rule, all, parts_break_up) };
}

/** The promotions that a customer gets by buying this item. */
function suggest(call: Call) {
  const members = {
    ...texts('buy_type part_number service_number'),
    ...numbers('customer_id part_id service_id buy_quantity'),
    ...ignored('group_id time_zone'),
  };
  const { buy_type = '', customer_id, ...line } = read(members, call.body);
  return promotions(call).flatMap((code) => {
    const { promotion_rule: rule } = code;
    if (!rule?.buy_type?.startsWith(buy_type) || findRefusalReason(call, code, { customer_id })) return [];
    return matchesItem(call, rule.buy_type, rule.buy_item_number)(line) ? [rule] : [];
  });
}

/** Unit prices in orders never include tax. */
const WITHOUT_TAX = { isGstActive: false, serviceTaxInclusive: false, partTaxInclusive: false };

function useView({ order_id, discount_code_id, created_at, cashback_amount }: RecordOf<typeof CodeUse>, { store }: Call) {
  const order = store.get(Order, order_id!)!;
  const { services, parts } = rowsFromLines(order as OrderLines, WITHOUT_TAX);
  const discount_amount = order.whole_discount
    ? orderDiscountOf(linesOf(order))
    : discountOfCode(store.get(DiscountCode, discount_code_id!)!, [...services, ...parts], WITHOUT_TAX);
  const customer_name = store.get(Customer, order.customer_id!)?.display_name;
  return { external_order_id: order.external_order_id, customer_name, discount_amount, cashback_amount, created_at };
}

export const discountCodes: Requests = {
  'GET coupon/discount_code': page('discount_code_responses', codes, codeView),
  'POST coupon/discount_code': createCode,
  'PUT coupon/discount_code/:id': updateCode,
  'GET coupon/discount_code/validate': (call) => {
    const existing = findByText(call, call.query['discount_code']);
    return existing && codeView(existing, call);
  },
  'GET coupon/discount_code/v1': page('discount_code_responses', promotions, codeView),
  'POST coupon/discount_code/v1': createCode,
  'PUT coupon/discount_code/v1/:id': updateCode,
  'POST coupon/discount_code/promotion/apply': applyPromotion,
  'POST coupon/discount_code/promotion/suggest': list(suggest),
  'GET coupon/discount_code_usage_log': page(
    'content',
    (call) => usesOf(call, find(call, DiscountCode, call.query['discount_code_id'])),
    useView,
  ),
};
