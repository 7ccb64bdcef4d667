import type { OrderPackage } from '#backend/orders';
import type { ServicePackage } from '#backend/packages';
import { isIncluded } from '#rules/contracts/discounts';
import { orderRowsOfPackage, putIntoCart, takeFromCart } from '#rules/packages/package-rows';
import type { Cart, CartList, Row } from './cart';

/** The package as it is stored in an order. */
export const toOrderPackage = ({
  mrp = 0,
  parts_json,
  service_package_id,
  service_package_name,
  services_json,
}: ServicePackage): OrderPackage => ({
  package_id: service_package_id,
  package_name: service_package_name,
  price: mrp,
  services_json,
  parts_json,
});

/**
 * The package with the contents that it had when it was ordered. Older orders don't store them, so their packages are returned as they are
 * today.
 */
export function asOrdered(today: ServicePackage, packages: readonly OrderPackage[]): ServicePackage {
  const {
    parts_json = [],
    price: mrp,
    services_json = [],
  } = packages.find(({ package_id }) => package_id === today.service_package_id) ?? {};
  return services_json.length || parts_json.length ? { ...today, mrp, services_json, parts_json } : today;
}

/**
 * Removes rows from the cart and adds others. New items are never merged into a row that a contract has paid for. Returned items, and parts
 * that the parts desk is processing, stay as they are. `kept` are the rows of the packages that stay.
 */
export function replaceRows<R extends Row>(list: CartList<R>, removed: readonly R[], added: readonly R[], kept: readonly R[] = []): void {
  if (!removed.length && !added.length) return;
  const stays = (row: R) => !!row.billed || list.cart.isBeingIssued(row);
  const isFixed = (row: R) => stays(row) || isIncluded(row);
  const remainingRows = takeFromCart(list.enteredRows(), removed, { stays, kept });
  // what stayed in the cart when its package was removed isn't added again with the package
  const leftBehind = takeFromCart(remainingRows, kept).filter((row) => stays(row) && row.by_package !== undefined);
  const missing = takeFromCart(added, leftBehind, { kept: added });
  list.setCompleteRows([
    ...remainingRows.filter(isFixed),
    ...putIntoCart(
      remainingRows.filter((row) => !isFixed(row)),
      // including the discount agreed with the customer, because only rows with equal discounts are merged
      missing.map((row) => list.cart.withCredit(list.completed(row))),
    ),
  ]);
}

/** Merges rows that have the same item and price. */
export function mergeEqual<R extends Row>(list: CartList<R>): void {
  list.changeAll((rows) => [
    ...rows.filter(isIncluded),
    ...putIntoCart(
      [],
      rows.filter((row) => !isIncluded(row)),
    ),
  ]);
}

/** Removes the rows of packages that are no longer chosen, and adds those of new ones. All other rows stay as they are. */
export function exchangePackages(cart: Cart, previous: readonly ServicePackage[], chosen: readonly ServicePackage[]): void {
  // fixes the tax setting, because the rates of the new rows are calculated for it
  for (const { isTaxInclusive, taxInclusive } of [cart.services, cart.parts]) taxInclusive.set(isTaxInclusive());
  const isAmong = ({ service_package_id }: ServicePackage, packages: readonly ServicePackage[]) =>
    packages.some((servicePackage) => servicePackage.service_package_id === service_package_id);
  const rowsOf = (packages: readonly ServicePackage[], except: readonly ServicePackage[]) => {
    const rows = packages
      .filter((servicePackage) => !isAmong(servicePackage, except))
      .map((servicePackage) => orderRowsOfPackage(servicePackage, cart.terms()));
    return { services: rows.flatMap(({ services }) => services), parts: rows.flatMap(({ parts }) => parts) };
  };
  const removed = rowsOf(previous, chosen);
  const added = rowsOf(chosen, previous);
  const kept = rowsOf(
    previous,
    previous.filter((servicePackage) => !isAmong(servicePackage, chosen)),
  );
  replaceRows(cart.services, removed.services, added.services, kept.services);
  replaceRows(cart.parts, removed.parts, added.parts, kept.parts);
}
