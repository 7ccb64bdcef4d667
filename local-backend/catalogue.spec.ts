import { expect, test } from 'vitest';
import { startForTest } from './engine/testing';

interface Part {
  part_id: number;
  count?: number;
}
interface Parts {
  part_response_list: Part[];
  total_elements: number;
}
const { ask, signIn } = startForTest();
const { headers } = await signIn('rajesh');
const get = async <T>(address: string) => (await ask<T>(`GET ${address}`, undefined, headers)).body;
const ids = (parts: Part[]) => parts.map(({ part_id }) => part_id);

test('the parts that the garage uses most are recommended first', async () => {
  const { part_response_list: parts } = await get<Parts>('oms/part_recommendation?garage_id=1');
  const { orders } = await get<{ orders: { parts_break_up?: Part[] }[] }>('oms/order/search/v3?garage_id=1&page_size=1000');
  const used = orders.flatMap(({ parts_break_up = [] }) => ids(parts_break_up));
  const times = (id: number) => used.filter((value) => value === id).length;
  expect(parts.map(({ count }) => count)).toEqual(ids(parts).map(times));
  expect(parts[0]?.count).toBe(Math.max(...new Set(used.map(times))));
});

test('parts with a price agreed with the vendor are listed separately from the others', async () => {
  const { garage_vendor_id: vendor_id } = (await ask('POST oms/garage_vendor', { garage_id: 1, vendor_name: 'Metro Spares' }, headers))
    .body;
  const all = await get<Parts>('oms/part/v3?garage_id=1');
  const [part_id] = ids(all.part_response_list);
  const agree = (purchase_price: number) =>
    ask('POST oms/vendor_price', { garage_ids: [1], vendor_price_dto: [{ part_id, vendor_id, purchase_price }] }, headers);
  await agree(90);
  await agree(80);
  const hook = await ask<Part>('POST oms/part', { garage_id: 1, part_name: 'Tow hook' }, headers);
  await ask('POST oms/stock', { garage_id: 1, part_id: hook.body.part_id, running_stock: 4 }, headers);

  const query = `garage_id=1&vendor_id=${String(vendor_id)}`;
  expect(await get(`oms/vendor_price?${query}`)).toMatchObject({
    content: [{ purchase_price: 80, part_response: { part_id } }],
    total_elements: 1,
  });
  const others = await get<Parts>(`oms/part/other/vendor?${query}`);
  expect(others.total_elements).toBe(all.total_elements);
  expect(ids(others.part_response_list)).not.toContain(part_id);
  const found = await get<Parts>(`oms/part/other/vendor?${query}&part_name=Tow%20hook`);
  expect(found.part_response_list).toMatchObject([{ stock_master: { running_stock: 4 } }]);
});

test('a name or number of a service counts as taken until the service is deleted', async () => {
  const service = { garage_id: 1, service_name: 'Hinge oiling ', service_number: 'H-1', vehicles: [{ brand_id: 1 }], is_generic: false };
  const { service_id } = (await ask<{ service_id: number }>('POST oms/service', service, headers)).body;
  const present = (query: string) => get<boolean>(`oms/service/present?garage_id=1&service_name=${query}`);
  const found = ['hinge%20OILING', 'Other&service_number=h-1', 'Hinge', 'Other&service_number=H'];
  expect(await Promise.all(found.map(present))).toEqual([true, true, false, false]);
  expect(await get(`oms/service/${service_id}/vehicles`)).toEqual([{ brand_id: 1 }]);

  await ask(`PUT oms/service/${service_id}`, { ...service, active: false }, headers);
  expect(await present('Hinge%20oiling')).toBe(false);
  expect(await get('oms/service/v2/lucene?garage_id=1&service_name=hinge')).toMatchObject({ total_elements: 0 });
  expect(await get(`oms/service/all?service_ids=${service_id}`)).toMatchObject([{ service_id, active: false }]);
});

test("a part doesn't count as its own duplicate, and its initial stock can only be set once", async () => {
  const { part_id } = (await ask<Part>('POST oms/part', { garage_id: 1, part_name: 'Klaxon', is_generic: true }, headers)).body;
  expect(await get('oms/part/present?garage_id=1&part_name=klaxon')).toBe(true);
  expect(await get(`oms/part/present?garage_id=1&part_name=klaxon&part_id=${part_id}`)).toBe(false);

  const begin = (running_stock: number) => ask('POST oms/stock', { garage_id: 1, part_id, running_stock }, headers);
  expect([(await begin(5)).status, (await begin(7)).status]).toEqual([200, 400]);
  expect(await get(`oms/stock?garage_id=1&part_ids=${part_id}`)).toMatchObject([{ running_stock: 5 }]);
});

test.each([
  ['part', { part_name: 'Horn', mrp: -20 }],
  ['part', { part_name: 'Horn', purchase_price: '-1' }],
  ['service', { service_name: 'Wash', price: -20 }],
])('a %s with %j is refused', async (kind, input) => {
  expect((await ask(`POST oms/${kind}`, { garage_id: 1, ...input }, headers)).status).toBe(400);
});

test.each([
  ['manufacturer', 'manufacturer_name', 'manufacturer_id'],
  ['servicePackageCategory', 'category_name', 'category_code'],
  ['tax_category', 'tax_name', 'tax_category_id'],
])("two records can't have the same name: %s", async (address, name, id) => {
  const store = async (path: string, value: string) => (await ask(path, { garage_id: 1, active: true, [name]: value }, headers)) as never;
  const created: { status: number; body: Record<string, unknown> } = await store(`POST oms/${address}`, 'Tunga');
  await store(`POST oms/${address}`, 'Kaveri');
  expect(await store(`POST oms/${address}`, ' tunga')).toMatchObject({ status: 400 });
  const itself = `PUT oms/${address}/${String(created.body[id])}`;
  expect(await store(itself, 'Kaveri')).toMatchObject({ status: 400 });
  expect(await store(itself, 'TUNGA')).toMatchObject({ status: 200 });
});
