/*
 * Checks the prices agreed with a customer through requests to a service started for the test. The
 * tests share one customer, one service and the stored agreements, and their order matters: the
 * first leaves a single agreement at 80, which the second hides and shows again.
 */
import { describe, expect, test } from 'vitest';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();
const { headers } = await signIn('rajesh');
const get = async <T>(address: string) => (await ask<T>(`GET ${address}`, undefined, headers)).body;

describe('prices agreed with a customer', async () => {
  const { customer_list } = await get<{ customer_list: { user_id: number }[] }>('customer/customer/search/v2?garage_id=1');
  const [customer_id, other] = customer_list.map(({ user_id }) => user_id) as [number, number];
  const servicesFor = async (who = '') =>
    (await get<{ service_response_list: { service_id: number; price: number }[] }>(`oms/service/v2/lucene?garage_id=1${who}`))
      .service_response_list;
  // Asked for without a customer, so this is the list price that the agreed one is compared with.
  const { service_id, price } = (await servicesFor())[0]!;
  // The defaults make a valid agreement at 80, so a case names only what it changes.
  const agree = (agreement: object, address = 'POST oms/service_customer_price') =>
    ask(address, [{ garage_id: 1, customer_id, service_id, price: 80, ...agreement }], headers);
  const agreements = async () =>
    (await get<{ content: object[] }>(`oms/service_customer_price?customer_id=${customer_id}&garage_id=1&page=0`)).content;

  test('apply to this customer only, and a new price replaces the previous one', async () => {
    await agree({ price: 90 });
    await agree({ price: 80 });
    expect(await agreements()).toMatchObject([{ price: 80, service_response: { service_id, price } }]);
    const [theirs, others, listed] = await Promise.all([`&customer_id=${customer_id}`, `&customer_id=${other}`, ''].map(servicesFor));
    // Only the first list, asked for with the customer, has the agreed 80. Another customer and no
    // customer both get the list price.
    expect([theirs, others, listed].map((services) => services![0]!.price)).toEqual([80, price, price]);
  });

  test('are hidden while their part or service is inactive', async () => {
    const turn = (active: boolean) => ask(`PUT oms/service/${service_id}`, { garage_id: 1, active }, headers);
    await turn(false);
    expect(await agreements()).toEqual([]);
    await turn(true);
    // The agreement comes back without being agreed again, so it was hidden and not deleted.
    expect(await agreements()).toHaveLength(1);
  });

  // The last case sends the id of a service as `part_id` to the address for parts, where no part
  // has it.
  test.each([
    ['no price', { price: null }, 400],
    ['a price below 0', { price: -1 }, 400],
    ['a text instead of an amount', { price: 'much' }, 400],
    ['no customer', { customer_id: null }, 404],
    ["another garage's customer", { customer_id: 'foreign' }, 404],
    ["another garage's service", { service_id: 'foreign' }, 404],
    ['a service for a part', { part_id: service_id }, 404, 'POST oms/part_customer_price'],
  ])('are refused with %s', async (_, agreement, status, address?: string) => {
    const abdullah = await signIn('abdullah');
    const theirs = async (list: string) =>
      (await ask<Record<string, Record<string, number>[]>>(`GET ${list}?garage_id=3`, undefined, abdullah.headers)).body;
    // The ids of the other garage are known only at run time, so the cases hold the word
    // "foreign", which is replaced below.
    const foreign: Record<string, number | undefined> = {
      customer_id: (await theirs('customer/customer/search/v2'))['customer_list']![0]!['user_id'],
      service_id: (await theirs('oms/service/v2/lucene'))['service_response_list']![0]!['service_id'],
    };
    const sent = Object.fromEntries(Object.entries(agreement).map(([name, value]) => [name, value === 'foreign' ? foreign[name] : value]));
    const before = await agreements();
    expect((await agree(sent, address)).status).toBe(status);
    // A refusal must also leave the stored agreements as they were.
    expect(await agreements()).toEqual(before);
  });
});
