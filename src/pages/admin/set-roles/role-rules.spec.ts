import { expect, test } from 'vitest';
import arabic from '#texts/ar';
import spanish from '#texts/sp';
import { heldRoles, inStoredOrder, isLocked, mergedRoles, MODULES, MONEY, MORE, ROLES, turned } from './role-rules';

const after = (input: string[], ...taps: string[]) => inStoredOrder(taps.reduce(turned, heldRoles(input)));

test('every role has its box, but the one that is only carried along', () => {
  const boxes = [...MODULES.flatMap(({ label, ...roles }) => Object.values(roles)), ...[...MONEY, ...MORE].map(({ role }) => role)];
  expect(ROLES).toHaveLength(39);
  expect(ROLES.filter((role) => !boxes.includes(role))).toEqual(['GARAGE_OWNER', 'BOOKING_SLOT_ACCESS']);
  expect(new Set([...boxes, ...ROLES]).size).toBe(39);
});

test.each<[string, string[], string[], string[]]>([
  ['edit brings view and create', [], ['EDIT_ORDER'], ['VIEW_ORDER', 'CREATE_ORDER', 'EDIT_ORDER']],
  ['and takes them along, also a view ticked before', [], ['VIEW_ORDER', 'EDIT_ORDER', 'EDIT_ORDER'], []],
  ['create brings view', [], ['CREATE_INVOICE'], ['VIEW_INVOICE', 'CREATE_INVOICE']],
  ['view alone stays alone', [], ['VIEW_INVENTORY'], ['VIEW_INVENTORY']],
  ['a locked box does nothing', ['EDIT_ORDER'], ['VIEW_ORDER', 'CREATE_ORDER'], ['VIEW_ORDER', 'CREATE_ORDER', 'EDIT_ORDER']],
  ['cancelling hangs on nothing', ['VIEW_INVOICE'], ['VOID_INVOICE', 'CANCEL_ORDER'], ['CANCEL_ORDER', 'VOID_INVOICE', 'VIEW_INVOICE']],
  ['the owner stands alone', ['PAYMENT', 'BOOKING_SLOT_ACCESS'], ['GARAGE_OWNER'], ['GARAGE_OWNER']],
  ['and nothing comes back after it', ['PAYMENT'], ['GARAGE_OWNER', 'GARAGE_OWNER'], []],
  ['ownership hangs on customers', ['CUSTOMER_MANAGEMENT', 'VEHICLE_OWNERSHIP_CHANGE', 'PAYMENT'], ['CUSTOMER_MANAGEMENT'], ['PAYMENT']],
  ['customers come without it', [], ['CUSTOMER_MANAGEMENT'], ['CUSTOMER_MANAGEMENT']],
  ['what has no box is kept', ['PARTS_APPROVAL', 'BOOKING_SLOT_ACCESS'], [], ['PARTS_APPROVAL', 'BOOKING_SLOT_ACCESS']],
  [
    'joint roles of earlier versions show what they stand for',
    ['ORDER_MANAGEMENT', 'OTHER', 'PAYMENT'],
    [],
    ['VIEW_ORDER', 'CREATE_ORDER', 'EDIT_ORDER', 'CANCEL_ORDER', 'PAYMENT'],
  ],
  ['an owner with further roles is an owner', ['PAYMENT', 'GARAGE_OWNER'], [], ['GARAGE_OWNER']],
])('%s', (_rule, input, taps, expected) => expect(after(input, ...taps)).toEqual(expected));

test('an owner needs no other box', () => {
  const owner = heldRoles(['GARAGE_OWNER']);
  expect(ROLES.filter((role) => !isLocked(owner, role))).toEqual(['GARAGE_OWNER']);
});

test('every role has a name in each language', () => {
  expect(ROLES.filter((role) => !(role in arabic && role in spanish))).toEqual([]);
});

test.each<[string, string[], string[], string[], string[] | undefined]>([
  ['gave one each', ['VIEW_ORDER'], ['VIEW_ORDER', 'PAYMENT'], ['VIEW_ORDER', 'STOCK_AUDIT'], ['VIEW_ORDER', 'PAYMENT', 'STOCK_AUDIT']],
  ['took what the other builds on', ['VIEW_ORDER', 'PAYMENT'], ['VIEW_ORDER', 'CREATE_ORDER', 'PAYMENT'], ['PAYMENT'], undefined],
  ['made an owner of whom the other limits', ['PAYMENT', 'STOCK_AUDIT'], ['PAYMENT'], ['GARAGE_OWNER'], ['GARAGE_OWNER']],
  ['made an owner of whom the other gave a role', ['PAYMENT'], ['PAYMENT', 'STOCK_AUDIT'], ['GARAGE_OWNER'], undefined],
])('joins the roles after one of two %s', (_, previous, own, stored, merged) => expect(mergedRoles(own, stored, previous)).toEqual(merged));
