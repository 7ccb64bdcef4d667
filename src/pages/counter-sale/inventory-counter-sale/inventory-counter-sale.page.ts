import { afterNextRender, ChangeDetectionStrategy, Component, effect, ElementRef, inject, Injector, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { keepTyped } from '#core/typed/keep-typed';
import { LoaderService } from '#core/backend/loader';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { latinDigits, text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { CustomerService } from '#backend/customer.service';
import type { CustomerData } from '#backend/customers';
import type { GarageProperties } from '#backend/garage-properties';
import { GaragePropertyService } from '#backend/garage-property.service';
import { CodeCardComponent } from '#blocks/codes/code-card.component';
import { keepCodePriced } from '#blocks/codes/follow-code';
import { CustomerSearchComponent } from '#blocks/customers/customer-search.component';
import { searchedNumber } from '#rules/customers/phone-number';
import { AmountComponent } from '#blocks/money/amount.component';
import { formatAmount } from '#rules/money/rounding';
import { agreedPrices } from '#blocks/orders/agreed-prices';
import { isSamePlate } from '#rules/vehicles/vehicle-rules';
import { quickCustomer } from '#pages/customers/dialogs';
import { vehiclePicker } from '#pages/vehicles/dialogs';
import { BuyerCardComponent } from './buyer-card.component';
import './icons';
import { PartsCardComponent } from './parts-card.component';
import { Sale } from './sale';
import { saleError } from './sale-errors';

/** Sells parts to a customer who needs no work done. */
@Component({
  imports: [
    AmountComponent,
    BuyerCardComponent,
    CodeCardComponent,
    CustomerSearchComponent,
    HeaderComponent,
    PartsCardComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonItem,
  ],
  providers: [
    {
      provide: Sale,
      useFactory: () => new Sale(inject(StorageService).garage, pageRef<PageParams['InventoryCounterSalePage']>().params),
    },
  ],
  styles: `
    .add {
      margin-bottom: var(--vm-gap);
    }
    /* stays visible below a long list of customers */
    .below {
      position: sticky;
      bottom: 0;
      z-index: 1;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
  templateUrl: './inventory-counter-sale.page.html',
})
export default class InventoryCounterSalePage {
  private readonly customers = inject(CustomerService);
  private readonly properties = inject(GaragePropertyService);
  private readonly storage = inject(StorageService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly injector = inject(Injector);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly sale = inject(Sale);
  readonly t = t;
  readonly formatAmount = formatAmount;

  readonly garage = this.storage.garage;
  readonly continueText = this.garage.part_issuance_enabled ? text('Create order') : text('Prepare invoice');

  private readonly priceWithCode = keepCodePriced(this.sale.code);
  readonly findPrices = agreedPrices(this.sale, () => ({ customer_id: this.sale.customer()?.user_id, rows: this.sale.lines() }));

  constructor() {
    keepTyped(pageRef<PageParams['InventoryCounterSalePage']>(), this.sale.draft);
    askWhileUnsaved(() => this.sale.isFilled());
    void this.loadProperties(true);
    effect(() => {
      if (this.sale.customer()) untracked(() => void this.findPrices());
    });
    // the page may have been reloaded before the user answered the question about the customer's discount
    if (this.sale.customer() && this.sale.credit() === undefined) void this.applyCustomerTerms();
  }

  /** If the garage's settings can't be loaded, the previous ones are used, so that the customer doesn't have to wait. */
  private async loadProperties(fresh = false): Promise<GarageProperties | undefined> {
    const properties = await this.properties.getGarageProperties(fresh).catch(() => this.properties.latest);
    if (properties) this.sale.applyProperties(properties);
    return properties;
  }

  private entered = false;
  ionViewWillEnter(): void {
    // the user may have edited the customer on their own page
    if (this.entered && this.sale.customer()) this.refreshCustomer().catch(() => undefined);
    this.entered = true;
  }
  private async refreshCustomer(): Promise<void> {
    const customer = await this.customers.getCustomerById(this.sale.customer()!.user_id);
    if (this.isBuying(customer)) this.sale.customer.set(customer);
  }

  readonly findCustomers = async (text: string) => {
    const { customer_list } = await this.customers.universalSearchForCustomer(this.garage.garage_id, text);
    return customer_list;
  };

  chooseCustomer(customer: CustomerData): void {
    this.sale.sellTo(customer);
    void this.applyCustomerTerms(async () => {
      const vehicles = await this.customers.getUserVehicles(customer.user_id);
      if (!vehicles || !this.isBuying(customer)) return;
      const vehicle = vehicles.length === 1 ? vehicles[0] : await this.dialogs.open(vehiclePicker, { customerData: customer });
      if (vehicle) this.sale.chooseVehicle(vehicle);
    });
  }

  addCustomer = userAction(async (search: CustomerSearchComponent) => {
    const searchText = search.query();
    const number = searchedNumber(searchText, String(this.storage.get('SYSTEM_COUNTRY')?.phone_code ?? ''));
    // a text with digits is a phone number or a plate, not a name
    const name = /\d/.test(latinDigits(searchText)) ? undefined : searchText;
    const customer = await this.dialogs.open(quickCustomer, { name, number });
    if (!customer) return;
    search.isOpen.set(false);
    this.sale.sellTo(customer);
    void this.applyCustomerTerms();
  });

  /** Creates a `userAction` for each customer, so that an open question about the previous one doesn't block the next. */
  private readonly applyCustomerTerms = (first?: () => Promise<void>) =>
    userAction(async () => {
      const customer = this.sale.customer()!;
      await first?.();
      const { enabled, part_discount = 0 } = await this.customers.customerCredit(customer.user_id);
      if (!this.isBuying(customer)) return;
      const question = text('This customer has an agreed discount on parts. Do you want to apply it?');
      const isOffered = enabled && part_discount > 0;
      const isAccepted = isOffered && (await this.util.confirm('Apply discount from credit', question, 'Apply discount', 'No'));
      this.sale.giveCredit(isAccepted ? part_discount : 0);
      // a code that gives less than this discount is removed at once
      if (isAccepted) await this.priceWithCode();
    })();
  private isBuying({ user_id }: CustomerData): boolean {
    return this.sale.customer()?.user_id === user_id;
  }

  continueSale = userAction(async () => {
    const properties = await this.loader.during(this.loadProperties());
    // customers must never get the prices of another one
    if (!(await this.loader.during(this.findPrices())) || !(await this.loader.during(this.priceWithCode()))) return;
    const error = saleError(this.sale);
    if (error) return this.refuse(error);
    if (this.sale.newVehicle()?.model_id) await this.loader.during(this.storeVehicle());
    const create_order_data = this.sale.request();
    await this.navigation.push('EstimatePreviewPage', {
      create_order_data,
      is_notify: properties?.parts_notification,
      total_Estimate: create_order_data.total_invoice_amount,
      user_data: this.sale.customer()!,
      vehicle_data: this.sale.vehicle(),
    });
  });

  private async refuse(error: string): Promise<void> {
    this.sale.checked.set(true);
    const show = () => this.host.querySelector('.vm-error')?.scrollIntoView({ block: 'center' });
    afterNextRender({ read: show }, { injector: this.injector });
    await this.util.presentToast(error);
  }

  /** Stores the new vehicle, unless the customer already has it, for example because an earlier response was lost. */
  private async storeVehicle(): Promise<void> {
    const { user_id } = this.sale.customer()!;
    const { garage_id } = this.garage;
    const typed = this.sale.newVehicle()!;
    const ownedVehicles = (await this.customers.getUserVehicles(user_id)) ?? [];
    const existing = ownedVehicles.find(({ reg_number }) => isSamePlate(reg_number, typed.reg_number));
    this.sale.chooseVehicle(existing ?? (await this.customers.createCustomerVehicle(user_id, { ...typed, garage_id })));
  }
}
