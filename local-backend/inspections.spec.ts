import { expect, test } from 'vitest';
import { startForTest } from './engine/testing';

interface Checklist {
  check_list_group_list: { id: number; group_name: string; check_list_task_list: { id: number; task_desc: string; data_type: string }[] }[];
}
interface Inspection {
  inspection_id: number;
  inspection_groups: { group_id: number; group_name: string; inspection_tasks: { task_id: number; task_desc: string }[] }[];
}

const { ask, signIn } = startForTest();
const { headers } = await signIn('anita');

test('an inspection grows out of a checklist, keeps its wording, and only the customer approves it', async () => {
  const { body: checklists } = await ask<Checklist[]>('GET oms/checklist/v2?garage_id=1&checklist_type=INSPECTION', undefined, headers);
  const sections = checklists[0]!.check_list_group_list;
  const inspection_groups = sections.map(({ id, group_name, check_list_task_list }) => ({
    group_name,
    inspection_group_id: id,
    inspection_task_requests: check_list_task_list.map(({ task_desc, data_type }) => ({ task_desc, data_type, value: 'green' })),
  }));
  const { body: latest } = await ask<{ inspection_list: { inspection_number: number }[] }>(
    'GET oms/inspection?garage_id=1',
    undefined,
    headers,
  );
  const { body: made } = await ask<Inspection>('POST oms/inspection', { garage_id: 1, status: 'DRAFT', inspection_groups }, headers);
  expect(made).not.toHaveProperty('inspection_pdf');
  expect(made.inspection_groups.map(({ inspection_tasks }) => inspection_tasks.length)).toEqual([4, 4, 4]);

  const { group_id, inspection_tasks } = made.inspection_groups[1]!;
  const item = { item_id: 7, item_type: 'PART', item_name: 'Exhaust', quantity: 1, is_approved: false };
  const changed = { ...inspection_tasks[2]!, task_desc: 'Other', value: 'red', inspection_task_item_map: [item] };
  const update = { status: 'CREATED', inspection_groups: [{ inspection_group_id: group_id, inspection_task_requests: [changed] }] };
  const address = `PUT oms/inspection/${made.inspection_id}`;
  const { body: updated } = await ask<Inspection & { inspection_pdf: string }>(address, update, headers);
  expect(updated).toMatchObject({ status: 'CREATED', inspection_number: latest.inspection_list[0]!.inspection_number + 1 });
  expect(updated.inspection_pdf).toMatch(/^http:.*\/files\/1\/inspection-\d+-[\da-f-]{36}\.pdf$/);
  expect(updated.inspection_groups[1]!.inspection_tasks).toHaveLength(4);
  const { is_approved, ...shown } = item;
  expect(updated.inspection_groups[1]!.inspection_tasks[2]).toMatchObject({
    task_desc: 'Exhaust',
    value: 'red',
    inspection_task_item_maps: [{ ...shown, approved: is_approved }],
  });

  expect((await ask(address, { status: 'APPROVED' }, headers)).status).toBe(400);
  await ask(`POST _test/inspection/${made.inspection_id}/approve`, {}, headers);
  const { body } = await ask<{ inspection_list: unknown[] }>('GET oms/inspection?garage_id=1&statuses=APPROVED', undefined, headers);
  expect(body.inspection_list).toContainEqual(expect.objectContaining({ inspection_id: made.inspection_id }));
  expect((await ask(`PUT oms/inspection/cancel/${made.inspection_id}`, undefined, headers)).status).toBe(400);
});

test('an inspection that belongs to an order stays there', async () => {
  const { body } = await ask<{ inspection_list: Inspection[] }>('GET oms/inspection?garage_id=1&statuses=CONVERTED', undefined, headers);
  const { inspection_id } = body.inspection_list[0]!;
  expect((await ask(`PUT oms/inspection/${inspection_id}`, { status: 'CREATED' }, headers)).status).toBe(400);
  expect((await ask(`PUT oms/inspection/cancel/${inspection_id}`, undefined, headers)).status).toBe(400);
  expect((await ask(`PUT oms/inspection/${inspection_id}`, { status: 'CONVERTED' }, headers)).status).toBe(200);
});
