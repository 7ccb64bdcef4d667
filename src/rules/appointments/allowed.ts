import type { GarageUser } from '#core/session/records';
import { EDIT_ORDER, GARAGE_OWNER, mayOpen, ORDER_EDITORS } from '#core/session/roles';
import type { Appointment } from '#backend/appointments';
import { isClosed } from './status';

export type AppointmentAction = 'convert' | 'confirm' | 'reschedule' | 'cancel';

/** What this user may do with an appointment as it stands. */
export function allowedActions(
  { appointment_status: status }: Pick<Appointment, 'appointment_status'>,
  user: GarageUser | null,
): AppointmentAction[] {
  const answers = mayOpen(user, ORDER_EDITORS);
  const changes = mayOpen(user, [GARAGE_OWNER, EDIT_ORDER]);
  const isAhead = status === 'SCHEDULED' || status === 'CONFIRMED';
  const actions: [AppointmentAction, boolean][] = [
    ['convert', answers && status === 'CONFIRMED'],
    ['confirm', answers && status === 'SCHEDULED'],
    ['reschedule', changes && isAhead],
    ['cancel', changes && !isClosed(status)],
  ];
  return actions.filter(([, isAllowed]) => isAllowed).map(([action]) => action);
}
