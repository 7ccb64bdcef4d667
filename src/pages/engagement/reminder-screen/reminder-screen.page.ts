import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { trackChanges } from '#core/backend/http';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import { reloadingList } from '#shared/paged-list';
import { CustomerService } from '#backend/customer.service';
import type { ReminderResponse } from '#backend/engagement';
import type { ReminderStatus } from '#backend/value-types';
import { newOrderFilter, periodCaption } from '#blocks/orders/order-filter';
import { orderFilter } from '#pages/order-list/dialogs';
import '../icons';
import { ReminderCardComponent } from './reminder-card.component';
import { PEOPLE } from '#backend/customers';

/** Lists the service reminders of all customers, or of one customer. */
@Component({
  imports: [FormsModule, IonButton, IonIcon, IonSegment, IonSegmentButton, ListPageComponent, ReminderCardComponent],
  template: `
    <app-list-page
      [heading]="t('Service reminders')"
      [subtitle]="customer?.display_name"
      [list]="list()"
      emptyIcon="alarm"
      [emptyText]="t('No reminders found')"
      [moreText]="t('Load more')"
    >
      @if (customer) {
        <ion-button bar [attr.aria-label]="t('Set reminder')" (click)="create()" [disabled]="create.busy()">
          <ion-icon slot="icon-only" name="add" />
        </ion-button>
      }
      <ion-button bar [attr.aria-label]="t('Filter')" (click)="chooseFilter()"><ion-icon slot="icon-only" name="filter" /></ion-button>
      @if (caption(); as caption) {
        <div class="vm-bar vm-centre">
          <span class="vm-chip">{{ caption }}</span>
        </div>
      }
      <ion-segment [(ngModel)]="tab" (ngModelChange)="opened.set(undefined)">
        @for (item of tabs; track item.status) {
          <ion-segment-button [value]="item.status">{{ t(item.label) }} ({{ item.list.total() ?? 0 }})</ion-segment-button>
        }
      </ion-segment>
      <div class="vm-cards">
        @for (reminder of list().rows(); track reminder.reminder_id) {
          <app-reminder-card
            [reminder]="reminder"
            [status]="tab()"
            [(opened)]="opened"
            (showCustomer)="showCustomer(reminder)"
            (reschedule)="edit(reminder)"
          />
        }
      </div>
      @if (customer) {
        <ion-button empty fill="outline" (click)="create()">{{ t('Set reminder') }}</ion-button>
      } @else if (maySeeCustomers) {
        <ng-container empty>
          {{ t('Open a customer to set one.') }}
          <ion-button fill="outline" (click)="showCustomers()">{{ t('Customers') }}</ion-button>
        </ng-container>
      }
    </app-list-page>
  `,
})
export default class ReminderPage {
  private readonly backend = inject(CustomerService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  private readonly params = pageRef<PageParams['ReminderScreen']>().params;
  readonly customer = this.params.customerData;
  readonly t = t;

  private readonly filter = signal(newOrderFilter());
  readonly caption = computed(() => periodCaption(this.filter()));
  readonly tabs = [
    { status: 'DUE', label: text('Due'), list: this.listOf('DUE') },
    { status: 'OVER_DUE', label: text('Overdue'), list: this.listOf('OVER_DUE') },
    { status: 'DONE', label: text('Done'), list: this.listOf('DONE') },
  ] as const;
  readonly tab = signal<ReminderStatus>('DUE');
  readonly list = computed(() => this.tabs.find(({ status }) => status === this.tab())!.list);
  readonly opened = signal<number | undefined>(undefined);
  /** The user may have created or edited a reminder on the next page. */
  private isOutdated = false;
  private readonly hasChanged = trackChanges(PEOPLE);

  private listOf(reminder_status: ReminderStatus) {
    const { customerId: customer_id } = this.params;
    return reloadingList(
      () => this.filter().range_values,
      async (page, { from, to }) => {
        const query = { customer_id, reminder_status, from, to, page };
        const { reminder_responses: rows, last, total_elements: total } = await this.backend.getReminderV2(this.garageId, query);
        return { rows, last, total };
      },
      'reminder_id',
    );
  }

  ionViewWillEnter(): void {
    if (this.isOutdated || this.hasChanged()) for (const { list } of this.tabs) void list.reload({ keepRows: true });
    this.isOutdated = false;
  }

  chooseFilter = userAction(async () => {
    const filter = await this.dialogs.open(orderFilter, { filters: this.filter(), choices: ['period'] });
    if (!filter) return;
    this.opened.set(undefined);
    this.filter.set(filter);
  });

  create = userAction(() => {
    this.isOutdated = true;
    return this.navigation.push('CreateReminderPage', { mode: 'CREATE', customer_data: this.customer });
  });
  edit = userAction((reminder_data: ReminderResponse) => {
    this.isOutdated = true;
    return this.navigation.push('CreateReminderPage', { mode: 'EDIT', reminder_data });
  });

  readonly maySeeCustomers = this.navigation.canAccess('Customer');
  showCustomers = userAction(() => this.navigation.push('Customer'));
  showCustomer = userAction(async ({ customer }: ReminderResponse) => {
    if (customer) await this.navigation.push('CustomerDetails', { customer });
  });
}
