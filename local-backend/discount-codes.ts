import type * as app from '#backend/discounts';
import { isUsedUp, refusedCode, type CodeRefusal } from '#rules/codes/checks';
import { asGiven, spreadAnew, takenByWhole } from '#rules/codes/spread-anew';
import { discountOfCode } from '#rules/codes/stored-code';
import { round } from '#rules/money/rounding';
import { rowsFromLines, type OrderLines } from '#rules/orders/cart';
import { linesWithReturns } from '#rules/orders/returned';
import { list, page, type Requests } from './engine/answers';
import { add, change, find, zoneOf, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, holds, where, type Filters } from './engine/filters';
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

/** An order that a code was used for, with what of its cashback the customer still has, and what the order earned when it was paid. */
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

/** Counts an order among the uses of its code, as long as it has it and isn't cancelled. */
export function countUse(call: Call, { order_id, order_status, discount_code_id }: Order): void {
  const wanted = (order_status !== 'CANCELLED' && discount_code_id) || undefined;
  const [use] = call.store.all(CodeUse, { order_id });
  if (use?.discount_code_id === wanted) return;
  if (!use) add(call, CodeUse, { order_id, discount_code_id: wanted });
  // what the customer has of the cashback stays known, whatever code the order has now
  else if (wanted || use.cashback_amount) change(call, CodeUse, use, { discount_code_id: wanted, created_at: utcNow() });
  else call.store.remove(use.id);
}

/** The same text can't stand for two codes. */
function checkText(call: Call, { discount_code = '' }: Partial<DiscountCode>, own?: DiscountCode): void {
  const same = byText(call, discount_code);
  if (same && same.discount_code_id !== own?.discount_code_id) throw new Refusal('This discount code exists already');
}
const byText = (call: Call, query = '') =>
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
  discount_code: holds('discount_code', 'promotion_name'),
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
  /** Without an amount, no condition on it is tested. */
  total_order_amount?: number;
  time?: string;
}
function refusal(call: Call, code: DiscountCode, { customer_id, total_order_amount: value = Infinity, time = utcNow() }: Use) {
  const used_count = usesOf(call, code).length;
  return refusedCode({ ...code, used_count }, { time, weekday: weekday(time, zoneOf(call)), customer_id, value });
}
function checkCode(call: Call, code: DiscountCode, use: Use): void {
  const refused = refusal(call, code, use);
  if (refused) throw new Refusal(REFUSALS[refused]);
}

/** An order can't take a code that doesn't hold for it. One that it has already, or was booked with, stays good. */
export function checkOrderCode(call: Call, input: Partial<Order>, before?: Order): void {
  const { discount_code_id, appointment_id, customer_id = before?.customer_id } = input;
  if (!discount_code_id || discount_code_id === before?.discount_code_id) return;
  const booked = appointment_id ? call.store.get(Appointment, appointment_id) : undefined;
  const code = find(call, DiscountCode, discount_code_id);
  if (booked?.discount_code_id !== discount_code_id) checkCode(call, code, { customer_id });
}

/** A code may have ended while somebody was still booking with it. */
export function checkBookedCode(call: Call, { discount_code_id, customer_id, scheduled_date }: Partial<Appointment>): void {
  if (discount_code_id) checkCode(call, find(call, DiscountCode, discount_code_id), { customer_id, time: scheduled_date });
}

/** A cancelled order has given its use of the code back, and somebody else may have had it since. */
export function checkReopening(call: Call, { discount_code_id }: Order): void {
  const code = discount_code_id ? call.store.get(DiscountCode, discount_code_id) : undefined;
  if (code && isUsedUp({ ...code, used_count: usesOf(call, code).length })) throw new Refusal(REFUSALS.uses);
}

/** Tells whether a line is what one side of a promotion names: a number, a category, or "0" for any item of the type. */
const isNamed =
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

/** Buy some of one thing and get some of another for less: a line gets the discount on as many as are left of the gift. */
function give<L extends Line>(call: Call, rule: PromotionRule, all: Line[], lines: L[]): L[] {
  const isBought = isNamed(call, rule.buy_type, rule.buy_item_number);
  const isGift = isNamed(call, rule.get_type, rule.get_item_number);
  const count = (some: Line[]) => sum(some.map(({ quantity }) => quantity));
  const { get_quantity = 1, discount = 0 } = rule;
  // a rule for any item names no number of them: one must be bought all the same
  const buy_quantity = rule.buy_quantity || 1;
  if (count(all.filter(isBought)) < buy_quantity) return lines;
  // what counts as bought can't be the gift too
  let atFullPrice = Math.max(0, buy_quantity - count(all.filter((line) => isBought(line) && !isGift(line))));
  let left = get_quantity;
  return lines.map((line) => {
    const { quantity = 1 } = line;
    if (!isGift(line) || !quantity) return line;
    const full = Math.min(atFullPrice, quantity);
    const input = Math.min(left, quantity - full);
    atFullPrice -= full;
    left -= input;
    return input ? { ...line, discount: round((discount * input) / quantity, 4) } : line;
  });
}

/** The lines of an order of which some were changed, with what was given on the whole of it. */
export function sharedAnew(call: Call, order: Order): Pick<Order, 'services_break_up' | 'parts_break_up'> {
  const { services_break_up = [], parts_break_up = [], whole_discount: input } = order;
  if (!input) return { services_break_up, parts_break_up };
  const { promotion_rule: rule } = input;
  const billed = linesWithReturns(linesOf(order), billedLines(call, order));
  if (!rule) {
    const share = spreadAnew(linesOf(order), input, billed);
    return { services_break_up: services_break_up.map(share), parts_break_up: parts_break_up.map(share) };
  }
  const all = linesOf(order).map(asGiven);
  const share = <L extends Line>(lines: L[]): L[] => {
    const own = lines.map(asGiven);
    // a gift that takes off less than the line has anyway is none
    return give(call, rule, all, own).map((line, index) => {
      if (billed.includes(lines[index]!)) return lines[index]!;
      const { discount: own_discount = 0 } = own[index]!;
      return (line.discount ?? 0) > own_discount ? { ...line, own_discount } : own[index]!;
    });
  };
  return { services_break_up: share(services_break_up), parts_break_up: share(parts_break_up) };
}

const cart = {
  services_break_up: listOf(serviceLine),
  parts_break_up: listOf(partLine),
  ...numbers('customer_id discount_code_id total_order_amount'),
  appointment_date: text,
  /** The order is stored with the code, and keeps it. */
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
  return { services_break_up: give(call, rule, all, services_break_up), parts_break_up: give(call, rule, all, parts_break_up) };
}

/** The offers that begin with this line of a cart. */
function suggest(call: Call) {
  const requested = {
    ...texts('buy_type part_number service_number'),
    ...numbers('customer_id part_id service_id buy_quantity'),
    ...ignored('group_id time_zone'),
  };
  const { buy_type = '', customer_id, ...line } = read(requested, call.body);
  return promotions(call).flatMap((code) => {
    const { promotion_rule: rule } = code;
    if (!rule?.buy_type?.startsWith(buy_type) || refusal(call, code, { customer_id })) return [];
    return isNamed(call, rule.buy_type, rule.buy_item_number)(line) ? [rule] : [];
  });
}

/** An order's unit prices never hold tax. */
const WITHOUT_TAX = { isGstActive: false, serviceTaxInclusive: false, partTaxInclusive: false };

function useView({ order_id, discount_code_id, created_at, cashback_amount }: RecordOf<typeof CodeUse>, { store }: Call) {
  const one = store.get(Order, order_id!)!;
  const { services, parts } = rowsFromLines(one as OrderLines, WITHOUT_TAX);
  const discount_amount = one.whole_discount
    ? takenByWhole(linesOf(one))
    : discountOfCode(store.get(DiscountCode, discount_code_id!)!, [...services, ...parts], WITHOUT_TAX);
  const customer_name = store.get(Customer, one.customer_id!)?.display_name;
  return { external_order_id: one.external_order_id, customer_name, discount_amount, cashback_amount, created_at };
}

export const discountCodes: Requests = {
  'GET coupon/discount_code': page('discount_code_responses', codes, codeView),
  'POST coupon/discount_code': createCode,
  'PUT coupon/discount_code/:id': updateCode,
  'GET coupon/discount_code/validate': (call) => {
    const existing = byText(call, call.query['discount_code']);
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
