/*
 * Tests how a registration is started from a search and brought up to date with the backend. The
 * backend here is a stub: customers are found by id, and the vehicle lookup gives the car to user
 * 6 whatever plate is asked for. The typed state differs from the stored one only in the colour,
 * so the tests can tell typed values from loaded ones.
 */
import { expect, it } from 'vitest';
import type { CustomerData } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import { latestRegistration } from './latest-registration';
import { newRegistration, type GarageContext, storedRegistration } from './registration';

const place: GarageContext = {
  country: { country_code: 'IN', country_name: 'India', phone_code: '91' },
  garage: { garage_id: 3, garage_name: 'Ours', time_zone: 'Asia/Kolkata' },
};

// A plate of 17 characters that fits the VIN pattern is moved to the VIN. A name that is really a
// phone number fills the number instead, without its space and leading zero.
it.each([
  [{ plate: 'KA01AB1234' }, ['KA01AB1234', '', '', '']],
  [{ plate: 'MA3GZPYVW82237113' }, ['', 'MA3GZPYVW82237113', '', '']],
  [{ name: 'ravi kumar' }, ['', '', 'Ravi Kumar', '']],
  [{ name: '098765 43210' }, ['', '', '', '9876543210']],
])('starts with what the user has searched for: %j', (query, expected) => {
  const { vehicle, customer } = newRegistration(query, place);
  expect([vehicle.reg_number, vehicle.vin_number, customer.display_name, customer.mobile_number]).toEqual(expected);
});

const car: UserCar = { user_car_id: 9, user_id: 5, reg_number: 'KA1', vehicle_color: 'Red' };
const asha: CustomerData = { user_id: 5, display_name: 'Asha', email: 'a@old.example' };
const ravi: CustomerData = { user_id: 6, display_name: 'Ravi', email: 'r@new.example' };
const owning = (customer: CustomerData, user_cars: UserCar[]) => ({ ...customer, customer_details: { user_cars } });
const backend = (...customers: CustomerData[]) => ({
  getCustomerById: (id: number) => Promise.resolve(customers.find(({ user_id }) => user_id === id)!),
  getVehiclesByRegNoV3: () =>
    Promise.resolve({ user_vehicle_list: [{ ...car, user_id: 6 }], number: 0, last: true, total_pages: 1, total_elements: 1 }),
});
/**
 * The user has typed Blue over the stored Red, and nothing else.
 */
const typed = () => {
  const registration = storedRegistration(car, asha, place);
  return { ...registration, vehicle: { ...registration.vehicle, vehicle_color: 'Blue' } };
};

it('keeps typed values when customer and vehicle were changed on another page', async () => {
  const now = owning({ ...asha, email: 'a@new.example' }, [{ ...car, reg_number: 'KA2' }]);
  const { registration, isSold } = (await latestRegistration(backend(now), typed(), place))!;
  const { customer, vehicle, storedVehicle } = registration;
  expect([customer.email, vehicle.reg_number, vehicle.vehicle_color, isSold]).toEqual(['a@new.example', 'KA2', 'Blue', false]);
  // The stored version keeps the backend's Red. The typed Blue still differs from it, so the next
  // save can recognize it as a change.
  expect(storedVehicle).toMatchObject({ reg_number: 'KA2', vehicle_color: 'Red' });
});

it('changes to the new owner of a sold vehicle, and drops what was typed for the previous owner', async () => {
  // Asha no longer has the car, so it is looked up by plate. That leads to user 6, and Ravi is
  // loaded as the owner.
  const { registration, isSold } = (await latestRegistration(backend(owning(asha, []), ravi), typed(), place))!;
  expect([registration.customer.display_name, registration.vehicle.vehicle_color, isSold]).toEqual(['Ravi', 'Red', true]);
  expect(registration.storedCustomer).toBe(ravi);
});
