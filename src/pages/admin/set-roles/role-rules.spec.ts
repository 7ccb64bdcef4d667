import { expect, test } from 'vitest';
import arabic from '#texts/ar';
import spanish from '#texts/sp';
import { normalizeRoles, inStoredOrder, isLocked, mergedRoles, MODULES, MONEY_ROLES, OTHER_ROLES, ROLES, toggleRole } from './role-rules';

const after = (input: string[], ...taps: string[]) => inStoredOrder(taps.reduce(toggleRole, normalizeRoles(input)));

test('every role is in the lists, except the owner, which has a separate checkbox, and one without a checkbox', () => {
  const boxes = [
    ...MODULES.flatMap(({ label, ...roles }) => Object.values(roles)),
    ...[...MONEY_ROLES, ...OTHER_ROLES].map(({ role }) => role),
  ];
  expect(ROLES).toHaveLength(39);
  expect(ROLES.filter((role) => !boxes.includes(role))).toEqual(['GARAGE_OWNER', 'BOOKING_SLOT_ACCESS']);
  expect(new Set([...boxes, ...ROLES]).size).toBe(39);
});

test.each<[string, string[], string[], string[]]>([
  ['selecting "edit" also selects "view" and "create"', [], ['EDIT_ORDER'], ['VIEW_ORDER', 'CREATE_ORDER', 'EDIT_ORDER']],
  ['deselecting "edit" also deselects "view", even if it was selected before', [], ['VIEW_ORDER', 'EDIT_ORDER', 'EDIT_ORDER'], []],
  ['selecting "create" also selects "view"', [], ['CREATE_INVOICE'], ['VIEW_INVOICE', 'CREATE_INVOICE']],
  ['selecting "view" selects nothing else', [], ['VIEW_INVENTORY'], ['VIEW_INVENTORY']],
  [
    'clicking a locked checkbox changes nothing',
    ['EDIT_ORDER'],
    ['VIEW_ORDER', 'CREATE_ORDER'],
    ['VIEW_ORDER', 'CREATE_ORDER', 'EDIT_ORDER'],
  ],
  [
    'the roles for cancelling need no other role',
    ['VIEW_INVOICE'],
    ['VOID_INVOICE', 'CANCEL_ORDER'],
    ['CANCEL_ORDER', 'VOID_INVOICE', 'VIEW_INVOICE'],
  ],
  ['selecting the owner role deselects all others', ['PAYMENT', 'BOOKING_SLOT_ACCESS'], ['GARAGE_OWNER'], ['GARAGE_OWNER']],
  ["deselecting the owner role doesn't restore the others", ['PAYMENT'], ['GARAGE_OWNER', 'GARAGE_OWNER'], []],
  [
    'deselecting customer management also deselects the change of ownership',
    ['CUSTOMER_MANAGEMENT', 'VEHICLE_OWNERSHIP_CHANGE', 'PAYMENT'],
    ['CUSTOMER_MANAGEMENT'],
    ['PAYMENT'],
  ],
  ["selecting customer management doesn't select the change of ownership", [], ['CUSTOMER_MANAGEMENT'], ['CUSTOMER_MANAGEMENT']],
  ['a stored role without a checkbox is kept', ['PARTS_APPROVAL', 'BOOKING_SLOT_ACCESS'], [], ['PARTS_APPROVAL', 'BOOKING_SLOT_ACCESS']],
  [
    'combined roles of earlier versions are replaced by single roles',
    ['ORDER_MANAGEMENT', 'OTHER', 'PAYMENT'],
    [],
    ['VIEW_ORDER', 'CREATE_ORDER', 'EDIT_ORDER', 'CANCEL_ORDER', 'PAYMENT'],
  ],
  ['the other roles of an owner are dropped', ['PAYMENT', 'GARAGE_OWNER'], [], ['GARAGE_OWNER']],
])('%s', (_rule, input, taps, expected) => expect(after(input, ...taps)).toEqual(expected));

test('all other checkboxes are locked for an owner', () => {
  const owner = normalizeRoles(['GARAGE_OWNER']);
  expect(ROLES.filter((role) => !isLocked(owner, role))).toEqual(['GARAGE_OWNER']);
});

test('every role has a name in each language', () => {
  expect(ROLES.filter((role) => !(role in arabic && role in spanish))).toEqual([]);
});

test.each<[string, string[], string[], string[], string[] | undefined]>([
  ['each added a role', ['VIEW_ORDER'], ['VIEW_ORDER', 'PAYMENT'], ['VIEW_ORDER', 'STOCK_AUDIT'], ['VIEW_ORDER', 'PAYMENT', 'STOCK_AUDIT']],
  [
    "one removed a role that the other's new role needs",
    ['VIEW_ORDER', 'PAYMENT'],
    ['VIEW_ORDER', 'CREATE_ORDER', 'PAYMENT'],
    ['PAYMENT'],
    undefined,
  ],
  ['one chose the owner role, the other removed a role', ['PAYMENT', 'STOCK_AUDIT'], ['PAYMENT'], ['GARAGE_OWNER'], ['GARAGE_OWNER']],
  ['one chose the owner role, the other added a role', ['PAYMENT'], ['PAYMENT', 'STOCK_AUDIT'], ['GARAGE_OWNER'], undefined],
])('merges the changes of two users: %s', (_, previous, mine, stored, merged) =>
  expect(mergedRoles(mine, stored, previous)).toEqual(merged),
);
