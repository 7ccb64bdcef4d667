import { expect, it } from 'vitest';
import { type Address, addressLines } from './address';

const riyadh = { building_number: '2914', neighbourhood: 'Al Olaya', city: 'Riyadh', state: 'Riyadh', postal_code: '12211' };

it.each<[string, Address, string, string[]]>([
  ['the postal code first', { line: 'Calle Feria 112', city: 'Sevilla', postal_code: '41003' }, 'ES', ['Calle Feria 112', '41003 Sevilla']],
  [
    'the postal code last',
    { street: 'MG Road', building_number: '1', city: 'Pune', state: 'MH', postal_code: '411001' },
    'IN',
    ['1 MG Road', 'Pune, MH 411001'],
  ],
  [
    'the address of a customer in another country than the garage',
    { city: 'Lyon', postal_code: '69001', country_code: 'FR' },
    'GB',
    ['69001 Lyon'],
  ],
  [
    'a street once, although it is also the typed line',
    { ...riyadh, line: 'King Fahd Road', street: 'King Fahd Road', additional_number: '6718' },
    'SA',
    ['2914 King Fahd Road, Al Olaya', 'Riyadh \u200e12211-6718'],
  ],
  [
    'only the typed line if it contains everything else',
    { ...riyadh, line: '2914, Olaya St, Al Olaya, Riyadh 12211' },
    'SA',
    ['2914, Olaya St, Al Olaya, Riyadh 12211'],
  ],
  [
    'the city if the typed line does not contain it',
    { line: 'Shop 41, Feet Road', building_number: '4', city: 'Pune' },
    'IN',
    ['Shop 41, Feet Road, 4', 'Pune'],
  ],
  ['nothing', {}, '', []],
])('prints %s', (_, address, country, lines) => expect(addressLines(address, country)).toEqual(lines));
