import { expect, it } from 'vitest';
import type { TechnicianAssignment } from '#backend/technicians';
import { assignmentRequest, assignmentState, isSameTeam, withTechnicians } from './work';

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
])('is %s', (state, one) => expect(assignmentState(one)).toBe(state));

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
