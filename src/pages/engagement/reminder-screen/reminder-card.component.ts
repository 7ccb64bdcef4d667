import { Component, computed, inject, input, model, output, signal } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { mediumDay } from '#core/words/day-forms';
import { isDesktop } from '#core/screen/device';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { CustomerService } from '#backend/customer.service';
import type { ReminderResponse } from '#backend/engagement';
import type { ReminderStatus } from '#backend/value-types';
import { type ContactDetails, CustomerPagesService } from '#blocks/customers/customer-pages.service';
import '../icons';
import { ReminderContactService } from './reminder-contact.service';

const BADGES = {
  DUE: { label: text('Due'), color: 'var(--vm-red)' },
  OVER_DUE: { label: text('Overdue'), color: 'var(--vm-blue)' },
  DONE: { label: text('Done'), color: 'var(--vm-green)' },
};

/** A reminder with its customer, its vehicle and its actions. */
@Component({
  selector: 'app-reminder-card',
  templateUrl: './reminder-card.component.html',
  styles: `
    .subject {
      display: flex;
      align-items: flex-end;
      gap: 8px;
      margin-block: -8px;
    }
    .subject > :first-child {
      flex: 1;
    }
    .ahead {
      color: var(--vm-blue);
    }
  `,
})
export class ReminderCardComponent {
  private readonly backend = inject(CustomerService);
  readonly contact = inject(ReminderContactService);
  readonly pages = inject(CustomerPagesService);
  readonly isDesktop = isDesktop();
  readonly localTime = localTime;
  readonly mediumDay = mediumDay;
  readonly t = t;

  readonly reminder = input.required<ReminderResponse>();
  /** The status of the list that contains the card. */
  readonly status = input.required<ReminderStatus>();
  /** The id of the reminder whose messages are shown. Only one per list. */
  readonly opened = model<number>();
  readonly showCustomer = output();
  readonly reschedule = output();

  readonly badge = computed(() => {
    if (this.reminder().service_availed) return BADGES.DONE;
    return { DUE: BADGES.DUE, OVER_DUE: BADGES.OVER_DUE, DONE: undefined }[this.status()];
  });
  readonly contactDetails = computed((): ContactDetails => {
    const { reminder_id, customer, user_vehicle: vehicle } = this.reminder();
    return { subject: { type: 'REMINDER', type_id: reminder_id }, customer, vehicle, number: reminder_id };
  });

  readonly isOpen = computed(() => this.opened() === this.reminder().reminder_id);
  private readonly messages = signal<ReminderResponse[]>([]);
  /** The day of the service, followed by the messages sent before it. */
  readonly days = computed(() => [this.reminder(), ...this.messages()]);

  toggle(): void {
    this.opened.set(this.isOpen() ? undefined : this.reminder().reminder_id);
    if (this.isOpen()) void this.loadMessages();
  }

  private readonly loadMessages = userAction(async () => {
    const { garage_id, reminder_id } = this.reminder();
    this.messages.set([]);
    this.messages.set((await this.backend.getReminderDateV2(garage_id, reminder_id, this.status())).reminder_responses);
  });
}
