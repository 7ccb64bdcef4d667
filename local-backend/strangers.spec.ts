import { beforeAll, expect, test } from 'vitest';
import { requests } from './domains';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();
type Row = Record<string, string | number>;

/** Returns one record of each type, as its own garage sees it. */
async function recordsOf(garage_id: number, headers: object) {
  const first = async (address: string, list: string) => {
    const { body } = await ask<Record<string, Row[]>>(`GET ${address}?garage_id=${garage_id}`, undefined, { ...headers });
    return body[list]![0]!;
  };
  return {
    customer: await first('customer/customer/search/v2', 'customer_list'),
    vehicle: await first('customer/customer/user_car/v3', 'user_vehicle_list'),
    order: await first('oms/order/search/v3', 'orders'),
    part: await first('oms/part/v3', 'part_response_list'),
    service: await first('oms/service/v2/lucene', 'service_response_list'),
    appointment: await first('oms/appointment', 'appointments'),
    servicePackage: await first('oms/service_package/v1', 'content'),
    vendor: await first('oms/garage_vendor/v2', 'garage_vendors'),
    expense: await first('oms/expense/v3', 'expenses'),
    code: await first('coupon/discount_code', 'discount_code_responses'),
  };
}
type Records = Awaited<ReturnType<typeof recordsOf>>;

let headers: Record<string, string>;
let own: Records;
let foreign: Records;
beforeAll(async () => {
  const abdullah = await signIn('abdullah', 'strangers');
  const anita = await signIn('anita', 'strangers');
  foreign = await recordsOf(3, abdullah.headers);
  own = await recordsOf(1, anita.headers);
  headers = { ...anita.headers, 'x-garage-id': '1' };
});

test('no request can read or change a record of another garage by its id', async () => {
  const ids = [foreign.customer['user_id'], foreign.vehicle['user_car_id'], foreign.order['order_id'], foreign.part['part_id']];
  const others = [foreign.appointment['appointment_id'], foreign.vendor['garage_vendor_id'], foreign.expense['expense_id']];
  const secrets = [foreign.customer['display_name'], foreign.vehicle['reg_number'], foreign.order['obfuscated_order_id']];
  const before = await ask('GET oms/order/search/v3?garage_id=3', undefined, (await signIn('abdullah', 'strangers')).headers);
  const byId = Object.keys(requests()).filter((address) => /:(?!g\b|group_id)/.test(address) && !/_test|auth/.test(address));
  expect(byId.length).toBeGreaterThan(80);
  for (const address of byId)
    for (const id of [...ids, ...others]) {
      const path = address.replace(/:\w+/g, (name) => (name === ':g' ? '1' : String(id)));
      const answer = await ask(path, address.startsWith('GET') ? undefined : { garage_id: 1, status: 'CANCELLED' }, headers);
      expect(answer.status, path).toBeLessThan(500);
      for (const secret of secrets) expect(JSON.stringify(answer.body), path).not.toContain(secret);
    }
  const after = await ask('GET oms/order/search/v3?garage_id=3', undefined, (await signIn('abdullah', 'strangers')).headers);
  expect(after.body).toEqual(before.body);
});

test('no record can refer to a record of another garage, not even in nested members', async () => {
  const { customer, vehicle, order, part, service, vendor, code } = foreign;
  const line = { quantity: 1, unit_price: 10 };
  const mine = { customer_id: own.customer['user_id'], order_type: 'REPAIR_ORDER' };
  const cases: [string, object][] = [
    ['POST oms/order/order', { ...mine, customer_id: customer['user_id'] }],
    ['POST oms/order/order', { ...mine, user_car_id: vehicle['user_car_id'] }],
    ['POST oms/order/order', { ...mine, discount_code_id: code['discount_code_id'] }],
    ['POST oms/order/order', { ...mine, parts_break_up: [{ ...line, part_id: part['part_id'] }] }],
    // an id that doesn't exist yet, but will belong to another garage's next record
    ['POST oms/order/order', { ...mine, insurance_company_id: 99_999_999 }],
    [`PUT oms/order/${own.order['order_id']}`, { customer_id: customer['user_id'] }],
    ['POST oms/appointment', { ...mine, vehicle_id: vehicle['user_car_id'] }],
    ['POST oms/appointment', { ...mine, other_service_ids: [service['service_id']] }],
    ['POST oms/appointment', { ...mine, other_parts_json: [{ id: part['part_id'], quantity: 1 }] }],
    ['POST oms/appointment', { ...mine, package_ids: [foreign.servicePackage['service_package_id']] }],
    ['POST customer/reminder', { customer_id: customer['user_id'], next_schedule: '2030-01-01T10:00:00' }],
    ['POST oms/order_internal_notes', { order_id: order['order_id'], order_note: 'x' }],
    ['POST oms/expense', { amount: 10, garage_vendor_id: vendor['garage_vendor_id'] }],
    ['POST customer/notification', { channels: ['SMS'], customer_id: customer['user_id'] }],
    ['POST oms/customer_amc_package', { services: [{ id: service['service_id'] }] }],
    [`GET oms/template/whatsapp?name=VEHICLE_READY&order_id=${order['order_id']}`, {}],
  ];
  for (const [address, body] of cases)
    expect(await ask(address, address.startsWith('GET') ? undefined : body, headers), JSON.stringify([address, body])).toMatchObject({
      status: 404,
    });
  expect(
    (
      await ask(
        'POST oms/appointment',
        { customer_id: mine.customer_id, other_parts_json: [{ id: own.part['part_id'], quantity: 1 }] },
        headers,
      )
    ).status,
  ).toBe(200);
});

test("profiles, stock and prices of garages in other groups can't be read", async () => {
  const abdullah = await signIn('abdullah', 'strangers');
  for (const address of ['GET customer/garage/3/group/1', `GET oms/stock/garage/3/group/1?part_id=${foreign.part['part_id']}`])
    expect((await ask(address, undefined, abdullah.headers)).status, address).toBe(400);
});

test("a stranger can't take over an account by adding it to a new garage, and staff can't take over a garage", async () => {
  const signUp = async (founder: typeof headers) => {
    const { status, body } = await ask<{ garage_id: number }>(
      'POST customer/garage/',
      { garage_name: 'Trap', country_code: 'IN' },
      founder,
    );
    if (status === 200) await ask('POST user_token/sign_up', { garage_id: body.garage_id }, founder);
    return { status, garage_id: body.garage_id };
  };
  const stranger = await signIn({ mobile_number: '9000000001' }, 'strangers');
  const { garage_id } = await signUp(stranger.headers);
  const rajesh = { mobile_number: '9845011223', country_phone_code: '91', roles: ['TECHNICIAN'] };
  const added = await ask('POST users/', { ...rajesh, garage_id }, stranger.headers);
  expect(added).toMatchObject({ status: 400, body: { message: 'This person also works in a garage that is not yours' } });

  const suresh = await signIn('suresh', 'strangers');
  expect((await signUp(suresh.headers)).status).toBe(400);

  // the owner of one branch can't sign in as the owner of both
  const { user_id } = await signIn('rajesh', 'strangers');
  expect((await ask('PUT customer/garage/user/update', { user_id, mobile_number: '9000000002' }, headers)).status).toBe(400);
});

test("other websites can't register a garage through a browser on this computer, because its owner could send mails", async () => {
  const stranger = await signIn({ mobile_number: '9000000005' }, 'strangers');
  const register = async (sender: object) =>
    (await ask('POST customer/garage', { garage_name: 'Trap', country_code: 'IN' }, { ...stranger.headers, ...sender })).status;
  expect(await register({ host: 'localhost:8100', origin: 'http://trap.example' })).toBe(400);
  // the website's own name points to this computer
  for (const host of ['trap.example:8100', 'trap.example.:8100'])
    expect(await register({ host, origin: `http://${host}` }), host).toBe(400);
  const byPicture = 'GET auth/g/otp/email?mobile_number=9000000006&country_phone_code=91&email=a@b.example';
  expect((await ask(byPicture, undefined, { 'sec-fetch-site': 'cross-site' })).status).toBe(400);
  expect(await register({ host: 'localhost:8100', origin: 'http://localhost:8100', 'sec-fetch-site': 'same-origin' })).toBe(200);
});

test('while registration is open, a garage can be registered under any name of this computer', async () => {
  const service = startForTest(undefined, undefined, { isRegistrationClosed: false });
  const { headers: stranger } = await service.signIn({ mobile_number: '9000000005' });
  const names = { host: 'pc.fritz.box:8100', origin: 'http://pc.fritz.box:8100' };
  expect((await service.ask('POST customer/garage', { garage_name: 'New' }, { ...stranger, ...names })).status).toBe(200);
});

test("users who work in no garage can't send messages", async () => {
  const stranger = await signIn({ mobile_number: '9000000003' }, 'strangers');
  const mail = { channels: ['EMAIL'], email: 'a@b.example', message: 'Please pay here' };
  expect((await ask('POST customer/notification', mail, headers)).status).toBe(200);
  expect((await ask('POST customer/notification', mail, stranger.headers)).status).toBe(400);
});

test('large request bodies are only accepted from signed-in users', async () => {
  const large = { extension: 'csv', file_to_upload: btoa(' '.repeat(100_000)) };
  const { authorization = '', ...anonymous } = headers;
  expect((await ask('POST document/image/upload', large, { ...anonymous, authorization })).status).toBe(200);
  expect((await ask('POST document/image/upload', large, anonymous)).status).toBe(401);
  for (const address of ['auth/g/otp', 'auth/g/otp/9000000004', 'outside/consent/x/allow', 'unknown'])
    expect((await ask(`POST ${address}`, large, anonymous)).status, address).toBe(413);
});

test('only owners and users of shared job boards can read pass codes', async () => {
  const codes = async (who: 'anita' | 'imran') => {
    const { headers } = await signIn(who, 'pass-codes');
    const { body } = await ask<{ pass_code?: string }[]>('GET customer/garage/user?garage_id=1', undefined, headers);
    return body.filter(({ pass_code }) => pass_code).length;
  };
  const all = await codes('anita');
  expect(all).toBeGreaterThan(5);
  expect(await codes('imran')).toBe(0);
  const anita = await signIn('anita', 'pass-codes');
  const { user_id } = await signIn('imran', 'pass-codes');
  await ask('PUT customer/garage/user/update', { user_id, roles: ['GROUP_TECHNICIAN'] }, anita.headers);
  expect(await codes('imran')).toBe(all);
});

test("requests with an empty plate or a folder's name don't reveal more than the pages show", async () => {
  const orders = async (plate: string) => {
    const query = new URLSearchParams({ garage_id: '1', reg_number: plate });
    return (await ask<{ orders: Row[] }>(`GET oms/order/search/group?${query}`, undefined, headers)).body.orders;
  };
  expect(await orders(String(own.vehicle['reg_number']))).not.toEqual([]);
  for (const plate of ['', ' ']) expect(await orders(plate)).toEqual([]);

  const png = Buffer.from('89504e470d0a1a0a', 'hex').toString('base64');
  const { body: picture } = await ask<string>('POST document/image/upload', { extension: 'png', file_to_upload: png }, headers);
  const pdf = Buffer.from('%PDF-1.4').toString('base64');
  await ask('POST document/image/upload', { extension: 'pdf', file_to_upload: pdf }, headers);
  const { body: stored } = await ask<{ Key: string }[]>('GET document/image/list?prefix=1/', undefined, headers);
  expect(stored.map(({ Key }) => Key)).toEqual(['1/', picture.replace(/^.*\/files\//, '')]);
});
