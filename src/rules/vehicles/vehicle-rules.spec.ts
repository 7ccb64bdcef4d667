/*
 * Checks the rules for entering vehicles: which fields a garage makes mandatory, which plates and
 * VINs are accepted, and how typed text is normalised. The garage settings are built by a helper
 * that switches on the named properties, so each case shows what its result depends on.
 */
import { expect, it } from 'vitest';
import { toGarageProperties } from '#backend/garage-properties';
import type { VehicleForm } from './vehicle-form';
import { isPlate, isSamePlate, isVin, longestVin, missingVehicleField, needsMore, vinOf, withoutSpaces } from './vehicle-rules';

/**
 * Property values are the text "true", and go through the same conversion to switches that the
 * rules rely on.
 */
const switchOn = (...names: string[]) =>
  toGarageProperties(names.map((property_name) => ({ garage_id: 1, property_name, property_value: 'true' })));

// With two fields missing, the engine number is reported first, because the order of the field
// table counts and not that of the settings. A VIN of one space and 0 cylinders count as empty.
it.each<[string[], VehicleForm, string | undefined]>([
  [[], {}, undefined],
  [['isVinNumberRequired', 'isEngineNumberRequired'], { vin_number: '' }, 'engine_number'],
  [['isVinNumberRequired', 'isEngineNumberRequired'], { engine_number: 'E1', vin_number: ' ' }, 'vin_number'],
  [['isNumberOfCylinderRequired'], { number_of_cylinder: 0 }, 'number_of_cylinder'],
  [['isManufactureYearRequire', 'isPurchaseDateRequired'], { purchase_date: '2023-03-01T00:00:00' }, 'manufacture_year'],
  [
    ['isInsuranceExpiryDateRequired', 'isPolicyNumberRequired'],
    { insurance_number: 'P1', insurance_expiry_date: null },
    'insurance_expiry_date',
  ],
  [['isInsuranceProviderRequired'], { insurance_company_id: 3 }, undefined],
])('if %j are switched on, the form %j lacks %s', (properties, form, missing) =>
  expect(missingVehicleField(form, switchOn(...properties))).toBe(missing),
);

it('opens the collapsed part if a mandatory field is in it', () => {
  // The VIN and the purchase date are always visible, so they don't require the collapsed part to
  // open.
  expect(needsMore(switchOn('isVinNumberRequired', 'isPurchaseDateRequired'))).toBe(false);
  expect(needsMore(switchOn('isManufactureYearRequire'))).toBe(true);
});

it.each([
  ['ABC1234', true],
  ['AB12345', false],
  ['ABCD123', false],
])('accepts "%s" as a Saudi plate: %s', (plate, passes) => {
  // The format is checked only if this setting is on and the country is SA, so the same plate
  // passes if either is changed.
  const checked = switchOn('isValidateRegistrationNumber');
  expect(isPlate(plate, checked, { country_code: 'SA' })).toBe(passes);
  expect(isPlate(plate, checked, { country_code: 'IN' })).toBe(true);
  expect(isPlate(plate, switchOn(), { country_code: 'SA' })).toBe(true);
});

it('accepts VINs of any length if the garage has switched that on', () => {
  const free = switchOn('isVinFixedLength');
  // Ten characters are refused by default, as 17 are needed, but pass once the setting is on.
  expect([isVin('1234567890', switchOn()), isVin('1HGCM82633A004352', switchOn()), isVin('1234567890', free)]).toEqual([false, true, true]);
  expect([longestVin(switchOn()), longestVin(free)]).toEqual([17, 100]);
});

it('formats a plate while it is being typed', () => {
  // The function runs again on its own result after each key, so it must leave a plate that is
  // already formatted unchanged. Arabic digits become 1, 2 and 3.
  expect([...'ka 01 ab ١٢٣4'].reduce((plate, key) => withoutSpaces(plate + key), '')).toBe('KA01AB1234');
  expect(withoutSpaces('ka 01 ab 1234 ')).toBe('KA01AB1234');
});

it('compares only letters and digits of plates, and removes spaces and dashes from VINs', () => {
  expect(['KA-01-AB 1234', 'ka01ab1234', 'KA 01 AB ١٢٣٤'].every((plate) => isSamePlate(plate, 'KA01AB1234'))).toBe(true);
  // Alef with and without hamza are different letters here, so the plates don't match.
  expect(isSamePlate('أ ب ج 1234', 'ا ب ج 1234')).toBe(false);
  expect(vinOf('ma3 EYD-81S 00 123456')).toBe('MA3EYD81S00123456');
});
