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
import { describeConflicts } from '#core/typed/both-changed';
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
import { followCode, storedCode } from '#blocks/codes/follow-code';
import { PicturesCardComponent } from '#blocks/files/pictures-card.component';
import { UploadService } from '#blocks/files/upload.service';
import { formatAmount, toNumber } from '#rules/money/rounding';
import { agreedPrices } from '#blocks/orders/agreed-prices';
import { conflictsIn, isOwnBill, LatestOrderService, type Sent } from '#blocks/orders/latest-order.service';
import { isSent } from '#blocks/orders/sent-bills';
import { OwnershipService } from '#blocks/vehicles/ownership.service';
import { vehicleNow } from '#rules/vehicles/known-plate';
import { partPicker, servicePicker } from '#pages/pickers/dialogs';
import { appointmentMarks } from './appointment-marks';
import { CartCardComponent } from './cart-card.component';
import { contractLookup } from './contract-lookup';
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
import { lacksRate, NO_MORE_INCLUDED, NO_TIME, orderError, scarceInContract, UNKNOWN_CONTRACT } from './order-faults';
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
    habits: inject(GaragePropertyService).latest,
    upload: (picture) => uploads.upload(picture, { background: true }),
  });
}

/** What failed is tried again when it is needed next. */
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

  /** Codes and contracts don't go together. */
  readonly takesCodes = computed(() => {
    const { code, contract, split } = this.form.cart;
    return !!code.mark() || (this.form.hasCodes() && !contract.applied() && !split.isOn());
  });
  /** What a contract gives is for its customer alone. */
  readonly sharesBills = computed(() => {
    const { cart, order } = this.form;
    return !cart.contract.applied() && !order?.customer_amc_package_id && !order?.amc_invoice;
  });

  private readonly priceWithCode = followCode(this.form.cart.code, () => toNumber(this.form.bill.adjustment()));
  private readonly findPrices = agreedPrices(this.form, () => {
    const { cart, customer } = this.form;
    return { customer_id: customer?.user_id, rows: [...cart.parts.entries(), ...cart.services.entries()] };
  });
  private readonly readContract = contractLookup(this.form);
  private readonly lookForContract = async () => {
    await this.readContract();
    const { cart, inspectionId, isNew } = this.form;
    // of an inspected vehicle only what was approved is done; the contract's items come at the prices for everybody
    if (isNew && !inspectionId && cart.contract.offer()) this.form.pricedFor = undefined;
  };
  private findContract = once(this.lookForContract);
  private knowsHabits = false;
  /** What all prices hang on. */
  private readonly basics = [
    async () => {
      this.form.follow(await this.garageProperties.getGarageProperties(true));
      this.knowsHabits = true;
    },
    async () => this.form.cart.setTaxes(await this.lists.getGarageTaxCategories()),
    async () => {
      // the service that stands for a contract on its own sale gets no discount, so it must be known
      const [credit] = await Promise.all([this.customers.customerCredit(this.form.customer!.user_id), this.findContract()]);
      this.form.cart.setCredit(credit);
    },
    storedCode(this.form.cart.code),
  ].map(once);
  private readonly takeMarks = once(appointmentMarks(this.form));
  readonly prepare = async () => {
    const prices = this.findContract().then(() => this.findPrices());
    await Promise.all([prices, ...this.basics.map((load) => load())]);
    this.form.joinBrought();
    // whether a code holds hangs on what the cart costs
    await this.takeMarks();
  };

  constructor() {
    // a new order is kept for its next visit, and needs no question
    askWhileUnsaved(() => this.form.order && this.form.isEdited);
    if (this.form.customer) void this.prepare();
  }

  private entered = false;
  ionViewWillEnter(): void {
    this.draft?.pageEnters();
    if (this.entered && this.form.customer) {
      // the vehicle's own page may have changed it
      void this.refreshVehicle();
      // and a contract may have been sold for it
      this.findContract = once(this.lookForContract);
      void this.prepare();
    }
    this.entered = true;
  }
  ionViewDidEnter(): void {
    const owner = this.ownership.takeNewOwner(this.form.vehicle());
    if (owner) void this.goOnFor(owner);
  }
  /** The vehicle was sold while its order was written. The pages below still show the former owner: nobody comes back to them. */
  private async goOnFor(userInfo: CustomerData): Promise<void> {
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
    this.form.vehicle.update((held) => vehicles?.find(({ user_car_id }) => user_car_id === held?.user_car_id) ?? held);
  }

  selectServices = userAction(async () => {
    this.analytics.trackEvent('selectServices', 'Click');
    await this.beforePicking();
    const { services } = this.form.cart;
    const picked = await this.dialogs.open(servicePicker, { ...this.picking(), already_selected: services.given() });
    if (picked && services.take(picked.cart)) void this.util.presentToast(NO_MORE_INCLUDED);
  });
  selectParts = userAction(async () => {
    this.analytics.trackEvent('selectParts', 'Click');
    await this.beforePicking();
    const { parts } = this.form.cart;
    const picked = await this.dialogs.open(partPicker, {
      ...this.picking(),
      already_selected: parts.given(),
      showQty: true,
      stockWarning: true,
      screen: 'REPAIR_ORDER',
    });
    if (picked && parts.take(picked.cart)) void this.util.presentToast(NO_MORE_INCLUDED);
  });
  private async beforePicking(): Promise<void> {
    void this.prepare();
    // what the contract puts into an empty cart would be lost to the choice of a picker that was opened before
    await this.loader.during(this.findContract());
  }
  private picking() {
    const { cart, customer, vehicle } = this.form;
    return { user_car: vehicle(), customerId: customer?.user_id, tax_categories: cart.taxes };
  }

  reset = userAction(async () => {
    if (await this.util.confirm('Reset', 'Do you want to clear all fields?', 'OK', 'Cancel', true)) this.form.reset();
  });

  save = userAction(async () => {
    await this.loader.during(this.prepare());
    // an order can do without what can't be loaded
    if (!this.knowsHabits) this.form.follow(this.form.habits());
    if (!(await this.joinLatest())) return;
    // but nobody gets the prices of somebody else
    if (this.form.pricedFor !== this.form.customer!.user_id) return;
    if (!(await this.loader.during(this.priceWithCode()))) return;
    const error = orderError(this.form, garageToday(this.storage.get('GARAGE_INFO')?.time_zone)) ?? (await this.contractError());
    if (error) return this.refuse(error);
    if (!(await this.confirmContractDiscount()) || !(await this.confirmPictures()) || !(await this.confirmPrices())) return;
    await this.goOn(this.form.request());
  });

  /**
   * What somebody else has stored meanwhile stays, but for what was changed here, too, and shall take its place. False when the user wants to
   * look first.
   */
  private async joinLatest(): Promise<boolean> {
    const { order } = this.form;
    if (!order) return !(await this.followSale());
    const { latest = order, isChanged } = await this.loader.during(this.latest.compare(order));
    this.seen = latest.updated_at;
    if (isChanged && (await this.latest.tellIfClosed(order, latest, this.sent))) return false;
    if (await this.followOwner(latest.customer_id)) return false;
    if (!isChanged) return true;
    const isRebilled = latest.invoice_id !== order.invoice_id && !isOwnBill(latest, this.sent);
    if (isRebilled && !(await this.latest.askToOverwrite([t('Invoice')]))) return false;
    const differences = this.form.differences(
      latest,
      this.sent.map((sent) => sent.order),
    );
    const both = conflictsIn(differences.flatMap((difference) => difference.both));
    const keepsMine = !both.length || (await this.util.askWhoseStays(describeConflicts(both)));
    if (keepsMine === undefined) return false;
    this.form.rebase(latest);
    for (const { take } of differences) take(keepsMine);
    this.page.keep({ order: latest, invoice_data: latest.invoice });
    return true;
  }
  /** Goes on for whoever has bought the vehicle meanwhile, once the user knows. */
  private async followOwner(ownerId: number): Promise<boolean> {
    if (!(await this.latest.tellIfHandedOver(this.form.customer!.user_id, ownerId))) return false;
    await this.goOnFor(await this.loader.during(this.customers.getCustomerById(ownerId)));
    return true;
  }
  /** Nothing is stored yet that could have gone along with the vehicle. */
  private async followSale(): Promise<boolean> {
    const { garage_id } = this.storage.garage;
    const vehicle = this.form.vehicle();
    const latest = vehicle && (await this.loader.during(vehicleNow(this.customers, vehicle, garage_id)));
    return !!latest?.user_id && this.followOwner(latest.user_id);
  }
  /** When the stored order was changed last, as far as this page knows. */
  private seen?: string | null;

  private async refuse(error: string): Promise<void> {
    this.form.checked.set(true);
    const show = () => this.host.querySelector('.vm-fault')?.scrollIntoView({ block: 'center' });
    afterNextRender({ read: show }, { injector: this.injector });
    await this.util.presentToast(error);
  }

  /** Another order may have used up by now what this one was given. */
  private async contractError(): Promise<string | undefined> {
    const { contract, totals } = this.form.cart;
    if (!contract.applied()) return undefined;
    const before = totals().order.total;
    if (!(await this.loader.during(succeeds(this.readContract())))) return UNKNOWN_CONTRACT;
    if (totals().order.total <= before) return undefined;
    return (contract.held() && scarceInContract(this.form.cart)) ?? NO_MORE_INCLUDED;
  }

  private async confirmContractDiscount(): Promise<boolean> {
    const question = 'This vehicle is under maintenance contract, are you sure you have applied the discount?';
    const { cart, takesContract } = this.form;
    return (
      !takesContract() || !cart.contract.isForgotten() || this.util.confirm('Contract discount applied?', question, 'Continue', 'Go back')
    );
  }

  /** Pictures on their way are waited for; about those that failed the user decides. */
  private async confirmPictures(): Promise<boolean> {
    const { before, after } = this.form;
    await this.loader.during(Promise.all([before.settled(), after.settled()]));
    const count = before.failed().length + after.failed().length;
    const question = t('{{count}} image(s) could not be uploaded. Do you want to proceed without them?', { count });
    return !count || this.util.confirm('Images not uploaded', question, 'Yes', 'No');
  }

  /** A forgotten price is asked about. Whoever took pictures at the vehicle prices it later. */
  private async confirmPrices(): Promise<boolean> {
    const { before, cart, isNew } = this.form;
    if (isNew && isHandheld() && before.addresses().length) return true;
    if (!lacksRate([...cart.services.rows(), ...cart.parts.rows()], cart.totals().order.total)) return true;
    return this.util.confirm('Want to proceed?', 'Rate for some part/service is not entered. Do you want to proceed?', 'Yes', 'No');
  }

  private async goOn(order: OrderRequest): Promise<void> {
    const { cart, isInvoice, isNew } = this.form;
    const rejections = this.inspected.rejectionsFor(order);
    if (cart.split.isOn() && (isNew || isInvoice)) {
      const bill = { ...splitBillOf(this.form, order), rejections };
      await this.navigation.push('SplitBillInvoicePage', { additionalMetadata: { ...bill, sent: this.note(order, bill.uuid) } });
    } else if (isNew) await this.navigation.push('EstimatePreviewPage', estimateOf(this.form, order));
    else if (isInvoice) {
      const bill = { ...invoiceOf(this.form, order), rejections };
      await this.navigation.push('InvoicePage', { ...bill, sent: this.note(order, bill.uuid) });
    } else await this.update(order);
  }

  /**
   * Notes what is about to be stored, here or by the next page. Answers what was noted before: that may be stored without this page
   * knowing.
   */
  private note(order: OrderRequest, invoice?: string): Sent[] {
    const before = this.sent;
    this.noted = [...before, { order, invoice }];
    this.page.keep({ sent: this.noted });
    return before;
  }
  // a page that stayed open over an update may hold others
  private noted = (this.page.params.sent ?? []).filter(({ order }) => order);
  private get sent(): Sent[] {
    return this.noted.filter(isSent);
  }

  private async update(order: OrderRequest): Promise<void> {
    const { notify, orderId } = this.form;
    const before = this.noted;
    this.note(order);
    await this.customers.updateOrder(orderId, { ...order, updated_at: this.seen }, notify()).catch((error) => {
      // refused: nothing of it is stored
      if (error instanceof ReportedError && error.isRefusal) this.page.keep({ sent: (this.noted = before) });
      throw error;
    });
    await this.inspections.mapRejectionsOnServicePartRemoval(this.inspected.rejectionsFor(order));
    this.draft?.end();
    this.leaving.forgetQuestion();
    await this.util.alert('Success!', 'Order updated successfully');
    await this.navigation.setRoot('RepairOrder', { status: order.status });
  }
}
