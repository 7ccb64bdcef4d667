import { computed, linkedSignal, signal } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import type { FieldLabels } from '#core/typed/describe-conflicts';
import { changedMembers } from '#core/typed/changed-members';
import { text } from '#core/words/text';
import type { GarageProperties } from '#backend/garage-properties';
import type { TaxCategory } from '#backend/lists';
import type { ServicePackage, ServicePackageRequest } from '#backend/packages';
import { rateOf, rowAmounts, type RateTerms } from '#rules/money/line';
import { toNumber, type Amount } from '#rules/money/rounding';
import { sumAmounts } from '#rules/money/totals';
import { itemId, type PartLineItem, type ServiceLineItem, withDefaultTax, withRate } from '#rules/orders/cart';
import { ItemRow } from '#blocks/orders/item-row';
import { type PackageLines, rowsOfPackage } from '#rules/packages/package-rows';
import { fitmentOfPackage, storedFitment } from './package-fitment';
import { isSame, mergeDraft, mergeFields } from './package-merge';
import { packageLines, packagePrice, packageTerms } from './package-price';

export type Row = ServiceLineItem | PartLineItem;

/** The members of a package except its services and parts. */
const fieldsOf = (content: Partial<ServicePackage>) => ({
  service_package_name: content.service_package_name ?? '',
  package_type: content.package_type ?? '',
  description: content.description ?? '',
  is_doorstep: content.doorstep,
  publish: content.publish ?? false,
  image_link: content.image_link ?? '',
  fitment: fitmentOfPackage(content),
});
export type Fields = ReturnType<typeof fieldsOf>;

export const PACKAGE_NAMES: FieldLabels<Fields> = {
  withValue: { service_package_name: text('Package name'), description: text('Description') },
  withoutValue: {
    package_type: text('Package type'),
    is_doorstep: text('Doorstep service'),
    publish: text('Publish'),
    image_link: text('Picture'),
    fitment: text('Vehicles'),
  },
};

/** The services of a package, or its parts. */
export class PackageItems<R extends Row = Row> {
  readonly entries = signal<readonly ItemRow<R>[]>([]);
  readonly taxInclusive = signal(false);
  readonly rows = computed(() => this.entries().map((entry) => entry.row()));
  readonly amounts = computed(() => this.entries().map((entry) => entry.amounts()));
  readonly total = computed(() => sumAmounts(this.amounts()).total);

  constructor(readonly terms: () => RateTerms) {}

  /** Unchanged rows keep their entries, because the user may be typing in one of them. */
  set(rows: readonly R[], isTaxInclusive: boolean): void {
    const existing = this.entries();
    this.entries.set(rows.map((row, index) => (isSame(existing[index]?.entered(), row) ? existing[index]! : new ItemRow(row, this.terms))));
    this.taxInclusive.set(isTaxInclusive);
  }

  /** Replaces the rows with the picked ones. Items that were already there keep their entries, and so their rows on the screen. */
  setPickedRows(picked: readonly R[], taxes: readonly TaxCategory[]): void {
    const existing = new Map(this.entries().map((entry) => [itemId(entry.entered()), entry]));
    this.entries.set(
      picked.map((row) => {
        const complete = withDefaultTax(withRate(row, toNumber(rateOf(row))), taxes);
        const entry = existing.get(itemId(row)) ?? new ItemRow(complete, this.terms);
        existing.delete(itemId(row));
        entry.entered.set(complete);
        return entry;
      }),
    );
  }

  remove(entry: ItemRow<R>): void {
    this.entries.update((entries) => entries.filter((itemRow) => itemRow !== entry));
  }
}

/** A package with unsaved changes. */
export interface PackageDraft {
  fields: Fields;
  services: ServiceLineItem[];
  parts: PartLineItem[];
  serviceTaxInclusive: boolean;
  partTaxInclusive: boolean;
  discount: Amount;
}

/** A stored package as the form shows it, without changes. */
function draftOf(content: Partial<ServicePackage>, isGstActive: boolean): PackageDraft {
  const terms = packageTerms(content, isGstActive);
  const { services, parts } = rowsOfPackage(content, terms);
  const hasLineDiscounts = [...services, ...parts].some((row) => rowAmounts(row, terms).discount > 0);
  const discount = hasLineDiscounts ? 0 : (content.discount ?? 0);
  return { fields: fieldsOf(content), services, parts, ...taxSettings(terms), discount };
}
const taxSettings = ({ serviceTaxInclusive, partTaxInclusive }: Omit<RateTerms, 'isGstActive'>) => ({
  serviceTaxInclusive,
  partTaxInclusive,
});

/** The members that determine the price of a package. */
const pricing = ({ fields: _fields, discount, ...items }: PackageDraft) => ({ ...items, discount: toNumber(discount) });

/** The state of the form for a package. */
export class PackageForm {
  /** The package as it was last loaded. Undefined for a new one. */
  readonly loadedPackage;
  /** The content of the form at that time, without the user's changes. */
  private readonly originalDraft;
  readonly fields = signal(fieldsOf({}));
  /** Values of colleagues that the user's changes would overwrite. */
  readonly theirs = signal<Partial<Fields>>({});
  /**
   * The version of the package that the user's changes are based on. It is kept with them, so that conflicts that the user hasn't resolved
   * are found again after a reload.
   */
  readonly basePackage;
  /** The fields of the last request. If it got no response, they may be stored. */
  private sent?: Fields;
  readonly terms = computed<RateTerms>(() => ({
    isGstActive: this.isGstActive,
    serviceTaxInclusive: this.services.taxInclusive(),
    partTaxInclusive: this.parts.taxInclusive(),
  }));
  readonly services: PackageItems<ServiceLineItem> = new PackageItems(this.terms);
  readonly parts: PackageItems<PartLineItem> = new PackageItems(this.terms);
  readonly isEmpty = computed(() => !this.services.entries().length && !this.parts.entries().length);
  /** Rows show their errors once the user has tried to save. */
  readonly checked = signal(false);

  private readonly amounts = computed(() => [...this.services.amounts(), ...this.parts.amounts()]);
  /** The total of each line, and how much its rate was lowered. Lowered rates count towards the user's discount limit. */
  readonly lowered = computed(() =>
    [...this.services.entries(), ...this.parts.entries()].map((entry) => ({ total: entry.amounts().total, lowered: entry.lowered() })),
  );
  /** If lines have discounts, the package has none of its own. It doesn't get the previous one back when those discounts are removed. */
  readonly hasLineDiscounts = computed(() => this.amounts().some(({ discount }) => discount > 0));
  readonly discount = linkedSignal<boolean, Amount>({
    source: this.hasLineDiscounts,
    computation: (hasLineDiscounts, previous) => (hasLineDiscounts ? 0 : previous?.value),
  });
  private readonly hasOldPrice = computed(() => !!this.loadedPackage() && isSame(pricing(this.draft()), pricing(this.originalDraft())));
  /** An unchanged package keeps its price, even if the garage's taxes have changed. */
  readonly price = computed(() => {
    const { mrp, discount = 0 } = this.loadedPackage() ?? {};
    return mrp !== undefined && this.hasOldPrice() ? { mrp, discount } : packagePrice(this.amounts(), this.discount());
  });

  constructor(
    readonly isGstActive: boolean,
    loadedPackage?: ServicePackage,
  ) {
    this.loadedPackage = signal(loadedPackage);
    this.basePackage = signal(loadedPackage);
    this.originalDraft = signal(draftOf(loadedPackage ?? {}, isGstActive));
    this.restore(this.originalDraft());
  }

  /** Takes over what colleagues have stored since. The user's changes are kept. */
  update(latest: ServicePackage): void {
    if (isSame(latest, this.loadedPackage())) return;
    const [typed, before, stored] = [this.draft(), this.originalDraft(), draftOf(latest, this.isGstActive)];
    // if the user hasn't changed whether rates include tax, the stored setting applies, and the user's rates are converted to it
    const terms = { ...this.terms(), ...taxSettings({ ...stored, ...changedMembers(typed, before) }) };
    const rowsInTerms = (lines: PackageLines = {}) => rowsOfPackage(lines, terms);
    // both versions are converted in the same way, so that unchanged rates don't differ in the last digits
    const withSameTerms = (draft: PackageDraft) =>
      rowsInTerms(packageLines(draft.services, draft.parts, { ...this.terms(), ...taxSettings(draft) }));
    const [mine, previous] = isSame(terms, this.terms())
      ? [typed, rowsInTerms(this.loadedPackage())]
      : [withSameTerms(typed), withSameTerms(before)];
    // if a colleague has changed the tax setting in the same way, rates are compared as they were entered
    const isSameChange = (name: keyof ReturnType<typeof taxSettings>) => typed[name] !== before[name] && typed[name] === stored[name];
    if (isSameChange('serviceTaxInclusive')) previous.services = before.services;
    if (isSameChange('partTaxInclusive')) previous.parts = before.parts;
    const items = [mine, previous, rowsInTerms(latest)] as const;
    const { fields, theirs } = mergeFields([typed.fields, before.fields, stored.fields], this.sent);
    this.theirs.update((previous) => ({ ...previous, ...theirs }));
    this.loadedPackage.set(latest);
    this.originalDraft.set(stored);
    this.restore(mergeDraft([typed, before, stored], items, fields));
    if (!Object.keys(this.theirs()).length) this.basePackage.set(latest);
  }

  /** Ends the conflicts. `accepted` are the values of colleagues that replace the user's. */
  settle(accepted: Partial<Fields>): void {
    this.set(accepted);
    this.theirs.set({});
    this.basePackage.set(this.loadedPackage());
  }
  /** Waits for a request. Remembers the sent fields if there is no response, because they may be stored. */
  async trackSave<T>(change: Promise<T>): Promise<T> {
    const before = this.sent;
    this.sent = this.fields();
    try {
      return await change;
    } catch (error) {
      if (error instanceof ReportedError && error.isRefusal) this.sent = before;
      throw error;
    }
  }

  set(changes: Partial<Fields>): void {
    this.fields.update((fields) => ({ ...fields, ...changes }));
  }

  /** Uses the garage's setting for whether rates include tax. Only for new packages. */
  applyProperties({
    service_tax_inclusive,
    part_tax_inclusive,
  }: Pick<GarageProperties, 'service_tax_inclusive' | 'part_tax_inclusive'>): void {
    const isEdited = this.isEdited();
    this.services.taxInclusive.set(service_tax_inclusive);
    this.parts.taxInclusive.set(part_tax_inclusive);
    if (!isEdited) this.originalDraft.set(this.draft());
  }

  isEdited(): boolean {
    return !isSame(this.draft(), this.originalDraft());
  }
  draft(): PackageDraft {
    const [services, parts] = [this.services.rows(), this.parts.rows()];
    return { fields: this.fields(), services, parts, ...taxSettings(this.terms()), discount: this.discount() };
  }
  restore({ fields, services, parts, serviceTaxInclusive, partTaxInclusive, discount }: PackageDraft): void {
    this.fields.set(fields);
    this.services.set(services, serviceTaxInclusive);
    this.parts.set(parts, partTaxInclusive);
    this.discount.set(discount);
  }

  request(garage_id: number, active = this.loadedPackage()?.active ?? true): ServicePackageRequest {
    const { fitment, image_link, service_package_name, ...fields } = this.fields();
    const loadedPackage = this.loadedPackage();
    const isUntouched = this.hasOldPrice();
    const lines = isUntouched && loadedPackage ? loadedPackage : packageLines(this.services.rows(), this.parts.rows(), this.terms());
    const { services_json = [], parts_json = [] } = lines;
    return {
      ...fields,
      service_package_name: service_package_name.trim(),
      image_link: image_link || (loadedPackage?.image_link && ''),
      ...storedFitment(fitment),
      garage_id,
      active,
      services_list: services_json.map(({ service_id }) => service_id),
      parts_list: parts_json.map(({ part_id }) => part_id),
      // the lines of an inactive package aren't stored again
      ...(active || !isUntouched ? { services_json, parts_json } : { services_json: null, parts_json: null }),
      ...this.price(),
      updated_at: loadedPackage?.updated_at,
    };
  }
}
