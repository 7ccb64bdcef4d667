import type { GarageUser } from '#core/session/records';
import { GARAGE_OWNER, hasAnyRole, PRICE_EDIT_RESTRICTED } from '#core/session/roles';
import { round, toNumber, type Amount } from './rounding';

/** What a user may change about customers' prices and discounts. The same on every page. */
export interface PriceRights {
  /** Whether the user may change prices and discounts, not only see them. */
  mayChangePrices: boolean;
  /** The highest discount that the user may give, in percent; undefined means no limit. */
  maxDiscount?: number;
  /** Whether the user may enter a discount as an amount, which can come to any percent. */
  mayDiscountByAmount: boolean;
  /** Whether the user may give any price and any discount. */
  isUnlimited: boolean;
}

export function priceRights(user: Pick<GarageUser, 'user_id' | 'roles' | 'max_discount'> | null): PriceRights {
  const mayChangePrices = !hasAnyRole(user, [PRICE_EDIT_RESTRICTED]);
  const maxDiscount = user?.max_discount ?? undefined;
  const isUnlimited = mayChangePrices && maxDiscount === undefined;
  return {
    mayChangePrices,
    maxDiscount,
    isUnlimited,
    mayDiscountByAmount: isUnlimited || (mayChangePrices && hasAnyRole(user, [GARAGE_OWNER])),
  };
}

/** What an item costs a customer: a price, and the percent taken off it. */
export interface Offer {
  price: Amount;
  discount?: Amount;
}

/**
 * Which part of an offer exceeds the user's limit: the discount, or a price that is too low. A lower price and a discount count together.
 * What a colleague has granted before stays allowed.
 */
export function refusedOffer({ maxDiscount }: PriceRights, offer: Offer, granted: Offer, listed: Amount): 'percent' | 'price' | undefined {
  if (maxDiscount === undefined) return undefined;
  const [price, discount] = [toNumber(offer.price), toNumber(offer.discount)];
  if (discount > Math.max(maxDiscount, toNumber(granted.discount))) return 'percent';
  const rest = (from: Amount, percent: number) => round((toNumber(from) * (100 - percent)) / 100);
  return price < toNumber(granted.price) && rest(price, discount) < rest(listed, maxDiscount) ? 'price' : undefined;
}

/** How many percent an entered price is below the catalogue price; 0 if a colleague has granted it before. */
export function percentBelow(price: Amount, granted: Amount, listed: Amount): number {
  const isLower = toNumber(price) < Math.min(toNumber(granted), toNumber(listed));
  return isLower ? 100 - (toNumber(price) / toNumber(listed)) * 100 : 0;
}

/** An item's total, and by how many percent it was lowered to get there. */
export interface LoweredItem {
  total: number;
  lowered: number;
}

/** The discount, in percent, of items that are sold together at one price, compared with their full prices. */
export function percentOffAll(price: number, items: readonly LoweredItem[]): number {
  const full = items.reduce((sum, { total, lowered }) => sum + (lowered < 100 ? total / (1 - lowered / 100) : 0), 0);
  return full ? (1 - price / full) * 100 : 0;
}
