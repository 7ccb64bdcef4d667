import { expect, test } from 'vitest';
import type { GarageUser } from '../core/records';
import { mayOpen } from '../core/roles';
import { pages } from './pages';

test('no two pages share an address', () => {
  const paths = Object.values(pages).map(({ path }) => path);
  expect(paths.filter((path, index) => paths.indexOf(path) !== index)).toEqual([]);
});

const EDITOR = {
  'new order': { mode: 'CREATE' },
  order: { mode: 'EDIT' },
  estimate: { mode: 'EDIT_ESTIMATE' },
  'no mode': {},
  'new invoice': { mode: 'PREPARE_INVOICE' },
  'posted invoice': { mode: 'PREPARE_INVOICE', statusPaymentDue: true },
} as const;

test.each([
  ['GARAGE_OWNER', Object.keys(EDITOR)],
  ['CREATE_ORDER', ['new order']],
  ['EDIT_ORDER', ['new order', 'order', 'estimate', 'no mode']],
  ['CREATE_INVOICE', ['new invoice']],
  ['EDIT_INVOICE', ['new invoice', 'posted invoice']],
  ['TECHNICIAN', []],
])('%s opens the order editor for: %s', (roles, expected) => {
  const { roles: wanted } = pages.CreateRepairOrder;
  if (typeof wanted !== 'function') throw new Error('the editor must ask for roles by mode');
  const opened = Object.entries(EDITOR).filter(([, params]) => mayOpen({ roles } as GarageUser, wanted(params)));
  expect(opened.map(([name]) => name)).toEqual(expected);
});
