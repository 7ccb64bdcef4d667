/*
 * Combines two independent checks: whether the status of the appointment permits an action, and
 * whether the roles of the user do. An action is returned only if both pass. The result keeps the
 * order convert, confirm, reschedule, cancel, and is empty for closed appointments whoever asks.
 */
import type { GarageUser } from '#core/session/records';
import { EDIT_ORDER, GARAGE_OWNER, mayOpen, ORDER_EDITORS } from '#core/session/roles';
import type { Appointment } from '#backend/appointments';
import { isClosed } from './status';

export type AppointmentAction = 'convert' | 'confirm' | 'reschedule' | 'cancel';

const ROLES: Record<AppointmentAction, readonly string[]> = {
  convert: ORDER_EDITORS,
  confirm: ORDER_EDITORS,
  reschedule: [GARAGE_OWNER, EDIT_ORDER],
  cancel: [GARAGE_OWNER, EDIT_ORDER],
};
export const mayDo = (action: AppointmentAction, user: GarageUser | null) => mayOpen(user, ROLES[action]);

/** What this user may do with an appointment in its current status. */
export function allowedActions(
  { appointment_status: status }: Pick<Appointment, 'appointment_status'>,
  user: GarageUser | null,
): AppointmentAction[] {
  const isAhead = status === 'SCHEDULED' || status === 'CONFIRMED';
  // A postponed appointment is neither ahead nor closed, so cancelling is the only action left for
  // it.
  const actions: [AppointmentAction, boolean][] = [
    ['convert', status === 'CONFIRMED'],
    ['confirm', status === 'SCHEDULED'],
    ['reschedule', isAhead],
    ['cancel', !isClosed(status)],
  ];
  return actions.filter(([action, isAllowed]) => isAllowed && mayDo(action, user)).map(([action]) => action);
}
