import { changedMembers } from '#core/typed/changed-members';
import type { Country, Garage } from '#core/session/records';
import type { CustomerData } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import { capitalizeName, customerForm, type CustomerForm, newCustomer } from '#rules/customers/customer-form';
import { searchedNumber } from '#rules/customers/phone-number';
import { newVehicle, vehicleForm, type VehicleForm } from '#rules/vehicles/vehicle-form';

/** A customer with one vehicle, as they are taken down. Plain data: it outlives a reload. */
export interface Registration {
  customer: CustomerForm;
  vehicle: VehicleForm;
  /** As the backend has them; missing while they are new. */
  storedCustomer?: CustomerData;
  storedVehicle?: UserCar;
  /** What was sent, but the answer never came: it may be stored nevertheless. */
  sentAs?: CustomerForm;
  sentPlate?: string;
}

export interface Place {
  country: Country;
  garage: Garage;
}

const isVin = (text: string) => /^[A-HJ-NPR-Z\d]{17}$/.test(text);

/** For somebody new: what was searched for needn't be typed again. */
export function newRegistration(query: { plate?: string; vin?: string; name?: string }, { country }: Place): Registration {
  const { plate = '', vin = isVin(plate) ? plate : '', name = '' } = query;
  const mobile_number = searchedNumber(name, String(country.phone_code));
  return {
    customer: mobile_number ? { ...newCustomer(country), mobile_number } : newCustomer(country, capitalizeName(name)),
    vehicle: newVehicle(vin ? '' : plate, vin),
  };
}

export const storedRegistration = (vehicle: UserCar, customer: CustomerData, { country, garage }: Place) => ({
  customer: customerForm(customer, country),
  vehicle: vehicleForm(vehicle, garage.time_zone),
  storedCustomer: customer,
  storedVehicle: vehicle,
});

/** As customer and vehicle are stored now, but for what was typed here. */
export function refreshed(previous: Registration, vehicle: UserCar, customer: CustomerData, place: Place) {
  const now = storedRegistration(vehicle, customer, place);
  const before = storedRegistration(previous.storedVehicle!, previous.storedCustomer!, place);
  return {
    ...now,
    customer: { ...now.customer, ...changedMembers(previous.customer, before.customer) },
    vehicle: { ...now.vehicle, ...changedMembers(previous.vehicle, before.vehicle) },
  };
}
