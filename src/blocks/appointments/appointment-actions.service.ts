import { inject, Injectable } from '@angular/core';
import { NavigationService } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { type Appointment, AppointmentService } from '#backend/appointments';
import { type AppointmentChange, changeRequest, intakeOf } from './changes';

const YES = text('YES');
const TELLS = text('YES & Notify Customer');

/** What can be done with an appointment, on whichever page it stands. The record that is given is left alone: it may be refused. */
@Injectable({ providedIn: 'root' })
export class AppointmentActionsService {
  private readonly backend = inject(AppointmentService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);

  /** The appointment as it is stored now. */
  async change(appointment: Appointment, change: AppointmentChange, tellsCustomer: boolean): Promise<Appointment> {
    const stored = await this.backend.updateAppointment(changeRequest(appointment, change), appointment.appointment_id, tellsCustomer);
    void this.util.presentToast('Updated Successfully', 'done');
    return stored;
  }

  /** Undefined when the user decided against it. A customer whose appointment was confirmed hears of every change. */
  async changeStatus(appointment: Appointment, appointment_status: 'CONFIRMED' | 'CANCELLED'): Promise<Appointment | undefined> {
    const question = text('Are you sure you want to change status?');
    const way =
      appointment_status === 'CONFIRMED'
        ? await this.util.decide(question, [YES, TELLS], 'NO')
        : (await this.util.confirm('', question, YES, 'NO', true)) && YES;
    return way
      ? this.change(appointment, { appointment_status }, way === TELLS || appointment.appointment_status === 'CONFIRMED')
      : undefined;
  }

  /** The vehicle has come: an order is made of what was booked. */
  readonly convert = (appointment: Appointment) => this.navigation.push('CreateCustomer', intakeOf(appointment));
}
