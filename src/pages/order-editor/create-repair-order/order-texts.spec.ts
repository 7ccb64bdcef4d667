import { expect, it } from 'vitest';
import { fieldsOf, numberedLines, numberLines, propertiesOf } from './order-texts';

it('numbers recommendations, and reads them with or without a number', () => {
  const chosen = ['Change the tyres', '2. belt'];
  expect(numberLines(chosen)).toBe('1. Change the tyres\n2. 2. belt\n');
  expect(numberedLines(numberLines(chosen))).toEqual(chosen);
  expect(numberedLines('1. Coolant\nAsk for the spare key\n')).toEqual(['Coolant', 'Ask for the spare key']);
});

it('stores one value for each custom field, no matter how often the order is saved', () => {
  const stored = [
    { key: 'SIGNATURE', value: 'data:' },
    { key: 'Bay', value: '1' },
    { key: 'Old', value: 'x' },
  ];
  const typed = { ...fieldsOf(stored), Bay: '2', Old: '', Keys: 'left' };
  const once = propertiesOf(typed, stored);
  expect(once).toEqual([stored[0], { key: 'Bay', value: '2' }, { key: 'Keys', value: 'left' }]);
  expect(propertiesOf(fieldsOf(once), once)).toEqual(once);
});
