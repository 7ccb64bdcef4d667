import { utcNow } from '#core/words/dates';
import { ordinalDay } from '#core/words/day-forms';
import { t } from '#core/words/translation';
import type { DiscountCode } from '#backend/discounts';
import { shortWeekday } from '#blocks/appointments/short-weekday';
import { formatPercent, moneyText, toNumber, type Amount } from '#rules/money/rounding';
import { isExpired } from '#rules/codes/checks';

/** "10%" or "₹500.00". */
export const discountText = (type: string | null | undefined, value: Amount, currency: string) =>
  type === 'PERCENTAGE' ? `${formatPercent(value)}%` : moneyText(currency, value);

/** "Apr 1st 24 - Lifetime" */
export function validityText({ life_time, valid_from, valid_till }: Partial<DiscountCode>, zone: string | undefined): string {
  const shown = (time: string | null | undefined) => (time && time !== 'Invalid date' ? ordinalDay(time, zone) : t('Lifetime'));
  return `${shown(valid_from)} - ${life_time ? t('Lifetime') : shown(valid_till)}`;
}

/** "Mon, Tue" */
export const dayNames = ({ applicable_days }: Pick<DiscountCode, 'applicable_days'>) =>
  (applicable_days ?? []).map(shortWeekday).join(', ');

export const isCodeExpired = (code: DiscountCode) => isExpired(code, utcNow());

/** Tells how much cashback the customer will get, if any. */
export function cashbackText(code: Partial<DiscountCode>, total: number, currency: string): string | undefined {
  const { loyalty_discount_type: type, loyalty_discount_value: value, max_cashback: maximum, loyalty_minimum_order_amount: minimum } = code;
  const amount = type === 'PERCENTAGE' ? (total * toNumber(value)) / 100 : toNumber(value);
  const hasUses = code.unlimited || toNumber(code.max_usage_count) >= toNumber(code.used_count);
  if (!amount || !hasUses || total < toNumber(minimum)) return undefined;
  return maximum && amount > maximum
    ? t('Cashback of up to {{amount}} will be credited to your wallet', { amount: discountText('AMOUNT', maximum, currency) })
    : t('{{amount}} points of cashback will be credited to your wallet', { amount: discountText(type, value, currency) });
}
