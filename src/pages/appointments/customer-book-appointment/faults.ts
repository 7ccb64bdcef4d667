import { text } from '../../../app/core/translation';
import type { GarageProperties } from '../../../backend/garage-properties';
import type { scheduledAt } from '../../../domain/appointments/slots';
import { isSaudi } from '../../../domain/customers/customer-form';
import { isMobileNumber } from '../../../domain/customers/customer-rules';
import { nationalNumber } from '../../../domain/customers/phone-number';
import type { Place } from '../../../domain/registration/registration';
import { type Fault, isPlate } from '../../../domain/vehicles/vehicle-rules';
import type { Booking } from './booking';

/** "customer" is who calls, "visit" what is done for them. */
export type Step = 'customer' | 'visit';
export type BookingFault = Fault & { step: Step };

const EMPTY = text('Fields marked mandatory (*) cannot be empty');
/** With what the field begins where all mobile numbers begin so. */
const isUntouched = (number: string, { country }: Place) => !number || (isSaudi(country) && number === '5');

/** What keeps the booking from being sent; the first of it is shown. What is stored and can't be changed here holds up nobody. */
export function bookingFault(
  booking: Booking,
  { place, today, switches, moment }: { place: Place; today: string; switches: GarageProperties; moment: ReturnType<typeof scheduledAt> },
): BookingFault | undefined {
  const { customer, vehicle, storedCustomer, storedVehicle, time, services, packages } = booking;
  const { country } = place;
  const number = nationalNumber(customer.mobile_number, customer.phone_code);
  const plate = vehicle.reg_number?.trim() ?? '';
  const faults: [message: string, step: Step, field: string | false | undefined][] = [
    [EMPTY, 'customer', !storedCustomer && !customer.display_name.trim() && 'display_name'],
    [EMPTY, 'customer', !storedCustomer && isUntouched(number, place) && 'mobile_number'],
    [EMPTY, 'visit', !storedVehicle && !plate && 'reg_number'],
    [EMPTY, 'visit', !storedVehicle && !vehicle.maker_id && 'brand'],
    [EMPTY, 'visit', !storedVehicle && !vehicle.display_name && 'model'],
    [EMPTY, 'visit', !time.date && 'time'],
    [text('This day is over'), 'visit', time.date < today && 'time'],
    [
      text('Please enter a valid 9 digit Mobile Number (e.g., 5xxxxxxxx)'),
      'customer',
      !storedCustomer && customer.isBusiness && !isMobileNumber(customer, country) && 'mobile_number',
    ],
    [
      text('Please enter a valid Plate Number (e.g., AAA1111).'),
      'visit',
      !storedVehicle && !isPlate(plate, switches, country) && 'reg_number',
    ],
    [text('Enter Email'), 'customer', switches.customer_email_required && !customer.email.trim() && 'email'],
    [text('Please Select atleast one Service/Package'), 'visit', !services.length && !packages.length && 'services'],
    [text('Please select time slot'), 'visit', !moment && 'time'],
  ];
  const [message, step, field] = faults.find(([, , where]) => where) ?? [];
  return message && step && field ? { message, step, field } : undefined;
}
