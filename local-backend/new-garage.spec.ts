import { expect, test } from 'vitest';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();

const LISTS = [
  'oms/service/v2/lucene',
  'oms/part/v3',
  'oms/unit',
  'oms/warranty',
  'oms/expense/head/v2',
  'oms/tags/all',
  'oms/checklist/v2',
  'oms/servicePackageCategory',
  'oms/order_sub_status/all',
  'oms/cancel_reason',
  'oms/recommendation_master',
];
const NAMED = /_name$|^(\d+|name|reason|unit|task_desc|options|check_list_type|warranty_description)$/;

/** All names in the lists of a new garage with this language. */
async function namesIn(language_code: string, type = 'CAR'): Promise<string[]> {
  const { headers } = await signIn({ mobile_number: '9900112233' }, language_code);
  const { body: garage } = await ask('POST customer/garage', { garage_name: 'Lakeview', country_code: 'IN', language_code, type }, headers);
  const garage_id = garage['garage_id'] as number;
  await ask('POST user_token/sign_up', { garage_id }, headers);
  const names: string[] = [];
  for (const list of LISTS) {
    const { body, status } = await ask(`GET ${list}?garage_id=${garage_id}&page_size=100`, undefined, headers);
    expect(status, list).toBe(200);
    const before = names.length;
    JSON.stringify(body, (member, value: unknown) => {
      if (NAMED.test(member) && typeof value === 'string' && !member.startsWith('created_by')) names.push(value);
      return value;
    });
    expect(names.length, list).toBeGreaterThan(before);
  }
  return names;
}

test.each(['ar', 'sp'])(
  'a new garage with the language "%s" gets translated lists, except for names that the code looks up',
  async (code) => {
    const english = new Set(await namesIn('en'));
    expect((await namesIn(code)).filter((name) => english.has(name))).toEqual(['PART PURCHASE', 'ORDER', 'ORDER']);
  },
);

test('a new motorcycle garage gets parts and services for motorcycles instead of those for cars', async () => {
  const names = await namesIn('en', 'BIKE');
  expect(names).toEqual(expect.arrayContaining(['Drive chain', 'Chain adjustment', 'Oil change']));
  for (const name of ['Wheel alignment', 'Wiper blade', 'Wipers']) expect(names).not.toContain(name);
});
