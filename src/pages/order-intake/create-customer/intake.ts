import { changedMembers } from '../../../app/core/edited-record';
import type { PageParams } from '../../../app/core/page-table';
import { wholeNumber } from '../../../app/core/text';
import type { CustomerData } from '../../../backend/customers';
import type { UserCar } from '../../../backend/vehicles';
import { capitalizeName, customerForm, newCustomer } from '../../../domain/customers/customer-form';
import { soughtNumber } from '../../../domain/customers/phone-number';
import type { Place, Registration } from '../../../domain/registration/registration';
import { newVehicle, vehicleForm } from '../../../domain/vehicles/vehicle-form';

/** What an appointment brings along for the order. */
export type Booked = Omit<PageParams['CreateCustomer'], 'customer_data' | 'vehicle_data'>;

/** What an order begins with: who comes with which vehicle, and how far it has been driven. */
export interface Intake extends Registration {
  /** As typed; empty when it wasn't read. */
  odometer: string;
  fuel: number;
  /** What the garage wants to know of each order, by name. Missing until it is asked for. */
  customFields?: Record<string, string>;
  booked: Booked;
  /** Holds something typed that no order has yet. */
  touched?: boolean;
}

const isVin = (text: string) => /^[A-HJ-NPR-Z\d]{17}$/.test(text);

/** For somebody new: what was searched for needn't be typed again. */
export function newIntake(sought: { plate?: string; vin?: string; name?: string }, booked: Booked, { country }: Place): Intake {
  const { plate = '', vin = isVin(plate) ? plate : '', name = '' } = sought;
  const mobile_number = soughtNumber(name, String(country.phone_code));
  return {
    customer: mobile_number ? { ...newCustomer(country), mobile_number } : newCustomer(country, capitalizeName(name)),
    vehicle: newVehicle(vin ? '' : plate, vin),
    odometer: '',
    fuel: 0,
    booked,
  };
}

/** The odometer is read anew at each visit. */
export function intakeOf(
  { odometer: former, ...vehicle }: UserCar,
  customer: CustomerData,
  booked: Booked,
  { country, garage }: Place,
): Intake {
  return {
    customer: customerForm(customer, country),
    vehicle: vehicleForm(vehicle, garage.time_zone),
    storedCustomer: customer,
    storedVehicle: vehicle,
    odometer: '',
    fuel: 0,
    booked,
  };
}

/** As customer and vehicle are stored now, but for what was typed here. */
export function refreshed(former: Intake, vehicle: UserCar, customer: CustomerData, place: Place): Intake {
  const now = intakeOf(vehicle, customer, former.booked, place);
  const before = intakeOf(former.storedVehicle!, former.storedCustomer!, former.booked, place);
  return {
    ...former,
    ...{ storedCustomer: now.storedCustomer, storedVehicle: now.storedVehicle },
    customer: { ...now.customer, ...changedMembers(former.customer, before.customer) },
    vehicle: { ...now.vehicle, ...changedMembers(former.vehicle, before.vehicle) },
  };
}

/** What the next page goes on with, once both are stored. */
export function handOn({ storedCustomer, storedVehicle, odometer, fuel, customFields, booked }: Intake) {
  const read = wholeNumber(odometer);
  const { packages, appointment_id, comment, extra_services, other_parts, other_parts_json } = booked;
  return {
    ...{ userInfo: storedCustomer!, vehicleInfo: storedVehicle!, fuelLevel: fuel, customFields },
    odometer: read ? Number(read) : undefined,
    ...{ package: packages, appointment_id, comment, extra_services, other_parts, other_parts_json },
  };
}
