import dayjs from 'dayjs';
import advancedFormat from 'dayjs/plugin/advancedFormat';
import { toLocalTimeInStandardFormat, utcNow } from '../../app/core/dates';
import { locale, t, text } from '../../app/core/translation';
import type { DiscountCode } from '../../backend/discounts';
import { WEEKDAYS } from '../appointments/working-days';
import { formatPercent, toNumber, type Amount } from '../money/rounding';
import { isExpired, type CartRefusal } from './checks';

dayjs.extend(advancedFormat);

/** What people read when a code can't be used. */
export const CODE_REFUSALS: Record<CartRefusal, string> = {
  inactive: text('This code is not active'),
  early: text('This code is not valid yet'),
  expired: text('This code has expired'),
  weekday: text('This code does not apply on this day'),
  minimum: text('Total estimate must be greater than Minimum order value for Coupon code'),
  uses: text('You have exhausted all discount code'),
  value: text('Discount code is not applicable as discount value is higher than order value'),
  cashbackMinimum: text('Total estimate must be greater than minimum order value for Loyalty cashback'),
  customer: text('Discount code not applicable for you'),
  items: text('Coupon is not applicable for above parts or services, Please select another coupon code.'),
  given: text('Appointment discount is greater than Coupon code discount'),
  day: text('Please select Date'),
};

/** "10%" or "₹500". */
export const discountText = (type: string | null | undefined, value: Amount, currency: string) =>
  type === 'PERCENTAGE' ? `${formatPercent(value)}%` : `${currency}${formatPercent(value)}`;

/** "Apr 1st 24" in the garage's time. */
const day = (time: string, zone: string | undefined) => dayjs.utc(toLocalTimeInStandardFormat(time, zone)).format('MMM Do YY');

/** "Apr 1st 24 - Lifetime" */
export function validityText({ life_time, valid_from, valid_till }: Partial<DiscountCode>, zone: string | undefined): string {
  const shown = (time: string | null | undefined) => (time && time !== 'Invalid date' ? day(time, zone) : t('Lifetime'));
  return `${shown(valid_from)} - ${life_time ? t('Lifetime') : shown(valid_till)}`;
}

/** "Mon, Tue" */
export function dayNames({ applicable_days }: Pick<DiscountCode, 'applicable_days'>): string {
  const names = new Intl.DateTimeFormat(locale(), { weekday: 'short', timeZone: 'UTC' });
  // the first of January 2024 was a Monday
  return (applicable_days ?? []).map((day) => names.format(Date.UTC(2024, 0, 1 + WEEKDAYS.indexOf(day)))).join(', ');
}

export const isCodeExpired = (code: DiscountCode) => isExpired(code, utcNow());

/** What the customer will find in the wallet, if anything. */
export function cashbackText(code: DiscountCode, total: number, currency: string): string | undefined {
  const { loyalty_discount_type: type, loyalty_discount_value: value, max_cashback: most, loyalty_minimum_order_amount: least } = code;
  const amount = type === 'PERCENTAGE' ? (total * toNumber(value)) / 100 : toNumber(value);
  const hasUses = code.unlimited || toNumber(code.max_usage_count) >= toNumber(code.used_count);
  if (!amount || !hasUses || total < toNumber(least)) return undefined;
  return most && amount > most
    ? t('Cashback upto {{amount}} will be credited in your wallet', { amount: discountText('AMOUNT', most, currency) })
    : t('Cashback of points {{amount}} will be credited in your wallet', { amount: discountText(type, value, currency) });
}
