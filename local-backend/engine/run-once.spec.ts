import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startForTest } from './testing';

const tagOf = (tag_name: string) => ({ garage_id: 1, tag_name, tag_color: '#000', tag_type: 'ORDER' });

test('a repeated request with an idempotency key creates one record, and is refused if its content has changed', async () => {
  const { ask, signIn } = startForTest();
  const [rajesh, anita] = await Promise.all([signIn('rajesh', 'marks'), signIn('anita', 'marks')]);
  const create = (name: string, idempotencyKey?: string, { headers } = rajesh, address = 'POST oms/tags') =>
    ask(address, tagOf(name), { ...headers, ...(idempotencyKey && { 'idempotency-key': idempotencyKey }) });
  const count = async () => (await ask<unknown[]>('GET oms/tags/all?garage_id=1', undefined, rajesh.headers)).body.length;
  const before = await count();

  const first = await create('Warranty', 'a');
  expect(await create('Warranty', 'a')).toEqual({ ...first, headers: expect.anything() as unknown });
  expect(await create('Claim', 'a')).toMatchObject({ status: 409, body: { status: 409, stored: first.body } });
  expect(await count()).toBe(before + 1);
  await create('Warranty', 'b');
  await create('Warranty');
  await create('Warranty', 'a', anita);
  expect(await count()).toBe(before + 4);
  expect((await create('Warranty', 'a', rajesh, 'POST customer/tag')).body['tag_id']).not.toBe(first.body['tag_id']);
});

test('requests that failed, only read or set a value can be repeated with the same idempotency key', async () => {
  const { ask, signIn } = startForTest();
  const { headers } = await signIn('rajesh', 'again');
  const headersWithKey = { ...headers, 'idempotency-key': 'a' };
  expect((await ask('POST oms/tags', { ...tagOf('Late'), garage_id: 3 }, headersWithKey)).status).toBe(400);
  expect((await ask('POST oms/tags', tagOf('Late'), headersWithKey)).status).toBe(200);

  const [{ user_id }] = (
    await ask<[{ user_id: number }]>('GET customer/customer/search/v3?garage_id=1&search_string=a', undefined, headers)
  ).body;
  const names = async () =>
    (await ask<{ display_name: string }[]>('POST customer/customer/all', [user_id], headersWithKey)).body[0]!.display_name;
  await names();
  await ask(`PUT customer/customer/${user_id}`, { display_name: 'Changed since' }, headers);
  expect(await names()).toBe('Changed since');

  const property = (property_value: string) =>
    ask(
      'POST customer/garage/1/property/v1',
      { property_name: 'loyalty', property_value },
      { ...headers, 'idempotency-key': property_value },
    );
  await property('true');
  const set = (property_value: string) =>
    ask('POST customer/garage/1/property/v1', { property_name: 'loyalty', property_value }, headersWithKey);
  await set('false');
  expect((await set('true')).body).toMatchObject({ property_value: 'true' });
});

test("a client that didn't get the response can correct its change, unless somebody else has changed the record since", async () => {
  const { ask, signIn } = startForTest();
  const { headers } = await signIn('rajesh', 'rows');
  const { body: tag } = await ask<{ tag_id: number; updated_at: string }>('POST oms/tags', tagOf('Warranty'), headers);
  const write = (tag_name: string, idempotencyKey?: string) =>
    ask(
      `PUT oms/tags/${tag.tag_id}`,
      { tag_name, updated_at: idempotencyKey && tag.updated_at },
      { ...headers, 'idempotency-key': idempotencyKey ?? 'other' },
    );
  expect((await write('Claim', 'a')).status).toBe(200);
  expect((await write('Claims', 'b')).status).toBe(412);
  expect((await write('Claims', 'a')).status).toBe(200);
  await write('Taxi');
  expect((await write('Claims', 'a')).status).toBe(412);
});

test('idempotency keys are remembered after a restart', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'velmora-'));
  try {
    const ids = [];
    for (let start = 0; start < 2; start++) {
      const { app, ask, signIn } = startForTest(undefined, join(folder, 'data.db'));
      const { headers } = await signIn('rajesh', '');
      ids.push((await ask('POST oms/tags', tagOf('Warranty'), { ...headers, 'idempotency-key': 'a' })).body['tag_id']);
      await app.close();
    }
    expect(ids[0]).toBeTypeOf('number');
    expect(ids[1]).toBe(ids[0]);
  } finally {
    rmSync(folder, { recursive: true });
  }
});
