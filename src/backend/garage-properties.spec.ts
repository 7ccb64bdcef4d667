/*
 * Checks the conversion between stored properties, which are text, and typed settings. Reading
 * converts names and values and fills in defaults. Saving compares two versions and turns the
 * differences back into text.
 */
import { expect, it } from 'vitest';
import { changedProperties, memberName, toGarageProperties } from './garage-properties';
import { GARAGE_PROPERTY_NAMES } from './garage-property-names';

const stored = (property_name: string, property_value: string) => ({ garage_id: 3, property_name, property_value });

it('converts the name of every property to its member', () =>
  expect(Object.values(GARAGE_PROPERTY_NAMES).map(memberName)).toEqual(Object.keys(GARAGE_PROPERTY_NAMES)));

it.each([
  ['is_part_tax_inclusive', 'part_tax_inclusive'],
  ['first_reminder_day', 'first_reminder_day'],
])('also accepts the older name "%s"', (name, member) => expect(memberName(name)).toBe(member));

it.each([
  ['isGatepass', 'true', { gatepass: true }],
  ['isPartTaxInclusive', 'false', { part_tax_inclusive: false }],
  ['firstReminderDay', '12', { first_reminder_day: 12 }],
  ['secondaryLogo', 'https://a.test/logo.png', { secondary_logo: 'https://a.test/logo.png' }],
])('reads %s "%s" and uses default values for all other properties', (name, value, read) => {
  // `toMatchObject` ignores members that aren't listed here, so these four stand for a switch that
  // is off, one that is on, a number and an unset value.
  const defaults = { gatepass: false, part_tax_inclusive: true, first_reminder_day: 0, secondary_logo: undefined };
  expect(toGarageProperties([stored(name, value)])).toMatchObject({ ...defaults, ...read });
});

it('sends only changed properties, as text, also when a saved change is undone', () => {
  const first = toGarageProperties([stored('firstReminderDay', '5'), stored('isGatepass', 'true')]);
  const second = { ...first, first_reminder_day: 7, hide_fuel: true };
  expect(changedProperties(first, { ...first }, 3)).toEqual([]);
  // The result follows the order of `GARAGE_PROPERTY_NAMES`, not of the edits.
  expect(changedProperties(first, second, 3)).toEqual([stored('isHideFuel', 'true'), stored('firstReminderDay', '7')]);
  // `hide_fuel` is false in `first` only by default, but it must be sent, or the stored "true"
  // would remain.
  expect(changedProperties(second, first, 3)).toEqual([stored('isHideFuel', 'false'), stored('firstReminderDay', '5')]);
});
