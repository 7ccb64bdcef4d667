import { inject, Injectable } from '@angular/core';
import { isOutdated, OUTDATED } from '#core/backend/changed-meanwhile';
import { LoaderService } from '#core/backend/loader';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { describeConflicts } from '#core/typed/both-changed';
import { sendUtcDate } from '#core/words/dates';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { type Appointment, type AppointmentChange, AppointmentService } from '#backend/appointments';
import { appointmentLabel, isClosed } from '#rules/appointments/status';
import { visitTime } from '#rules/appointments/visit-time';
import { changeRequest, intakeOf, overruled } from '../changes';

const QUESTION = text('Are you sure you want to change status?');
const YES = text('Yes');
const TELLS = text('Yes & notify customer');
/** What colleagues may decide, too. */
const NAMES = { appointment_status: text('Status'), scheduled_date: text('Date'), assign_to: text('Assigned to') };

/** What can be done with an appointment, on whichever page it stands. The record that is given is left alone: it may be refused. */
@Injectable({ providedIn: 'root' })
export class AppointmentActionsService {
  private readonly backend = inject(AppointmentService);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  /** By the appointment's id, what got no answer. */
  private readonly sent = new Map<number, AppointmentChange>();

  /**
   * The appointment as it is stored now, with what colleagues have done since it was shown. Undefined when the user wants to look at that
   * first. A colleague who is faster than the request is no fault of the user's: it `isRepeated` once, with what is stored then.
   */
  async change(
    shown: Appointment,
    change: AppointmentChange,
    tellsCustomer: boolean,
    isRepeated = false,
  ): Promise<Appointment | undefined> {
    const { garage_id, appointment_id } = shown;
    const latest = (await this.loader.during(this.backend.getAppointment(garage_id, appointment_id))) ?? shown;
    if (isClosed(latest.appointment_status)) {
      void this.util.presentToast('This appointment is cancelled or converted already');
      return latest;
    }
    const keepsMine = await this.keepsMine(change, shown, latest);
    if (!keepsMine) return keepsMine === false ? latest : undefined;
    // whose visit was confirmed hears that nobody expects them
    const isCalledOff = change.appointment_status === 'CANCELLED' && latest.appointment_status === 'CONFIRMED';
    this.sent.set(appointment_id, change);
    const request = changeRequest(change, shown, latest);
    try {
      const options = isRepeated ? {} : { explains: OUTDATED };
      const stored = await this.backend.updateAppointment(request, appointment_id, tellsCustomer || isCalledOff, options);
      this.sent.delete(appointment_id);
      void this.util.presentToast('Updated successfully', 'done');
      return stored;
    } catch (error) {
      if (isRepeated || !isOutdated(error)) throw error;
      // what was asked about already isn't asked again; tags were chosen among those that were shown
      return this.change({ ...latest, tag_ids: shown.tag_ids }, change, tellsCustomer, true);
    }
  }

  /** Nobody's decision takes the place of a colleague's without a word. */
  private async keepsMine(change: AppointmentChange, shown: Appointment, latest: Appointment): Promise<boolean | undefined> {
    const { appointment_id, appointment_status, scheduled_date, assign_to_name } = latest;
    const zone = this.storage.get('GARAGE_INFO')?.time_zone;
    const [wanted, sent] = [change, this.sent.get(appointment_id)].map((item) => ({
      ...item,
      scheduled_date: sendUtcDate(item?.scheduled_date, zone) ?? undefined,
    }));
    const theirs = overruled(wanted!, shown, latest, sent);
    if (!theirs.length) return true;
    const written = {
      appointment_status: t(appointmentLabel(appointment_status)),
      scheduled_date: visitTime(scheduled_date, zone),
      assign_to: assign_to_name,
    };
    const told = describeConflicts(theirs.map((name) => ({ name: t(NAMES[name]), now: written[name] })));
    if (theirs.some((name) => change[name] !== undefined)) return this.util.askWhoseStays(told);
    // the visit was moved: neither time is this user's own
    return this.util.confirm('Somebody else has changed this meanwhile', `${told}. ${t(QUESTION)}`, YES, 'No', true);
  }

  /** Undefined when the user decided against it. */
  async changeStatus(appointment: Appointment, appointment_status: 'CONFIRMED' | 'CANCELLED'): Promise<Appointment | undefined> {
    const way =
      appointment_status === 'CONFIRMED'
        ? await this.util.decide(QUESTION, [YES, TELLS], 'No')
        : (await this.util.confirm('', QUESTION, YES, 'No', true)) && YES;
    return way ? this.change(appointment, { appointment_status }, way === TELLS) : undefined;
  }

  /** The vehicle has come: an order is made of what was booked. */
  readonly convert = (appointment: Appointment) => this.navigation.push('CreateCustomer', intakeOf(appointment));
}
