import { afterAll, expect, test } from 'vitest';
import { requests } from './domains';
import { createServer } from './server';
import { people } from './sample/people';
import { SMALL_SIZES } from './sample/sizes';

// not in test mode, which refuses more requests
const printed: string[] = [];
const print = (line: string) => void printed.push(line);
const app = createServer({ dataFile: ':memory:', appFolder: 'dist/none', print, sizes: SMALL_SIZES });
afterAll(() => app.close());

async function send(address: string, body?: unknown, headers: Record<string, string> = {}) {
  const [method, path] = address.split(' ');
  const answer = await app.inject({
    method: method as 'POST',
    url: `/api/${path}`,
    headers: { 'content-type': 'application/json', 'x-garage-id': '1', ...headers },
    payload: JSON.stringify(body),
  });
  return { address, status: answer.statusCode, text: answer.body };
}

const phone = { mobile_number: people.anita.mobile_number, country_phone_code: '91' };
await send('POST auth/g/otp', phone);
const otp = printed.at(-1)!.split(': ')[1];
const signedIn = await send(`POST auth/g/otp/${phone.mobile_number}`, { ...phone, otp });
const headers = { authorization: `Bearer ${(JSON.parse(signedIn.text) as { access_token: string }).access_token}` };

const addresses = Object.keys(requests())
  .filter((address) => !address.includes('auth/'))
  .map((address) => address.replace(/:\w+/g, '1'));
const times = 'date from to date_from date_to next_schedule appointment_date start_time end_time';
const noDates = Object.fromEntries(times.split(' ').map((name) => [name, 'soon']));

test.each([
  ['without a body', undefined, ''],
  ['with an empty body', {}, ''],
  ['with a list that contains null', [null], ''],
  ['with invalid dates', noDates, `?${new URLSearchParams(noDates)}`],
])('no request %s causes a server error', async (_, body, query) => {
  const answers = [];
  for (const address of addresses) answers.push(await send(address + query, address.startsWith('GET') ? undefined : body, headers));
  expect(answers.filter(({ status }) => status >= 500)).toEqual([]);
});

// the accepted requests only read, or have no required members
test("records can't be created without their required members", async () => {
  const creating = addresses.filter((address) => /^POST (customer|oms|coupon|token|admin)\//.test(address));
  const accepted = [];
  for (const address of creating) if ((await send(address, {}, headers)).status === 200) accepted.push(address);
  expect(accepted).toMatchInlineSnapshot(`
    [
      "POST customer/garage/1/extra_information",
      "POST customer/garage/1/property/v1/bulk",
      "POST customer/search",
      "POST customer/qr_code/bulk",
      "POST oms/payment/garage/1",
      "POST oms/shift/module",
      "POST oms/vendor_price",
      "POST oms/stock_audit",
      "POST coupon/discount_code/promotion/suggest",
      "POST customer/reminder/setting",
      "POST customer/notification",
      "POST oms/tally",
      "POST oms/tally/receipt",
      "POST oms/tally/expense",
    ]
  `);
});
