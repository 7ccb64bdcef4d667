import { computed, linkedSignal, type Signal, type WritableSignal } from '@angular/core';
import type { Garage } from '#core/session/records';
import type { CodedCart } from '#blocks/codes/applied-code';
import { discountByPercent } from '#rules/money/discount';
import { rowAmounts, type RateTerms } from '#rules/money/line';
import { toNumber } from '#rules/money/rounding';
import { itemId, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';
import { rowsOfPackage } from '#rules/packages/package-rows';
import type { Booking } from './booking';

type Row = ServiceLineItem | PartLineItem;
type Items = Pick<Booking, 'services' | 'parts' | 'packages'>;

/** Removes duplicates: an item in several packages is taken from the first one. */
const distinct = <R extends Row>(rows: readonly R[]): R[] =>
  rows.filter((row) => row === rows.find((item) => itemId(item) === itemId(row)));

/** Returns one row for each item. An item that is both in a package and chosen separately gets one more piece. */
function mergeRows<R extends Row>(packageRows: readonly R[], chosen: readonly R[]): R[] {
  const ids = new Set(chosen.map(itemId));
  const withOneMore = (row: R): R => (ids.has(itemId(row)) ? { ...row, quantity: toNumber(row.quantity) + 1 } : row);
  const packageItems = new Set(packageRows.map(itemId));
  return [...distinct(packageRows).map(withOneMore), ...chosen.filter((row) => !packageItems.has(itemId(row)))];
}

export function bookedRows({ services, parts, packages }: Items, terms: RateTerms) {
  const packageRows = packages.map((servicePackage) => rowsOfPackage(servicePackage, terms));
  const [ofServices, ofParts] = [packageRows.flatMap((item) => item.services), packageRows.flatMap((item) => item.parts)];
  return {
    services: mergeRows(ofServices, services),
    parts: mergeRows(ofParts, parts),
    /** Without tax. An item that is both in a package and chosen separately counts only once. */
    estimate: [...distinct([...ofServices, ...services]), ...distinct([...ofParts, ...parts])].reduce(
      (sum, row) => sum + rowAmounts(row, terms).price,
      0,
    ),
  };
}

/** The booked items as a cart, so that a discount code can be applied. The appointment itself has no prices. */
export class BookingCart implements CodedCart {
  private readonly rows;
  readonly services: WritableSignal<ServiceLineItem[]>;
  readonly parts: WritableSignal<PartLineItem[]>;
  readonly value: Signal<number>;
  readonly total: Signal<number>;
  readonly terms: () => RateTerms;
  readonly time_zone;
  readonly takesNewCustomers = true;

  constructor(
    private readonly booking: Signal<Booking>,
    { is_tax_applicable, time_zone }: Garage,
  ) {
    const terms = { isGstActive: !!is_tax_applicable, serviceTaxInclusive: false, partTaxInclusive: false };
    this.terms = () => terms;
    this.time_zone = time_zone;
    const items = computed(() => booking(), {
      equal: (previous, next) =>
        previous.services === next.services && previous.parts === next.parts && previous.packages === next.packages,
    });
    this.rows = computed(() => bookedRows(items(), terms));
    this.services = linkedSignal(() => this.rows().services);
    this.parts = linkedSignal(() => this.rows().parts);
    this.value = this.total = computed(() => this.rows().estimate);
  }

  change(change: <R extends Row>(row: R) => R): void {
    this.services.update((rows) => rows.map(change));
    this.parts.update((rows) => rows.map(change));
  }
  customerId(): number | undefined {
    return this.booking().storedCustomer?.user_id;
  }
  /** The code must be valid on that day; the hour doesn't matter. */
  visit(): string {
    const { date, hour } = this.booking().time;
    return date && `${date}T${hour}:00:00`;
  }
  /** The total discount of the packages. */
  packageDiscount(): number {
    return this.booking().packages.reduce((sum, { discount }) => sum + toNumber(discount), 0);
  }
  kept<R extends Row>(row: R): R {
    return discountByPercent(row, 0);
  }
  // an appointment has no other discounts
  readonly clearDiscounts = () => undefined;
}
