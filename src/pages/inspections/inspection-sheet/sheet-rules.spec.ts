import { expect, it } from 'vitest';
import { mayEdit, sheetActions, type Situation, statusToStore } from './sheet-rules';

it.each([
  // asked, opened from the list, belongs to an order, stored
  ['CREATED', undefined, true, 'CONVERTED'],
  ['CREATED', undefined, false, 'CREATED'],
  ['CREATED', 'CREATED', true, 'CREATED'],
  ['CREATED', 'DRAFT', true, 'CONVERTED'],
  ['CREATED', 'DRAFT', false, 'CREATED'],
  ['CREATED', 'APPROVED', true, 'APPROVED'],
  ['DRAFT', 'APPROVED', true, 'DRAFT'],
] as const)('%s, opened from %s, with an order: %s, is stored as %s', (asked, list, hasOrder, stored) =>
  expect(statusToStore(asked, { list, hasOrder })).toBe(stored),
);

const fresh: Situation = { hasOrder: false, isDecided: false };
const fromOrder: Situation = { hasOrder: true, isInOrder: true, offersEdit: true, offersItems: true, isDecided: true, status: 'CONVERTED' };
it.each<[string, Situation, string[]]>([
  ['a new one', fresh, ['saveDraft', 'finish']],
  ['a finished one', { ...fresh, status: 'CREATED', step: 'finished' }, ['convert', 'skip']],
  ['a new one for an order, finished', { ...fresh, hasOrder: true, status: 'CONVERTED', step: 'finished' }, ['addToOrder', 'skip']],
  ['one that waits for the customer', { ...fresh, status: 'CREATED', list: 'CREATED' }, ['convert']],
  ['that one, filled in again', { ...fresh, status: 'CREATED', list: 'CREATED', step: 'edited' }, ['finish']],
  ['one with an order, from the list', { ...fresh, status: 'APPROVED', hasOrder: true }, ['addToOrder']],
  ['an order looks at its own', fromOrder, ['addToOrder']],
  ['with an item nobody decided', { ...fromOrder, isDecided: false }, []],
  ['that one, filled in again', { ...fromOrder, step: 'edited' }, ['finish', 'addToOrder']],
])('%s offers what comes next', (_, situation, actions) => expect(sheetActions(situation)).toEqual(actions));

it('is filled in again until its order is billed', () => {
  expect(mayEdit({ ...fromOrder, orderStatus: 'VEHICLE_READY' })).toBe(true);
  expect(mayEdit({ ...fromOrder, orderStatus: 'PAYMENT_DUE' })).toBe(false);
  expect(mayEdit({ ...fromOrder, step: 'edited' })).toBe(false);
});
