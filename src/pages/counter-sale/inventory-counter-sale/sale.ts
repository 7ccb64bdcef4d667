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
import { addingUp, toNumber, type Amount } from '#rules/money/rounding';
import { sumAmounts } from '#rules/money/totals';
import { itemId, orderFromCart, withDefaultTax, type PartLineItem } from '#rules/orders/cart';
import { ItemRow, type Objection } from '#blocks/orders/item-row';
import type { VehicleForm } from '#rules/vehicles/vehicle-form';
import { refusedDiscount } from './sale-faults';

const DEFAULTS = toGarageProperties([]);

/** A sale as it is kept while it isn't stored. */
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

/** One part that is sold. A discount that may not be given becomes 0. */
export class SaleLine extends ItemRow<PartLineItem> {
  override setDiscount(percent: Amount): Objection {
    return this.take(discountByPercent(this.given(), percent));
  }
  override setDiscountValue(value: Amount): Objection {
    return this.take(discountByValue(this.given(), value));
  }
  private take(row: PartLineItem): Objection {
    const refusal = refusedDiscount(row);
    this.given.set(refusal ? discountByPercent(row, 0) : row);
    return refusal;
  }
}

/** What is being sold over the counter, and to whom. */
export class Sale {
  readonly customer = signal<CustomerData | undefined>(undefined);
  readonly vehicle = signal<UserCar | undefined>(undefined);
  /** The vehicle that is stored with the sale. Undefined while nobody wants to add one. */
  readonly newVehicle = signal<VehicleForm | undefined>(undefined);
  /** The percent that the customer's credit terms take off. Undefined until the cashier has decided. */
  readonly credit = signal<number | undefined>(undefined);

  /** The customer to whom the catalogue offered its prices; undefined: they are everybody's. */
  pricedFor?: number;

  readonly lines = signal<readonly SaleLine[]>([]);
  /** Rates are entered with tax. Undefined until the garage's habit is known or somebody decides. */
  readonly taxInclusive = signal<boolean | undefined>(undefined);
  readonly isTaxInclusive = computed(() => this.taxInclusive() ?? DEFAULTS.part_tax_inclusive);
  readonly terms = computed<RateTerms>(() => ({
    isGstActive: this.isTaxed,
    serviceTaxInclusive: false,
    partTaxInclusive: this.isTaxInclusive(),
  }));
  readonly totals = computed(() => sumAmounts(this.lines().map((line) => line.amounts())));
  private readonly shown = computed(() =>
    addingUp(
      this.totals().total,
      this.lines().map((line) => line.amounts().total),
    ),
  );
  /** What a line shows of the total. */
  readonly shownOf = (line: unknown) => this.shown()[this.lines().indexOf(line as SaleLine)] ?? 0;
  private readonly given = computed(() => this.lines().map((line) => line.given()));
  private readonly value = computed(() => sumAmounts(this.given().map((row) => rowAmounts(row, this.terms()))).total);
  readonly code: AppliedCode;
  /** An attempt to go on was refused: lines tell what they lack. */
  readonly checked = signal(false);

  readonly isTaxed: boolean;
  private taxes: readonly TaxCategory[] = [];
  /** The order's mark: after a lost answer it is sent again, and stored once. */
  private readonly uuid: string;

  constructor(
    private readonly garage: Garage,
    { customer_data, vehicle_data, typed }: Partial<PageParams['InventoryCounterSalePage']>,
  ) {
    this.isTaxed = !!garage.is_tax_applicable;
    this.uuid = typed?.uuid ?? newUuid();
    this.code = new AppliedCode({
      services: () => [],
      parts: this.given,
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

  /** Undefined while nothing was entered. */
  readonly draft = computed((): SaleDraft | undefined => {
    const [customer, vehicle, newVehicle] = [this.customer(), this.vehicle(), this.newVehicle()];
    const parts = this.given();
    if (!customer && !parts.length) return undefined;
    const terms = { taxInclusive: this.taxInclusive(), credit: this.credit(), pricedFor: this.pricedFor, code: this.code.draft() };
    return { uuid: this.uuid, customer, vehicle, newVehicle, parts, ...terms };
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

  /** The garage's habits come late: what is set by then stays. */
  follow({ part_tax_inclusive }: Pick<GarageProperties, 'part_tax_inclusive'>): void {
    this.taxInclusive.update((own) => own ?? part_tax_inclusive);
  }

  /** Whether leaving would cost anybody work. */
  readonly isFilled = computed(() => !!this.lines().length || !!this.newVehicle()?.reg_number || !!this.newVehicle()?.model_id);

  /** What was agreed with the former customer doesn't hold for another one. */
  sellTo(customer: CustomerData): void {
    const agreed = this.credit();
    if (agreed) this.change((row) => (toNumber(row.discount) === agreed ? discountByPercent(row, 0) : row));
    this.credit.set(undefined);
    this.customer.set(customer);
    this.vehicle.set(undefined);
    if (this.code.lapse()) this.code.drop();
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

  /** The parts as a picker gives them. Those that were here keep their lines, so that only new ones are drawn. */
  take(picked: readonly PartLineItem[]): void {
    const existing = new Map(this.lines().map((line) => [itemId(line.given()), line]));
    this.lines.set(
      picked.map((row) => {
        const complete = followDiscount(withDefaultTax(row, this.taxes));
        const line = existing.get(itemId(row));
        if (!line) return this.lineOf(discountByPercent(complete, this.credit() ?? 0));
        line.given.set(complete);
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
    for (const { given } of this.lines()) given.update(change);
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
      discount_code_id: this.code.mark()?.discount_code_id ?? null,
      discount_code: this.code.mark()?.discount_code ?? null,
      whole_discount: this.code.terms(),
      ...orderFromCart(
        [],
        this.lines().map((line) => line.row()),
        this.terms(),
      ),
    };
  }
}
