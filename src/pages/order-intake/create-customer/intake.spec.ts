import { expect, it } from 'vitest';
import type { Place } from '../../../domain/registration/registration';
import { handOn, intakeOf, newIntake, refreshed } from './intake';

const place: Place = {
  country: { country_code: 'IN', country_name: 'India', phone_code: '91' },
  garage: { garage_id: 3, garage_name: 'Ours', time_zone: 'Asia/Kolkata' },
};

it.each([
  [{ plate: 'KA01AB1234' }, ['KA01AB1234', '', '', '']],
  [{ plate: 'MA3GZPYVW82237113' }, ['', 'MA3GZPYVW82237113', '', '']],
  [{ name: 'ravi kumar' }, ['', '', 'Ravi Kumar', '']],
  [{ name: '098765 43210' }, ['', '', '', '9876543210']],
])('takes over what was searched for: %j', (sought, taken) => {
  const { vehicle, customer } = newIntake(sought, {}, place);
  expect([vehicle.reg_number, vehicle.vin_number, customer.display_name, customer.mobile_number]).toEqual(taken);
});

it('hands on customer, vehicle and readings of this visit, and what was booked', () => {
  const customer = { user_id: 5, display_name: 'Asha' };
  const booked = { appointment_id: 8, comment: 'Brakes', packages: [] };
  const intake = intakeOf({ user_car_id: 9, user_id: 5, reg_number: 'KA1', odometer: 900 }, customer, booked, place);
  expect(handOn({ ...intake, odometer: '1200', fuel: 40 })).toMatchObject({
    ...{ userInfo: customer, vehicleInfo: { user_car_id: 9 }, odometer: 1200, fuelLevel: 40 },
    ...{ appointment_id: 8, comment: 'Brakes', package: [] },
  });
  expect(handOn(intake).odometer).toBeUndefined();
});

it('keeps what was typed when customer and vehicle were changed on another page', () => {
  const customer = { user_id: 5, display_name: 'Asha', email: 'a@old.example' };
  const car = { user_car_id: 9, user_id: 5, reg_number: 'KA1', vehicle_color: 'Red' };
  const intake = intakeOf(car, customer, {}, place);
  const typed = { ...intake, odometer: '1200', touched: true, vehicle: { ...intake.vehicle, vehicle_color: 'Blue' } };
  const {
    customer: form,
    vehicle,
    storedVehicle,
    ...rest
  } = refreshed(typed, { ...car, reg_number: 'KA2' }, { ...customer, email: 'a@new.example' }, place);
  expect([form.email, vehicle.reg_number, vehicle.vehicle_color]).toEqual(['a@new.example', 'KA2', 'Blue']);
  expect(storedVehicle).toMatchObject({ reg_number: 'KA2', vehicle_color: 'Red' });
  expect(rest).toMatchObject({ odometer: '1200', touched: true });
});
