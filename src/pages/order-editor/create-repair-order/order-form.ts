import { computed, signal, type WritableSignal } from '@angular/core';
import { garageNow, toLocalTimeInStandardFormat } from '#core/words/dates';
import type { PageParams } from '#core/pages/page-table';
import type { Garage, GarageUser } from '#core/session/records';
import { newUuid } from '#core/backend/uuid';
import { type GarageProperties, toGarageProperties } from '#backend/garage-properties';
import type { Invoice } from '#backend/invoices';
import type { GarageTag } from '#backend/lists';
import type { Order, OrderPackage, OrderProperty, OrderRequest } from '#backend/orders';
import { PictureQueue } from '#blocks/files/picture-queue';
import { priceRights } from '#rules/money/price-limits';
import { orderFromCart } from '#rules/orders/cart';
import type { Noted, OrderText } from '#rules/orders/written';
import { type Brought, broughtBy, contentOf, NOTHING, replaceBrought } from './brought';
import { Cart } from './cart';
import { differences } from './changed-meanwhile';
import type { OrderDraft } from './draft';
import { OrderBill } from './order-bill';
import { mergeEqual } from './order-packages';
import { joinRequests, storedRequests } from '#rules/orders/requests';
import { fieldsOf, propertiesOf, requestsIn } from './order-texts';

interface Opening {
  params: Partial<PageParams['CreateRepairOrder']>;
  garage: Garage;
  user: GarageUser | null;
  /** As far as they are known already. */
  habits?: GarageProperties;
  upload: (picture: Blob) => Promise<string | undefined>;
}

/** For fields of date and time, which know no seconds. */
const minutes = (time: string | null) => time?.slice(0, 16);

const fill = <T>(field: WritableSignal<T | null | undefined>, value: T) => field.update((own) => own ?? value);

/**
 * The order that is being put together or changed. The blocks of the page show its parts. Its life, in order:
 *
 * 1. The constructor shows the stored order, or begins a new one. What the intake has taken down is noted as `said`.
 * 2. `bring` puts into a new cart what was booked and what an inspection approved: `brought`. The rows that this makes are noted as `filled`.
 * 3. `restore` takes up a draft, from before a reload or of a former visit.
 * 4. `follow` takes the garage's settings, which come late. Unless a draft has said it, only they tell whether rates hold tax: then `bring`
 *    puts its rows in anew.
 * 5. `mark` comes last, since a discount code needs the prices: the appointment's tags and code are noted as `marked`.
 * 6. While somebody works, `draft` compares with `filled`, `said` and `marked`: an order that nobody has touched leaves no draft.
 * 7. When a stored order is saved, a colleague may have been faster. `differences` names what both have changed, and `rebase` goes on from the
 *    colleague's order with what was typed here.
 */
export class OrderForm {
  private readonly opening;
  private readonly params;
  private readonly garage;
  private readonly mode;
  readonly isNew;
  readonly isInvoice;
  /** The stored order that is changed. */
  order?: Order;
  /** Its invoice, when it has one already. */
  private invoice?: Invoice;
  readonly customer;
  readonly vehicle;
  readonly cart;
  /** What the user may change. */
  readonly may;
  /** How the garage works. */
  readonly habits;
  /** The garage gives discount codes. */
  readonly hasCodes = computed(() => this.habits().coupon_code || this.habits().loyalty);
  /** An attempt to save was refused: rows tell what they lack. */
  readonly checked = signal(false);

  readonly odometer = signal<number | undefined>(undefined);
  readonly before;
  readonly after;
  readonly packages = signal<OrderPackage[]>([]);
  readonly tags = signal<GarageTag[]>([]);
  readonly requests = signal<string[]>(['', '']);
  readonly recommendation = signal('');
  /** The garage's own ones and others that came with the order, by their names. */
  readonly fields = signal<Record<string, string>>({});
  readonly deliveryTime = signal<string | null | undefined>(undefined);
  readonly notify = signal<boolean | undefined>(undefined);

  /** The vehicle's contract may take something off. It doesn't with a code, on a shared bill, and on its own sale. */
  readonly takesContract = computed(() => !this.order?.amc_invoice && !this.cart.code.mark() && !this.cart.split.isOn());
  readonly lacksTag = computed(() => this.isNew && this.habits().tag_mandatory && !this.tags().length);
  /** There is nobody to share the bill with. A bill that was shared before has its insurer. */
  readonly lacksInsurer = computed(() => {
    const vehicle = this.vehicle();
    const isInsured = vehicle?.insurance_company_id && vehicle.insurance_company;
    return !!vehicle && !isInsured && !this.order?.split_bill_enabled;
  });
  /** Parts alone take no time. */
  readonly lacksTime = computed(() => this.isNew && !!this.cart.services.entries().length && !this.deliveryTime());

  readonly bill;

  /** To whom the catalogue offered the prices of the cart: a draft may have been begun for somebody else. */
  pricedFor?: number;

  /** Where the order comes from. */
  readonly appointmentId;
  readonly inspectionId;
  readonly begun;
  /** The appointment whose tags and discount code the order was given. */
  readonly markedBy = signal<number | undefined>(undefined);
  private brought: Brought = NOTHING;
  /** What the order holds though nobody has worked on it: cart, requests, and what the appointment marked it with. */
  private filled = '';
  private said = '';
  private marked = '';

  /** The order's mark: after a lost answer it is sent again, and stored once. */
  private uuid = newUuid();

  constructor(opening: Opening) {
    const { params, garage, user, upload } = opening;
    const { mode = 'CREATE', order } = params;
    this.opening = opening;
    // until they are known, codes keep their place: most garages have them
    this.habits = signal(opening.habits ?? { ...toGarageProperties([]), loyalty: true });
    this.params = params;
    this.garage = garage;
    this.mode = mode;
    this.isNew = mode === 'CREATE';
    this.isInvoice = mode === 'PREPARE_INVOICE';
    this.order = this.isNew ? undefined : order;
    this.customer = params.userInfo ?? order?.user_info_response;
    this.pricedFor = this.customer?.user_id;
    this.appointmentId = params.appointment_id;
    this.inspectionId = params.inspectionId;
    this.begun = params.begun;
    this.vehicle = signal(params.vehicleInfo ?? order?.user_vehicle_info_response);
    this.cart = this.newCart();
    this.before = new PictureQueue(upload);
    this.after = new PictureQueue(upload);

    this.may = { price: priceRights(user).mayPrice, partRate: !garage.part_issuance_enabled };

    const invoice = (this.invoice = params.invoice_data ?? order?.invoice);
    this.bill = new OrderBill(this.cart.split);
    this.bill.show({
      // what was billed without an editor may name no day of its own
      invoice_date: minutes(this.local(invoice?.invoice_date ?? invoice?.created_at) ?? garageNow(garage.time_zone)),
      warranty_id: invoice?.warranty_id,
      adjustment: order?.split_bill_enabled ? 0 : invoice?.adjustment,
    });

    if (this.order) this.load(this.order);
    if (params.comment) this.say(params.comment);
    if (params.odometer) this.odometer.set(params.odometer);
    this.fields.update((stored) => ({ ...stored, ...params.customFields }));
    this.bring();
  }

  private newCart(): Cart {
    const { garage, opening } = this;
    return new Cart({
      isGstActive: garage.is_tax_applicable,
      isIssuingParts: !this.isNew && garage.part_issuance_enabled,
      maxDiscount: priceRights(opening.user).most,
      customerId: this.customer?.user_id,
      time_zone: garage.time_zone,
    });
  }

  /** Takes over what the customer has said before. */
  say(comment: string): void {
    const requests = requestsIn(comment);
    if (requests.length) this.requests.set(requests);
    this.said = joinRequests(requests);
  }

  /** The order has what its appointment says. */
  mark(appointment_id: number): void {
    this.markedBy.set(appointment_id);
    this.marked = this.marks();
  }
  private marks(): string {
    return JSON.stringify([this.tags().map(({ tag_id }) => tag_id), this.cart.code.mark()?.discount_code_id]);
  }

  /** Appointment and inspection fill the cart. What they put there before makes room. */
  private bring(terms = this.cart.terms()): void {
    const { brought: previous, params } = this;
    // what a draft brought along from another visit is part of the draft
    if (!params.appointment_id && !params.inspectionId) return;
    const now = broughtBy(params, terms);
    // what was booked comes at the prices for everybody
    if (replaceBrought(this.cart, previous, now)) this.pricedFor = undefined;
    const isOf = ({ packages }: Brought, { package_id }: OrderPackage) =>
      packages.some((orderPackage) => orderPackage.package_id === package_id);
    this.packages.update((packages) => {
      const kept = packages.filter((orderPackage) => isOf(now, orderPackage) || !isOf(previous, orderPackage));
      return [
        ...kept,
        ...now.packages.filter(
          (orderPackage) => !isOf(previous, orderPackage) && !kept.some(({ package_id }) => package_id === orderPackage.package_id),
        ),
      ];
    });
    this.brought = now;
    const untouched = this.newCart();
    replaceBrought(untouched, NOTHING, now);
    this.filled = contentOf(untouched);
  }

  /** At the customer's own prices, what was booked may cost the same as what was approved at the inspection: then both are one row. */
  joinBrought(): void {
    if (!this.isNew || !this.inspectionId) return;
    const isUntouched = contentOf(this.cart) === this.filled;
    mergeEqual(this.cart.services);
    mergeEqual(this.cart.parts);
    if (isUntouched) this.filled = contentOf(this.cart);
  }

  private load(order: Order): void {
    this.cart.load(order);
    const { salvage_charge: salvage = 0, claim_charge: deductibles = 0 } = this.invoice ?? {};
    this.cart.split.restore({ isOn: !!order.split_bill_enabled, salvage, deductibles });
    this.showNotes({ ...order, estimated_delivery_time: this.local(order.estimated_delivery_time) ?? undefined });
    this.tags.set(order.tags ?? []);
  }

  /** How the form shows what is written in an order beside its cart. What came of an inspection is sent on as it is stored. */
  private readonly notes: Record<Exclude<Noted, 'inspected_items'>, (order: OrderText) => void> = {
    odometer_reading: (order) => this.odometer.set(order.odometer_reading),
    pre_service_images: (order) => this.before.load(order.pre_service_images ?? []),
    post_service_images: (order) => this.after.load(order.post_service_images ?? []),
    packages: (order) => this.packages.set((order.packages ?? []) as OrderPackage[]),
    comments: (order) => this.requests.set(order.comments ? storedRequests(order.comments) : ['', '']),
    garage_recommendation: (order) => this.recommendation.set(order.garage_recommendation ?? ''),
    order_properties: (order) => this.fields.set(fieldsOf(order.order_properties as OrderProperty[])),
    estimated_delivery_time: (order) => this.deliveryTime.set(minutes(order.estimated_delivery_time ?? null)),
    tag_ids: ({ tag_ids = [] }) => {
      const existing = [...this.tags(), ...(this.order?.tags ?? [])];
      this.tags.set(tag_ids.flatMap((id) => existing.find(({ tag_id }) => tag_id === id) ?? []));
    },
  };
  showNotes(order: OrderText): void {
    for (const [member, show] of Object.entries(this.notes)) if (member in order) show(order);
  }
  private local(time: string | undefined): string | null {
    return toLocalTimeInStandardFormat(time, this.garage.time_zone);
  }

  /** The garage's habits come late: what is set by then stays. */
  follow(habits: GarageProperties): void {
    const { services, parts } = this.cart;
    const isOpen = services.taxInclusive() === undefined || parts.taxInclusive() === undefined;
    this.habits.set(habits);
    fill(services.taxInclusive, habits.service_tax_inclusive);
    fill(parts.taxInclusive, habits.part_tax_inclusive);
    // the packages' prices are known without tax, and are reckoned anew
    if (isOpen) this.bring();
    // customers hear of changes only when somebody wants it
    const isSilent = this.mode === 'EDIT' || this.order?.order_status === 'PAYMENT_DUE';
    fill(this.notify, !isSilent && habits.repair_notification);
    fill(this.bill.notify, !isSilent && habits.invoice_notification);
    fill(this.bill.feedback, habits.feedback);
    if (this.isNew) fill(this.deliveryTime, minutes(garageNow(this.garage.time_zone, habits.default_delivery_time_hour ?? 10)));
  }

  /** No invoice is older than its order. */
  get firstInvoiceDate(): string | undefined {
    return minutes(this.local(this.order?.created_at));
  }
  get asksFeedback(): boolean {
    return !this.params.hide_feedback;
  }
  get orderId(): number {
    return this.params.orderId ?? this.order!.order_id;
  }

  /** The order as it is sent. */
  request(): OrderRequest {
    const { cart, order, params } = this;
    return {
      ...(order ? kept(order) : this.beginning()),
      garage_id: this.garage.garage_id,
      customer_id: this.customer!.user_id,
      user_car_id: this.vehicle()?.user_car_id,
      appointment_id: params.appointment_id ?? order?.appointment_id,
      inspection_id: params.inspectionId ?? order?.inspection_id,
      inspected_items: params.inspectedItems ?? order?.inspected_items,
      ...orderFromCart(cart.split.shared(cart.services.rows()), cart.split.shared(cart.parts.rows()), cart.terms()),
      split_bill_enabled: cart.split.isOn(),
      insurance_company_id: (cart.split.isOn() && this.vehicle()?.insurance_company_id) || order?.insurance_company_id,
      ...this.contractUse(),
      discount_code_id: cart.code.mark()?.discount_code_id ?? null,
      discount_code: cart.code.mark()?.discount_code ?? null,
      // a backend that merges what it is sent forgets the former one only so
      whole_discount: cart.whole() ?? (order?.whole_discount && null),
      packages: this.packages(),
      odometer_reading: this.odometer(),
      fuel_tank_value: params.fuelLevel ?? order?.fuel_tank_value,
      pre_service_images: this.before.addresses(),
      post_service_images: this.after.addresses(),
      tag_ids: this.tags().map(({ tag_id }) => tag_id!),
      comments: joinRequests(this.requests()),
      garage_recommendation: this.recommendation(),
      order_properties: propertiesOf(this.fields(), order?.order_properties),
      estimated_delivery_time: this.deliveryTime() ?? undefined,
    } satisfies OrderRequest & Record<Noted, unknown>;
  }

  /** The same with pictures that are still on their way. */
  written(): OrderRequest {
    return { ...this.request(), pre_service_images: this.before.sources(), post_service_images: this.after.sources() };
  }

  private contractUse() {
    const applied = this.cart.contract.applied();
    return applied && !this.order?.customer_amc_package_id ? { customer_amc_package_id: applied, order_type: 'AMC' as const } : {};
  }

  private beginning() {
    return {
      uuid: this.uuid,
      order_type: 'REPAIR_ORDER' as const,
      order_fulfilment_date: garageNow(this.garage.time_zone),
    };
  }

  reset(): void {
    this.cart.clear();
    this.packages.set([]);
    this.before.load([]);
    this.tags.set([]);
    this.requests.set([]);
    this.recommendation.set('');
  }

  /** A stored order as this form would show it. */
  private asStored(order: Order | undefined, invoice_data = this.invoice): OrderForm {
    const { opening } = this;
    const params = { ...opening.params, order, invoice_data, inspectionServices: [], inspectionParts: [] };
    const stored = new OrderForm({ ...opening, params });
    if (order) stored.cart.loadAs(this.cart, order);
    stored.cart.learn(this.cart);
    return stored;
  }

  /** What somebody else has changed of the order, which is stored like this by now. */
  differences(latest: Order, sent: readonly OrderRequest[] = []) {
    return differences([this, this.asStored(this.order), this.asStored(latest, latest.invoice)], sent);
  }
  /** From now on the order is changed as it is stored by now. The form shows what it did. */
  rebase(latest: Order): void {
    const cart = this.cart.draft();
    this.order = latest;
    this.invoice = latest.invoice ?? this.invoice;
    // what others have granted may stay
    this.cart.load(latest);
    this.cart.restore(cart);
  }

  /** Whether the stored order would become another one. Its tags are stored at once. */
  get isEdited(): boolean {
    const stored = this.asStored(this.order);
    const work = (form: OrderForm) => {
      const pictures = [form.before.sources(), form.after.sources()];
      return JSON.stringify([{ ...form.request(), tag_ids: [] }, pictures, { ...form.bill.written(), invoice_date: undefined }]);
    };
    return work(this) !== work(stored);
  }

  /** Undefined while nothing was entered for a new order. */
  draft(): OrderDraft | undefined {
    const draft: OrderDraft = {
      visit: this.visit,
      vehicle: this.vehicleMark,
      name: this.vehicle()?.reg_number || this.customer?.display_name,
      origins: this.origins,
      uuid: this.uuid,
      pricedFor: this.pricedFor,
      cart: this.cart.draft(),
      brought: this.brought,
      markedBy: this.markedBy(),
      packages: this.packages(),
      tags: this.tags(),
      requests: this.requests(),
      recommendation: this.recommendation(),
      fields: this.fields(),
      deliveryTime: this.deliveryTime(),
      odometer: this.odometer(),
      notify: this.notify(),
      pictures: this.before.sources(),
    };
    if (this.order) {
      return { ...draft, finished: { pictures: this.after.sources(), ...this.bill.draft() } };
    }
    const requested = joinRequests(draft.requests);
    const isWritten = draft.recommendation || (requested && requested !== this.said);
    // a cart counts as changed, too, when something was taken out of it: that must not come back
    const isChanged = contentOf(this.cart) !== this.filled && !this.cart.contract.isUntouched();
    const isMarkedAnew = this.appointmentId && this.markedBy() === this.appointmentId && this.marks() !== this.marked;
    return isWritten || draft.pictures.length || isChanged || isMarkedAnew ? draft : undefined;
  }

  /** Whoever goes back to the intake's next steps or to the inspection, and on again, finds there what was written before. */
  isOwn({ vehicle, origins }: OrderDraft): boolean {
    return vehicle === this.vehicleMark && this.origins.some((origin) => origin && origins?.includes(origin));
  }
  private get origins() {
    return [this.begun?.intake, this.inspectionId];
  }

  /** Answers whether the order goes on with it. */
  restore(draft: OrderDraft): boolean {
    // an inspection is turned into an order without a question about what was begun before
    if (this.params.inspectionId && draft.vehicle !== this.vehicleMark) return false;
    this.cart.restore(draft.cart);
    this.pricedFor = draft.pricedFor;
    if (draft.pricedFor !== this.customer?.user_id) this.cart.dropCredit();
    if (draft.vehicle !== this.vehicleMark) this.cart.contract.leave();
    this.before.load(draft.pictures);
    this.packages.set(draft.packages ?? []);
    this.brought = draft.brought ?? NOTHING;
    this.markedBy.set(draft.markedBy);
    // reckoned as they were for the draft: whoever has switched the tax in all rates since then means these too
    this.bring(draft.brought?.terms);
    this.tags.set(draft.tags);
    this.recommendation.set(draft.recommendation);
    // a promised time that has passed is none for a new order
    if (this.order || (draft.deliveryTime ?? '') > garageNow(this.garage.time_zone)) this.deliveryTime.set(draft.deliveryTime);
    if (draft.visit === this.visit) {
      this.uuid = draft.uuid;
      this.requests.set(draft.requests);
      this.fields.set(draft.fields);
      this.odometer.set(draft.odometer);
      this.notify.set(draft.notify);
      if (draft.finished) {
        this.after.load(draft.finished.pictures);
        this.bill.restore(draft.finished);
      }
    } else {
      // what was said at the counter just now isn't in the draft
      this.requests.update((said) => [...new Set([...said, ...draft.requests])].filter((request) => request.trim()));
    }
    return true;
  }

  private get vehicleMark(): string {
    return JSON.stringify([this.customer?.user_id, this.vehicle()?.user_car_id]);
  }
  private get visit(): string {
    const { appointment_id, comment, odometer } = this.params;
    return JSON.stringify([this.vehicleMark, odometer, comment, appointment_id]);
  }
}

/** What the backend would forget of an order unless it is sent again. */
const kept = (order: Order) => ({
  status: order.order_status,
  order_type: order.order_type,
  item_wise_discount: order.item_wise_discount,
  customer_amc_package_id: order.customer_amc_package_id,
  amc_invoice: order.amc_invoice,
});
