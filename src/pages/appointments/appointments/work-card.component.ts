import { Component, computed, inject, input, model, output } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { wasRefused } from '#core/backend/changed-meanwhile';
import { localTime } from '#core/words/dates';
import { openLink } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { showImage } from '#shared/dialogs';
import { type Appointment, type AppointmentChange, AppointmentService } from '#backend/appointments';
import { creatorOf } from '#rules/appointments/creator';
import { addressView } from '#pages/customers/dialogs';
import { AppointmentActionsService } from '../appointment-card/appointment-actions.service';
import { AppointmentCardComponent } from '../appointment-card/appointment-card.component';
import { WorkLists } from './work-lists.service';

/** A requested or confirmed appointment, with everything that the garage needs to know and decide. */
@Component({
  selector: 'app-work-card',
  imports: [AppointmentCardComponent],
  templateUrl: './work-card.component.html',
  styles: `
    .vm-strip {
      padding-inline: 0;
    }
  `,
})
export class WorkCardComponent {
  private readonly actions = inject(AppointmentActionsService);
  private readonly backend = inject(AppointmentService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly lists = inject(WorkLists);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly openLink = openLink;
  readonly t = t;

  readonly appointment = input.required<Appointment>();
  readonly moving = model<number>();
  readonly changed = output<Appointment>();
  readonly checkedIn = output();

  readonly tags = computed(() => this.lists.tags().filter(({ tag_id }) => this.appointment().tag_ids?.includes(tag_id!)));
  readonly creator = computed(() => creatorOf(this.appointment()));
  readonly address = computed(() => this.appointment().customer?.customer_details?.customer_address);
  readonly assignee = computed(() => this.lists.users().find(({ user_id }) => user_id === this.appointment().assign_to));
  readonly checkInTime = computed(() => localTime(this.appointment().checked_in_time, this.zone));

  readonly assign = userAction(async () => {
    const users = this.lists.users().map(({ user_id, display_name = '' }) => ({ label: display_name, value: user_id }));
    const { assign_to } = this.appointment();
    const chosen = await this.util.choose('Assign user', users, assign_to ?? undefined);
    if (chosen === undefined || chosen === assign_to) return;
    const assign_to_name = users.find(({ value }) => value === chosen)!.label;
    await this.change({ assign_to: chosen, assign_to_name }, true);
  });

  readonly editTags = userAction(async () => {
    const tags = this.lists.tags().map(({ tag_id, tag_name }) => ({ label: tag_name, value: tag_id! }));
    const tag_ids = await this.util.chooseSome('Tags', tags, this.appointment().tag_ids ?? []);
    if (tag_ids) await this.change({ tag_ids }, false);
  });

  private async change(change: AppointmentChange, tellsCustomer: boolean): Promise<void> {
    const stored = await this.actions.change(this.appointment(), change, tellsCustomer);
    if (stored) this.changed.emit(stored);
  }

  readonly checkIn = userAction(async () => {
    try {
      await this.backend.appointmentCheckIn(this.appointment().appointment_id);
    } catch (error) {
      // a colleague has cancelled the appointment: the page loads the lists again
      if (wasRefused(error)) this.changed.emit(this.appointment());
      throw error;
    }
    this.checkedIn.emit();
    await this.util.presentToast('Check in done', 'done');
  });

  readonly showAddress = userAction(() => this.dialogs.open(addressView, { address: this.address() }));
  readonly showPicture = userAction((image_link: string) => this.dialogs.open(showImage, { image_link }));
}
