import { expect, it } from 'vitest';
import type { TechnicianAssignment } from '#backend/technicians';
import {
  assignmentRequest,
  assignmentState,
  isSameTeam,
  findConflicts,
  serviceLines,
  resolveConflicts,
  withSentEdits,
  withChange,
  withTechnicians,
  type WorkEdits,
  type WorkPlan,
} from './work';

const order = (services: (number[] | null)[], parts: (number[] | null)[] = []): TechnicianAssignment => ({
  order_id: 7,
  external_order_id: 10_482,
  created_at: '2025-12-23T04:00:00',
  service_assignment_dtos: services.map((assigned_to, index) => ({
    service_id: index + 1,
    service_name: `Service ${index + 1}`,
    assigned_to,
  })),
  part_assignment_dtos: parts.map((assigned_to, index) => ({
    part_id: index + 1,
    part_name: `Part ${index + 1}`,
    quantity: 1,
    assigned_to,
  })),
});

it.each([
  ['assigned', order([[1], [2, 3]], [[1]])],
  ['assigned', order([])],
  ['partiallyAssigned', order([[1], []], [null])],
  ['unassigned', order([null, []])],
])('an order is %s', (state, assignment) => expect(assignmentState(assignment)).toBe(state));

it('treats two lines with the same service as one', () => {
  const { service_assignment_dtos: [line] = [], ...rest } = order([[1]]);
  const twice = { ...rest, service_assignment_dtos: [line!, line!].map((assignment) => ({ ...assignment, hours: 3 })) };
  const edits: WorkEdits = { 'SERVICE 1': { hours: '2', before: { hours: 1 } } };
  expect(findConflicts(twice, edits)).toEqual([{ key: 'SERVICE 1', name: 'Service 1', theirs: { hours: 3 } }]);
  expect(assignmentRequest(1, twice, edits).request.order_servicing_detail_request).toMatchObject([{ item_id: 1, hours: 2 }]);
});

it('sends all lines of the order, and keeps changes that can’t be saved without a technician', () => {
  const edits = {
    'SERVICE 1': { hours: '1.5' },
    'SERVICE 2': { comment: 'Ask for the key' },
    'PART 1': { assigned_to: [5] },
    // no longer part of the order
    'SERVICE 9': { hours: '3' },
  };
  const { request, unassigned } = assignmentRequest(1, order([[4], null, []], [null]), edits);
  expect(unassigned).toEqual({ 'SERVICE 2': { comment: 'Ask for the key' } });
  expect(JSON.parse(JSON.stringify(request))).toEqual({
    order_id: 7,
    garage_id: 1,
    order_servicing_detail_request: [
      { note: '', item_id: 1, item_type: 'SERVICE', user_ids: [4], hours: 1.5 },
      { note: '', item_id: 3, item_type: 'SERVICE', user_ids: [] },
      { note: '', item_id: 1, item_type: 'PART', user_ids: [5] },
    ],
  });
});

it('clears the stored hours if the user empties the field', () =>
  expect(assignmentRequest(1, order([[4]]), { 'SERVICE 1': { hours: '' } }).request.order_servicing_detail_request).toMatchObject([
    { hours: null },
  ]));

const planned = (plan: WorkPlan): TechnicianAssignment => {
  const assignment = order([plan.assigned_to ?? null]);
  return { ...assignment, service_assignment_dtos: assignment.service_assignment_dtos!.map((line) => ({ ...line, ...(plan as object) })) };
};
const change = (shown: WorkPlan, edits: WorkEdits, own: WorkPlan) => withChange(edits, serviceLines(planned(shown), edits)[0]!, own);
const stored = (latest: WorkPlan, edits: WorkEdits) =>
  assignmentRequest(1, planned(latest), edits).request.order_servicing_detail_request[0];

it('keeps technicians whom either user has added to a line, and removes those whom either has removed', () => {
  const added = change({ assigned_to: [1] }, {}, { assigned_to: [1, 2] });
  expect(stored({ assigned_to: [1, 3] }, added)).toMatchObject({ user_ids: [1, 3, 2] });
  expect(stored({ assigned_to: [] }, added)).toMatchObject({ user_ids: [2] });
  // the board now shows technician 3, whom a colleague has added, and the user removes them
  const changedAgain = change({ assigned_to: [1, 3] }, added, { assigned_to: [1, 2] });
  expect(stored({ assigned_to: [1, 3, 4] }, changedAgain)).toMatchObject({ user_ids: [1, 4, 2] });
  // the request without a response was stored, but the page doesn't show it yet
  const undone = change({ assigned_to: [1] }, withSentEdits(added), { assigned_to: [1] });
  expect(stored({ assigned_to: [1, 2] }, undone)).toMatchObject({ user_ids: [1] });
});

it('finds hours and notes that both users have changed, and saves the version that the user keeps', () => {
  const before = { assigned_to: [1], hours: 6, comment: 'Careful' };
  const typed = change({ ...before, hours: 7 }, change(before, {}, { hours: '8' }), { hours: '8.5' });
  const edits = change({ ...before, comment: 'Ask for the key' }, typed, { comment: 'Key is in the box' });
  const conflictsWith = (latest: WorkPlan, of = edits) => findConflicts(planned({ ...before, ...latest }), of).map(({ theirs }) => theirs);
  expect(conflictsWith({ comment: 'Ask for the key' })).toEqual([]);
  expect(conflictsWith({ hours: 8.5, comment: 'Ask for the key' })).toEqual([]);
  expect(conflictsWith({ hours: 9, comment: 'Ask for the key' })).toEqual([{ hours: 9 }]);
  expect(conflictsWith({ hours: undefined, comment: 'Wash it' })).toEqual([{ hours: undefined, comment: 'Wash it' }]);
  // the first attempt was stored, although there was no response
  const again = change(before, withSentEdits(edits), { hours: '4' });
  expect(conflictsWith({ hours: 8.5, comment: 'Ask for the key' }, again)).toEqual([]);

  const latest = { ...before, hours: 9, comment: 'Ask for the key' };
  const once = (keepsMine: boolean) => resolveConflicts(edits, findConflicts(planned(latest), edits), keepsMine);
  expect(stored(latest, once(true))).toMatchObject({ hours: 8.5, comment: 'Key is in the box' });
  expect(stored(latest, once(false))).toMatchObject({ hours: 9, comment: 'Key is in the box' });
  expect(conflictsWith(latest, once(true))).toEqual([]);
});

it('adds technicians without duplicates, and compares teams in any order', () => {
  expect([withTechnicians([1], [2, 3]), withTechnicians(null, [2, 3]), withTechnicians([3, 1], [3, 2])]).toEqual([
    [1, 2, 3],
    [2, 3],
    [3, 1, 2],
  ]);
  const same: [number[] | null, number[]][] = [
    [null, []],
    [
      [1, 2],
      [2, 1],
    ],
  ];
  const others: [number[] | null, number[]][] = [
    [[1], [2]],
    [[1, 2], [1]],
    [null, [1]],
  ];
  expect(same.every(([team, other]) => isSameTeam(team, other))).toBe(true);
  expect(others.some(([team, other]) => isSameTeam(team, other))).toBe(false);
});
