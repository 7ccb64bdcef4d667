import { text } from '#core/words/text';
import type { RateTerms } from '#rules/money/line';
import { toNumber, type Amount } from '#rules/money/rounding';
import type { PartLineItem, ServiceLineItem } from '#rules/orders/cart';
import { codedPrice, codePercent, exceedsPrice, lacksItems, type CodeDiscount } from './spread';

type Ids = readonly (number | string)[];

/** What decides whether a code may be used. */
export interface CodeConditions extends CodeDiscount {
  status?: boolean;
  /** In UTC. */
  valid_from?: string | null;
  valid_till?: string | null;
  applicable_days?: readonly string[] | null;
  unlimited?: boolean;
  max_usage_count?: Amount;
  used_count?: Amount;
  minimum_order_amount?: Amount;
  is_discount_in_loyalty?: boolean;
  loyalty_minimum_order_amount?: Amount;
  /** Empty: everybody. */
  customer_ids?: Ids | null;
  assigned_to_user?: Amount;
}

/** What a code is to be used for. */
export interface CodeUse {
  /** In UTC. */
  time: string;
  /** The day of that time where the garage is: "MONDAY". */
  weekday: string;
  customer_id?: number;
  /** What is ordered, as the asking page counts it. */
  value: number;
  /** What is ordered was booked, or is stored, with the code: what became of the code since doesn't matter. */
  isKept?: boolean;
}

export type CodeRefusal = 'inactive' | 'early' | 'expired' | 'weekday' | 'minimum' | 'uses' | 'value' | 'cashbackMinimum' | 'customer';

/**
 * A cart may also hold nothing that the code is for, or nothing that didn't come back, be given more by its packages or by other discounts,
 * or have no day yet.
 */
export type CartRefusal = CodeRefusal | 'items' | 'returned' | 'given' | 'beaten' | 'day';

/** What people read when a code can't be used. */
export const CODE_REFUSALS: Record<CartRefusal, string> = {
  inactive: text('This code is not active'),
  early: text('This code is not valid yet'),
  expired: text('This code has expired'),
  weekday: text('This code does not apply on this day'),
  minimum: text('Total estimate must be greater than minimum order value for coupon code'),
  uses: text('This discount code is used up'),
  value: text('Discount code is not applicable as discount value is higher than order value'),
  cashbackMinimum: text('Total estimate must be greater than minimum order value for loyalty cashback'),
  customer: text('Discount code not applicable for you'),
  items: text('Coupon is not applicable for above parts or services. Please select another coupon code.'),
  returned: text('This code gives something that was returned already: it stays as it was billed.'),
  given: text('Appointment discount is greater than coupon code discount'),
  beaten: text('More is given already than this code takes off'),
  day: text('Please select date'),
};

/** Nobody else can use the code. */
export const isUsedUp = ({ unlimited, max_usage_count, used_count }: CodeConditions) =>
  !unlimited && !!max_usage_count && toNumber(used_count) >= toNumber(max_usage_count);

const isEarlier = (value: string, other: string) => value.slice(0, 19) < other.slice(0, 19);

/** A day begun is a day that counts: codes end with the last second of theirs. */
export const isExpired = ({ valid_till }: CodeConditions, time: string) => !!valid_till && isEarlier(valid_till, time);

function isFor({ customer_ids, assigned_to_user }: CodeConditions, customer_id: number | undefined): boolean {
  const customers = customer_ids?.length ? customer_ids : [assigned_to_user].filter(Boolean);
  return !customers.length || customers.some((id) => String(id) === String(customer_id));
}

/** What the code takes off by itself, before any cap. */
const amountOff = ({ discount_type, discount_value }: CodeConditions, value: number) =>
  discount_type === 'AMOUNT' ? toNumber(discount_value) : (value * toNumber(discount_value)) / 100;

/** Why a code can't be used, if so. Taking one off is never refused. */
export function refusedCode(code: CodeConditions, use: CodeUse): CodeRefusal | undefined {
  const { time, weekday, customer_id, value, isKept } = use;
  if (!isKept) {
    if (!code.status) return 'inactive';
    if (code.valid_from && isEarlier(time, code.valid_from)) return 'early';
    if (isExpired(code, time)) return 'expired';
    if (code.applicable_days?.length && !code.applicable_days.includes(weekday)) return 'weekday';
  }
  if (toNumber(code.minimum_order_amount) > value) return 'minimum';
  if (!isKept && isUsedUp(code)) return 'uses';
  if (amountOff(code, value) > value) return 'value';
  const isCashback = code.is_discount_in_loyalty && !toNumber(code.discount_value);
  if (isCashback && toNumber(code.loyalty_minimum_order_amount) > value) return 'cashbackMinimum';
  return isKept || isFor(code, customer_id) ? undefined : 'customer';
}

/** Why a code can't be used for a cart, which must also hold what the code is for. `given`: an amount that the code must reach. */
export function refusedForCart(
  code: CodeConditions,
  { given = 0, ...use }: CodeUse & { given?: number },
  rows: readonly (ServiceLineItem | PartLineItem)[],
  terms: RateTerms,
): CartRefusal | undefined {
  if (lacksItems(code, rows)) return 'items';
  const refusal = refusedCode(code, use) ?? (exceedsPrice(code, rows, terms) ? 'value' : undefined);
  if (refusal || !toNumber(code.discount_value)) return refusal;
  const price = codedPrice(code, rows, terms);
  return (price * codePercent(code, price)) / 100 < given ? 'given' : undefined;
}
