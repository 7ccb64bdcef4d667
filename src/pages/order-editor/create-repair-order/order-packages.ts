import type { OrderPackage } from '#backend/orders';
import type { ServicePackage } from '#backend/packages';
import { isIncluded } from '#rules/contracts/discounts';
import { orderRowsOfPackage, putIntoCart, takeFromCart } from '#rules/packages/package-rows';
import type { Cart, CartList, Row } from './cart';

/** A package as an order knows it. */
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

/** The package as the order got it. Where that isn't known, as it is today. */
export function asOrdered(today: ServicePackage, packages: readonly OrderPackage[]): ServicePackage {
  const {
    parts_json = [],
    price: mrp,
    services_json = [],
  } = packages.find(({ package_id }) => package_id === today.service_package_id) ?? {};
  return services_json.length || parts_json.length ? { ...today, mrp, services_json, parts_json } : today;
}

/**
 * Takes rows out of the cart and puts others in. Nothing new lands in a row that a contract has paid for, and parts that are on their way
 * stay as they are, as does what came back. `kept`: what the packages that stay have brought.
 */
export function exchange<R extends Row>(list: CartList<R>, gone: readonly R[], added: readonly R[], kept: readonly R[] = []): void {
  if (!gone.length && !added.length) return;
  const stays = (row: R) => !!row.billed || list.cart.isOnItsWay(row);
  const isFixed = (row: R) => stays(row) || isIncluded(row);
  const left = takeFromCart(list.given(), gone, { stays, kept });
  list.put([
    ...left.filter(isFixed),
    ...putIntoCart(
      left.filter((row) => !isFixed(row)),
      // with their agreed discount, since rows are compared by it
      added.map((row) => list.cart.credited(list.completed(row))),
    ),
  ]);
}

/** Makes one row of those that hold the same item at the same price. */
export function mergeEqual<R extends Row>(list: CartList<R>): void {
  list.changeAll((rows) => [
    ...rows.filter(isIncluded),
    ...putIntoCart(
      [],
      rows.filter((row) => !isIncluded(row)),
    ),
  ]);
}

/** What the former packages brought leaves the cart, and what the chosen ones bring comes in. All other rows stay as they are. */
export function exchangePackages(cart: Cart, previous: readonly ServicePackage[], chosen: readonly ServicePackage[]): void {
  // the new rows are priced as rates are meant now: with tax or without
  for (const { isTaxInclusive, taxInclusive } of [cart.services, cart.parts]) taxInclusive.set(isTaxInclusive());
  const isAmong = ({ service_package_id }: ServicePackage, packages: readonly ServicePackage[]) =>
    packages.some((servicePackage) => servicePackage.service_package_id === service_package_id);
  const rowsOf = (packages: readonly ServicePackage[], except: readonly ServicePackage[]) => {
    const rows = packages
      .filter((servicePackage) => !isAmong(servicePackage, except))
      .map((servicePackage) => orderRowsOfPackage(servicePackage, cart.terms()));
    return { services: rows.flatMap(({ services }) => services), parts: rows.flatMap(({ parts }) => parts) };
  };
  const gone = rowsOf(previous, chosen);
  const added = rowsOf(chosen, previous);
  const kept = rowsOf(
    previous,
    previous.filter((servicePackage) => !isAmong(servicePackage, chosen)),
  );
  exchange(cart.services, gone.services, added.services, kept.services);
  exchange(cart.parts, gone.parts, added.parts, kept.parts);
}
