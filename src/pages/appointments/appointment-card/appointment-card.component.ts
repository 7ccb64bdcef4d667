import { Component, computed, inject, input, model, output, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { userAction } from '#core/backend/busy';
import { garageToday, toLocalTimeInStandardFormat } from '#core/words/dates';
import { isDesktop } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { Appointment } from '#backend/appointments';
import type { ServicePackage } from '#backend/packages';
import { packageModal } from '#blocks/pickers/dialogs';
import { type ContactDetails, CustomerPagesService } from '#blocks/customers/customer-pages.service';
import { allowedActions, type AppointmentAction } from '#rules/appointments/allowed';
import { type ChosenTime, newTime } from '#rules/appointments/slots';
import { appointmentColor, appointmentLabel } from '#rules/appointments/status';
import { visitTime } from '#rules/appointments/visit-time';
import { VisitTimeComponent } from '../visit-time.component';
import { AppointmentActionsService } from './appointment-actions.service';
import { subjectOf, AppointmentContactService } from './appointment-contact.service';
import './icons';

/** An appointment with its actions. Further details are projected into the card; elements with the attribute `badges` are shown first. */
@Component({
  selector: 'app-appointment-card',
  imports: [IonButton, VisitTimeComponent],
  templateUrl: './appointment-card.component.html',
  styles: `
    .vm-stack {
      align-items: flex-start;
    }
  `,
})
export class AppointmentCardComponent {
  private readonly actionService = inject(AppointmentActionsService);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(NavigationService);
  private readonly storage = inject(StorageService);
  private readonly zone = this.storage.get('GARAGE_INFO')?.time_zone;
  readonly contact = inject(AppointmentContactService);
  readonly pages = inject(CustomerPagesService);
  readonly isDesktop = isDesktop();
  readonly t = t;

  readonly appointment = input.required<Appointment>();
  /** Where the card is shown: among open appointments, in a list of past ones, or alone. */
  readonly context = input.required<'WORK' | 'HISTORY' | 'ALONE'>();
  /** The id of the appointment for which the user is choosing a new time. Only one per page. */
  readonly moving = model<number>();
  readonly changed = output<Appointment>();
  readonly editTags = output();

  readonly time = computed(() => visitTime(this.appointment().scheduled_date, this.zone, this.context() === 'WORK' ? 'A' : 'a'));
  readonly status = computed(() => {
    const { appointment_status: status } = this.appointment();
    const isGreen = this.context() === 'ALONE' && status === 'CONFIRMED';
    return { label: appointmentLabel(status), color: isGreen ? 'var(--vm-green)' : appointmentColor(status) };
  });
  readonly contactDetails = computed((): ContactDetails => {
    const { appointment_id, customer, user_vehicle: vehicle } = this.appointment();
    return { subject: subjectOf(this.appointment()), customer, vehicle, number: appointment_id };
  });
  readonly showMenu = () => {
    const tags = { text: text('Add/edit tag'), icon: 'tag', run: () => this.editTags.emit() };
    return this.pages.showLogMenu(this.contactDetails(), this.context() === 'WORK' ? [tags] : []);
  };
  readonly actions = computed(() =>
    allowedActions(this.appointment(), this.storage.get('GARAGE_USER_INFO')).map((action) => this.buttons[action]),
  );

  private readonly buttons: Record<AppointmentAction, { label: string; run: () => unknown }> = {
    convert: { label: text('Convert to repair order'), run: () => this.convert() },
    confirm: { label: text('Confirm'), run: () => this.act(() => this.actionService.changeStatus(this.appointment(), 'CONFIRMED')) },
    reschedule: { label: text('Reschedule'), run: () => this.reschedule() },
    cancel: { label: text('Cancel'), run: () => this.act(() => this.actionService.changeStatus(this.appointment(), 'CANCELLED')) },
  };

  private readonly convert = userAction(() => this.actionService.convert(this.appointment()));

  /** Runs one change at a time. */
  readonly act = userAction(async (change: () => Promise<Appointment | undefined>) => {
    const stored = await change();
    if (!stored) return;
    if (this.isMoving()) this.moving.set(undefined);
    this.changed.emit(stored);
  });

  readonly isMoving = computed(() => this.moving() === this.appointment().appointment_id);
  readonly currentTime = computed((): ChosenTime => {
    const { scheduled_date, time_slot_id } = this.appointment();
    const [date = '', clock = ''] = toLocalTimeInStandardFormat(scheduled_date, this.zone)?.split('T') ?? [];
    return { date, hour: clock.slice(0, 5).replace(':00', ''), time_slot_id: time_slot_id ?? undefined };
  });
  readonly newTime = signal<ChosenTime>(newTime());

  private reschedule(): void {
    const time = this.currentTime();
    // a past day can't be chosen
    this.newTime.set(time.date < garageToday(this.zone) ? { ...time, date: '' } : time);
    this.moving.set(this.appointment().appointment_id);
  }

  private isNewTime(): boolean {
    const [previous, time] = [this.currentTime(), this.newTime()];
    return (
      previous.date !== time.date || previous.time_slot_id !== time.time_slot_id || (!time.time_slot_id && previous.hour !== time.hour)
    );
  }

  move(when: VisitTimeComponent): void {
    // an unchanged time isn't sent to the customer
    if (!this.isNewTime()) return this.moving.set(undefined);
    void this.act(async () => {
      const to = await when.confirmMoment();
      return to && this.actionService.change(this.appointment(), to, true);
    });
  }

  showCustomer = userAction(async () => {
    const { customer } = this.appointment();
    if (customer) await this.navigation.push('CustomerDetails', { customer });
  });
  showPackage = userAction((package_data: ServicePackage) => this.dialogs.open(packageModal, { package_data }));
  showServices = userAction(() => {
    const { other_services } = this.appointment();
    return this.dialogs.open(packageModal, { other_services, hasOtherServices: true });
  });
  showParts = userAction(() => {
    const { other_parts, other_parts_json: other_part_json } = this.appointment();
    return this.dialogs.open(packageModal, { other_parts, other_part_json });
  });
}
