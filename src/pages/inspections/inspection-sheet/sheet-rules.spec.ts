import { expect, it } from 'vitest';
import { mayEdit, phaseOf, sheetActions, type Situation, statusToStore } from './sheet-rules';

it.each([
  // requested status, stored status, belongs to an order, opened from the order, expected status
  ['CREATED', undefined, true, false, 'CONVERTED'],
  ['CREATED', undefined, false, false, 'CREATED'],
  ['CREATED', 'DRAFT', true, false, 'CONVERTED'],
  ['CREATED', 'DRAFT', false, false, 'CREATED'],
  ['CREATED', 'CREATED', true, false, 'CREATED'],
  ['CREATED', 'APPROVED', true, false, 'APPROVED'],
  ['CREATED', 'APPROVED', true, true, 'CONVERTED'],
  ['CREATED', 'CONVERTED', true, false, 'CONVERTED'],
  ['DRAFT', 'APPROVED', true, false, 'DRAFT'],
] as const)(
  'saving as %s over the status %s (has an order: %s, opened from it: %s) stores %s',
  (requested, status, hasOrder, isOpenedFromOrder, stored) =>
    expect(statusToStore(requested, { status, hasOrder, isOpenedFromOrder, isDecided: false })).toBe(stored),
);

const fresh: Situation = { hasOrder: false, isDecided: false };
const fromOrder: Situation = {
  hasOrder: true,
  isOpenedFromOrder: true,
  offersEdit: true,
  offersItems: true,
  isDecided: true,
  status: 'CONVERTED',
};
it.each<[string, Situation, string[]]>([
  ['a new inspection', fresh, ['saveDraft', 'finish']],
  ['an inspection that was just finished', { ...fresh, status: 'CREATED', step: 'finished' }, ['convert', 'skip']],
  [
    'an inspection for an existing order that was just finished',
    { ...fresh, hasOrder: true, status: 'CONVERTED', step: 'finished' },
    ['addToOrder', 'skip'],
  ],
  ['an inspection that waits for the customer', { ...fresh, status: 'CREATED' }, ['convert']],
  ['an inspection that waits for the customer and is edited again', { ...fresh, status: 'CREATED', step: 'edited' }, ['finish']],
  ['an approved inspection with an order', { ...fresh, status: 'APPROVED', hasOrder: true }, ['addToOrder']],
  [
    'an inspection that a colleague has converted to an order',
    { ...fresh, status: 'CONVERTED', hasOrder: true, isDecided: true },
    ['addToOrder'],
  ],
  ['an inspection that was cancelled while the user edited it', { ...fresh, status: 'CANCELLED', step: 'edited' }, []],
  ['an inspection opened from its order', fromOrder, ['addToOrder']],
  ['an inspection opened from its order for editing', { ...fromOrder, offersItems: false }, ['addToOrder']],
  ['an inspection opened from its order, with an undecided item,', { ...fromOrder, isDecided: false }, []],
  ['an inspection opened from its order and edited again', { ...fromOrder, step: 'edited' }, ['finish', 'addToOrder']],
  [
    'an inspection that was finished again after its order was billed',
    { ...fromOrder, step: 'finished', orderStatus: 'PAYMENT_DUE' },
    ['skip'],
  ],
  ['a draft opened from its order', { ...fromOrder, status: 'DRAFT' }, []],
])('%s offers the next steps', (_, situation, actions) => expect(sheetActions(situation)).toEqual(actions));

it.each<[string, Partial<Situation>, string]>([
  ['decisions can be recorded while the work is in progress', { orderStatus: 'IN_PROGRESS' }, 'deciding'],
  ['decisions can be recorded until the vehicle is picked up', { orderStatus: 'VEHICLE_READY' }, 'deciding'],
  ['nothing can be changed once the order is billed', { orderStatus: 'PAYMENT_DUE' }, 'reading'],
  [
    'decisions can be recorded when the inspection was just finished',
    { orderStatus: 'IN_PROGRESS', isOpenedFromOrder: false, step: 'finished' },
    'deciding',
  ],
  [
    'nothing can be changed if the order was billed before it was finished',
    { orderStatus: 'PAYMENT_DUE', isOpenedFromOrder: false, step: 'finished' },
    'reading',
  ],
  ['nothing can be changed if the order is cancelled', { orderStatus: 'CANCELLED' }, 'reading'],
  ['nothing can be changed in a draft opened from its order', { orderStatus: 'IN_PROGRESS', status: 'DRAFT' }, 'reading'],
  ['nothing can be changed if the inspection is rejected', { orderStatus: 'IN_PROGRESS', status: 'REJECTED' }, 'reading'],
  [
    'nothing can be changed if the inspection was opened from the list',
    { orderStatus: 'IN_PROGRESS', isOpenedFromOrder: false },
    'reading',
  ],
])('an inspection with an order: %s', (_, situation, phase) => expect(phaseOf({ ...fromOrder, ...situation })).toBe(phase));

it('can be edited again until its order is billed', () => {
  expect(mayEdit({ ...fromOrder, orderStatus: 'VEHICLE_READY' })).toBe(true);
  expect(mayEdit({ ...fromOrder, orderStatus: 'PAYMENT_DUE' })).toBe(false);
  expect(mayEdit({ ...fromOrder, step: 'edited' })).toBe(false);
  expect(mayEdit({ ...fromOrder, status: 'DRAFT' })).toBe(true);
});
