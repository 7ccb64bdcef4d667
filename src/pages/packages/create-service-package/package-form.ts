import { computed, linkedSignal, signal } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import type { FormNames } from '#core/typed/both-changed';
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
import { isSame, mergedDraft, mergedFields } from './package-merge';
import { packageLines, packagePrice, packageTerms } from './package-price';

export type Row = ServiceLineItem | PartLineItem;

/** What a package is, beside what it holds. */
const fieldsOf = (existing: Partial<ServicePackage>) => ({
  service_package_name: existing.service_package_name ?? '',
  package_type: existing.package_type ?? '',
  description: existing.description ?? '',
  is_doorstep: existing.doorstep,
  publish: existing.publish ?? false,
  image_link: existing.image_link ?? '',
  fitment: fitmentOfPackage(existing),
});
export type Fields = ReturnType<typeof fieldsOf>;

export const PACKAGE_NAMES: FormNames<Fields> = {
  written: { service_package_name: text('Package name'), description: text('Description') },
  chosen: {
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

  /** Rows that are here already keep their entries: somebody may be typing in them. */
  set(rows: readonly R[], isTaxInclusive: boolean): void {
    const existing = this.entries();
    this.entries.set(rows.map((row, place) => (isSame(existing[place]?.given(), row) ? existing[place]! : new ItemRow(row, this.terms))));
    this.taxInclusive.set(isTaxInclusive);
  }

  /** Rows as the picker gives them. Those that were here keep their place on the screen. */
  take(picked: readonly R[], taxes: readonly TaxCategory[]): void {
    const existing = new Map(this.entries().map((entry) => [itemId(entry.given()), entry]));
    this.entries.set(
      picked.map((row) => {
        const complete = withDefaultTax(withRate(row, toNumber(rateOf(row))), taxes);
        const entry = existing.get(itemId(row)) ?? new ItemRow(complete, this.terms);
        existing.delete(itemId(row));
        entry.given.set(complete);
        return entry;
      }),
    );
  }

  remove(entry: ItemRow<R>): void {
    this.entries.update((entries) => entries.filter((itemRow) => itemRow !== entry));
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

/** A stored package as the form shows it, untouched. */
function draftOf(existing: Partial<ServicePackage>, isGstActive: boolean): PackageDraft {
  const terms = packageTerms(existing, isGstActive);
  const { services, parts } = rowsOfPackage(existing, terms);
  const hasLineDiscounts = [...services, ...parts].some((row) => rowAmounts(row, terms).discount > 0);
  const discount = hasLineDiscounts ? 0 : (existing.discount ?? 0);
  return { fields: fieldsOf(existing), services, parts, ...taxHabits(terms), discount };
}
const taxHabits = ({ serviceTaxInclusive, partTaxInclusive }: Omit<RateTerms, 'isGstActive'>) => ({
  serviceTaxInclusive,
  partTaxInclusive,
});

/** What the price of a package hangs on. */
const pricing = ({ fields: _fields, discount, ...items }: PackageDraft) => ({ ...items, discount: toNumber(discount) });

/** A package on the screen. */
export class PackageForm {
  /** As it was last read; undefined for a new one. */
  readonly known;
  /** What the form held then. */
  private readonly untouched;
  readonly fields = signal(fieldsOf({}));
  /** Changes of others that those made here would take the place of. */
  readonly theirs = signal<Partial<Fields>>({});
  /** What was typed takes the place of this one. After a reload, changes that nobody was asked about yet are found again. */
  readonly over;
  /** The fields that were sent without an answer. */
  private sent?: Fields;
  readonly terms = computed<RateTerms>(() => ({
    isGstActive: this.isGstActive,
    serviceTaxInclusive: this.services.taxInclusive(),
    partTaxInclusive: this.parts.taxInclusive(),
  }));
  readonly services: PackageItems<ServiceLineItem> = new PackageItems(this.terms);
  readonly parts: PackageItems<PartLineItem> = new PackageItems(this.terms);
  readonly isEmpty = computed(() => !this.services.entries().length && !this.parts.entries().length);
  /** Faults show at their rows once somebody tried to save. */
  readonly checked = signal(false);

  private readonly amounts = computed(() => [...this.services.amounts(), ...this.parts.amounts()]);
  /** Without discounts of their own, lines are lowered by their rates alone. */
  readonly lowered = computed(() =>
    [...this.services.entries(), ...this.parts.entries()].map((entry) => ({ total: entry.amounts().total, lowered: entry.lowered() })),
  );
  /** With discounts on its lines the package has none of its own, and gets none back when they go. */
  readonly hasLineDiscounts = computed(() => this.amounts().some(({ discount }) => discount > 0));
  readonly discount = linkedSignal<boolean, Amount>({
    source: this.hasLineDiscounts,
    computation: (hasLineDiscounts, previous) => (hasLineDiscounts ? 0 : previous?.value),
  });
  private readonly hasOldPrice = computed(() => !!this.known() && isSame(pricing(this.draft()), pricing(this.untouched())));
  /** An untouched package costs what it did, whatever the garage's taxes are by now. */
  readonly price = computed(() => {
    const { mrp, discount = 0 } = this.known() ?? {};
    return mrp !== undefined && this.hasOldPrice() ? { mrp, discount } : packagePrice(this.amounts(), this.discount());
  });

  constructor(
    readonly isGstActive: boolean,
    existing?: ServicePackage,
  ) {
    this.known = signal(existing);
    this.over = signal(existing);
    this.untouched = signal(draftOf(existing ?? {}, isGstActive));
    this.restore(this.untouched());
  }

  /** Takes over what others have stored since. What was typed here stays. */
  update(latest: ServicePackage): void {
    if (isSame(latest, this.known())) return;
    const [typed, before, stored] = [this.draft(), this.untouched(), draftOf(latest, this.isGstActive)];
    // whoever left a switch alone goes on with that of the others, at the prices that were typed
    const terms = { ...this.terms(), ...taxHabits({ ...stored, ...changedMembers(typed, before) }) };
    const asEntered = (existing: PackageLines = {}) => rowsOfPackage(existing, terms);
    // both in the same way: what nobody touched must not differ in its last digits
    const turned = (draft: PackageDraft) => asEntered(packageLines(draft.services, draft.parts, { ...this.terms(), ...taxHabits(draft) }));
    const [own, previous] = isSame(terms, this.terms()) ? [typed, asEntered(this.known())] : [turned(typed), turned(before)];
    // where others have switched the same, only what they typed is their change
    const isShared = (name: keyof ReturnType<typeof taxHabits>) => typed[name] !== before[name] && typed[name] === stored[name];
    if (isShared('serviceTaxInclusive')) previous.services = before.services;
    if (isShared('partTaxInclusive')) previous.parts = before.parts;
    const items = [own, previous, asEntered(latest)] as const;
    const { fields, theirs } = mergedFields([typed.fields, before.fields, stored.fields], this.sent);
    this.theirs.update((previous) => ({ ...previous, ...theirs }));
    this.known.set(latest);
    this.untouched.set(stored);
    this.restore(mergedDraft([typed, before, stored], items, fields));
    if (!Object.keys(this.theirs()).length) this.over.set(latest);
  }

  /** Whose change stays is said. */
  settle(taken: Partial<Fields>): void {
    this.set(taken);
    this.theirs.set({});
    this.over.set(this.known());
  }
  /** Waits until it is stored. Without an answer nobody knows whether it is. */
  async sending<T>(change: Promise<T>): Promise<T> {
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

  /** How the garage enters its rates, for a new package. */
  follow({ service_tax_inclusive, part_tax_inclusive }: Pick<GarageProperties, 'service_tax_inclusive' | 'part_tax_inclusive'>): void {
    const isEdited = this.isEdited();
    this.services.taxInclusive.set(service_tax_inclusive);
    this.parts.taxInclusive.set(part_tax_inclusive);
    if (!isEdited) this.untouched.set(this.draft());
  }

  isEdited(): boolean {
    return !isSame(this.draft(), this.untouched());
  }
  draft(): PackageDraft {
    const [services, parts] = [this.services.rows(), this.parts.rows()];
    return { fields: this.fields(), services, parts, ...taxHabits(this.terms()), discount: this.discount() };
  }
  restore({ fields, services, parts, serviceTaxInclusive, partTaxInclusive, discount }: PackageDraft): void {
    this.fields.set(fields);
    this.services.set(services, serviceTaxInclusive);
    this.parts.set(parts, partTaxInclusive);
    this.discount.set(discount);
  }

  request(garage_id: number, active = this.known()?.active ?? true): ServicePackageRequest {
    const { fitment, image_link, service_package_name, ...fields } = this.fields();
    const existing = this.known();
    const isUntouched = this.hasOldPrice();
    const lines = isUntouched && existing ? existing : packageLines(this.services.rows(), this.parts.rows(), this.terms());
    const { services_json = [], parts_json = [] } = lines;
    return {
      ...fields,
      service_package_name: service_package_name.trim(),
      image_link: image_link || (existing?.image_link && ''),
      ...storedFitment(fitment),
      garage_id,
      active,
      services_list: services_json.map(({ service_id }) => service_id),
      parts_list: parts_json.map(({ part_id }) => part_id),
      // a package out of use keeps the lines it has
      ...(active || !isUntouched ? { services_json, parts_json } : { services_json: null, parts_json: null }),
      ...this.price(),
      updated_at: existing?.updated_at,
    };
  }
}
