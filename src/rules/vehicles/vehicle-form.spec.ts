/*
 * Checks the path of a vehicle from its stored record to the form, through choices of make, model
 * and insurer, to the changes that are sent. Most tests derive the form from one stored vehicle
 * and use it as the baseline, so that unwanted differences show up.
 */
import { expect, it } from 'vitest';
import { sendUtcDate } from '#core/words/dates';
import type { UserCar } from '#backend/vehicles';
import { formChanges, newVehicle, vehicleForm, withBrand, withInsurer, withModel } from './vehicle-form';

/**
 * The dates are in UTC. The insurance expires at 21:00 on 4 March, which is midnight on 5 March in
 * Riyadh but still the afternoon of 4 March in New York.
 */
const stored: UserCar = {
  user_car_id: 5,
  user_id: 7,
  reg_number: 'KA01AB1234',
  maker_id: 2,
  model_id: 21,
  display_name: 'Maruti Swift',
  purchase_date: '2023-03-13T18:30:00',
  insurance_expiry_date: '2024-03-04T21:00:00',
  insurance_company_id: 3,
  insurance_company: 'Malath',
  insurance_company_city: 'Riyadh',
};

it.each([
  ['Asia/Riyadh', '2024-03-05'],
  ['America/New_York', '2024-03-04'],
])('does not change the dates of a vehicle when it is saved in %s', (zone, day) => {
  const form = vehicleForm(stored, zone);
  expect(form.insurance_expiry_date!.slice(0, 10)).toBe(day);
  // Converting back in the same zone must restore the exact string, or saving an untouched form
  // would move the date.
  expect(sendUtcDate(form.insurance_expiry_date, zone)).toBe(stored.insurance_expiry_date);
  expect(sendUtcDate(form.purchase_date, zone)).toBe(stored.purchase_date);
});

it('finds changes in any field, but treats all empty values as equal', () => {
  const form = vehicleForm(stored, 'Asia/Riyadh');
  // Both members are undefined in the form, so an empty string and null are no changes.
  expect(formChanges({ ...form, vehicle_color: '', manufacture_year: null }, form)).toEqual({});
  // Clearing a filled field is a change, however. Editing only the insurer's city doesn't bring in
  // the other insurer members, because the insurer's id is the same.
  for (const edit of [{ manufacture_year: 2022 }, { vin_number: 'X' }, { insurance_expiry_date: null }, { insurance_company_city: '' }])
    expect(formChanges({ ...form, ...edit }, form)).toStrictEqual(edit);
});

it('includes the make in a change of the model, and the address in a change of the insurer', () => {
  const form = vehicleForm(stored, undefined);
  const chosen = withModel(form, { brand_id: 2, model_id: 22, model_name: 'Baleno', display_name: 'Maruti Baleno' });
  // The make is still 2, but it is sent along with the new model.
  expect(formChanges(chosen, form)).toEqual({ maker_id: 2, model_id: 22, display_name: 'Maruti Baleno' });
  const insured = withInsurer(form, { id: 4, insurance_company_name: 'Tawuniya', insurance_company_city: 'Riyadh' });
  expect(formChanges(insured, form)).toEqual({
    insurance_company_id: 4,
    insurance_company: 'Tawuniya',
    insurance_company_city: 'Riyadh',
  });
});

it('removes the model only if the make changes', () => {
  const form = vehicleForm(stored, undefined);
  // Choosing the same make returns the very same object, so model 21 stays.
  expect(withBrand(form, { brand_id: 2, brand_name: 'Maruti' })).toBe(form);
  const other = withBrand(form, { brand_id: 4, brand_name: 'Tata' });
  expect(other).toMatchObject({ maker_id: 4, model_id: null, display_name: null });
  const chosen = withModel(other, { brand_id: 4, model_id: 41, model_name: 'Nexon', display_name: 'Tata Nexon' });
  expect(chosen).toMatchObject({ maker_id: 4, model_id: 41, display_name: 'Tata Nexon' });
});

it('replaces all details of the previous insurer', () => {
  const typed = { ...newVehicle(), insurance_company_address: '1 Main Road' };
  const first = withInsurer(typed, { id: 1, insurance_company_name: 'Malath', insurance_company_city: 'Riyadh' });
  // The address was typed while no insurer was chosen, and this insurer has none, so it stays.
  expect(first).toMatchObject({ insurance_company: 'Malath', insurance_company_address: '1 Main Road', insurance_company_city: 'Riyadh' });
  const second = withInsurer(first, { id: 2, insurance_company_name: 'Tata AIG' });
  // Now an insurer was set before, so neither its city nor the address is carried over to the new
  // one, which has neither.
  expect(JSON.stringify(second)).not.toMatch(/Malath|Main Road|Riyadh/);
});
