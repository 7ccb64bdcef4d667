import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { trackChanges } from '#core/backend/http';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import { reloadingList } from '#shared/paged-list';
import type { Appointment } from '#backend/appointments';
import { PEOPLE } from '#backend/customers';
import { GarageService } from '#backend/garage.service';
import type { AppointmentStatus } from '#backend/value-types';
import { NarrowingComponent } from '#blocks/orders/narrowing.component';
import { newOrderFilter } from '#blocks/orders/order-filter';
import { orderFilter } from '#pages/order-list/dialogs';
import { AppointmentCardComponent } from '../appointment-card/appointment-card.component';
import '../icons';

interface Kind {
  heading: string;
  /** Undefined shows all appointments, or those with the status in the filter. */
  status?: AppointmentStatus;
  choices: readonly ('period' | 'appointmentStatus' | 'user')[];
}
const ALL: Kind = { heading: text('All appointments'), choices: ['period', 'appointmentStatus', 'user'] };
const CANCELLED: Kind = { heading: text('Cancelled appointments'), status: 'CANCELLED', choices: [] };
const CONVERTED: Kind = { heading: text('Converted appointments'), status: 'CONVERTED', choices: ['period', 'user'] };

/** Lists all appointments of the garage or of one customer, or only cancelled or converted ones. */
@Component({
  imports: [AppointmentCardComponent, IonButton, IonIcon, ListPageComponent, NarrowingComponent],
  template: `
    <app-list-page
      [heading]="t(kind.heading)"
      [list]="list"
      emptyIcon="cart"
      [emptyText]="t('No appointments found')"
      [moreText]="t('Load more')"
    >
      @if (kind.choices.length) {
        <ion-button bar [attr.aria-label]="t('Filter')" (click)="chooseFilter()"><ion-icon slot="icon-only" name="filter" /></ion-button>
      }
      <app-narrowing [by]="filter()" />
      <div class="vm-cards">
        @for (appointment of list.rows(); track appointment.appointment_id) {
          <app-appointment-card context="HISTORY" [appointment]="appointment" [(moving)]="moving" (changed)="show($event)">
            @if (hasOrders) {
              <button class="vm-link" (click)="showOrder(appointment)">{{ t('View order details') }}</button>
            }
          </app-appointment-card>
        }
      </div>
    </app-list-page>
  `,
})
export default class CancelledAppointmentsPage {
  private readonly backend = inject(GarageService);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(NavigationService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  private readonly params = pageRef<PageParams['CancelledAppointmentsPage']>().params;
  readonly t = t;

  readonly kind = this.params.isConverted ? CONVERTED : this.params.isCancelledappointments ? CANCELLED : ALL;
  readonly hasOrders = this.kind === CONVERTED;
  readonly filter = signal(newOrderFilter());
  readonly moving = signal<number | undefined>(undefined);
  readonly list = reloadingList(
    () => this.filter(),
    async (page, { range_values: { from, to }, appointmentStatus = this.kind.status, selectedUserId: user_id }) => {
      const { customer_id } = this.params;
      const query = { customer_id, statuses: appointmentStatus && [appointmentStatus], from, to, user_id };
      const { appointments, last } = await this.backend.getAppointments(this.garageId, page, query);
      return { rows: appointments, last };
    },
    'appointment_id',
  );

  private readonly hasChanges = trackChanges('oms/appointment', 'oms/order', PEOPLE);
  ionViewWillEnter(): void {
    if (this.hasChanges()) void this.list.refresh();
  }

  show(stored: Appointment): void {
    this.list.replace(
      ({ appointment_id }) => appointment_id === stored.appointment_id,
      () => stored,
    );
    void this.list.refresh();
  }

  chooseFilter = userAction(async () => {
    const filter = await this.dialogs.open(orderFilter, { filters: this.filter(), choices: this.kind.choices });
    if (filter) this.filter.set(filter);
  });

  showOrder = userAction(async ({ order_id }: Appointment) => {
    const { orders } = await this.backend.getOrdersForGarageV3(this.garageId, { order_id });
    if (orders[0]) await this.navigation.push('OrderDetails', { order: orders[0] });
  });
}
