import { expect, it } from 'vitest';
import type { PartAssignment } from '#backend/technicians';
import { startQuantity, useOf } from './part-use';

const part: PartAssignment = { part_id: 1, part_name: 'Oil filter', quantity: 2, assigned_to: [3] };
const used: PartAssignment = { ...part, status: 'COMPLETED' };
const issued: PartAssignment = { ...part, part_stock_status: 'ISSUED' };

it.each([
  [part, startQuantity(part), false, { total: 2 }],
  [part, 0, false, { total: 0 }],
  [part, 3, false, { total: 3, obstacle: 'MORE_THAN_ORDERED' }],
  [part, -1, false, { total: -1, obstacle: 'NEGATIVE' }],
  [part, 2, true, { total: 2, obstacle: 'NOT_ISSUED' }],
  [issued, 2, true, { total: 2 }],
  // pressing the button again without entering a quantity doesn't use the part twice
  [used, startQuantity(used), false, { total: 2 }],
  [used, 1, false, { total: 3, obstacle: 'MORE_THAN_ORDERED' }],
  [used, -1, false, { total: 1 }],
  [used, -3, false, { total: -1, obstacle: 'NEGATIVE' }],
])('checks the use of %o with the quantity %i (has to be issued first: %s)', (partAssignment, entered, mustBeIssued, expected) =>
  expect(useOf(partAssignment, entered, mustBeIssued)).toEqual({ obstacle: undefined, ...expected }),
);
