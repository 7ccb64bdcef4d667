/*
 * Names the first thing that keeps an intake from going on: registration rules first, then the
 * odometer, then custom fields.
 */
import { wholeNumber } from '../../../app/core/text';
import type { GarageProperties } from '../../../backend/garage-properties';
import { MANDATORY } from '../../../domain/customers/customer-rules';
import { registrationFault } from '../../../domain/registration/faults';
import type { Place } from '../../../domain/registration/registration';
import type { Fault } from '../../../domain/vehicles/vehicle-rules';
import type { Intake } from './intake';

/** What keeps the intake from going on; the first of it is shown. */
export function firstFault(intake: Intake, switches: GarageProperties, place: Place): Fault | undefined {
  const { odometer, customFields = {} } = intake;
  // A value of blanks counts as empty; without customFields there is nothing to find.
  const empty = Object.keys(customFields).find((name) => !customFields[name]?.trim());
  const field = switches.odometer_required && !wholeNumber(odometer) ? 'odometer' : empty;
  // The form's own fields are only reported once the registration has no fault left.
  return registrationFault(intake, switches, place) ?? (field ? { message: MANDATORY, field } : undefined);
}
