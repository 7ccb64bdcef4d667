/*
 * Checks the text for a vehicle with both name and plate, with one of them, and with neither.
 */
import { expect, it } from 'vitest';
import { vehicleText } from './vehicle-text';

it.each([
  [{ display_name: 'Hyundai i20', reg_number: 'KA53ZZ0001' }, 'Hyundai i20 (KA53ZZ0001)'],
  [{ reg_number: 'KA53ZZ0001' }, 'KA53ZZ0001'],
  [{ display_name: 'Hyundai i20', reg_number: null }, 'Hyundai i20'],
  [{}, ''],
])('shows %j as "%s"', (vehicle, shown) => expect(vehicleText(vehicle)).toBe(shown));
