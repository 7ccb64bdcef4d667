import type { PageParams } from '#core/pages/page-table';
import type { OrderPackage } from '#backend/orders';
import { rateOf, type RateTerms } from '#rules/money/line';
import { toNumber } from '#rules/money/rounding';
import { atAgreedPrice, itemId, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';
import { orderRowsOfPackage, putIntoCart } from '#rules/packages/package-rows';
import type { Cart, CartEntry, CartList, Row } from './cart';
import { exchange, toOrderPackage } from './order-packages';

/** What an appointment and an inspection bring into an order. With a quantity below 0 the inspection takes so many off again. */
export interface Brought {
  packages: OrderPackage[];
  services: ServiceLineItem[];
  parts: PartLineItem[];
  /** Whether rates held tax when those of the packages were reckoned. */
  terms?: RateTerms;
}
export const NOTHING: Brought = { packages: [], services: [], parts: [] };

export function broughtBy(params: Partial<PageParams['CreateRepairOrder']>, terms: RateTerms): Brought {
  const { package: packages = [], extra_services = [], inspectionServices = [], inspectionParts = [] } = params;
  const bundles = packages.map((servicePackage) => orderRowsOfPackage(servicePackage, terms));
  const quantities = new Map(params.other_parts_json?.map(({ id, quantity }) => [id, quantity]));
  // what was booked beside packages costs what the catalogue says, or what was agreed with the customer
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

/** Rows that came before as they come now are left out: what was typed in them since stays. */
function without<R extends Row>(rows: readonly R[], others: readonly R[]): R[] {
  const existing = others.map((row) => JSON.stringify(row));
  return rows.filter((row) => {
    const at = existing.indexOf(JSON.stringify(row));
    if (at >= 0) existing.splice(at, 1);
    return at < 0;
  });
}

const opposite = <R extends Row>(row: R): R => ({ ...row, quantity: -toNumber(row.quantity) });

function replace<R extends Row>(list: CartList<R>, previous: readonly R[], now: readonly R[]): boolean {
  const added = without(now, previous);
  const changes = [...added, ...without(previous, now).map(opposite)];
  const isGone = (row: R) => toNumber(row.quantity) < 0;
  exchange(
    list,
    changes.filter(isGone).map(opposite),
    changes.filter((row) => !isGone(row)),
  );
  return added.some(({ offered }) => offered !== undefined);
}

/**
 * Puts what is brought now into the place of what was brought before, so that nothing is counted twice. Tells whether the customer may
 * have prices of his own for some of it.
 */
export function replaceBrought(cart: Cart, previous: Brought, now: Brought): boolean {
  const services = replace(cart.services, previous.services, now.services);
  return replace(cart.parts, previous.parts, now.parts) || services;
}

/** An entry as far as people change it: the customer's own prices and discounts come by themselves. */
function entered(entry: CartEntry): unknown[] {
  const { quantity, discount, by_credit, description = '' } = entry.given();
  const percent = toNumber(discount) === by_credit ? 0 : toNumber(discount);
  return [itemId(entry.given()), toNumber(quantity), entry.isAsOffered || rateOf(entry.given()), percent, description];
}

/** Tells whether somebody has worked on a cart since it was filled. Empty for an empty one. */
export function contentOf({ services, parts, discount, split, isEmpty }: Cart): string {
  if (isEmpty()) return '';
  const discounts = [services.discount(), parts.discount(), discount.value()].map(toNumber);
  return JSON.stringify([services.entries().map(entered), parts.entries().map(entered), discounts, split.isOn()]);
}
