import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { localMediumTime } from '#core/words/day-forms';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import type { LogSubject } from '#backend/order-log';
import { OrderService } from '#backend/order.service';
import { ContactService } from '#blocks/customers/contact.service';
import '../icons';

const ICONS: Record<string, string> = { CALL: 'phone', SMS: 'message', WHATSAPP: 'whatsapp', 'NOTE ADDED': 'note' };
/** Labels of the records that a log can include. */
const RECORD_LABELS: Record<LogSubject['type'], string> = {
  ORDER: text('Order'),
  APPOINTMENT: text('Appointment'),
  INSPECTION: text('Inspection'),
  CUSTOMER: text('Customer'),
  REMINDER: text('Reminder'),
};

/** The log of an order, a customer, an appointment or a reminder. */
@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonContent, IonIcon, ListEndComponent],
  template: `
    <app-header [headerTitle]="t('Activity log')" [subtitle]="vehicle">
      @if (record) {
        <ion-button [attr.aria-label]="t('Add note')" (click)="addNote()" [disabled]="addNote.busy()">
          <ion-icon slot="icon-only" name="add" />
        </ion-button>
      }
    </app-header>
    <ion-content>
      @if (params.customer_name) {
        <p class="vm-bar">
          <b
            ><bdi>{{ params.customer_name }}</bdi></b
          >
          @if (params.phone_number) {
            <span dir="ltr">( {{ params.phone_number }} )</span>
          }
          @if (params.order_id) {
            <b class="vm-end"
              ><span dir="ltr">#{{ params.order_id }}</span></b
            >
          }
        </p>
      }
      @if (log.rows().length) {
        <ion-card>
          @for (entry of log.rows(); track $index) {
            <div class="vm-who vm-entry">
              <ion-icon [name]="ICONS[entry.action] ?? 'clock'" />
              <div>
                <b>{{ t(entry.action) }}</b>
                <span class="vm-note">
                  @if (entry.user_name; as name) {
                    {{ t('by') }} <bdi>{{ name }}</bdi> {{ t('on') }}
                  }
                  <span dir="ltr">{{ timeOf(entry.date) }}</span>
                </span>
                @if (entry.note; as note) {
                  <p class="vm-written">
                    <bdi>{{ note }}</bdi>
                  </p>
                }
              </div>
              @if (entry.type && entry.type !== record?.type) {
                <span class="vm-chip vm-end">{{ t(RECORD_LABELS[entry.type]) }}</span>
              }
            </div>
          }
        </ion-card>
      }
      <app-list-end [list]="log" emptyIcon="history" [emptyText]="t('No activity found')" />
    </ion-content>
  `,
})
export default class ActivityLogPage {
  private readonly orders = inject(OrderService);
  private readonly contact = inject(ContactService);
  readonly params = pageRef<PageParams['ActivityLogPage']>().params;
  readonly ICONS = ICONS;
  readonly RECORD_LABELS = RECORD_LABELS;
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly timeOf = (date: string) => localMediumTime(date, this.zone);
  readonly t = t;

  readonly vehicle = [this.params.vehicle_name, this.params.vehicle_number].filter(Boolean).join(', ');
  readonly record: LogSubject | undefined = this.params.type && { type: this.params.type, type_id: this.params.type_id! };

  readonly log = singlePageList(() => this.load());

  constructor() {
    if (this.record) void this.log.reload();
  }

  /** The log of an order includes those of its appointment and inspection. */
  private load() {
    const { appointment_id, inspection_id } = this.params.order_data_by_order_Id ?? {};
    if (!appointment_id && !inspection_id) return this.orders.getActionHistory(this.record!, this.params.garage_id);
    const records: LogSubject[] = [this.record!];
    if (appointment_id) records.push({ type: 'APPOINTMENT', type_id: appointment_id });
    if (inspection_id) records.push({ type: 'INSPECTION', type_id: inspection_id });
    return this.orders.userActivityList(records);
  }

  addNote = userAction(async () => {
    if (await this.contact.writeNote(this.record!)) await this.log.reload({ keepRows: true });
  });
}
