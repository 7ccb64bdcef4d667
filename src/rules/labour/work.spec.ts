import { expect, it } from 'vitest';
import type { TechnicianAssignment } from '#backend/technicians';
import {
  assignmentRequest,
  assignmentState,
  isSameTeam,
  overtaken,
  serviceLines,
  settled,
  unanswered,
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
])('is %s', (state, assignment) => expect(assignmentState(assignment)).toBe(state));

it('asks about a service with two lines once, and stores it once', () => {
  const { service_assignment_dtos: [line] = [], ...rest } = order([[1]]);
  const twice = { ...rest, service_assignment_dtos: [line!, line!].map((assignment) => ({ ...assignment, hours: 3 })) };
  const edits: WorkEdits = { 'SERVICE 1': { hours: '2', before: { hours: 1 } } };
  expect(overtaken(twice, edits)).toEqual([{ key: 'SERVICE 1', name: 'Service 1', theirs: { hours: 3 } }]);
  expect(assignmentRequest(1, twice, edits).request.order_servicing_detail_request).toMatchObject([{ item_id: 1, hours: 2 }]);
});

it('stores the whole order, and keeps what can’t be stored without a technician', () => {
  const edits = {
    'SERVICE 1': { hours: '1.5' },
    'SERVICE 2': { comment: 'Ask for the key' },
    'PART 1': { assigned_to: [5] },
    // no longer on the order
    'SERVICE 9': { hours: '3' },
  };
  const { request, left } = assignmentRequest(1, order([[4], null, []], [null]), edits);
  expect(left).toEqual({ 'SERVICE 2': { comment: 'Ask for the key' } });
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

it('takes back hours that were cleared', () =>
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

it('of a line’s technicians, all whom anybody added stay, and none whom anybody took off', () => {
  const added = change({ assigned_to: [1] }, {}, { assigned_to: [1, 2] });
  expect(stored({ assigned_to: [1, 3] }, added)).toMatchObject({ user_ids: [1, 3, 2] });
  expect(stored({ assigned_to: [] }, added)).toMatchObject({ user_ids: [2] });
  // the board shows the colleague's by now, who is taken off here
  const chosenAnew = change({ assigned_to: [1, 3] }, added, { assigned_to: [1, 2] });
  expect(stored({ assigned_to: [1, 3, 4] }, chosenAnew)).toMatchObject({ user_ids: [1, 4, 2] });
  // what was sent without an answer is stored, but not shown yet
  const takenBack = change({ assigned_to: [1] }, unanswered(added), { assigned_to: [1] });
  expect(stored({ assigned_to: [1, 2] }, takenBack)).toMatchObject({ user_ids: [1] });
});

it('asks about hours and notes that both have changed, and stores those that shall stay', () => {
  const before = { assigned_to: [1], hours: 6, comment: 'Careful' };
  const typed = change({ ...before, hours: 7 }, change(before, {}, { hours: '8' }), { hours: '8.5' });
  const edits = change({ ...before, comment: 'Ask for the key' }, typed, { comment: 'Key is in the box' });
  const asked = (latest: WorkPlan, of = edits) => overtaken(planned({ ...before, ...latest }), of).map(({ theirs }) => theirs);
  expect(asked({ comment: 'Ask for the key' })).toEqual([]);
  expect(asked({ hours: 8.5, comment: 'Ask for the key' })).toEqual([]);
  expect(asked({ hours: 9, comment: 'Ask for the key' })).toEqual([{ hours: 9 }]);
  expect(asked({ hours: undefined, comment: 'Wash it' })).toEqual([{ hours: undefined, comment: 'Wash it' }]);
  // the first try is stored, though no answer came
  const again = change(before, unanswered(edits), { hours: '4' });
  expect(asked({ hours: 8.5, comment: 'Ask for the key' }, again)).toEqual([]);

  const latest = { ...before, hours: 9, comment: 'Ask for the key' };
  const once = (keepsMine: boolean) => settled(edits, overtaken(planned(latest), edits), keepsMine);
  expect(stored(latest, once(true))).toMatchObject({ hours: 8.5, comment: 'Key is in the box' });
  expect(stored(latest, once(false))).toMatchObject({ hours: 9, comment: 'Key is in the box' });
  expect(asked(latest, once(true))).toEqual([]);
});

it('adds people to those who are there, and knows the same ones in another order', () => {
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
  expect(same.every(([one, other]) => isSameTeam(one, other))).toBe(true);
  expect(others.some(([one, other]) => isSameTeam(one, other))).toBe(false);
});
