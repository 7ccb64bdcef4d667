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

/** An item of several packages comes with the first of them. */
const distinct = <R extends Row>(rows: readonly R[]): R[] =>
  rows.filter((row) => row === rows.find((item) => itemId(item) === itemId(row)));

/** One row for each item: what is chosen and in a package, too, is one more piece of it. */
function merged<R extends Row>(packed: readonly R[], chosen: readonly R[]): R[] {
  const ids = new Set(chosen.map(itemId));
  const more = (row: R): R => (ids.has(itemId(row)) ? { ...row, quantity: toNumber(row.quantity) + 1 } : row);
  const existing = new Set(packed.map(itemId));
  return [...distinct(packed).map(more), ...chosen.filter((row) => !existing.has(itemId(row)))];
}

export function bookedRows({ services, parts, packages }: Items, terms: RateTerms) {
  const packed = packages.map((servicePackage) => rowsOfPackage(servicePackage, terms));
  const [ofServices, ofParts] = [packed.flatMap((item) => item.services), packed.flatMap((item) => item.parts)];
  return {
    services: merged(ofServices, services),
    parts: merged(ofParts, parts),
    /** Without tax. An item that is chosen and in a package, too, counts once. */
    estimate: [...distinct([...ofServices, ...services]), ...distinct([...ofParts, ...parts])].reduce(
      (sum, row) => sum + rowAmounts(row, terms).price,
      0,
    ),
  };
}

/** What is booked, as far as a discount code wants to know. The appointment itself carries no prices. */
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
      equal: (one, other) => one.services === other.services && one.parts === other.parts && one.packages === other.packages,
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
  /** A code must hold on that day, at whatever hour. */
  visit(): string {
    const { date, hour } = this.booking().time;
    return date && `${date}T${hour}:00:00`;
  }
  /** What the packages take off already. */
  given(): number {
    return this.booking().packages.reduce((sum, { discount }) => sum + toNumber(discount), 0);
  }
  kept<R extends Row>(row: R): R {
    return discountByPercent(row, 0);
  }
  // an appointment has no other discounts
  readonly clearDiscounts = () => undefined;
}
