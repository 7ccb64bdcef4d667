import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPageComponent } from '#shared/list-page.component';
import { reloadingList } from '#shared/paged-list';
import { type Appointment, AppointmentService } from '#backend/appointments';
import { NarrowingComponent } from '#blocks/orders/narrowing.component';
import { newOrderFilter } from '#blocks/orders/order-filter';
import { orderFilter } from '#pages/order-list/dialogs';
import '../icons';
import { WorkCardComponent } from './work-card.component';
import { WorkLists } from './work-lists.service';

/** Lists requested appointments, which the garage has to confirm, and confirmed ones. */
@Component({
  imports: [
    FormsModule,
    IonButton,
    IonFooter,
    IonIcon,
    IonSegment,
    IonSegmentButton,
    ListPageComponent,
    NarrowingComponent,
    WorkCardComponent,
  ],
  providers: [WorkLists],
  templateUrl: './appointments.page.html',
})
export default class AppointmentsPage {
  private readonly backend = inject(AppointmentService);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly lists = inject(WorkLists);
  private readonly garageId = inject(StorageService).garage.garage_id;
  private readonly params = pageRef<PageParams['AppointmentsPage']>().params;
  readonly t = t;

  readonly filter = signal(newOrderFilter());
  readonly tabs = [
    { status: 'SCHEDULED', label: text('Requested'), list: this.listOf('SCHEDULED') },
    { status: 'CONFIRMED', label: text('Confirmed'), list: this.listOf('CONFIRMED') },
  ] as const;
  readonly tab = signal<'SCHEDULED' | 'CONFIRMED'>('SCHEDULED');
  readonly list = computed(() => this.tabs.find(({ status }) => status === this.tab())!.list);
  readonly moving = signal<number | undefined>(undefined);

  private listOf(status: 'SCHEDULED' | 'CONFIRMED') {
    return reloadingList(
      () => this.filter(),
      async (page, { range_values: { from, to }, selectedUserId: user_id }) => {
        const { appointments, last } = await this.backend.getAppointments(this.garageId, page, { statuses: [status], from, to, user_id });
        return { rows: appointments, last };
      },
      'appointment_id',
    );
  }

  ionViewWillEnter(): void {
    this.lists.load();
    this.showAllDays();
  }

  /** Removes the filter by day but keeps the chosen user. */
  showAllDays(): void {
    const { day, selectedUserId, told } = this.filter();
    if (day) this.filter.set(newOrderFilter({ selectedUserId, told }));
    else this.refresh();
  }

  refresh(): void {
    for (const { list } of this.tabs) void list.refresh();
  }

  /** Removes an appointment with a new status from its list immediately, before the lists are loaded again. */
  show(stored: Appointment): void {
    const keep = (status: string) => (stored.appointment_status === status ? stored : undefined);
    for (const { list, status } of this.tabs)
      list.replace(
        ({ appointment_id }) => appointment_id === stored.appointment_id,
        () => keep(status),
      );
    this.refresh();
  }

  chooseFilter = userAction(async () => {
    const filter = await this.dialogs.open(orderFilter, { filters: this.filter(), choices: ['period', 'user'] });
    if (filter) this.filter.set(filter);
  });

  showOthers = userAction(() => {
    const { customer_id } = this.params;
    const open = (params: PageParams['CancelledAppointmentsPage']) => this.navigation.push('CancelledAppointmentsPage', params);
    return this.util.showActions('Appointments', [
      { text: text('All appointments'), icon: 'month', run: () => open({ customer_id, isAllappointments: true }) },
      { text: text('Cancelled appointments'), icon: 'cancelled', run: () => open({ isCancelledappointments: true }) },
      { text: text('Converted appointments'), icon: 'converted', run: () => open({ isConverted: true }) },
    ]);
  });

  book = userAction(() => this.navigation.push('CustomerBookAppointmentPage'));
  showCalendar = userAction(() => this.navigation.push('CalendarPage'));
}
