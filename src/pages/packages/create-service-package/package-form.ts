import { computed, linkedSignal, signal, type WritableSignal } from '@angular/core';
import type { GarageProperties } from '#backend/garage-properties';
import type { TaxCategory } from '#backend/lists';
import type { ServicePackage, ServicePackageRequest } from '#backend/packages';
import { rateOf, type RateTerms } from '#rules/money/line';
import { toNumber, type Amount } from '#rules/money/rounding';
import { sumAmounts } from '#rules/money/totals';
import { itemId, type PartLineItem, type ServiceLineItem, withDefaultTax, withRate } from '#rules/orders/cart';
import { ItemRow } from '#blocks/orders/item-row';
import { rowsOfPackage } from '#rules/packages/package-rows';
import { fitmentOfPackage, storedFitment } from './package-fitment';
import { packageLines, packagePrice, packageTerms } from './package-price';

export type Row = ServiceLineItem | PartLineItem;

/** What a package is, beside what it holds. */
const fieldsOf = (known: Partial<ServicePackage>) => ({
  service_package_name: known.service_package_name ?? '',
  package_type: known.package_type ?? '',
  description: known.description ?? '',
  is_doorstep: known.doorstep,
  publish: known.publish ?? false,
  image_link: known.image_link ?? '',
  fitment: fitmentOfPackage(known),
});
type Fields = ReturnType<typeof fieldsOf>;

/** The services of a package, or its parts. */
export class PackageItems<R extends Row = Row> {
  readonly entries = signal<readonly ItemRow<R>[]>([]);
  readonly taxInclusive = signal(false);
  readonly rows = computed(() => this.entries().map((entry) => entry.row()));
  readonly amounts = computed(() => this.entries().map((entry) => entry.amounts()));
  readonly total = computed(() => sumAmounts(this.amounts()).total);

  constructor(
    rows: readonly R[],
    isTaxInclusive: boolean,
    readonly terms: () => RateTerms,
  ) {
    this.set(rows, isTaxInclusive);
  }

  set(rows: readonly R[], isTaxInclusive: boolean): void {
    this.entries.set(rows.map((row) => new ItemRow(row, this.terms)));
    this.taxInclusive.set(isTaxInclusive);
  }

  /** Rows as the picker gives them. Those that were here keep their place on the screen. */
  take(picked: readonly R[], taxes: readonly TaxCategory[]): void {
    const known = new Map(this.entries().map((entry) => [itemId(entry.given()), entry]));
    this.entries.set(
      picked.map((row) => {
        const complete = withDefaultTax(withRate(row, toNumber(rateOf(row))), taxes);
        const entry = known.get(itemId(row)) ?? new ItemRow(complete, this.terms);
        known.delete(itemId(row));
        entry.given.set(complete);
        return entry;
      }),
    );
  }

  remove(entry: ItemRow<R>): void {
    this.entries.update((entries) => entries.filter((one) => one !== entry));
  }
}

/** A package as it is kept while it isn't stored. */
export interface PackageDraft {
  fields: Fields;
  services: ServiceLineItem[];
  parts: PartLineItem[];
  serviceTaxInclusive: boolean;
  partTaxInclusive: boolean;
  discount: Amount;
}

/** A package on the screen; a new one without `known`. */
export class PackageForm {
  readonly fields: WritableSignal<Fields>;
  readonly services: PackageItems<ServiceLineItem>;
  readonly parts: PackageItems<PartLineItem>;
  readonly terms = computed<RateTerms>(() => ({
    isGstActive: this.isGstActive,
    serviceTaxInclusive: this.services.taxInclusive(),
    partTaxInclusive: this.parts.taxInclusive(),
  }));
  readonly isEmpty = computed(() => !this.services.entries().length && !this.parts.entries().length);
  /** Faults show at their rows once somebody tried to save. */
  readonly checked = signal(false);

  private readonly amounts = computed(() => [...this.services.amounts(), ...this.parts.amounts()]);
  /** With discounts on its lines the package has none of its own, and gets none back when they go. */
  readonly hasLineDiscounts = computed(() => this.amounts().some(({ discount }) => discount > 0));
  readonly discount = linkedSignal<boolean, Amount>({
    source: this.hasLineDiscounts,
    computation: (hasLineDiscounts, former) => (hasLineDiscounts ? 0 : former ? former.value : (this.known?.discount ?? 0)),
  });
  /** An untouched package costs what it did, whatever the garage's taxes are by now. */
  readonly price = computed(() => {
    const { mrp, discount = 0 } = this.known ?? {};
    return mrp !== undefined && this.hasOldPrice() ? { mrp, discount } : packagePrice(this.amounts(), this.discount());
  });

  private readonly opened: readonly unknown[];
  private stored: string;

  constructor(
    readonly isGstActive: boolean,
    readonly known?: ServicePackage,
  ) {
    const { serviceTaxInclusive, partTaxInclusive } = packageTerms(known ?? {}, isGstActive);
    const { services, parts } = rowsOfPackage(known ?? {}, { isGstActive, serviceTaxInclusive, partTaxInclusive });
    this.fields = signal(fieldsOf(known ?? {}));
    this.services = new PackageItems(services, serviceTaxInclusive, this.terms);
    this.parts = new PackageItems(parts, partTaxInclusive, this.terms);
    this.opened = this.pricedBy();
    this.stored = JSON.stringify(this.draft());
  }

  set(changes: Partial<Fields>): void {
    this.fields.update((fields) => ({ ...fields, ...changes }));
  }

  /** How the garage enters its rates, for a new package. */
  follow({ service_tax_inclusive, part_tax_inclusive }: Pick<GarageProperties, 'service_tax_inclusive' | 'part_tax_inclusive'>): void {
    const isEdited = this.isEdited();
    this.services.taxInclusive.set(service_tax_inclusive);
    this.parts.taxInclusive.set(part_tax_inclusive);
    if (!isEdited) this.stored = JSON.stringify(this.draft());
  }

  isEdited(): boolean {
    return JSON.stringify(this.draft()) !== this.stored;
  }
  draft(): PackageDraft {
    const { serviceTaxInclusive, partTaxInclusive } = this.terms();
    const [services, parts] = [this.services.rows(), this.parts.rows()];
    return { fields: this.fields(), services, parts, serviceTaxInclusive, partTaxInclusive, discount: this.discount() };
  }
  restore({ fields, services, parts, serviceTaxInclusive, partTaxInclusive, discount }: PackageDraft): void {
    this.fields.set(fields);
    this.services.set(services, serviceTaxInclusive);
    this.parts.set(parts, partTaxInclusive);
    this.discount.set(discount);
  }

  request(garage_id: number, active = this.known?.active ?? true): ServicePackageRequest {
    const { fitment, image_link, service_package_name, ...fields } = this.fields();
    const isUntouched = this.hasOldPrice();
    const lines = isUntouched && this.known ? this.known : packageLines(this.services.rows(), this.parts.rows(), this.terms());
    const { services_json = [], parts_json = [] } = lines;
    return {
      ...fields,
      service_package_name: service_package_name.trim(),
      image_link: image_link || (this.known?.image_link && ''),
      ...storedFitment(fitment),
      garage_id,
      active,
      services_list: services_json.map(({ service_id }) => service_id),
      parts_list: parts_json.map(({ part_id }) => part_id),
      // a package out of use keeps the lines it has
      ...(active || !isUntouched ? { services_json, parts_json } : { services_json: null, parts_json: null }),
      ...this.price(),
    };
  }

  private pricedBy(): readonly unknown[] {
    const { serviceTaxInclusive, partTaxInclusive } = this.terms();
    return [...this.services.rows(), ...this.parts.rows(), serviceTaxInclusive, partTaxInclusive, toNumber(this.discount())];
  }
  private hasOldPrice(): boolean {
    const now = this.pricedBy();
    return !!this.known && now.length === this.opened.length && now.every((one, index) => one === this.opened[index]);
  }
}
