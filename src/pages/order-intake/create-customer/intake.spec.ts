import { expect, it } from 'vitest';
import type { Place } from '#rules/registration/registration';
import { handOn, intakeOf } from './intake';

const place: Place = {
  country: { country_code: 'IN', country_name: 'India', phone_code: '91' },
  garage: { garage_id: 3, garage_name: 'Ours', time_zone: 'Asia/Kolkata' },
};

it('hands on customer, vehicle and readings of this visit, and what was booked', () => {
  const customer = { user_id: 5, display_name: 'Asha' };
  const booked = { appointment_id: 8, comment: 'Brakes', packages: [] };
  const intake = intakeOf({ user_car_id: 9, user_id: 5, reg_number: 'KA1', odometer: 900 }, customer, booked, place);
  expect(handOn({ ...intake, odometer: '1200', fuel: 40 })).toMatchObject({
    userInfo: customer,
    vehicleInfo: { user_car_id: 9 },
    odometer: 1200,
    fuelLevel: 40,
    appointment_id: 8,
    comment: 'Brakes',
    package: [],
  });
  expect(handOn(intake).odometer).toBeUndefined();
});
