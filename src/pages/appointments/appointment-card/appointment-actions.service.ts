import { inject, Injectable } from '@angular/core';
import { isOutdated, OUTDATED } from '#core/backend/changed-meanwhile';
import { LoaderService } from '#core/backend/loader';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { describeConflicts } from '#core/typed/describe-conflicts';
import { sendUtcDate } from '#core/words/dates';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { type Appointment, type AppointmentChange, AppointmentService } from '#backend/appointments';
import { appointmentLabel, isClosed } from '#rules/appointments/status';
import { visitTime } from '#rules/appointments/visit-time';
import { changeRequest, intakeOf, conflictingMembers } from '../changes';

const QUESTION = text('Are you sure you want to change status?');
const YES = text('Yes');
const YES_AND_NOTIFY = text('Yes & notify customer');
/** Members that colleagues may change at the same time. */
const LABELS = { appointment_status: text('Status'), scheduled_date: text('Date'), assign_to: text('Assigned to') };

/** The actions on an appointment, used by all pages. The passed record isn't changed, because the request may fail. */
@Injectable({ providedIn: 'root' })
export class AppointmentActionsService {
  private readonly backend = inject(AppointmentService);
  private readonly loader = inject(LoaderService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  /** Changes that got no response, by the appointment's id. */
  private readonly sent = new Map<number, AppointmentChange>();

  /**
   * Stores a change and returns the appointment as it is stored then, including the changes of colleagues. Returns undefined if the user
   * wants to look at those first.
   *
   * If a colleague stores a change just before this request arrives, the request is refused. It is then sent again with `isRepeated`, based
   * on the colleague's version.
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
      void this.util.presentToast('This appointment was already cancelled or converted');
      return latest;
    }
    const keepsMine = await this.resolveConflicts(change, shown, latest);
    if (!keepsMine) return keepsMine === false ? latest : undefined;
    // a customer whose visit was confirmed is always told that it is cancelled
    const isCalledOff = change.appointment_status === 'CANCELLED' && latest.appointment_status === 'CONFIRMED';
    this.sent.set(appointment_id, change);
    const request = changeRequest(change, shown, latest);
    try {
      const options = isRepeated ? {} : { handledStatus: OUTDATED };
      const stored = await this.backend.updateAppointment(request, appointment_id, tellsCustomer || isCalledOff, options);
      this.sent.delete(appointment_id);
      void this.util.presentToast('Updated successfully', 'done');
      return stored;
    } catch (error) {
      if (isRepeated || !isOutdated(error)) throw error;
      // `latest` counts as shown now, so that the user isn't asked about the same conflict again; the tags stay as shown, because the user
      // chose from them
      return this.change({ ...latest, tag_ids: shown.tag_ids }, change, tellsCustomer, true);
    }
  }

  /** If a colleague has made a different decision, asks whose decision stays. Returns undefined if the user wants to look at it first. */
  private async resolveConflicts(change: AppointmentChange, shown: Appointment, latest: Appointment): Promise<boolean | undefined> {
    const { appointment_id, appointment_status, scheduled_date, assign_to_name } = latest;
    const zone = this.storage.get('GARAGE_INFO')?.time_zone;
    const [requested, sent] = [change, this.sent.get(appointment_id)].map((item) => ({
      ...item,
      scheduled_date: sendUtcDate(item?.scheduled_date, zone) ?? undefined,
    }));
    const theirs = conflictingMembers(requested!, shown, latest, sent);
    if (!theirs.length) return true;
    const storedTexts = {
      appointment_status: t(appointmentLabel(appointment_status)),
      scheduled_date: visitTime(scheduled_date, zone),
      assign_to: assign_to_name,
    };
    const conflicts = describeConflicts(theirs.map((name) => ({ name: t(LABELS[name]), now: storedTexts[name] })));
    if (theirs.some((name) => change[name] !== undefined)) return this.util.askToKeepMine(conflicts);
    // the user cancels or confirms a visit that a colleague has moved, so there is no choice between two times
    return this.util.confirm('A colleague has changed this', `${conflicts}. ${t(QUESTION)}`, YES, 'No', true);
  }

  /** Returns undefined if the user cancels. */
  async changeStatus(appointment: Appointment, appointment_status: 'CONFIRMED' | 'CANCELLED'): Promise<Appointment | undefined> {
    const choice =
      appointment_status === 'CONFIRMED'
        ? await this.util.decide(QUESTION, [YES, YES_AND_NOTIFY], 'No')
        : (await this.util.confirm('', QUESTION, YES, 'No', true)) && YES;
    return choice ? this.change(appointment, { appointment_status }, choice === YES_AND_NOTIFY) : undefined;
  }

  /** Opens the intake of a new order with what was booked. */
  readonly convert = (appointment: Appointment) => this.navigation.push('CreateCustomer', intakeOf(appointment));
}
