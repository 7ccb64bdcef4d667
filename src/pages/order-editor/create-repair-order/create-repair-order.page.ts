import { afterNextRender, Component, computed, ElementRef, inject, Injector } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { Leaving } from '#core/pages/leaving';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction, ReportedError, succeeds } from '#core/backend/busy';
import { describeConflicts } from '#core/typed/describe-conflicts';
import { garageToday } from '#core/words/dates';
import { isHandheld } from '#core/screen/device';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { DialogService } from '#core/pages/dialogs';
import { LoaderService } from '#core/backend/loader';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { DayFieldComponent } from '#shared/day-field.component';
import { HeaderComponent } from '#shared/header.component';
import { CustomerService } from '#backend/customer.service';
import type { CustomerData } from '#backend/customers';
import { GaragePropertyService } from '#backend/garage-property.service';
import { InspectionService } from '#backend/inspections';
import type { OrderRequest } from '#backend/orders';
import { StartBackendService } from '#backend/start.service';
import { CodeCardComponent } from '#blocks/codes/code-card.component';
import { keepCodePriced, storedCode } from '#blocks/codes/follow-code';
import { PicturesCardComponent } from '#blocks/files/pictures-card.component';
import { UploadService } from '#blocks/files/upload.service';
import { formatAmount, toNumber } from '#rules/money/rounding';
import { agreedPrices } from '#blocks/orders/agreed-prices';
import { conflictsIn, isOwnBill, LatestOrderService, type Sent } from '#blocks/orders/latest-order.service';
import { isSent } from '#blocks/orders/sent-bills';
import { OwnershipService } from '#blocks/vehicles/ownership.service';
import { vehicleNow } from '#rules/vehicles/vehicles-by-plate';
import { partPicker, servicePicker } from '#pages/pickers/dialogs';
import { appointmentLoader } from './appointment-loader';
import { CartCardComponent } from './cart-card.component';
import { contractLoader } from './contract-loader';
import { ContractOfferComponent } from './contract-offer.component';
import { draftFor, keepDraft } from './draft';
import { FieldsCardComponent } from './fields-card.component';
import '../icons';
import { InspectedItemsService } from './inspected-items.service';
import { InsuranceCardComponent } from './insurance-card.component';
import { InvoiceCardComponent } from './invoice-card.component';
import { NotesCardComponent } from './notes-card.component';
import { PackagesCardComponent } from './packages-card.component';
import { OrderDiscountComponent } from './order-discount.component';
import { lacksRate, NO_MORE_INCLUDED, NO_TIME, orderError, contractLimitMessage, UNKNOWN_CONTRACT } from './order-errors';
import { OrderForm } from './order-form';
import { QrButtonComponent } from './qr-button.component';
import { estimateOf, invoiceOf, splitBillOf } from './previews';
import { TagsCardComponent } from './tags-card.component';
import { VisitCardComponent } from './visit-card.component';

function openForm(): OrderForm {
  const storage = inject(StorageService);
  const uploads = inject(UploadService);
  return new OrderForm({
    params: pageRef<PageParams['CreateRepairOrder']>().params,
    garage: storage.garage,
    user: storage.get('GARAGE_USER_INFO'),
    properties: inject(GaragePropertyService).latest,
    upload: (picture) => uploads.upload(picture, { background: true }),
  });
}

/** Calls `load` only once. If it fails, the next call tries again. */
function once(load: () => Promise<void>): () => Promise<void> {
  let attempt: Promise<void> | undefined;
  return () =>
    (attempt ??= succeeds(load()).then((isDone) => {
      if (!isDone) attempt = undefined;
    }));
}

@Component({
  imports: [
    CartCardComponent,
    ContractOfferComponent,
    FieldsCardComponent,
    InvoiceCardComponent,
    NotesCardComponent,
    OrderDiscountComponent,

    CodeCardComponent,
    InsuranceCardComponent,
    PackagesCardComponent,
    PicturesCardComponent,
    QrButtonComponent,
    TagsCardComponent,
    VisitCardComponent,
    DayFieldComponent,
    HeaderComponent,
    FormsModule,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonItem,
    IonToggle,
  ],
  providers: [{ provide: OrderForm, useFactory: openForm }, InspectedItemsService],
  templateUrl: './create-repair-order.page.html',
})
export default class CreateRepairOrderPage {
  private readonly customers = inject(CustomerService);
  private readonly lists = inject(StartBackendService);
  private readonly garageProperties = inject(GaragePropertyService);
  private readonly latest = inject(LatestOrderService);
  private readonly storage = inject(StorageService);
  private readonly navigation = inject(NavigationService);
  private readonly leaving = inject(Leaving);
  private readonly ownership = inject(OwnershipService);
  private readonly inspections = inject(InspectionService);
  private readonly inspected = inject(InspectedItemsService);
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly analytics = inject(AnalyticsService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly page = pageRef<PageParams['CreateRepairOrder']>();
  private readonly injector = inject(Injector);
  readonly form = inject(OrderForm);
  readonly t = t;
  readonly NO_TIME = NO_TIME;
  readonly formatAmount = formatAmount;
  readonly currency = this.storage.get('SYSTEM_CURRENCY')?.currency_symbol;

  private readonly draft = this.form.customer ? keepDraft(this.form) : undefined;
  readonly saveText = this.form.isNew ? text('Continue') : this.form.isInvoice ? text('Preview invoice') : text('Update order');
  readonly figures = computed(() => {
    const { services, parts, order } = this.form.cart.totals();
    return [
      { name: t('Services'), amount: services.cost },
      { name: t('Parts'), amount: parts.cost },
      { name: t('Tax'), amount: order.tax },
    ];
  });

  /** Discount codes and contracts can't be combined. */
  readonly takesCodes = computed(() => {
    const { code, contract, split } = this.form.cart;
    return !!code.reference() || (this.form.hasCodes() && !contract.applied() && !split.isOn());
  });
  /** The benefits of a contract are for its customer only, so the bill can't be split with an insurer. */
  readonly sharesBills = computed(() => {
    const { cart, order } = this.form;
    return !cart.contract.applied() && !order?.customer_amc_package_id && !order?.amc_invoice;
  });

  private readonly priceWithCode = keepCodePriced(this.form.cart.code, () => toNumber(this.form.bill.adjustment()));
  private readonly findPrices = agreedPrices(this.form, () => {
    const { cart, customer } = this.form;
    return { customer_id: customer?.user_id, rows: [...cart.parts.entries(), ...cart.services.entries()] };
  });
  private readonly loadContract = contractLoader(this.form);
  private readonly addContract = async () => {
    await this.loadContract();
    const { cart, inspectionId, isNew } = this.form;
    // an inspected vehicle gets only the approved items; the contract's items have general prices, so the customer's own are looked up
    // again
    if (isNew && !inspectionId && cart.contract.addIncludedItems()) this.form.pricedFor = undefined;
  };
  private findContract = once(this.addContract);
  private hasProperties = false;
  /** Loads everything that prices depend on. */
  private readonly priceLoaders = [
    async () => {
      this.form.applyProperties(await this.garageProperties.getGarageProperties(true));
      this.hasProperties = true;
    },
    async () => this.form.cart.setTaxes(await this.lists.getGarageTaxCategories()),
    async () => {
      // the sale of a contract gets no agreed discount, so the contract must be loaded first
      const [credit] = await Promise.all([this.customers.customerCredit(this.form.customer!.user_id), this.findContract()]);
      this.form.cart.setCredit(credit);
    },
    storedCode(this.form.cart.code),
  ].map(once);
  private readonly addAppointment = once(appointmentLoader(this.form));
  readonly prepare = async () => {
    const prices = this.findContract().then(() => this.findPrices());
    await Promise.all([prices, ...this.priceLoaders.map((load) => load())]);
    this.form.mergeEqualRows();
    // whether a code is valid depends on the value of the cart
    await this.addAppointment();
  };

  constructor() {
    // a new order is kept as a draft, so the user can leave without being asked
    askWhileUnsaved(() => this.form.order && this.form.isEdited);
    if (this.form.customer) void this.prepare();
  }

  private entered = false;
  ionViewWillEnter(): void {
    this.draft?.pageEnters();
    if (this.entered && this.form.customer) {
      // the user may have edited the vehicle on its own page
      void this.refreshVehicle();
      // the user may also have sold a contract for it
      this.findContract = once(this.addContract);
      void this.prepare();
    }
    this.entered = true;
  }
  ionViewDidEnter(): void {
    const owner = this.ownership.takeNewOwner(this.form.vehicle());
    if (owner) void this.continueFor(owner);
  }
  /** Continues with the vehicle's new owner. All other pages are closed, because they still show the previous one. */
  private async continueFor(userInfo: CustomerData): Promise<void> {
    const { form, page } = this;
    const draft = form.draft();
    this.draft?.end();
    this.leaving.forgetQuestion();
    await this.navigation.setRoot('CreateRepairOrder', {
      ...(page.params as PageParams['CreateRepairOrder']),
      order: form.order,
      sent: this.sent,
      rejections: this.inspected.reasons,
      userInfo,
      vehicleInfo: form.vehicle()!,
      draft: draft && draftFor(userInfo, draft),
    });
  }
  ionViewWillLeave(): void {
    this.draft?.pageLeaves();
  }
  private async refreshVehicle(): Promise<void> {
    const vehicles = await this.customers.getUserVehicles(this.form.customer!.user_id);
    this.form.vehicle.update((current) => vehicles?.find(({ user_car_id }) => user_car_id === current?.user_car_id) ?? current);
  }

  selectServices = userAction(async () => {
    this.analytics.trackEvent('selectServices', 'Click');
    await this.beforePicking();
    const { services } = this.form.cart;
    const picked = await this.dialogs.open(servicePicker, { ...this.pickerParams(), already_selected: services.enteredRows() });
    if (picked && services.setPickedRows(picked.cart)) void this.util.presentToast(NO_MORE_INCLUDED);
  });
  selectParts = userAction(async () => {
    this.analytics.trackEvent('selectParts', 'Click');
    await this.beforePicking();
    const { parts } = this.form.cart;
    const picked = await this.dialogs.open(partPicker, {
      ...this.pickerParams(),
      already_selected: parts.enteredRows(),
      showQty: true,
      stockWarning: true,
      screen: 'REPAIR_ORDER',
    });
    if (picked && parts.setPickedRows(picked.cart)) void this.util.presentToast(NO_MORE_INCLUDED);
  });
  private async beforePicking(): Promise<void> {
    void this.prepare();
    // the contract's items fill an empty cart: if the picker were open by then, its result would replace them
    await this.loader.during(this.findContract());
  }
  private pickerParams() {
    const { cart, customer, vehicle } = this.form;
    return { user_car: vehicle(), customerId: customer?.user_id, tax_categories: cart.taxes };
  }

  reset = userAction(async () => {
    if (await this.util.confirm('Reset', 'Do you want to clear all fields?', 'OK', 'Cancel', true)) this.form.reset();
  });

  save = userAction(async () => {
    await this.loader.during(this.prepare());
    // an order can be saved with default settings if the garage's own can't be loaded
    if (!this.hasProperties) this.form.applyProperties(this.form.properties());
    if (!(await this.mergeLatest())) return;
    // but never with the prices of another customer
    if (this.form.pricedFor !== this.form.customer!.user_id) return;
    if (!(await this.loader.during(this.priceWithCode()))) return;
    const error = orderError(this.form, garageToday(this.storage.get('GARAGE_INFO')?.time_zone)) ?? (await this.contractError());
    if (error) return this.refuse(error);
    if (!(await this.confirmContractDiscount()) || !(await this.confirmPictures()) || !(await this.confirmPrices())) return;
    await this.continueWith(this.form.request());
  });

  /**
   * Merges what colleagues have stored in the meantime. Where both have changed the same, the user decides whose version stays. Returns
   * false if the order can't be saved now, or if the user wants to check it first.
   */
  private async mergeLatest(): Promise<boolean> {
    const { order } = this.form;
    if (!order) return !(await this.followSale());
    const { latest = order, isChanged } = await this.loader.during(this.latest.compare(order));
    this.latestUpdate = latest.updated_at;
    if (isChanged && (await this.latest.warnIfClosed(order, latest, this.sent))) return false;
    if (await this.followOwner(latest.customer_id)) return false;
    if (!isChanged) return true;
    const isRebilled = latest.invoice_id !== order.invoice_id && !isOwnBill(latest, this.sent);
    if (isRebilled && !(await this.latest.askToOverwrite([t('Invoice')]))) return false;
    const differences = this.form.differences(
      latest,
      this.sent.map((sent) => sent.order),
    );
    const conflicts = conflictsIn(differences.flatMap((difference) => difference.conflicts));
    const keepsMine = !conflicts.length || (await this.util.askToKeepMine(describeConflicts(conflicts)));
    if (keepsMine === undefined) return false;
    this.form.rebase(latest);
    for (const { apply } of differences) apply(keepsMine);
    this.page.keep({ order: latest, invoice_data: latest.invoice });
    return true;
  }
  /** If the vehicle was sold in the meantime, tells the user and continues with the new owner. */
  private async followOwner(ownerId: number): Promise<boolean> {
    if (!(await this.latest.warnIfSold(this.form.customer!.user_id, ownerId))) return false;
    await this.continueFor(await this.loader.during(this.customers.getCustomerById(ownerId)));
    return true;
  }
  /** Like `followOwner`, for a new order: it isn't stored yet, so the owner is read from the vehicle. */
  private async followSale(): Promise<boolean> {
    const { garage_id } = this.storage.garage;
    const vehicle = this.form.vehicle();
    const latest = vehicle && (await this.loader.during(vehicleNow(this.customers, vehicle, garage_id)));
    return !!latest?.user_id && this.followOwner(latest.user_id);
  }
  /** When the stored order was last changed, as far as this page knows. */
  private latestUpdate?: string | null;

  private async refuse(error: string): Promise<void> {
    this.form.checked.set(true);
    const show = () => this.host.querySelector('.vm-error')?.scrollIntoView({ block: 'center' });
    afterNextRender({ read: show }, { injector: this.injector });
    await this.util.presentToast(error);
  }

  /** Checks the contract again, because another order may have used up its items in the meantime. */
  private async contractError(): Promise<string | undefined> {
    const { contract, totals } = this.form.cart;
    if (!contract.applied()) return undefined;
    const before = totals().order.total;
    if (!(await this.loader.during(succeeds(this.loadContract())))) return UNKNOWN_CONTRACT;
    if (totals().order.total <= before) return undefined;
    return (contract.current() && contractLimitMessage(this.form.cart)) ?? NO_MORE_INCLUDED;
  }

  private async confirmContractDiscount(): Promise<boolean> {
    const question = 'This vehicle is under maintenance contract, are you sure you have applied the discount?';
    const { cart, takesContract } = this.form;
    return (
      !takesContract() ||
      !cart.contract.hasUnusedDiscount() ||
      this.util.confirm('Contract discount applied?', question, 'Continue', 'Go back')
    );
  }

  /** Waits for pictures that are being uploaded. If some have failed, the user decides whether to continue without them. */
  private async confirmPictures(): Promise<boolean> {
    const { before, after } = this.form;
    await this.loader.during(Promise.all([before.settled(), after.settled()]));
    const count = before.failed().length + after.failed().length;
    const question = t('{{count}} image(s) could not be uploaded. Do you want to proceed without them?', { count });
    return !count || this.util.confirm('Images not uploaded', question, 'Yes', 'No');
  }

  /** Asks the user about missing prices. Not if they take pictures at the vehicle with a phone, because such orders are priced later. */
  private async confirmPrices(): Promise<boolean> {
    const { before, cart, isNew } = this.form;
    if (isNew && isHandheld() && before.addresses().length) return true;
    if (!lacksRate([...cart.services.rows(), ...cart.parts.rows()], cart.totals().order.total)) return true;
    return this.util.confirm('Want to proceed?', 'Rate for some part/service is not entered. Do you want to proceed?', 'Yes', 'No');
  }

  private async continueWith(order: OrderRequest): Promise<void> {
    const { cart, isInvoice, isNew } = this.form;
    const rejections = this.inspected.rejectionsFor(order);
    if (cart.split.isOn() && (isNew || isInvoice)) {
      const bill = { ...splitBillOf(this.form, order), rejections };
      await this.navigation.push('SplitBillInvoicePage', { additionalMetadata: { ...bill, sent: this.rememberSent(order, bill.uuid) } });
    } else if (isNew) await this.navigation.push('EstimatePreviewPage', estimateOf(this.form, order));
    else if (isInvoice) {
      const bill = { ...invoiceOf(this.form, order), rejections };
      await this.navigation.push('InvoicePage', { ...bill, sent: this.rememberSent(order, bill.uuid) });
    } else await this.update(order);
  }

  /**
   * Remembers what is about to be stored, by this page or the next one. Returns the earlier attempts, because they may have been stored
   * without this page knowing.
   */
  private rememberSent(order: OrderRequest, invoice?: string): Sent[] {
    const before = this.sent;
    this.saveAttempts = [...before, { order, invoice }];
    this.page.keep({ sent: this.saveAttempts });
    return before;
  }
  // entries from an older version of the app have no `order`
  private saveAttempts = (this.page.params.sent ?? []).filter(({ order }) => order);
  private get sent(): Sent[] {
    return this.saveAttempts.filter(isSent);
  }

  private async update(order: OrderRequest): Promise<void> {
    const { notify, orderId } = this.form;
    const before = this.saveAttempts;
    this.rememberSent(order);
    await this.customers.updateOrder(orderId, { ...order, updated_at: this.latestUpdate }, notify()).catch((error) => {
      // the backend has refused the order, so nothing of it is stored
      if (error instanceof ReportedError && error.isRefusal) this.page.keep({ sent: (this.saveAttempts = before) });
      throw error;
    });
    await this.inspections.mapRejectionsOnServicePartRemoval(this.inspected.rejectionsFor(order));
    this.draft?.end();
    this.leaving.forgetQuestion();
    await this.util.alert('Success!', 'Order updated successfully');
    await this.navigation.setRoot('RepairOrder', { status: order.status });
  }
}
