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
import type { DetailField, EditableOrder } from '#rules/orders/order-fields';
import { type PrefilledItems, prefilledItems, contentOf, NO_ITEMS, replacePrefilled } from './prefilled-items';
import { Cart } from './cart';
import { differences } from './order-differences';
import type { OrderDraft } from './draft';
import { OrderBill } from './order-bill';
import { mergeEqual } from './order-packages';
import { joinRequests, storedRequests } from '#rules/orders/requests';
import { fieldsOf, propertiesOf, requestsIn } from './order-texts';

interface OrderFormOptions {
  params: Partial<PageParams['CreateRepairOrder']>;
  garage: Garage;
  user: GarageUser | null;
  /** Undefined if they aren't loaded yet. */
  properties?: GarageProperties;
  upload: (picture: Blob) => Promise<string | undefined>;
}

/** Removes the seconds, which date and time fields don't accept. */
const withoutSeconds = (time: string | null) => time?.slice(0, 16);

const setIfMissing = <T>(field: WritableSignal<T | null | undefined>, value: T) => field.update((own) => own ?? value);

/**
 * The state of the page: a new order, or a stored one that is being edited. The cards of the page show and change its parts. The methods
 * are called in this order:
 *
 * 1. The constructor loads the stored order, or starts a new one with the customer's requests from the intake.
 * 2. `prefill` fills the cart of a new order with the items of its appointment and its inspection.
 * 3. `restore` continues a draft, from before a reload or from an earlier visit.
 * 4. `applyProperties` applies the garage's settings, which are loaded late. Unless a draft has stored whether rates include tax, this is
 *    only known now. Then `prefill` replaces its items.
 * 5. `setAppliedAppointment` comes last, after the tags and the discount code of the appointment were added, because a code needs the
 *    prices.
 * 6. While the user works, `draft` compares the order with `initialCart`, `initialRequests` and `initialTagsAndCode`. An order that the
 *    user hasn't changed leaves no draft.
 * 7. Before a stored order is saved, `differences` finds out what a colleague has changed in the meantime, and `rebase` continues with
 *    the colleague's version and the user's changes.
 */
export class OrderForm {
  private readonly options;
  private readonly params;
  private readonly garage;
  private readonly mode;
  readonly isNew;
  readonly isInvoice;
  /** The stored order that is being edited. Undefined for a new one. */
  order?: Order;
  /** The order's invoice, if it already has one. */
  private invoice?: Invoice;
  readonly customer;
  readonly vehicle;
  readonly cart;
  /** What the user may change. */
  readonly may;
  /** The garage's settings. */
  readonly properties;
  /** Whether the garage offers discount codes. */
  readonly hasCodes = computed(() => this.properties().coupon_code || this.properties().loyalty);
  /** Saving was refused. From then on, rows show what they lack. */
  readonly checked = signal(false);

  readonly odometer = signal<number | undefined>(undefined);
  /** Pictures of the vehicle before and after the work. */
  readonly before;
  readonly after;
  readonly packages = signal<OrderPackage[]>([]);
  readonly tags = signal<GarageTag[]>([]);
  readonly requests = signal<string[]>(['', '']);
  readonly recommendation = signal('');
  /** The garage's custom fields and others that the order already has, by name. */
  readonly fields = signal<Record<string, string>>({});
  readonly deliveryTime = signal<string | null | undefined>(undefined);
  readonly notify = signal<boolean | undefined>(undefined);

  /**
   * Whether the discounts of the vehicle's contract can be applied. Not together with a code, on a split bill, or on the sale of the
   * contract itself.
   */
  readonly takesContract = computed(() => !this.order?.amc_invoice && !this.cart.code.reference() && !this.cart.split.isOn());
  readonly lacksTag = computed(() => this.isNew && this.properties().tag_mandatory && !this.tags().length);
  /** Whether there is no insurer to split the bill with. A bill that was split before has one. */
  readonly lacksInsurer = computed(() => {
    const vehicle = this.vehicle();
    const isInsured = vehicle?.insurance_company_id && vehicle.insurance_company;
    return !!vehicle && !isInsured && !this.order?.split_bill_enabled;
  });
  /** An order with parts only needs no delivery time. */
  readonly lacksTime = computed(() => this.isNew && !!this.cart.services.entries().length && !this.deliveryTime());

  readonly bill;

  /**
   * The customer whose prices are in the cart. May be another one than the order's, since a draft can be started for one customer and
   * continued for another. Undefined if prices must be looked up.
   */
  pricedFor?: number;

  readonly appointmentId;
  readonly inspectionId;
  readonly begun;
  /** The appointment whose tags and discount code were added to the order. */
  readonly appliedAppointment = signal<number | undefined>(undefined);
  private prefilled: PrefilledItems = NO_ITEMS;
  /** The initial cart, requests and tags with discount code, as texts. While nothing differs from them, nobody has worked on the order. */
  private initialCart = '';
  private initialRequests = '';
  private initialTagsAndCode = '';

  /** The order's idempotency key. If a response is lost, the order is sent again, but stored only once. */
  private uuid = newUuid();

  constructor(options: OrderFormOptions) {
    const { params, garage, user, upload } = options;
    const { mode = 'CREATE', order } = params;
    this.options = options;
    // until the settings are loaded, there is space for codes, because most garages use them
    this.properties = signal(options.properties ?? { ...toGarageProperties([]), loyalty: true });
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

    this.may = { price: priceRights(user).mayChangePrices, partRate: !garage.part_issuance_enabled };

    const invoice = (this.invoice = params.invoice_data ?? order?.invoice);
    this.bill = new OrderBill(this.cart.split);
    this.bill.show({
      // an invoice that was created without this page may have no date of its own
      invoice_date: withoutSeconds(this.local(invoice?.invoice_date ?? invoice?.created_at) ?? garageNow(garage.time_zone)),
      warranty_id: invoice?.warranty_id,
      adjustment: order?.split_bill_enabled ? 0 : invoice?.adjustment,
    });

    if (this.order) this.load(this.order);
    if (params.comment) this.setRequests(params.comment);
    if (params.odometer) this.odometer.set(params.odometer);
    this.fields.update((stored) => ({ ...stored, ...params.customFields }));
    this.prefill();
  }

  private newCart(): Cart {
    const { garage, options } = this;
    return new Cart({
      isGstActive: garage.is_tax_applicable,
      isIssuingParts: !this.isNew && garage.part_issuance_enabled,
      maxDiscount: priceRights(options.user).maxDiscount,
      customerId: this.customer?.user_id,
      time_zone: garage.time_zone,
    });
  }

  /** Sets the requests that the customer has made before. */
  setRequests(comment: string): void {
    const requests = requestsIn(comment);
    if (requests.length) this.requests.set(requests);
    this.initialRequests = joinRequests(requests);
  }

  /** Called after the appointment's tags and discount code were added. */
  setAppliedAppointment(appointment_id: number): void {
    this.appliedAppointment.set(appointment_id);
    this.initialTagsAndCode = this.tagsAndCode();
  }
  private tagsAndCode(): string {
    return JSON.stringify([this.tags().map(({ tag_id }) => tag_id), this.cart.code.reference()?.discount_code_id]);
  }

  /** Fills the cart from the appointment and the inspection. Replaces what they have added before. */
  private prefill(terms = this.cart.terms()): void {
    const { prefilled: previous, params } = this;
    // items that a draft has from an earlier visit are part of the draft and stay
    if (!params.appointment_id && !params.inspectionId) return;
    const current = prefilledItems(params, terms);
    // booked items have general prices, so the customer's own must be looked up
    if (replacePrefilled(this.cart, previous, current)) this.pricedFor = undefined;
    const isOf = ({ packages }: PrefilledItems, { package_id }: OrderPackage) =>
      packages.some((orderPackage) => orderPackage.package_id === package_id);
    this.packages.update((packages) => {
      const remaining = packages.filter((orderPackage) => isOf(current, orderPackage) || !isOf(previous, orderPackage));
      return [
        ...remaining,
        ...current.packages.filter(
          (orderPackage) => !isOf(previous, orderPackage) && !remaining.some(({ package_id }) => package_id === orderPackage.package_id),
        ),
      ];
    });
    this.prefilled = current;
    const untouched = this.newCart();
    replacePrefilled(untouched, NO_ITEMS, current);
    this.initialCart = contentOf(untouched);
  }

  /** Merges equal rows. With the customer's own prices, a booked item may cost the same as the one that was approved at the inspection. */
  mergeEqualRows(): void {
    if (!this.isNew || !this.inspectionId) return;
    const isUntouched = contentOf(this.cart) === this.initialCart;
    mergeEqual(this.cart.services);
    mergeEqual(this.cart.parts);
    if (isUntouched) this.initialCart = contentOf(this.cart);
  }

  private load(order: Order): void {
    this.cart.load(order);
    const { salvage_charge: salvage = 0, claim_charge: deductibles = 0 } = this.invoice ?? {};
    this.cart.split.restore({ isOn: !!order.split_bill_enabled, salvage, deductibles });
    this.showNotes({ ...order, estimated_delivery_time: this.local(order.estimated_delivery_time) ?? undefined });
    this.tags.set(order.tags ?? []);
  }

  /** How the form shows the members of an order other than its cart. `inspected_items` isn't shown, but sent back as stored. */
  private readonly notes: Record<Exclude<DetailField, 'inspected_items'>, (order: EditableOrder) => void> = {
    odometer_reading: (order) => this.odometer.set(order.odometer_reading),
    pre_service_images: (order) => this.before.load(order.pre_service_images ?? []),
    post_service_images: (order) => this.after.load(order.post_service_images ?? []),
    packages: (order) => this.packages.set((order.packages ?? []) as OrderPackage[]),
    comments: (order) => this.requests.set(order.comments ? storedRequests(order.comments) : ['', '']),
    garage_recommendation: (order) => this.recommendation.set(order.garage_recommendation ?? ''),
    order_properties: (order) => this.fields.set(fieldsOf(order.order_properties as OrderProperty[])),
    estimated_delivery_time: (order) => this.deliveryTime.set(withoutSeconds(order.estimated_delivery_time ?? null)),
    tag_ids: ({ tag_ids = [] }) => {
      const existing = [...this.tags(), ...(this.order?.tags ?? [])];
      this.tags.set(tag_ids.flatMap((id) => existing.find(({ tag_id }) => tag_id === id) ?? []));
    },
  };
  showNotes(order: EditableOrder): void {
    for (const [member, show] of Object.entries(this.notes)) if (member in order) show(order);
  }
  private local(time: string | undefined): string | null {
    return toLocalTimeInStandardFormat(time, this.garage.time_zone);
  }

  /** Applies the garage's settings. They are loaded late, so what is already set stays. */
  applyProperties(properties: GarageProperties): void {
    const { services, parts } = this.cart;
    const lacksTaxSetting = services.taxInclusive() === undefined || parts.taxInclusive() === undefined;
    this.properties.set(properties);
    setIfMissing(services.taxInclusive, properties.service_tax_inclusive);
    setIfMissing(parts.taxInclusive, properties.part_tax_inclusive);
    // rates of packages depend on whether they include tax, so they are calculated again
    if (lacksTaxSetting) this.prefill();
    // customers are only notified of changes if the user wants it
    const isSilent = this.mode === 'EDIT' || this.order?.order_status === 'PAYMENT_DUE';
    setIfMissing(this.notify, !isSilent && properties.repair_notification);
    setIfMissing(this.bill.notify, !isSilent && properties.invoice_notification);
    setIfMissing(this.bill.feedback, properties.feedback);
    if (this.isNew)
      setIfMissing(this.deliveryTime, withoutSeconds(garageNow(this.garage.time_zone, properties.default_delivery_time_hour ?? 10)));
  }

  /** An invoice can't be older than its order. */
  get firstInvoiceDate(): string | undefined {
    return withoutSeconds(this.local(this.order?.created_at));
  }
  get asksFeedback(): boolean {
    return !this.params.hide_feedback;
  }
  get orderId(): number {
    return this.params.orderId ?? this.order!.order_id;
  }

  /** The order as it is sent to the backend. */
  request(): OrderRequest {
    const { cart, order, params } = this;
    return {
      ...(order ? membersToKeep(order) : this.newOrderFields()),
      garage_id: this.garage.garage_id,
      customer_id: this.customer!.user_id,
      user_car_id: this.vehicle()?.user_car_id,
      appointment_id: params.appointment_id ?? order?.appointment_id,
      inspection_id: params.inspectionId ?? order?.inspection_id,
      inspected_items: params.inspectedItems ?? order?.inspected_items,
      ...orderFromCart(cart.split.withShares(cart.services.rows()), cart.split.withShares(cart.parts.rows()), cart.terms()),
      split_bill_enabled: cart.split.isOn(),
      insurance_company_id: (cart.split.isOn() && this.vehicle()?.insurance_company_id) || order?.insurance_company_id,
      ...this.contractFields(),
      discount_code_id: cart.code.reference()?.discount_code_id ?? null,
      discount_code: cart.code.reference()?.discount_code ?? null,
      // null, because a backend that merges requests would keep the previous discount if the member were missing
      whole_discount: cart.wholeDiscount() ?? (order?.whole_discount && null),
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
    } satisfies OrderRequest & Record<DetailField, unknown>;
  }

  /** Like `request`, but including pictures that are still being uploaded. */
  requestWithPendingPictures(): OrderRequest {
    return { ...this.request(), pre_service_images: this.before.sources(), post_service_images: this.after.sources() };
  }

  private contractFields() {
    const applied = this.cart.contract.applied();
    return applied && !this.order?.customer_amc_package_id ? { customer_amc_package_id: applied, order_type: 'AMC' as const } : {};
  }

  private newOrderFields() {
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

  /** Creates a form that shows a stored order with the settings of this one. */
  private asStored(order: Order | undefined, invoice_data = this.invoice): OrderForm {
    const { options } = this;
    const params = { ...options.params, order, invoice_data, inspectionServices: [], inspectionParts: [] };
    const stored = new OrderForm({ ...options, params });
    if (order) stored.cart.loadAs(this.cart, order);
    stored.cart.copySettings(this.cart);
    return stored;
  }

  /** What a colleague has changed in the order. `latest` is the order as it is stored now. */
  differences(latest: Order, sent: readonly OrderRequest[] = []) {
    return differences([this, this.asStored(this.order), this.asStored(latest, latest.invoice)], sent);
  }
  /** Continues with the latest stored order. What the form shows stays the same. */
  rebase(latest: Order): void {
    const cart = this.cart.draft();
    this.order = latest;
    this.invoice = latest.invoice ?? this.invoice;
    // discounts that a colleague has given may stay, even above this user's limit
    this.cart.load(latest);
    this.cart.restore(cart);
  }

  /** Whether saving would change the stored order. Tags don't count, because they are stored immediately. */
  get isEdited(): boolean {
    const stored = this.asStored(this.order);
    const contentToSave = (form: OrderForm) => {
      const pictures = [form.before.sources(), form.after.sources()];
      return JSON.stringify([{ ...form.request(), tag_ids: [] }, pictures, { ...form.bill.toInvoice(), invoice_date: undefined }]);
    };
    return contentToSave(this) !== contentToSave(stored);
  }

  /** Undefined if the user hasn't entered anything for a new order. */
  draft(): OrderDraft | undefined {
    const draft: OrderDraft = {
      visit: this.visit,
      vehicle: this.vehicleKey,
      name: this.vehicle()?.reg_number || this.customer?.display_name,
      origins: this.origins,
      uuid: this.uuid,
      pricedFor: this.pricedFor,
      cart: this.cart.draft(),
      brought: this.prefilled,
      markedBy: this.appliedAppointment(),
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
    const hasTexts = draft.recommendation || (requested && requested !== this.initialRequests);
    // a cart from which an item was removed has changed, too: the item must not come back
    const isChanged = contentOf(this.cart) !== this.initialCart && !this.cart.contract.isUntouched();
    const hasOtherTagsOrCode =
      this.appointmentId && this.appliedAppointment() === this.appointmentId && this.tagsAndCode() !== this.initialTagsAndCode;
    return hasTexts || draft.pictures.length || isChanged || hasOtherTagsOrCode ? draft : undefined;
  }

  /** Whether the draft comes from the same intake or inspection. A user who goes back there and returns finds what they have entered. */
  hasSameOrigin({ vehicle, origins }: OrderDraft): boolean {
    return vehicle === this.vehicleKey && this.origins.some((origin) => origin && origins?.includes(origin));
  }
  private get origins() {
    return [this.begun?.intake, this.inspectionId];
  }

  /** Returns whether the order continues with the draft. */
  restore(draft: OrderDraft): boolean {
    // an inspection becomes an order without a question about existing drafts, so those of other vehicles are ignored
    if (this.params.inspectionId && draft.vehicle !== this.vehicleKey) return false;
    this.cart.restore(draft.cart);
    this.pricedFor = draft.pricedFor;
    if (draft.pricedFor !== this.customer?.user_id) this.cart.dropCredit();
    if (draft.vehicle !== this.vehicleKey) this.cart.contract.remove();
    this.before.load(draft.pictures);
    this.packages.set(draft.packages ?? []);
    this.prefilled = draft.brought ?? NO_ITEMS;
    this.appliedAppointment.set(draft.markedBy);
    // calculated with the tax setting from the draft, so that unchanged rows are recognized and stay
    this.prefill(draft.brought?.terms);
    this.tags.set(draft.tags);
    this.recommendation.set(draft.recommendation);
    // a new order can't be promised for a time that has passed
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
      // the requests that the customer has just made aren't in the draft
      this.requests.update((requests) => [...new Set([...requests, ...draft.requests])].filter((request) => request.trim()));
    }
    return true;
  }

  private get vehicleKey(): string {
    return JSON.stringify([this.customer?.user_id, this.vehicle()?.user_car_id]);
  }
  private get visit(): string {
    const { appointment_id, comment, odometer } = this.params;
    return JSON.stringify([this.vehicleKey, odometer, comment, appointment_id]);
  }
}

/** The members that the backend would lose if they weren't sent again. */
const membersToKeep = (order: Order) => ({
  status: order.order_status,
  order_type: order.order_type,
  item_wise_discount: order.item_wise_discount,
  customer_amc_package_id: order.customer_amc_package_id,
  amc_invoice: order.amc_invoice,
});
