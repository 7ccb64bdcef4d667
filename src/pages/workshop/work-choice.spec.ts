import { expect, it } from 'vitest';
import type { TechnicianAssignment } from '#backend/technicians';
import { choicesOf, keyOf, ownWork } from './work-choice';

it('offers a service with two lines once, with the status of the unfinished line, and each line of a part', () => {
  const service = { service_id: 4, service_name: 'Wash', assigned_to: [3] };
  const part = { part_id: 4, part_name: 'Oil', quantity: 1, assigned_to: [3] };
  const order: TechnicianAssignment = {
    order_id: 7,
    external_order_id: '10482',
    created_at: '2026-01-05T06:00:00',
    service_assignment_dtos: [
      { ...service, status: 'COMPLETED' },
      { ...service, status: 'ASSIGNED' },
      { ...service, service_id: 5 },
    ],
    part_assignment_dtos: [part, { ...part }],
  };
  const [own] = ownWork([order], 3);
  expect(own!.modified_service.map(({ service_id, status }) => [service_id, status])).toEqual([
    [4, 'ASSIGNED'],
    [5, undefined],
  ]);
  expect(new Set(choicesOf(own!).map(keyOf)).size).toBe(5);
});

it.each([
  [['ASSIGNED'], [1], [8]],
  [['IN_PROGRESS'], [2], [8]],
  [['ASSIGNED', 'IN_PROGRESS'], [1, 2], [8]],
  [['COMPLETED'], [3], [9]],
] as const)('lists only the work that is %s', (listed, service_ids, part_ids) => {
  const service = { service_name: 'Wash', assigned_to: [3] };
  const part = { part_name: 'Oil', quantity: 1, assigned_to: [3] };
  const order: TechnicianAssignment = {
    order_id: 7,
    external_order_id: '10482',
    created_at: '2026-01-05T06:00:00',
    service_assignment_dtos: [
      { ...service, service_id: 1, status: 'ASSIGNED' },
      { ...service, service_id: 2, status: 'IN_PROGRESS' },
      { ...service, service_id: 3, status: 'COMPLETED' },
    ],
    part_assignment_dtos: [
      { ...part, part_id: 8, status: 'ASSIGNED' },
      { ...part, part_id: 9, status: 'COMPLETED' },
    ],
  };
  const [own] = ownWork([order], 3, listed);
  expect(own!.modified_service.map(({ service_id }) => service_id)).toEqual(service_ids);
  expect(own!.modified_part.map(({ part_id }) => part_id)).toEqual(part_ids);
});
