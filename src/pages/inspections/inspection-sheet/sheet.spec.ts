import { expect, it } from 'vitest';
import type { Inspection } from '#backend/inspections';
import { groupsToSend, sectionsOfChecklist, sectionsOfInspection, withIdsOf } from './sheet';

const checklist = {
  checklist_id: 1,
  garage_id: 1,
  check_list_type: 'Short',
  check_list_type_enum: 'INSPECTION' as const,
  check_list_group_list: [
    { id: 5, group_name: 'Empty' },
    { id: 6, group_name: 'Brakes', check_list_task_list: [{ id: 7, task_desc: 'Pads', data_type: 'color' as const }] },
  ],
};
const item = { item_id: 3, item_type: 'PART' as const, item_name: 'Pad', quantity: 2.5, estimated_cost: 10, estimated_time: 20 };
const task = { task_id: 70, task_desc: 'Pads', data_type: 'color' as const, value: 'red', garage_note: 'Worn', customer_note: 'Squeaks' };
const inspection = {
  inspection_groups: [
    {
      group_id: 60,
      group_name: 'Brakes',
      inspection_tasks: [{ ...task, image_url: 'a.jpg,b.jpg', inspection_task_item_maps: [{ ...item, approved: true }] }],
    },
  ],
} as Inspection;

it('sends an unchanged inspection as it was loaded, with the member names of a request', () => {
  const [section] = sectionsOfInspection(inspection);
  expect(section!.checkpoints[0]!.pictures).toEqual(['a.jpg', 'b.jpg']);
  const sent = { ...item, is_approved: true, rejection_id: null, reason: null };
  const inspection_task_requests = [{ ...task, image_url: 'a.jpg,b.jpg', inspection_task_item_map: [sent] }];
  expect(groupsToSend([section!], true)).toEqual([{ group_name: 'Brakes', inspection_group_id: 60, inspection_task_requests }]);
});

it('leaves out empty sections, and the ids of the checklist in the checkpoints of a new inspection', () => {
  const sections = sectionsOfChecklist(checklist);
  const sent = groupsToSend(sections, false);
  expect(sent).toMatchObject([{ inspection_group_id: 6, inspection_task_requests: [{ task_desc: 'Pads', image_url: '' }] }]);
  expect(sent[0]!.inspection_task_requests[0]).not.toHaveProperty('task_id');
  const stored = withIdsOf(sections, sectionsOfInspection(inspection));
  expect(groupsToSend(stored, true)).toMatchObject([{ inspection_group_id: 60, inspection_task_requests: [{ task_id: 70, value: '' }] }]);
});
