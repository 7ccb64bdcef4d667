import { expect, test } from 'vitest';
import { linesOfPdf, startForTest } from './engine/testing';

interface Checklist {
  check_list_group_list: { id: number; group_name: string; check_list_task_list: { id: number; task_desc: string; data_type: string }[] }[];
}
interface Inspection {
  inspection_id: number;
  inspection_groups: { group_id: number; group_name: string; inspection_tasks: { task_id: number; task_desc: string }[] }[];
}

// messages contain links only if customers can reach the service at a public address
const { app, ask, signIn } = startForTest(undefined, undefined, { address: 'https://garage.example' });
const { headers } = await signIn('anita');

test('an inspection copies the texts of its checklist, and only the customer can approve it', async () => {
  const { body: checklists } = await ask<Checklist[]>('GET oms/checklist/v2?garage_id=1&checklist_type=INSPECTION', undefined, headers);
  const sections = checklists[0]!.check_list_group_list;
  const inspection_groups = sections.map(({ id, group_name, check_list_task_list }) => ({
    group_name,
    inspection_group_id: id,
    inspection_task_requests: check_list_task_list.map(({ task_desc, data_type }) => ({ task_desc, data_type, value: 'green' })),
  }));
  const { body: latest } = await ask<{ inspection_list: Record<'inspection_number' | 'vehicle_id', number>[] }>(
    'GET oms/inspection?garage_id=1',
    undefined,
    headers,
  );
  const [{ vehicle_id } = {}] = latest.inspection_list;
  const { body: created } = await ask<Inspection>(
    'POST oms/inspection',
    { garage_id: 1, vehicle_id, status: 'DRAFT', inspection_groups },
    headers,
  );
  expect(created).not.toHaveProperty('inspection_pdf');
  expect(created.inspection_groups.map(({ inspection_tasks }) => inspection_tasks.length)).toEqual([4, 4, 4]);

  const { group_id, inspection_tasks } = created.inspection_groups[1]!;
  const item = { item_id: 7, item_type: 'PART', item_name: 'Exhaust', quantity: 1, is_approved: false };
  const changed = { ...inspection_tasks[2]!, task_desc: 'Other', value: 'red', inspection_task_item_map: [item] };
  const update = { status: 'CREATED', inspection_groups: [{ inspection_group_id: group_id, inspection_task_requests: [changed] }] };
  const address = `PUT oms/inspection/${created.inspection_id}`;
  const { body: updated } = await ask<Inspection & { inspection_pdf: string }>(address, update, headers);
  expect(updated).toMatchObject({ status: 'CREATED', inspection_number: latest.inspection_list[0]!.inspection_number + 1 });
  expect(updated.inspection_pdf).toMatch(/^https:.*\/files\/1\/inspection-\d+-[\da-f-]{36}\.pdf$/);
  expect(updated.inspection_groups[1]!.inspection_tasks).toHaveLength(4);
  const { is_approved, ...shown } = item;
  expect(updated.inspection_groups[1]!.inspection_tasks[2]).toMatchObject({
    task_desc: 'Exhaust',
    value: 'red',
    inspection_task_item_maps: [{ ...shown, approved: is_approved }],
  });

  for (const request of [address, 'POST oms/inspection'])
    expect((await ask(request, { garage_id: 1, status: 'APPROVED' }, headers)).status, request).toBe(400);
  await ask(`POST _test/inspection/${created.inspection_id}/approve`, {}, headers);
  const { body } = await ask<{ inspection_list: unknown[] }>('GET oms/inspection?garage_id=1&statuses=APPROVED', undefined, headers);
  expect(body.inspection_list).toContainEqual(expect.objectContaining({ inspection_id: created.inspection_id }));
  expect((await ask(`PUT oms/inspection/cancel/${created.inspection_id}`, undefined, headers)).status).toBe(400);
  // the customer has no phone number
  expect((await ask(`POST oms/inspection/notify/${created.inspection_id}`, {}, headers)).status).toBe(400);
});

/** A picture of one pixel with transparency. It is unreadable if its end is missing. */
const PIXEL = 'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

test("the customer gets a link to the inspection's document, which always shows the latest finished version", async () => {
  const upload = async (file_to_upload: string) =>
    (await ask<string>('POST document/image/upload?garage_id=1', { file_to_upload, extension: 'png' }, headers)).body;
  const [photo, damaged] = [await upload(PIXEL), await upload(PIXEL.slice(0, 60))];
  const { body: existing } = await ask<{ inspection_list: { customer_id: number; vehicle_id: number }[] }>(
    'GET oms/inspection?garage_id=1',
    undefined,
    headers,
  );
  const { customer_id, vehicle_id } = existing.inspection_list.find((inspection) => inspection.customer_id)!;
  const proposal = { item_type: 'SERVICE', item_id: 7, item_name: 'Brake pads', quantity: 2, estimated_cost: 1250.5 };
  const found = { task_desc: 'Brakes', value: 'red', garage_note: 'Worn', image_url: `${photo},${damaged}` };
  const sheet = (item: object, ids: object = {}) => ({
    garage_id: 1,
    status: 'CREATED',
    customer_id,
    vehicle_id,
    odometer_reading: 42_000,
    inspection_groups: [{ group_name: 'Wheels', inspection_task_requests: [{ ...found, ...ids, inspection_task_item_map: [item] }] }],
  });
  for (const quantity of [0, -2])
    expect((await ask('POST oms/inspection?garage_id=1', sheet({ ...proposal, quantity }), headers)).status).toBe(400);

  const notify = 'is_notification_required=true';
  type CreatedInspection = Inspection & { inspection_pdf: string; user_vehicle: { display_name: string } };
  const { body: created } = await ask<CreatedInspection>(`POST oms/inspection?garage_id=1&${notify}`, sheet(proposal), headers);
  const { inspection_id, inspection_pdf, user_vehicle } = created;
  const { body: outbox } = await ask<{ data: string }[]>('GET _test/outbox', undefined, headers);
  for (const words of [inspection_pdf, user_vehicle.display_name, 'Shree Ganesh Motors']) expect(outbox[0]!.data).toContain(words);

  const read = async () => (await app.inject({ url: new URL(inspection_pdf).pathname, headers })).rawPayload;
  const lines = linesOfPdf(await read());
  for (const line of [
    '42000 Km',
    'Brake pads Brakes 2 1,250.50 2,501.00',
    'Total 2,501.00',
    'Tax is added to the prices of services.',
    'Brakes Red Worn',
    `Brakes: ${damaged}`,
  ])
    expect(lines).toContain(line);
  expect(lines.join()).not.toContain(photo);
  expect((await read()).toString('latin1')).toContain('/Subtype /Image');

  const { task_id } = created.inspection_groups[0]!.inspection_tasks[0]!;
  const dearer = { inspection_task_item_map: [{ ...proposal, estimated_cost: 1300, is_approved: true }] };
  await ask(`PUT oms/inspection/task/${task_id}`, dearer, headers);
  expect(linesOfPdf(await read())).toContain('Brake pads Brakes Approved 2 1,300.00 2,600.00');
  const { body: again } = await ask<CreatedInspection>(`PUT oms/inspection/${inspection_id}`, { status: 'CREATED' }, headers);
  expect(again.inspection_pdf).toBe(inspection_pdf);
});

test('an inspection that has become an order keeps its status', async () => {
  const { body } = await ask<{ inspection_list: Inspection[] }>('GET oms/inspection?garage_id=1&statuses=CONVERTED', undefined, headers);
  const { inspection_id } = body.inspection_list[0]!;
  expect((await ask(`PUT oms/inspection/${inspection_id}`, { status: 'CREATED' }, headers)).status).toBe(400);
  expect((await ask(`PUT oms/inspection/cancel/${inspection_id}`, undefined, headers)).status).toBe(400);
  expect((await ask(`PUT oms/inspection/${inspection_id}`, { status: 'CONVERTED' }, headers)).status).toBe(200);
});
