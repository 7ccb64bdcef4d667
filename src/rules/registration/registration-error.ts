/*
 * Collects each possible problem as a pair of message and field, and returns the first pair whose
 * field is set. The position in the list is therefore the priority: malformed values are reported
 * before missing ones. A check that passes leaves false, undefined or an empty string in place of
 * the field, so a new check has to do the same. Most checks are skipped for a customer or vehicle
 * that is already stored.
 */
import { text } from '#core/words/text';
import { validateEmailAddressCommaSeprate } from '#core/words/validation';
import type { GarageProperties } from '#backend/garage-properties';
import { businessError, MANDATORY, missingCustomerField, mobileError } from '#rules/customers/customer-rules';
import { nationalNumber } from '#rules/customers/phone-number';
import { type FieldError, isPlate, isVin, missingVehicleField } from '#rules/vehicles/vehicle-rules';
import type { GarageContext, Registration } from './registration';

/** The first error that prevents customer and vehicle from being saved. */
export function registrationError(
  registration: Registration,
  switches: GarageProperties,
  { country }: GarageContext,
  isEmail = validateEmailAddressCommaSeprate,
): FieldError | undefined {
  const { customer, vehicle, storedCustomer, storedVehicle } = registration;
  const { display_name, mobile_number, email, phone_code } = customer;
  // Trimmed, so that a plate of only spaces counts as missing. For a new vehicle it skips the
  // format check and is reported as mandatory.
  const plate = vehicle.reg_number?.trim() ?? '';
  const vin = vehicle.vin_number ?? '';
  const business = businessError(customer, country);
  const mobile = mobileError(customer, country);

  // errors in stored values don't count if the user can't change them here or hasn't changed them
  const errors: [message: string, field: string | false | undefined][] = [
    [
      text('Please enter a valid plate number (e.g., AAA1111)'),
      !storedVehicle && !!plate && !isPlate(plate, switches, country) && 'reg_number',
    ],
    [mobile ?? '', !storedCustomer && !!mobile_number && !!mobile && 'mobile_number'],
    [business?.message ?? '', business?.field],
    [
      text('Please enter a valid VIN with 17 characters'),
      !!vin && vin !== storedVehicle?.vin_number && !isVin(vin, switches) && 'vin_number',
    ],
    [text('Please enter a valid email'), !!email && email !== storedCustomer?.email && !isEmail(email) && 'email'],
    // in the order of the fields on the page
    [MANDATORY, !storedVehicle && !plate && 'reg_number'],
    [MANDATORY, !storedCustomer && !display_name.trim() && 'display_name'],
    [MANDATORY, !storedCustomer && !nationalNumber(mobile_number, phone_code) && 'mobile_number'],
    [MANDATORY, missingCustomerField(customer, switches)],
    [MANDATORY, !storedVehicle && !vehicle.display_name && (vehicle.maker_id ? 'model' : 'brand')],
    [MANDATORY, missingVehicleField(vehicle, switches)],
  ];
  // Only the field decides, because messages are present even for checks that passed. The empty
  // array keeps the destructuring valid when nothing was found.
  const [message, field] = errors.find(([, where]) => where) ?? [];
  return message && field ? { message, field } : undefined;
}
