import { Component, computed, ElementRef, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction, ReportedError } from '#core/backend/busy';
import { garageNow, localTime } from '#core/words/dates';
import { DialogService } from '#core/pages/dialogs';
import { keepTyped } from '#core/typed/keep-typed';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { storeAndOpen } from '#core/pages/store-and-open';
import { StorageService } from '#core/session/session';
import { OptionList } from '#core/typed/option-list';
import { timeSpan } from '#core/words/elapsed';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { newUuid } from '#core/backend/uuid';
import { HeaderComponent } from '#shared/header.component';
import { showField } from '#shared/show-field';
import { AmcService } from '#backend/contracts';
import { CustomerService } from '#backend/customer.service';
import type { CustomerData } from '#backend/customers';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import { AmountComponent } from '#blocks/money/amount.component';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { PriceLimits } from '#blocks/money/price-limits';
import { formatAmount, round } from '#rules/money/rounding';
import { contractInvoice } from '#pages/invoices/dialogs';
import { taxPicker } from '#blocks/tax/dialogs';
import { partPicker, servicePicker } from '#pages/pickers/dialogs';
import {
  contractError,
  type ContractForm,
  type ContractItem,
  contractTotal,
  DISCOUNT,
  itemsFrom,
  newContract,
  partsToPick,
  servicesToPick,
  termsOf,
  withStartingTax,
} from './contract-form';
import { ContractItemsComponent } from './contract-items.component';
import { saleOrder, sellContract, unfinishedSale, type ContractContext, type ContractSale } from './sell-contract';

/** Sells a maintenance contract for a customer's vehicle: a new contract, or one based on a stored package. */
@Component({
  imports: [
    AmountComponent,
    ContractItemsComponent,
    FormsModule,
    HeaderComponent,
    NumberFieldDirective,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
    IonItem,
    IonSelect,
    IonSelectOption,
    IonTextarea,
    IonToggle,
  ],
  templateUrl: './create-contract.page.html',
})
export default class CreateContractPage {
  private readonly contracts = inject(AmcService);
  private readonly customers = inject(CustomerService);
  private readonly catalogue = inject(GarageInventoryService);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(NavigationService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly page = pageRef<PageParams['CreateContractPage']>();
  readonly t = t;
  readonly timeSpan = timeSpan;
  readonly DISCOUNT = DISCOUNT;
  readonly formatAmount = formatAmount;

  private readonly garage = this.storage.garage;
  readonly isTaxed = !!this.garage.is_tax_applicable;
  readonly currency = this.storage.get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly months = Array.from({ length: 36 }, (_, month) => month + 1);
  private readonly basePackage = this.page.params.mode === 'EDIT' ? this.page.params.existingContract : undefined;
  readonly isFromPackage = !!this.basePackage;
  /** Users with a price limit can't change the garage's packages when they sell them. */
  readonly isFixed = !inject(PriceLimits).rights.isUnlimited;

  private readonly context: ContractContext = {
    garage: this.garage,
    customer_id: this.page.params.customer_id!,
    user_car_id: this.page.params.user_car_id!,
    basePackage: this.basePackage,
  };

  /** A sale that the customer has agreed to and that isn't finished. The contract can no longer be changed. */
  readonly sale = signal(this.page.params.sale ?? this.restoreSale());
  readonly form = signal<ContractForm>(this.sale()?.form ?? this.page.params.typed ?? newContract(this.basePackage));
  private readonly isEdited = signal(!!this.page.params.typed);
  readonly total = computed(() => contractTotal(this.form()));
  /** After tax is subtracted, a price can have any number of decimals. The field shows four. */
  readonly price = computed(() => {
    const { price } = this.form();
    return typeof price === 'number' ? round(price, 4) : price;
  });
  readonly customer = signal<CustomerData | undefined>(undefined);
  readonly vehicle = computed(() =>
    this.customer()?.customer_details?.user_cars?.find(({ user_car_id }) => user_car_id === this.page.params.user_car_id),
  );
  readonly subtitle = computed(() => [this.customer()?.display_name, this.vehicle()?.reg_number].filter(Boolean).join(' · '));

  private readonly taxes = new OptionList(async () => {
    const taxes = this.isTaxed ? await this.catalogue.getGarageTaxCategories() : [];
    this.form.update((form) => withStartingTax(form, taxes, this.basePackage));
    return taxes;
  });

  constructor() {
    keepTyped(this.page, () => (this.isEdited() ? this.form() : undefined));
    askWhileUnsaved(() => !this.isSafe());
    for (const load of [this.removeDeletedItems(), this.loadCustomer()]) load.catch(() => undefined);
  }

  private restoreSale(): ContractSale | undefined {
    const { unbilled } = this.page.params;
    return unbilled && unfinishedSale(unbilled, this.garage.time_zone);
  }

  /** Whether nothing is lost when the user leaves the page. */
  private isSafe(): boolean {
    const sale = this.sale();
    return sale ? !!sale.isKept : !this.isEdited();
  }

  /** Removes items that the garage no longer has. */
  private async removeDeletedItems(): Promise<void> {
    if (this.sale()) return;
    const [services, parts] = [this.basePackage?.services ?? [], this.basePackage?.parts ?? []].map((items) => items.map(({ id }) => id));
    const [storedServices, storedParts] = await Promise.all([
      services!.length ? this.catalogue.getServicesByIds(services!) : [],
      parts!.length ? this.catalogue.getPartsByIds(parts!) : [],
    ]);
    const existingIds = new Set([...storedServices.map(({ service_id }) => service_id), ...storedParts.map(({ part_id }) => part_id)]);
    const deletedIds = new Set([...services!, ...parts!].filter((id) => !existingIds.has(id)));
    const withoutDeleted = (items: ContractItem[]) => items.filter(({ id }) => !deletedIds.has(id));
    if (deletedIds.size)
      this.form.update((form) => ({ ...form, services: withoutDeleted(form.services), parts: withoutDeleted(form.parts) }));
  }

  private async loadCustomer(): Promise<CustomerData> {
    const customer = this.customer() ?? (await this.customers.getCustomerById(this.context.customer_id));
    this.customer.set(customer);
    return customer;
  }

  set(changes: Partial<ContractForm>): void {
    this.isEdited.set(true);
    this.form.update((form) => ({ ...form, ...changes }));
  }

  chooseTax = userAction(async () => {
    await this.taxes.get();
    const tax = await this.dialogs.open(taxPicker, { selectedTax: this.form().tax });
    if (tax) this.set({ tax });
  });

  addServices = userAction(async () => {
    const { services } = this.form();
    const picked = await this.dialogs.open(servicePicker, { already_selected: servicesToPick(services) });
    if (picked) this.set({ services: itemsFrom(picked.cart, services) });
  });
  addParts = userAction(async () => {
    const { parts } = this.form();
    const picked = await this.dialogs.open(partPicker, { already_selected: partsToPick(parts), part_recommendation: false });
    if (picked) this.set({ parts: itemsFrom(picked.cart, parts) });
  });

  private readonly showsOrders = this.navigation.canAccess('RepairOrder');
  /** The contract is sold while the user is creating an order for the vehicle. The user returns to that order afterwards. */
  private readonly isForOrder = this.navigation.isAwaited;
  create = storeAndOpen(this.showsOrders && !this.isForOrder ? 'RepairOrder' : undefined, async () => {
    if (!this.sale()) this.keepSale(await this.confirmSale());
    if (!this.sale()) return undefined;
    await this.sell();
    this.sale.set(undefined);
    this.isEdited.set(false);
    this.page.forgetKept();
    void this.util.presentToast('Order created successfully', 'done');
    if (this.isForOrder) return () => this.navigation.backToForm();
    return async () => (this.showsOrders ? this.navigation.push('RepairOrder', { status: ['PAYMENT_DUE'] }) : this.navigation.pop());
  });

  /** Shows the invoice to the customer. Returns undefined if something is missing or the customer doesn't agree. */
  private async confirmSale(): Promise<ContractSale | undefined> {
    const form = this.form();
    const error = contractError(form, this.isTaxed);
    if (error) {
      showField(this.host, error.field);
      await this.util.presentToast(error.message);
      return undefined;
    }
    const user_data = await this.loadCustomer();
    const vehicle_data = this.vehicle();
    if (!vehicle_data) {
      await this.util.presentToast('This vehicle belongs to another customer now');
      return undefined;
    }
    if (!(await this.confirmReplacement())) return undefined;
    const sale = { form, date: garageNow(this.garage.time_zone), uuid: newUuid() };
    const { services, parts, discount_on_parts: part_discount, discount_on_services: service_discount } = termsOf(form);
    const isAgreed = await this.dialogs.open(contractInvoice, {
      uuid: sale.uuid,
      create_order_data: saleOrder(sale, this.context),
      user_data,
      vehicle_data,
      total_Estimate: this.total(),
      amcServices: services,
      amcParts: parts,
      amcOtherDiscounts: { part_discount, service_discount },
    });
    return isAgreed && sale;
  }

  /**
   * Asks the user if the vehicle already has a contract, because orders only use the newest one and the rest of the older one would be
   * lost.
   */
  private async confirmReplacement(): Promise<boolean> {
    const currentContract = await this.contracts.getCustomerAmcPackage(this.context.customer_id, this.context.user_car_id);
    if (!currentContract?.customer_package_id) return true;
    const until = localTime(currentContract.expiry_date, this.garage.time_zone);
    const terms = { name: currentContract.amc_package_name ?? '', until };
    const question = t('This vehicle has the contract "{{name}}" until {{until}}. New orders could no longer use the rest of it.', terms);
    return this.util.confirm('Sell another contract?', question, 'Continue', 'Go back');
  }

  private async sell(): Promise<void> {
    try {
      await sellContract({
        backend: { contracts: this.contracts, catalogue: this.catalogue, orders: this.customers },
        context: this.context,
        sale: () => this.sale()!,
        keep: (step) => this.keepSale({ ...this.sale()!, ...step }),
        tell: (message) => void this.util.presentToast(message, 'done'),
      });
    } catch (error) {
      const { backing, contractId } = this.sale()!;
      const isRefused = error instanceof ReportedError && error.isRefusal;
      // the user can correct the form as long as nothing of it is stored
      if (isRefused && !backing && !contractId) this.keepSale(undefined);
      throw error;
    }
  }

  private keepSale(sale: ContractSale | undefined): void {
    this.sale.set(sale);
    this.page.keep({ sale });
  }
}
