import { changedMembers } from '#core/typed/changed-members';
import type { Country, Garage } from '#core/session/records';
import type { CustomerData } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import { capitalizeName, customerForm, type CustomerForm, newCustomer } from '#rules/customers/customer-form';
import { searchedNumber } from '#rules/customers/phone-number';
import { newVehicle, vehicleForm, type VehicleForm } from '#rules/vehicles/vehicle-form';

/**
 * A customer and one of their vehicles, as the user enters them. Contains only plain data, so that it can be stored and restored after a
 * reload.
 */
export interface Registration {
  customer: CustomerForm;
  vehicle: VehicleForm;
  /** The versions stored in the backend. Undefined while customer or vehicle are new. */
  storedCustomer?: CustomerData;
  storedVehicle?: UserCar;
  /** What was sent in a request without a response. It may be stored. */
  sentAs?: CustomerForm;
  sentPlate?: string;
}

/** The current garage and its country. */
export interface GarageContext {
  country: Country;
  garage: Garage;
}

const isVin = (text: string) => /^[A-HJ-NPR-Z\d]{17}$/.test(text);

/** A registration for a new customer and vehicle. Starts with what the user has searched for. */
export function newRegistration(query: { plate?: string; vin?: string; name?: string }, { country }: GarageContext): Registration {
  const { plate = '', vin = isVin(plate) ? plate : '', name = '' } = query;
  const mobile_number = searchedNumber(name, String(country.phone_code));
  return {
    customer: mobile_number ? { ...newCustomer(country), mobile_number } : newCustomer(country, capitalizeName(name)),
    vehicle: newVehicle(vin ? '' : plate, vin),
  };
}

export const storedRegistration = (vehicle: UserCar, customer: CustomerData, { country, garage }: GarageContext) => ({
  customer: customerForm(customer, country),
  vehicle: vehicleForm(vehicle, garage.time_zone),
  storedCustomer: customer,
  storedVehicle: vehicle,
});

/** The stored customer and vehicle, with the changes that the user has typed. */
export function refreshed(previous: Registration, vehicle: UserCar, customer: CustomerData, place: GarageContext) {
  const now = storedRegistration(vehicle, customer, place);
  const before = storedRegistration(previous.storedVehicle!, previous.storedCustomer!, place);
  return {
    ...now,
    customer: { ...now.customer, ...changedMembers(previous.customer, before.customer) },
    vehicle: { ...now.vehicle, ...changedMembers(previous.vehicle, before.vehicle) },
  };
}
