import type { PageParams } from '#core/pages/page-table';
import type { OrderPackage } from '#backend/orders';
import { rateOf, type RateTerms } from '#rules/money/line';
import { toNumber } from '#rules/money/rounding';
import { atAgreedPrice, itemId, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';
import { orderRowsOfPackage, putIntoCart } from '#rules/packages/package-rows';
import type { Cart, CartEntry, CartList, Row } from './cart';
import { replaceRows, toOrderPackage } from './order-packages';

/** Items that an appointment or an inspection adds to an order. With a negative quantity, the inspection removes that many again. */
export interface PrefilledItems {
  packages: OrderPackage[];
  services: ServiceLineItem[];
  parts: PartLineItem[];
  /** Whether rates included tax when the rates of the packages were calculated. */
  terms?: RateTerms;
}
export const NO_ITEMS: PrefilledItems = { packages: [], services: [], parts: [] };

export function prefilledItems(params: Partial<PageParams['CreateRepairOrder']>, terms: RateTerms): PrefilledItems {
  const { package: packages = [], extra_services = [], inspectionServices = [], inspectionParts = [] } = params;
  const bundles = packages.map((servicePackage) => orderRowsOfPackage(servicePackage, terms));
  const quantities = new Map(params.other_parts_json?.map(({ id, quantity }) => [id, quantity]));
  // items booked in addition to packages have the catalogue's price, or the one agreed with the customer
  const services = extra_services.map((service) => ({ service, quantity: 1, discount: 0, offered: service.price ?? 0 }));
  const parts = (params.other_parts ?? []).map(atAgreedPrice).map((part) => {
    const quantity = quantities.get(part.part_id) ?? 1;
    return { part, quantity, discount: 0, offered: part.mrp ?? 0 };
  });
  return {
    terms,
    packages: packages.map(toOrderPackage),
    services: [...putIntoCart([], [...bundles.flatMap((bundle) => bundle.services), ...services]), ...inspectionServices],
    parts: [...putIntoCart([], [...bundles.flatMap((bundle) => bundle.parts), ...parts]), ...inspectionParts],
  };
}

/** The rows without an identical row in `others`. Identical rows aren't replaced, so that what the user typed in them stays. */
function without<R extends Row>(rows: readonly R[], others: readonly R[]): R[] {
  const existing = others.map((row) => JSON.stringify(row));
  return rows.filter((row) => {
    const at = existing.indexOf(JSON.stringify(row));
    if (at >= 0) existing.splice(at, 1);
    return at < 0;
  });
}

const negated = <R extends Row>(row: R): R => ({ ...row, quantity: -toNumber(row.quantity) });

function replace<R extends Row>(list: CartList<R>, previous: readonly R[], now: readonly R[]): boolean {
  const added = without(now, previous);
  const changes = [...added, ...without(previous, now).map(negated)];
  const isRemoved = (row: R) => toNumber(row.quantity) < 0;
  replaceRows(
    list,
    changes.filter(isRemoved).map(negated),
    changes.filter((row) => !isRemoved(row)),
  );
  return added.some(({ offered }) => offered !== undefined);
}

/**
 * Replaces the previously added items by the current ones, so that none is counted twice. Returns whether the customer may have own prices
 * for some of the new items.
 */
export function replacePrefilled(cart: Cart, previous: PrefilledItems, now: PrefilledItems): boolean {
  const services = replace(cart.services, previous.services, now.services);
  return replace(cart.parts, previous.parts, now.parts) || services;
}

/** What a user can change in an entry. The customer's own prices and discounts are left out, because they are filled in automatically. */
function userChanges(entry: CartEntry): unknown[] {
  const { quantity, discount, by_credit, description = '' } = entry.entered();
  const percent = toNumber(discount) === by_credit ? 0 : toNumber(discount);
  return [itemId(entry.entered()), toNumber(quantity), entry.isAsOffered || rateOf(entry.entered()), percent, description];
}

/** A text that differs after a user has changed the cart. Empty for an empty cart. */
export function contentOf({ services, parts, discount, split, isEmpty }: Cart): string {
  if (isEmpty()) return '';
  const discounts = [services.discount(), parts.discount(), discount.value()].map(toNumber);
  return JSON.stringify([services.entries().map(userChanges), parts.entries().map(userChanges), discounts, split.isOn()]);
}
