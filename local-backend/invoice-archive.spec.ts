import { afterAll, expect, test, vi } from 'vitest';
import { startForTest } from './engine/testing';
import { people } from './sample/people';

const { app, ask, signIn } = startForTest();

afterAll(() => vi.useRealTimers());

interface BilledOrders {
  orders: { order_id: number; customer_id: number; invoice_number: number; insurance_invoice_number?: number }[];
}

/** The numbers of the orders' invoices, including those for insurers. */
const numbersOf = (orders: BilledOrders['orders']) =>
  new Set(
    orders.flatMap(({ invoice_number, insurance_invoice_number: insurerNumber }) => [
      invoice_number,
      ...(insurerNumber ? [insurerNumber] : []),
    ]),
  );

test('an archive contains the invoices of the period, if requested only those of one customer', async () => {
  const { headers } = await signIn('anita');
  const period = 'date_from=2000-01-01T00:00:00&date_to=2100-01-01T23:59:59';
  const get = async <T>(address: string) => (await ask<T>(`GET ${address}`, undefined, headers)).body;
  const read = async () => (await get<BilledOrders>(`oms/invoice/search?garage_id=1&page=0&page_size=1000&${period}`)).orders;
  const split = (await read())[0]!;
  const invoice_data = { order_id: split.order_id, garage_id: 1, uuid: 'split' };
  expect((await ask('POST oms/invoice/split_bill?garage_id=1', { invoice_data }, headers)).status).toBe(200);
  const billed = await read();

  const namesFor = async (query: string) => {
    expect((await ask(`GET analytics/zip/invoice/sales/1?${query}`, undefined, headers)).status).toBe(200);
    // creating the archive takes a moment
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3000 });
    const [mail] = await get<{ to: string; type: string; data: string }[]>('_test/outbox');
    expect(mail).toMatchObject({ type: 'INVOICES', to: people.anita.email });
    const { rawPayload } = await app.inject({ url: new URL(mail!.data).pathname, headers });
    // the file names in the directory at the end of the archive
    const index = rawPayload.toString('latin1').split('PK\x01\x02').slice(1);
    return index.map((entry) => /invoice-(\d+)\.pdf/.exec(entry)!);
  };
  const all = await namesFor(period);
  expect(new Set(all.map(([name]) => name)).size).toBe(all.length);
  expect(new Set(all.map(([, number]) => Number(number)))).toEqual(numbersOf(billed));
  expect(numbersOf(billed.filter(({ order_id }) => order_id === split.order_id)).size).toBe(2);

  const customerNumbers = numbersOf(billed.filter(({ customer_id }) => customer_id === split.customer_id));
  const archived = await namesFor(`customerId=${split.customer_id}&${period}`);
  expect(new Set(archived.map(([, number]) => Number(number)))).toEqual(customerNumbers);

  const empty = await ask(
    'GET analytics/zip/invoice/sales/1?date_from=2000-01-01T00:00:00&date_to=2000-01-01T23:59:59',
    undefined,
    headers,
  );
  expect(empty).toMatchObject({ status: 400, body: { message: 'There are no invoices in this period' } });
});
