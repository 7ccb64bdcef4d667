import { text } from '#core/words/text';
import { validateEmailAddressCommaSeprate } from '#core/words/validation';
import type { GarageProperties } from '#backend/garage-properties';
import type { scheduledAt } from '#rules/appointments/slots';
import type { CartRefusal } from '#rules/codes/checks';
import { CODE_REFUSALS } from '#rules/codes/checks';
import { isSaudi } from '#rules/customers/customer-form';
import { mobileError } from '#rules/customers/customer-rules';
import { nationalNumber } from '#rules/customers/phone-number';
import type { GarageContext } from '#rules/registration/registration';
import { type FieldError, isPlate } from '#rules/vehicles/vehicle-rules';
import type { Booking } from './booking';

/** The steps of the page: "customer" for the caller's data, "visit" for vehicle, items and time. */
export type Step = 'customer' | 'visit';
export type BookingError = FieldError & { step: Step };

const EMPTY = text('Fields marked mandatory (*) cannot be empty');
/** Whether the phone number is still missing. Saudi numbers begin with 5, so the field contains a 5 from the start. */
const isMissing = (number: string, { country }: GarageContext) => !number || (isSaudi(country) && number === '5');

interface BookingContext {
  place: GarageContext;
  today: string;
  switches: GarageProperties;
  /** Undefined until the user has chosen a time. */
  moment: ReturnType<typeof scheduledAt>;
  /** The chosen time has passed. */
  isOver?: boolean;
  /** Why the discount code is no longer valid. */
  codeRefusal?: CartRefusal;
}

/** The first error that prevents the booking. Stored data that can't be changed on this page isn't checked. */
export function bookingError(
  booking: Booking,
  { place, today, switches, moment, isOver, codeRefusal }: BookingContext,
): BookingError | undefined {
  const { customer, vehicle, storedCustomer, storedVehicle, time, services, packages } = booking;
  const { country } = place;
  const number = nationalNumber(customer.mobile_number, customer.phone_code);
  const mobile = mobileError(customer, country);
  const plate = vehicle.reg_number?.trim() ?? '';
  const errors: [message: string, step: Step, field: string | false | undefined][] = [
    [EMPTY, 'customer', !storedCustomer && !customer.display_name.trim() && 'display_name'],
    [EMPTY, 'customer', !storedCustomer && isMissing(number, place) && 'mobile_number'],
    [EMPTY, 'visit', !storedVehicle && !plate && 'reg_number'],
    [EMPTY, 'visit', !storedVehicle && !vehicle.maker_id && 'brand'],
    [EMPTY, 'visit', !storedVehicle && !vehicle.display_name && 'model'],
    [EMPTY, 'visit', !time.date && 'time'],
    [text('This day is in the past'), 'visit', time.date < today && 'time'],
    [mobile ?? '', 'customer', !storedCustomer && (customer.isBusiness || !isSaudi(country)) && !!mobile && 'mobile_number'],
    [
      text('Please enter a valid plate number (e.g., AAA1111)'),
      'visit',
      !storedVehicle && !isPlate(plate, switches, country) && 'reg_number',
    ],
    [text('Enter email'), 'customer', switches.customer_email_required && !customer.email.trim() && 'email'],
    [
      text('Please enter a valid email'),
      'customer',
      !!customer.email && customer.email !== storedCustomer?.email && !validateEmailAddressCommaSeprate(customer.email) && 'email',
    ],
    [text('Please select at least one service/package'), 'visit', !services.length && !packages.length && 'services'],
    [text('Please select time slot'), 'visit', !moment && 'time'],
    [text('This time is in the past'), 'visit', isOver && 'time'],
    [codeRefusal ? CODE_REFUSALS[codeRefusal] : '', 'visit', !!codeRefusal && 'code'],
  ];
  const [message, step, field] = errors.find(([, , invalidField]) => invalidField) ?? [];
  return message && step && field ? { message, step, field } : undefined;
}
