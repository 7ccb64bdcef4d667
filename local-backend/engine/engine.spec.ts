import { expect, test } from 'vitest';
import { startForTest } from './testing';

const { app, ask, signIn } = startForTest();
const tagOf = (name: string) => ({ tag_name: name, tag_color: '#000', tag_type: 'ORDER' });

test('a change keeps missing members, deletes those that are null, and ignores ids in the body', async () => {
  const { headers } = await signIn('rajesh', 'merge');
  const inGarage = { ...headers, 'x-garage-id': '1' };
  const { body: tag } = await ask('POST oms/tags', { ...tagOf('Warranty'), tag_id: 99, tag_description: 'x' }, inGarage);
  expect(tag).toMatchObject({ tag_name: 'Warranty', garage_id: 1, created_by_name: 'Rajesh Kulkarni' });
  expect(tag['tag_id']).not.toBe(99);
  const changed = await ask(
    `PUT oms/tags/${tag['tag_id'] as number}`,
    { tag_name: 'Claim', tag_description: null, created_at: null },
    headers,
  );
  expect(changed.body).toMatchObject({ tag_id: tag['tag_id'], tag_name: 'Claim', tag_color: '#000', created_at: tag['created_at'] });
  expect(changed.body).not.toHaveProperty('tag_description');
});

test('a change is refused if somebody else has changed the record since it was read, unless the request has no `updated_at`', async () => {
  const { headers } = await signIn('rajesh', 'meanwhile');
  const inGarage = { ...headers, 'x-garage-id': '1' };
  const { body: created } = await ask<{ tag_id: number; updated_at: string }>('POST oms/tags', tagOf('Warranty'), inGarage);
  const change = (updated_at?: string) =>
    ask<{ updated_at: string }>(`PUT oms/tags/${created.tag_id}`, { ...tagOf('Claim'), updated_at }, inGarage);

  const { body: first } = await change(created.updated_at);
  const { body: second } = await change(first.updated_at);
  expect(new Set([created, first, second].map(({ updated_at }) => updated_at)).size).toBe(3);
  expect((await change(first.updated_at)).status).toBe(412);
  expect((await change()).status).toBe(200);
  expect((await change(second.updated_at)).status).toBe(412);
});

test('in test mode, requests with unknown or missing members are refused and change nothing', async () => {
  const { headers } = await signIn('rajesh', 'slips');
  const send = (address: string, body: unknown) => ask<{ message: string }>(address, body, { ...headers, 'x-garage-id': '1' });
  const tags = async () => (await ask<unknown[]>('GET oms/tags/all?garage_id=1', undefined, headers)).body.length;
  const before = await tags();
  expect(await send('POST oms/tags', { ...tagOf('Claim'), colour: '#000' })).toMatchObject({
    status: 400,
    body: { message: 'Unknown members: colour' },
  });
  expect((await send('POST oms/tags', { tag_name: 'Claim' })).body.message).toBe('The tag needs its tag color');
  expect(await tags()).toBe(before);
  const { body: stored } = await send('POST oms/tags', tagOf('Claim'));
  const { tag_id } = stored as unknown as { tag_id: number };
  expect((await send(`PUT oms/tags/${tag_id}`, stored)).status).toBe(200);
});

test.each([
  ['accepts a change with only what the user typed', { tag_name: 'Claim' }, true],
  ['refuses a change that also contains unchanged members', tagOf('Claim'), false],
  ['accepts unchanged members together with the `updated_at` that was read', { ...tagOf('Claim'), updated_at: 'read' }, true],
  ['accepts unchanged members if `updated_at` is null, which overwrites changes by others', { ...tagOf('Claim'), updated_at: null }, true],
  ['accepts a change with only unchanged members', tagOf('Warranty'), true],
])('test mode %s', async (_, change, isAccepted) => {
  const { headers } = await signIn('rajesh', 'typed');
  const onPage = { ...headers, 'x-garage-id': '1', 'page-url': 'http://localhost/garage-tags' };
  const { tag_id, updated_at } = (await ask<{ tag_id: number; updated_at: string }>('POST oms/tags', tagOf('Warranty'), onPage)).body;
  const read = 'updated_at' in change && change.updated_at ? { updated_at } : {};
  expect((await ask(`PUT oms/tags/${tag_id}`, { ...change, ...read }, onPage)).status).toBe(isAccepted ? 200 : 400);
});

test.each([
  ['', { number: 0, size: 10, first: true, last: false, total_pages: 3, total_elements: 23 }, 10],
  ['&page_number=2', { number: 2, first: false, last: true }, 3],
  ['&page=9', { number: 9, last: true }, 0],
  ['&page_size=50', { size: 50, last: true, total_pages: 1 }, 23],
  ['&search_string=', { total_elements: 23 }, 10],
  ['&search_string=null', { total_elements: 0, total_pages: 0, first: true, last: true }, 0],
])('lists are divided into pages and filtered: "%s"', async (query, expected, length) => {
  const { headers } = await signIn('rajesh', 'pages');
  const { body: before } = await ask<{ total_elements: number }>('GET oms/expense/head/v2?garage_id=1', undefined, headers);
  for (let index = before.total_elements; index < 23; index++)
    await ask('POST oms/expense/head', { garage_id: 1, expense_head_name: `Head ${index}` }, headers);
  const { body } = await ask<{ content: unknown[] }>(`GET oms/expense/head/v2?garage_id=1${query}`, undefined, headers);
  expect(body).toMatchObject(expected);
  expect(body.content).toHaveLength(length);
});

test('a search finds any part of a text in upper or lower case, exact matches first', async () => {
  const { headers } = await signIn('rajesh', 'search');
  for (const expense_head_name of ['Rent of tools', 'Parking'])
    await ask('POST oms/expense/head', { garage_id: 2, expense_head_name }, headers);
  const { body } = await ask<{ content: { expense_head_name: string }[] }>(
    'GET oms/expense/head/v2?garage_id=2&search_string=rENT',
    undefined,
    headers,
  );
  expect(body.content.map((head) => head.expense_head_name)).toEqual(['RENT', 'Rent of tools']);
});

test("users can't access records of other garages, neither by the garage's id nor by the record's", async () => {
  const abdullah = await signIn('abdullah', 'reach');
  const anita = await signIn('anita', 'reach');
  const { body: tag } = await ask('POST oms/tags', { ...tagOf('Ours'), garage_id: 3 }, abdullah.headers);
  expect(tag).toHaveProperty('tag_id');
  expect((await ask('GET oms/tags/all?garage_id=3', undefined, anita.headers)).status).toBe(400);
  expect((await ask('GET customer/garage/2', undefined, anita.headers)).status).toBe(400);
  expect((await ask(`DELETE oms/tags/${tag['tag_id'] as number}`, undefined, anita.headers)).status).toBe(404);
  const branches = await ask<unknown[]>('GET customer/garage/1/group/1', undefined, anita.headers);
  expect(branches.body).toMatchObject([{ garage_id: 4 }, { garage_id: 2 }]);
});

test('without a valid token, only sign-in and general lists such as countries are available', async () => {
  expect(await ask('GET oms/tags/all?garage_id=1')).toMatchObject({ status: 401, body: { status: 401, message: 'Unauthorized' } });
  for (const address of ['country', 'currency/all', 'language/all/', '/time_zone']) expect((await ask(`GET ${address}`)).status).toBe(200);
  const { headers } = await signIn('rajesh', 'expired');
  await ask('POST _test/expire', {}, headers);
  expect((await ask('GET oms/tags/all?garage_id=1', undefined, headers)).status).toBe(401);
});

test('each test space has separate data', async () => {
  const [one, other] = await Promise.all([signIn('rajesh', 'one'), signIn('rajesh', 'other')]);
  const tags = async (headers: typeof one.headers) =>
    (await ask<unknown[]>('GET oms/tags/all?garage_id=1', undefined, headers)).body.length;
  const before = await tags(other.headers);
  await ask('POST oms/tags', { ...tagOf('Mine'), garage_id: 1 }, one.headers);
  expect([await tags(one.headers), await tags(other.headers)]).toEqual([before + 1, before]);
});

test('a test can make the next requests fail', async () => {
  const { headers } = await signIn('rajesh', 'faults');
  await ask('POST _test/fail', { method: 'PUT', path: 'oms/tags/:id', times: 2, status: 500, message: 'Out of order' }, headers);
  const statuses = [];
  for (let time = 0; time < 3; time++) statuses.push((await ask('PUT oms/tags/1', {}, headers)).status);
  expect(statuses).toEqual([500, 500, 404]);
});

test("uploaded pictures are returned unchanged, markup is refused, and paths outside the folder aren't found", async () => {
  const { headers } = await signIn('rajesh', 'files');
  const picture = Buffer.from('\xff\xd8\xff picture', 'latin1');
  const store = (bytes: Buffer, extension: string) =>
    ask<string>('POST document/image/upload', { garage_id: 1, extension, file_to_upload: bytes.toString('base64') }, headers);
  const { body: address } = await store(picture, 'jpeg');
  expect(address).toMatch(/\/files\/1\/[\w-]{36}\/photo_\d{13}\.jpeg$/);
  const back = await app.inject({ url: new URL(address).pathname, headers });
  expect(back.rawPayload.equals(picture)).toBe(true);
  expect(back.headers).toMatchObject({ 'content-type': 'image/jpeg', 'x-content-type-options': 'nosniff' });
  expect((await store(Buffer.from('<script>alert(1)</script>'), 'png')).status).toBe(400);
  expect((await app.inject({ url: '/files/..%2f..%2fpackage.json', headers })).statusCode).toBe(404);
});

test("a picture keeps its link if the service's address changes while the page is open", async () => {
  const garage = startForTest(undefined, undefined, { address: 'https://garage.example' });
  const headers = { ...(await garage.signIn('anita')).headers, host: 'localhost:8100' };
  const ref_image_link = 'http://localhost:8100/files/1/photo.png,https://garage.example/files/1/photo.png';
  const { body } = await garage.ask('POST oms/expense', { garage_id: 1, amount: 5, expense_head: 'RENT', ref_image_link }, headers);
  const link = 'https://garage.example/files/1/photo.png';
  expect(body).toMatchObject({ ref_image_link: `${link},${link}` });
});
