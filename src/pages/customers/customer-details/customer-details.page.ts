import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { isDesktop } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { trackChanges } from '#core/backend/http';
import { NavigationService } from '#core/pages/navigation';
import { CUSTOMER_MANAGEMENT, GARAGE_OWNER, mayOpen, PAYMENT } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { CustomerService } from '#backend/customer.service';
import type { CustomerAddress } from '#backend/customers';
import type { Order } from '#backend/orders';
import '#blocks/addresses/icons';
import { UnbilledContractComponent } from '#blocks/contracts/unbilled-contract.component';
import { ContactService } from '#blocks/customers/contact.service';
import { customerForm, updateRequest } from '#rules/customers/customer-form';
import { AmountComponent } from '#blocks/money/amount.component';
import { LatestOrderService } from '#blocks/orders/latest-order.service';
import { tagPicker } from '#blocks/customers/dialogs';
import { formatAmount } from '#rules/money/rounding';
import { addressView } from '../dialogs';
import '../icons';
import { CustomerMenu } from './customer-menu';
import { CustomerOrderComponent } from './customer-order.component';
import { CustomerRecord } from './customer-record';
import { plainText } from './plain-text';

/** Shows a customer with contact data, dues and orders. */
@Component({
  imports: [
    AmountComponent,
    CustomerOrderComponent,
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    NgTemplateOutlet,
    UnbilledContractComponent,
    IonButton,
    IonCard,
    IonCardContent,
    IonContent,
    IonIcon,
    IonSegment,
    IonSegmentButton,
    IonSpinner,
  ],
  providers: [CustomerRecord, CustomerMenu],
  templateUrl: './customer-details.page.html',
  styles: `
    /* rows that are always full, however many of the cells there are */
    .shares {
      display: flex;
      flex-wrap: wrap;
    }
    .shares > * {
      flex: 1 0 var(--least);
      margin: 0;
    }
    .shares > .vm-bar {
      padding: 4px var(--vm-pad);
    }
  `,
})
export default class CustomerDetailsPage {
  readonly record = inject(CustomerRecord);
  readonly menu = inject(CustomerMenu);
  readonly contact = inject(ContactService);
  private readonly customers = inject(CustomerService);
  private readonly navigation = inject(NavigationService);
  private readonly latest = inject(LatestOrderService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  readonly isDesktop = isDesktop();
  readonly plainText = plainText;
  readonly formatAmount = formatAmount;
  readonly t = t;

  readonly customer = this.record.customer;
  readonly list = signal<'ORDERS' | 'NOTIFICATIONS'>('ORDERS');
  readonly figures = computed(() => {
    const { total_due, total_paid, total_overpaid } = this.record.summary() ?? {};
    return [
      { label: text('Total business'), amount: total_paid, group: 'PAID' as const },
      { label: text('Total due'), amount: total_due, group: 'DUE' as const, isDue: !!total_due && total_due > 0 },
      ...(total_overpaid ? [{ label: text('Overpaid'), amount: total_overpaid }] : []),
    ];
  });
  /**
   * Whether there is room for "Clear due". The room stays once the button was shown, and it is there while the button may still appear, so
   * that no order moves.
   */
  readonly hasRoomToClear = linkedSignal<boolean, boolean>({
    source: () => this.canClearDue && (this.record.summary()?.total_due ?? 1) > 0,
    computation: (needed, previous) => needed || !!previous?.value,
  });
  readonly overLimit = computed(() => {
    const { limit_used = 0, credit_limit = 0 } = this.record.credit() ?? {};
    return limit_used - credit_limit;
  });
  /** Clearing a due requires both roles, unless the user is the owner. */
  readonly canClearDue = [PAYMENT, CUSTOMER_MANAGEMENT].every((role) =>
    mayOpen(this.storage.get('GARAGE_USER_INFO'), [GARAGE_OWNER, role]),
  );

  readonly shortcuts = [
    { label: text('Vehicles'), open: () => this.showVehicles() },
    { label: text('Appointment'), open: () => this.showAppointments() },
    { label: text('Reports'), open: () => this.showReport() },
    { label: text('Service reminder'), open: () => this.showReminders() },
    { label: text('Maintenance contract history'), open: () => this.showContracts() },
    { label: text('Edit'), open: () => this.edit() },
  ];

  private readonly hasBulkPayment = trackChanges('oms/payment/all');
  private opened?: Order;

  ionViewWillEnter(): void {
    if (!this.customer()) return;
    void this.record.load();
    void this.refreshOrder();
  }
  /** Reads all orders again if a payment may have settled several of them. */
  private readonly refreshOrder = userAction(() =>
    this.hasBulkPayment() ? this.record.orders.refresh() : this.latest.refresh(this.record.orders, this.opened),
  );

  local(time: string): string {
    return localTime(time, this.storage.get('GARAGE_INFO')?.time_zone);
  }

  showAddress = userAction((address: CustomerAddress) => this.dialogs.open(addressView, { address }));
  chooseTag = userAction(async () => {
    const customer = this.customer()!;
    const tag = await this.dialogs.open(tagPicker, { selectedTag: customer.tag });
    if (!tag) return;
    // a colleague may have changed the other members meanwhile
    const latest = await this.customers.getCustomerById(customer.user_id);
    const form = { ...customerForm(latest, this.storage.get('SYSTEM_COUNTRY')!), tag };
    await this.customers.updateCustomerDetail({ ...updateRequest(form), updated_at: latest.updated_at }, customer.user_id);
    this.customer.set({ ...customer, ...latest, tag });
    await this.util.presentToast('Updated successfully', 'done');
  });

  private get id(): number {
    return this.customer()!.user_id;
  }

  showOrders = userAction((paymentStatus: 'DUE' | 'PAID') =>
    this.navigation.push('CustomerPaymentInfoPage', { customerId: this.id, paymentStatus }),
  );
  clearDue = userAction(() => this.navigation.push('CustomerDueClearPage', { customer_data: this.customer()!, isInsurance: false }));
  showWallet = userAction(() => this.navigation.push('LoyaltyUsersPage', { customerData: this.customer()! }));

  private readonly showVehicles = userAction(() => this.navigation.push('SelectVehiclePage', { customerData: this.customer()! }));
  private readonly showAppointments = userAction(() =>
    this.navigation.push('CancelledAppointmentsPage', { customer_id: this.id, isAllappointments: true }),
  );
  private readonly showReport = userAction(() =>
    this.navigation.push('ReportsByTypePage', { type: 'Customer Invoice Report', reportMetaData: { customerId: this.id } }),
  );
  private readonly showReminders = userAction(() =>
    this.navigation.push('ReminderScreen', { customerId: this.id, customerData: this.customer()! }),
  );
  private readonly showContracts = userAction(() => {
    const customerData = this.customer()!;
    return this.navigation.push('AmcHistoryComponent', { customerId: this.id, customerData, type: 'Customer', url: 'amc_history' });
  });
  private readonly edit = userAction(() => this.navigation.push('CustomerInfoPage', { customer_data: this.customer()! }));

  showOrder = userAction((order: Order) => {
    this.opened = order;
    return this.navigation.push('OrderDetails', { order });
  });
}
