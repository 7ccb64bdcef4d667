import { text } from '#core/words/text';
import type { RateTerms } from '#rules/money/line';
import { toNumber, type Amount } from '#rules/money/rounding';
import type { PartLineItem, ServiceLineItem } from '#rules/orders/cart';
import { codedPrice, codePercent, exceedsPrice, lacksItems, type CodeDiscount } from './spread';

type Ids = readonly (number | string)[];

/** The conditions for using a discount code. */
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
  /** If empty, everybody can use the code. */
  customer_ids?: Ids | null;
  assigned_to_user?: Amount;
}

/** The order or cart that a code is to be used for. */
export interface CodeUse {
  /** In UTC. */
  time: string;
  /** The weekday of `time` in the garage's time zone: "MONDAY". */
  weekday: string;
  customer_id?: number;
  /** The value of the order. Each page calculates it in its own way. */
  value: number;
  /** The order was already booked or stored with this code, so later changes of the code don't matter. */
  isKept?: boolean;
}

export type CodeRefusal = 'inactive' | 'early' | 'expired' | 'weekday' | 'minimum' | 'uses' | 'value' | 'cashbackMinimum' | 'customer';

/**
 * The additional reasons for carts: nothing in it is covered by the code (`items`), the code would apply to returned items (`returned`),
 * packages (`packages`) or other discounts (`beaten`) give more, or it has no date yet (`day`).
 */
export type CartRefusal = CodeRefusal | 'items' | 'returned' | 'packages' | 'beaten' | 'day';

/** The messages for users. */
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
  returned: text("This code gives an item that was already returned, so it can't be changed."),
  packages: text('Appointment discount is greater than coupon code discount'),
  beaten: text('The order already has a higher discount than this code gives'),
  day: text('Please select date'),
};

/** Whether the code has been used as often as it may be. */
export const isUsedUp = ({ unlimited, max_usage_count, used_count }: CodeConditions) =>
  !unlimited && !!max_usage_count && toNumber(used_count) >= toNumber(max_usage_count);

const isEarlier = (value: string, other: string) => value.slice(0, 19) < other.slice(0, 19);

/** Codes are valid until the last second of their last day. */
export const isExpired = ({ valid_till }: CodeConditions, time: string) => !!valid_till && isEarlier(valid_till, time);

function isFor({ customer_ids, assigned_to_user }: CodeConditions, customer_id: number | undefined): boolean {
  const customers = customer_ids?.length ? customer_ids : [assigned_to_user].filter(Boolean);
  return !customers.length || customers.some((id) => String(id) === String(customer_id));
}

/** The discount of the code before it is limited by a maximum. */
const amountOff = ({ discount_type, discount_value }: CodeConditions, value: number) =>
  discount_type === 'AMOUNT' ? toNumber(discount_value) : (value * toNumber(discount_value)) / 100;

/** Why the code can't be used, if so. Users can always remove a code. */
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

/**
 * Why the code can't be used for this cart, if so. Its discount must be at least `packageDiscount`, which packages in the cart already
 * give.
 */
export function refusedForCart(
  code: CodeConditions,
  { packageDiscount = 0, ...use }: CodeUse & { packageDiscount?: number },
  rows: readonly (ServiceLineItem | PartLineItem)[],
  terms: RateTerms,
): CartRefusal | undefined {
  if (lacksItems(code, rows)) return 'items';
  const refusal = refusedCode(code, use) ?? (exceedsPrice(code, rows, terms) ? 'value' : undefined);
  if (refusal || !toNumber(code.discount_value)) return refusal;
  const price = codedPrice(code, rows, terms);
  return (price * codePercent(code, price)) / 100 < packageDiscount ? 'packages' : undefined;
}
