import { expect, it } from 'vitest';
import type { GarageContext } from '#rules/registration/registration';
import { nextPageParams, intakeOf } from './intake';

const place: GarageContext = {
  country: { country_code: 'IN', country_name: 'India', phone_code: '91' },
  garage: { garage_id: 3, garage_name: 'Ours', time_zone: 'Asia/Kolkata' },
};

it('passes the customer, the vehicle, the readings of this visit and the booking to the next page', () => {
  const customer = { user_id: 5, display_name: 'Asha' };
  const booked = { appointment_id: 8, comment: 'Brakes', packages: [] };
  const intake = intakeOf({ user_car_id: 9, user_id: 5, reg_number: 'KA1', odometer: 900 }, customer, booked, place);
  expect(nextPageParams({ ...intake, odometer: '1200', fuel: 40 })).toMatchObject({
    userInfo: customer,
    vehicleInfo: { user_car_id: 9 },
    odometer: 1200,
    fuelLevel: 40,
    appointment_id: 8,
    comment: 'Brakes',
    package: [],
  });
  expect(nextPageParams(intake).odometer).toBeUndefined();
});
