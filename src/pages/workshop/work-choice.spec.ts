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
