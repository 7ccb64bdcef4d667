/*
 * Exercises how the backend stores the categories of parts and services: which names it accepts,
 * how categories nest, and what renaming or deleting one does. Everything goes through requests
 * for garage 1 with one set of headers. Each test creates the categories it needs, keeps the
 * returned ids and uses them in later requests, so the steps within a test depend on their order.
 */
import { expect, test } from 'vitest';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();
// like the app, names the current garage in a header
const headers = { ...(await signIn('rajesh')).headers, 'x-garage-id': '1' };
const get = async <T>(address: string) => (await ask<T>(`GET ${address}`, undefined, headers)).body;

test("two categories of the same type can't have the same name, even on different levels", async () => {
  const send = (request: string, body: object) => ask<{ component_category_id: number }>(request, { garage_id: 1, ...body }, headers);
  const create = (component_category_name: string, type = 'PART', parent_id?: number) =>
    send('POST oms/component_category/v1', { component_category_name, parent_id, type });
  const rename = ({ component_category_id }: { component_category_id: number }, component_category_name: string) =>
    send(`PUT oms/component_category/${component_category_id}`, { component_category_name });
  const [hoses, clips] = [(await create('Hoses')).body, (await create('Clips')).body];
  expect((await create('Hoses', 'SERVICE')).status).toBe(200);
  // Neither the lower case nor the space at the end makes this a new name, and a different parent
  // doesn't help either: it still clashes with "Hoses" on the top level.
  expect((await create('hoses ', 'PART', clips.component_category_id)).status).toBe(400);
  expect((await rename(clips, 'Hoses')).status).toBe(400);
  // A category mustn't clash with itself, or nobody could change the capitals of its name.
  expect((await rename(hoses, 'HOSES')).status).toBe(200);
});

test('categories form a tree, and renaming a category also changes it in its parts', async () => {
  const create = async (component_category_name: string, parent_id: number | null, type = 'PART') =>
    (await ask('POST oms/component_category/v1', { garage_id: 1, component_category_name, parent_id, type }, headers)).body[
      'component_category_id'
    ] as number;
  const lights = await create('Lights', null);
  const bulbs = await create('Bulbs', lights);
  // This namesake of the other type has to survive the renaming below unchanged.
  await create('Bulbs', null, 'SERVICE');
  // Items refer to their category by name, not by id, so a renaming has to reach the stored items
  // too.
  const item = { garage_id: 1, is_generic: true, vehicles: [], component_category: 'Bulbs' };
  await ask('POST oms/part', { ...item, part_name: 'Fog bulb', type: 'PART' }, headers);
  await ask('POST oms/service', { ...item, service_name: 'Bulb change' }, headers);

  // Lights still contains Bulbs, so it can't be deleted.
  expect(await ask(`DELETE oms/component_category/${lights}`, undefined, headers)).toMatchObject({ status: 400 });
  await ask(`PUT oms/component_category/${bulbs}`, { component_category_name: 'Lamps' }, headers);
  const found = async (address: string) =>
    (await get<{ total_elements: number }>(`${address}garage_id=1&category_name=Lamps`)).total_elements;
  // The part moved to the new name, while the service stays in the SERVICE category "Bulbs".
  expect([await found('oms/part/v3?'), await found('oms/service/v2/lucene?')]).toEqual([1, 0]);

  const tree = async () =>
    (await get<{ component_category_id: number }[]>('oms/component_category/v1?garage_id=1&type=PART')).find(
      ({ component_category_id }) => component_category_id === lights,
    );
  expect(await tree()).toMatchObject({ sub_category_list: [{ component_category_id: bulbs, component_category_name: 'Lamps' }] });
  expect(await ask(`DELETE oms/component_category/${bulbs}`, undefined, headers)).toMatchObject({ status: 200 });
  // Without children the member is missing altogether; it isn't an empty list.
  expect(await tree()).not.toHaveProperty('sub_category_list');
});
