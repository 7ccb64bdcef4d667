import type { GarageUser } from '#core/session/records';
import { GARAGE_OWNER, hasAnyRole, PRICE_EDIT_RESTRICTED } from '#core/session/roles';
import { round, toNumber, type Amount } from './rounding';

/** What a person may do to the prices and discounts of customers, on every page. */
export interface PriceRights {
  /** Prices and percents may be changed; otherwise they are only seen. */
  mayPrice: boolean;
  /** The highest percent that may be taken off; undefined: any. */
  most?: number;
  /** A discount may be typed as an amount, which can come to any percent. */
  mayTypeAmount: boolean;
  /** Nothing limits what is agreed with customers. */
  isFree: boolean;
}

export function priceRights(user: Pick<GarageUser, 'user_id' | 'roles' | 'max_discount'> | null): PriceRights {
  const mayPrice = !hasAnyRole(user, [PRICE_EDIT_RESTRICTED]);
  const most = user?.max_discount ?? undefined;
  const isFree = mayPrice && most === undefined;
  return { mayPrice, most, isFree, mayTypeAmount: isFree || (mayPrice && hasAnyRole(user, [GARAGE_OWNER])) };
}

/** What something costs a customer: a price and the percent that comes off it. */
export interface Offer {
  price: Amount;
  discount?: Amount;
}

/**
 * What keeps a person from making this offer: its percent, or a price too far below the catalogue's. What others had granted before stays
 * good. A lower price and a percent count together.
 */
export function refusedOffer({ most }: PriceRights, offer: Offer, granted: Offer, listed: Amount): 'percent' | 'price' | undefined {
  if (most === undefined) return undefined;
  const [price, discount] = [toNumber(offer.price), toNumber(offer.discount)];
  if (discount > Math.max(most, toNumber(granted.discount))) return 'percent';
  const rest = (from: Amount, percent: number) => round((toNumber(from) * (100 - percent)) / 100);
  return price < toNumber(granted.price) && rest(price, discount) < rest(listed, most) ? 'price' : undefined;
}

/** By how many percent a typed price lies below the catalogue's; 0 for what others had granted. */
export function percentBelow(price: Amount, granted: Amount, listed: Amount): number {
  const isLower = toNumber(price) < Math.min(toNumber(granted), toNumber(listed));
  return isLower ? 100 - (toNumber(price) / toNumber(listed)) * 100 : 0;
}

/** What an item costs, and by how many percent somebody has lowered that. */
export interface LoweredItem {
  total: number;
  lowered: number;
}

/** By how many percent items at one price cost less than they would together if nobody had lowered anything. */
export function percentOffAll(price: number, items: readonly LoweredItem[]): number {
  const full = items.reduce((sum, { total, lowered }) => sum + (lowered < 100 ? total / (1 - lowered / 100) : 0), 0);
  return full ? (1 - price / full) * 100 : 0;
}
