import { expect, test } from 'vitest';
import { startForTest } from './engine/testing';

interface Package {
  service_package_id: number;
  service_package_name: string;
  vehicles: { model_id: number }[];
}
const { ask, signIn } = startForTest();
const { headers } = await signIn('anita');
const listed = async (filter: string) =>
  (await ask<{ content: Package[] }>(`GET oms/service_package/v1?garage_id=1&${filter}`, undefined, headers)).body.content;
const names = (packages: Package[]) => packages.map(({ service_package_name }) => service_package_name);

test('a package lists the ids of its items, and keeps its stored lines if the request has null', async () => {
  const [{ service_id }] = (
    await ask<{ service_response_list: [{ service_id: number }] }>('GET oms/service/v2/lucene?garage_id=1', undefined, headers)
  ).body.service_response_list;
  const line = { service_id, service_name: 'Wash', quantity: 2, unit_price: 100, price: 200 };
  const input = { garage_id: 1, service_package_name: 'Wash twice', is_doorstep: true, active: true, generic: true, mrp: 180 };
  const lists = { services_list: [service_id], parts_list: [], services_json: [line], parts_json: [] };
  const { body: created } = await ask<Package>('POST oms/service_package', { ...input, ...lists }, headers);
  expect(created).toMatchObject({ doorstep: true, service_ids_list: [service_id], part_ids_list: [], services_json: [line] });

  const off = { ...input, active: false, services_json: null, parts_json: null };
  await ask(`PUT oms/service_package/${created.service_package_id}`, off, headers);
  expect((await listed('active=false'))[0]).toMatchObject({ service_package_id: created.service_package_id, services_json: [line] });
  expect(names(await listed('active=true'))).not.toContain('Wash twice');
});

test('a package for a vehicle class is only offered for models of this class', async () => {
  const all = await listed('active=true');
  const { vehicles, service_package_name } = all.find((item) => item.vehicles.length)!;
  const { body: models } = await ask<{ model_id: number; brand_id: number }[]>('GET user/vehicle/model/car/all', undefined, headers);
  const matchingIds = new Set(vehicles.map(({ model_id }) => model_id));
  const offeredFor = ({ model_id, brand_id }: (typeof models)[0]) => listed(`active=true&model_id=${model_id}&brand_id=${brand_id}`);
  expect(names(await offeredFor(models.find(({ model_id }) => matchingIds.has(model_id))!))).toContain(service_package_name);
  expect(names(await offeredFor(models.find(({ model_id }) => !matchingIds.has(model_id))!))).not.toContain(service_package_name);
});

test("a package needs a type of its own garage, and default types can't be changed", async () => {
  const { body: types } = await ask<{ category_code: string; default: boolean }[]>(
    'GET oms/servicePackageCategory?garage_id=1',
    undefined,
    headers,
  );
  const { body: foreign } = await ask<typeof types>(
    'GET oms/servicePackageCategory?garage_id=3',
    undefined,
    (await signIn('abdullah')).headers,
  );
  const withType = (package_type: string) =>
    ask('POST oms/service_package', { garage_id: 1, service_package_name: 'Typed', package_type }, headers);
  expect((await withType(types[0]!.category_code)).status).toBe(200);
  expect((await withType(foreign[0]!.category_code)).status).toBe(404);

  const input = types.find((type) => type.default)!;
  expect((await ask(`PUT oms/servicePackageCategory/${input.category_code}`, { category_name: 'Mine' }, headers)).status).toBe(400);
});
