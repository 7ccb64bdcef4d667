/*
 * Decides whether an intake may go on, by joining the registration rules with the checks for the
 * odometer and the custom fields.
 */
import type { GarageProperties } from '#backend/garage-properties';
import { MANDATORY } from '#rules/customers/customer-rules';
import { registrationError } from '#rules/registration/registration-error';
import type { GarageContext } from '#rules/registration/registration';
import type { FieldError } from '#rules/vehicles/vehicle-rules';
import type { Intake } from './intake';

/** The first error that prevents the user from continuing. */
export function firstError(intake: Intake, switches: GarageProperties, place: GarageContext): FieldError | undefined {
  const { odometer, customFields = {} } = intake;
  // With { Key: 'A1', Parking: ' ' } this finds 'Parking', because blanks are trimmed away.
  const empty = Object.keys(customFields).find((name) => !customFields[name]?.trim());
  // A reading of '0' passes, since it is a string that isn't empty.
  const field = switches.odometer_required && !odometer ? 'odometer' : empty;
  // A registration error hides the other two.
  return registrationError(intake, switches, place) ?? (field ? { message: MANDATORY, field } : undefined);
}
