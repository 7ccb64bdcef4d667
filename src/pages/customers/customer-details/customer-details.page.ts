import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { guard } from '../../../app/core/busy';
import { localTime } from '../../../app/core/dates';
import { isDesktop } from '../../../app/core/device';
import { DialogService } from '../../../app/core/dialogs';
import { NavigationService } from '../../../app/core/navigation';
import type { PageKey } from '../../../app/core/page-table';
import { StorageService } from '../../../app/core/session';
import { t, text } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { HeaderComponent } from '../../../app/shared/header.component';
import { ListEndComponent } from '../../../app/shared/list-end.component';
import { CustomerService } from '../../../backend/customer.service';
import type { Order } from '../../../backend/orders';
import { ContactService } from '../../../domain/customers/contact.service';
import { customerForm, updateRequest } from '../../../domain/customers/customer-form';
import { AmountComponent } from '../../../domain/money/amount.component';
import { OrderCardComponent } from '../../../domain/orders/order-card.component';
import { tagPicker } from '../dialogs';
import '../icons';
import { CustomerMenu } from './customer-menu';
import { CustomerRecord } from './customer-record';
import { plainText } from './plain-text';

/** One customer: how to reach them, what they owe, and what was done for them. */
@Component({
  imports: [
    ...[AmountComponent, FormsModule, HeaderComponent, ListEndComponent, OrderCardComponent],
    ...[IonButton, IonCard, IonCardContent, IonContent, IonIcon, IonSegment, IonSegmentButton],
  ],
  providers: [CustomerRecord, CustomerMenu],
  templateUrl: './customer-details.page.html',
})
export default class CustomerDetailsPage {
  readonly record = inject(CustomerRecord);
  readonly menu = inject(CustomerMenu);
  readonly contact = inject(ContactService);
  private readonly customers = inject(CustomerService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  readonly isDesktop = isDesktop();
  readonly plainText = plainText;
  readonly t = t;

  readonly customer = this.record.customer;
  readonly list = signal<'ORDERS' | 'NOTIFICATIONS'>('ORDERS');
  readonly figures = computed(() => {
    const { total_due = 0, total_paid = 0 } = this.record.summary() ?? {};
    return [
      { label: text('Total Business'), amount: total_paid },
      { label: text('Total Due'), amount: total_due, isDue: total_due > 0 },
    ];
  });

  readonly shortcuts = (
    [
      { label: text('Vehicles'), page: 'SelectVehiclePage', open: () => this.showVehicles() },
      { label: text('Edit'), page: 'CustomerInfoPage', open: () => this.edit() },
      { label: text('Service Reminder'), page: 'ReminderScreen', open: () => this.showReminders() },
    ] satisfies { label: string; page: PageKey; open: () => unknown }[]
  ).filter(({ page }) => this.navigation.isBuilt(page));

  ionViewWillEnter(): void {
    if (this.customer()) void this.record.load();
  }

  local(time: string): string {
    return localTime(time, this.storage.get('GARAGE_INFO')?.time_zone);
  }

  chooseTag = guard(async () => {
    const customer = this.customer()!;
    const tag = await this.dialogs.open(tagPicker, { selectedTag: customer.tag });
    if (!tag) return;
    const form = { ...customerForm(customer, this.storage.get('SYSTEM_COUNTRY')!), tag };
    await this.customers.updateCustomerDetail(updateRequest(form), customer.user_id);
    this.customer.set({ ...customer, tag });
    await this.util.presentToast('updated Successfully', 'done');
  });

  private readonly showVehicles = guard(() => this.navigation.push('SelectVehiclePage', { customerData: this.customer()! }));
  private readonly edit = guard(() => this.navigation.push('CustomerInfoPage', { customer_data: this.customer()! }));
  private readonly showReminders = guard(() => {
    const customerData = this.customer()!;
    return this.navigation.push('ReminderScreen', { customerId: customerData.user_id, customerData });
  });
  showOrder = guard((order: Order) => this.navigation.push('OrderDetails', { order }));
}
