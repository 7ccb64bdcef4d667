import { computed, signal } from '@angular/core';
import { garageNow } from '#core/words/dates';
import type { PageParams } from '#core/pages/page-table';
import type { Garage } from '#core/session/records';
import { newUuid } from '#core/backend/uuid';
import type { CustomerData } from '#backend/customers';
import { type GarageProperties, toGarageProperties } from '#backend/garage-properties';
import type { TaxCategory } from '#backend/lists';
import type { OrderRequest } from '#backend/orders';
import type { UserCar } from '#backend/vehicles';
import { AppliedCode, type CodeDraft } from '#blocks/codes/applied-code';
import { discountByPercent, discountByValue, followDiscount } from '#rules/money/discount';
import { rowAmounts, type RateTerms } from '#rules/money/line';
import { roundToSum, toNumber, type Amount } from '#rules/money/rounding';
import { sumAmounts } from '#rules/money/totals';
import { itemId, orderFromCart, withDefaultTax, type PartLineItem } from '#rules/orders/cart';
import { ItemRow, type Objection } from '#blocks/orders/item-row';
import type { VehicleForm } from '#rules/vehicles/vehicle-form';
import { refusedDiscount } from './sale-errors';

const DEFAULTS = toGarageProperties([]);

/** A sale as the browser keeps it until it is stored. */
export interface SaleDraft {
  uuid: string;
  customer?: CustomerData;
  vehicle?: UserCar;
  newVehicle?: VehicleForm;
  parts: PartLineItem[];
  taxInclusive?: boolean;
  credit?: number;
  pricedFor?: number;
  code: CodeDraft;
}

/** A part that is sold. A discount that isn't allowed becomes 0. */
export class SaleLine extends ItemRow<PartLineItem> {
  override setDiscount(percent: Amount): Objection {
    return this.setRow(discountByPercent(this.entered(), percent));
  }
  override setDiscountValue(value: Amount): Objection {
    return this.setRow(discountByValue(this.entered(), value));
  }
  private setRow(row: PartLineItem): Objection {
    const refusal = refusedDiscount(row);
    this.entered.set(refusal ? discountByPercent(row, 0) : row);
    return refusal;
  }
}

/** A counter sale: the parts and the customer. */
export class Sale {
  readonly customer = signal<CustomerData | undefined>(undefined);
  readonly vehicle = signal<UserCar | undefined>(undefined);
  /** The vehicle that is stored together with the sale. Undefined unless the user adds one. */
  readonly newVehicle = signal<VehicleForm | undefined>(undefined);
  /** The discount from the customer's credit terms, in percent. Undefined until the user has decided whether to apply it. */
  readonly credit = signal<number | undefined>(undefined);

  /** The customer whose prices are used; undefined for the general ones. */
  pricedFor?: number;

  readonly lines = signal<readonly SaleLine[]>([]);
  /** Whether rates include tax. Undefined until the garage's settings are loaded or the user decides. */
  readonly taxInclusive = signal<boolean | undefined>(undefined);
  readonly isTaxInclusive = computed(() => this.taxInclusive() ?? DEFAULTS.part_tax_inclusive);
  readonly terms = computed<RateTerms>(() => ({
    isGstActive: this.isTaxed,
    serviceTaxInclusive: false,
    partTaxInclusive: this.isTaxInclusive(),
  }));
  readonly totals = computed(() => sumAmounts(this.lines().map((line) => line.amounts())));
  private readonly shownTotals = computed(() =>
    roundToSum(
      this.totals().total,
      this.lines().map((line) => line.amounts().total),
    ),
  );
  /** The total of a line, rounded so that all lines add up to the total of the sale. */
  readonly shownTotalOf = (line: unknown) => this.shownTotals()[this.lines().indexOf(line as SaleLine)] ?? 0;
  private readonly enteredRows = computed(() => this.lines().map((line) => line.entered()));
  private readonly value = computed(() => sumAmounts(this.enteredRows().map((row) => rowAmounts(row, this.terms()))).total);
  readonly code: AppliedCode;
  /** The user couldn't continue. From then on, lines show what they lack. */
  readonly checked = signal(false);

  readonly isTaxed: boolean;
  private taxes: readonly TaxCategory[] = [];
  /** The order's idempotency key. If a response is lost, the order is sent again, but stored only once. */
  private readonly uuid: string;

  constructor(
    private readonly garage: Garage,
    { customer_data, vehicle_data, typed }: Partial<PageParams['InventoryCounterSalePage']>,
  ) {
    this.isTaxed = !!garage.is_tax_applicable;
    this.uuid = typed?.uuid ?? newUuid();
    this.code = new AppliedCode({
      services: () => [],
      parts: this.enteredRows,
      terms: this.terms,
      change: (change) => this.change(change),
      value: this.value,
      total: () => this.totals().total,
      customerId: () => this.customer()?.user_id,
      time_zone: garage.time_zone,
      kept: (row) => discountByPercent(row, 0),
      clearDiscounts: () => {
        this.credit.set(0);
        this.change((row) => discountByPercent(row, 0));
      },
    });
    if (typed) this.restore(typed);
    else if (customer_data?.user_id && vehicle_data?.user_car_id) {
      this.customer.set(customer_data);
      this.vehicle.set(vehicle_data);
    }
  }

  /** Undefined if nothing was entered. */
  readonly draft = computed((): SaleDraft | undefined => {
    const [customer, vehicle, newVehicle] = [this.customer(), this.vehicle(), this.newVehicle()];
    const parts = this.enteredRows();
    if (!customer && !parts.length) return undefined;
    const settings = { taxInclusive: this.taxInclusive(), credit: this.credit(), pricedFor: this.pricedFor, code: this.code.draft() };
    return { uuid: this.uuid, customer, vehicle, newVehicle, parts, ...settings };
  });
  private restore({ customer, vehicle, newVehicle, parts, taxInclusive, credit, pricedFor, code }: SaleDraft): void {
    this.customer.set(customer);
    this.vehicle.set(vehicle);
    this.newVehicle.set(newVehicle);
    this.lines.set(parts.map((row) => this.lineOf(row)));
    this.taxInclusive.set(taxInclusive);
    this.credit.set(credit);
    this.pricedFor = pricedFor;
    this.code.restore(code);
  }

  /** Applies the garage's settings. They are loaded late, so what is already set stays. */
  applyProperties({ part_tax_inclusive }: Pick<GarageProperties, 'part_tax_inclusive'>): void {
    this.taxInclusive.update((own) => own ?? part_tax_inclusive);
  }

  /** Whether the user would lose work by leaving the page. */
  readonly isFilled = computed(() => !!this.lines().length || !!this.newVehicle()?.reg_number || !!this.newVehicle()?.model_id);

  /** Changes the customer, and removes the discount that was agreed with the previous one. */
  sellTo(customer: CustomerData): void {
    const agreed = this.credit();
    if (agreed) this.change((row) => (toNumber(row.discount) === agreed ? discountByPercent(row, 0) : row));
    this.credit.set(undefined);
    this.customer.set(customer);
    this.vehicle.set(undefined);
    if (this.code.invalidReason()) this.code.drop();
  }
  chooseVehicle(vehicle: UserCar): void {
    this.vehicle.set(vehicle);
    this.newVehicle.set(undefined);
  }

  giveCredit(percent: number): void {
    this.credit.set(percent);
    if (percent) this.change((row) => discountByPercent(row, percent));
  }

  setTaxes(taxes: readonly TaxCategory[]): void {
    this.taxes = taxes;
    this.change((row) => withDefaultTax(row, taxes));
  }

  /** Sets the parts that a picker returned. Existing parts keep their lines, so that only new ones are rendered. */
  setPickedRows(picked: readonly PartLineItem[]): void {
    const existing = new Map(this.lines().map((line) => [itemId(line.entered()), line]));
    this.lines.set(
      picked.map((row) => {
        const complete = followDiscount(withDefaultTax(row, this.taxes));
        const line = existing.get(itemId(row));
        if (!line) return this.lineOf(discountByPercent(complete, this.credit() ?? 0));
        line.entered.set(complete);
        return line;
      }),
    );
  }
  private lineOf(row: PartLineItem): SaleLine {
    return new SaleLine(row, this.terms, (input) => this.code.discounted(input));
  }
  remove(line: SaleLine): void {
    this.lines.update((lines) => lines.filter((saleLine) => saleLine !== line));
  }
  private change(change: (row: PartLineItem) => PartLineItem): void {
    for (const { entered } of this.lines()) entered.update(change);
  }

  request(): OrderRequest {
    const { garage_id, time_zone } = this.garage;
    return {
      uuid: this.uuid,
      order_type: 'COUNTER_SALE',
      garage_id,
      customer_id: this.customer()!.user_id,
      user_car_id: this.vehicle()?.user_car_id,
      order_fulfilment_date: garageNow(time_zone),
      discount_code_id: this.code.reference()?.discount_code_id ?? null,
      discount_code: this.code.reference()?.discount_code ?? null,
      whole_discount: this.code.terms(),
      ...orderFromCart(
        [],
        this.lines().map((line) => line.row()),
        this.terms(),
      ),
    };
  }
}
