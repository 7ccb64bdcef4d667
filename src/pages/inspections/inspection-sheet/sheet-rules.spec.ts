import { expect, it } from 'vitest';
import { mayEdit, phaseOf, sheetActions, type Situation, statusToStore } from './sheet-rules';

it.each([
  // the status asked for, the stored one, belongs to an order, opened from it, the status to store
  ['CREATED', undefined, true, false, 'CONVERTED'],
  ['CREATED', undefined, false, false, 'CREATED'],
  ['CREATED', 'DRAFT', true, false, 'CONVERTED'],
  ['CREATED', 'DRAFT', false, false, 'CREATED'],
  ['CREATED', 'CREATED', true, false, 'CREATED'],
  ['CREATED', 'APPROVED', true, false, 'APPROVED'],
  ['CREATED', 'APPROVED', true, true, 'CONVERTED'],
  ['CREATED', 'CONVERTED', true, false, 'CONVERTED'],
  ['DRAFT', 'APPROVED', true, false, 'DRAFT'],
] as const)('%s over %s, with an order: %s, opened from it: %s, is stored as %s', (requested, status, hasOrder, isInOrder, stored) =>
  expect(statusToStore(requested, { status, hasOrder, isInOrder, isDecided: false })).toBe(stored),
);

const fresh: Situation = { hasOrder: false, isDecided: false };
const fromOrder: Situation = { hasOrder: true, isInOrder: true, offersEdit: true, offersItems: true, isDecided: true, status: 'CONVERTED' };
it.each<[string, Situation, string[]]>([
  ['a new one', fresh, ['saveDraft', 'finish']],
  ['a finished one', { ...fresh, status: 'CREATED', step: 'finished' }, ['convert', 'skip']],
  ['a new one for an order, finished', { ...fresh, hasOrder: true, status: 'CONVERTED', step: 'finished' }, ['addToOrder', 'skip']],
  ['one that waits for the customer', { ...fresh, status: 'CREATED' }, ['convert']],
  ['that one, filled in again', { ...fresh, status: 'CREATED', step: 'edited' }, ['finish']],
  ['one with an order, from the list', { ...fresh, status: 'APPROVED', hasOrder: true }, ['addToOrder']],
  ['one that an order was made from meanwhile', { ...fresh, status: 'CONVERTED', hasOrder: true, isDecided: true }, ['addToOrder']],
  ['one that was cancelled while it was filled in', { ...fresh, status: 'CANCELLED', step: 'edited' }, []],
  ['an order looks at its own', fromOrder, ['addToOrder']],
  ['that one, opened to be edited', { ...fromOrder, offersItems: false }, ['addToOrder']],
  ['with an item nobody decided', { ...fromOrder, isDecided: false }, []],
  ['that one, filled in again', { ...fromOrder, step: 'edited' }, ['finish', 'addToOrder']],
  ['that one, finished again and billed meanwhile', { ...fromOrder, step: 'finished', orderStatus: 'PAYMENT_DUE' }, ['skip']],
  ['its draft', { ...fromOrder, status: 'DRAFT' }, []],
])('%s offers what comes next', (_, situation, actions) => expect(sheetActions(situation)).toEqual(actions));

it.each<[string, Partial<Situation>, string]>([
  ['while the work is under way', { orderStatus: 'IN_PROGRESS' }, 'deciding'],
  ['until the vehicle is fetched', { orderStatus: 'VEHICLE_READY' }, 'deciding'],
  ['no longer once it is billed', { orderStatus: 'PAYMENT_DUE' }, 'reading'],
  ['in one that was finished for it just now', { orderStatus: 'IN_PROGRESS', isInOrder: false, step: 'finished' }, 'deciding'],
  ['and not after that either once it is billed', { orderStatus: 'PAYMENT_DUE', isInOrder: false, step: 'finished' }, 'reading'],
  ['nor when it is cancelled', { orderStatus: 'CANCELLED' }, 'reading'],
  ['not in a draft, which is filled in first', { orderStatus: 'IN_PROGRESS', status: 'DRAFT' }, 'reading'],
  ['not in an inspection that was cancelled', { orderStatus: 'IN_PROGRESS', status: 'REJECTED' }, 'reading'],
  ['not from the list of inspections', { orderStatus: 'IN_PROGRESS', isInOrder: false }, 'reading'],
])('an order takes down what the customer says %s', (_, situation, phase) => expect(phaseOf({ ...fromOrder, ...situation })).toBe(phase));

it('is filled in again until its order is billed', () => {
  expect(mayEdit({ ...fromOrder, orderStatus: 'VEHICLE_READY' })).toBe(true);
  expect(mayEdit({ ...fromOrder, orderStatus: 'PAYMENT_DUE' })).toBe(false);
  expect(mayEdit({ ...fromOrder, step: 'edited' })).toBe(false);
  expect(mayEdit({ ...fromOrder, status: 'DRAFT' })).toBe(true);
});
