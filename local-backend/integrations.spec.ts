import { expect, test } from 'vitest';
import { startForTest } from './engine/testing';

const { app, ask, signIn } = startForTest();
const anita = await signIn('anita', 'books');
const send = <T = Record<string, unknown>>(address: string, body?: object) => ask<T>(address, body, anita.headers);
const press = (method: 'GET' | 'POST', address: string) => app.inject({ method, url: new URL(address).pathname, headers: anita.headers });
const linked = async (provider: string) => (await send(`GET oms/integrate/provider/v2?garage_id=1&provider=${provider}`)).body;

test('a garage can only be connected to one accounting service, and only by a user who has the secret address', async () => {
  const { body: xero } = await send<string>('GET oms/xero/generate?garage_id=1');
  const { body: quickbooks } = await send<string>('GET oms/integrate?garage_id=1');
  await send('PUT customer/garage/1', { garage_name: '<b>Anita & Co</b>' });
  const page = await press('GET', xero);
  expect(page.body).toContain('&#60;b&#62;Anita &#38; Co');
  expect(page.body).not.toContain('<b>Anita');

  expect((await press('POST', `${xero.replace(/.{4}$/, '0000')}/allow`)).statusCode).toBe(404);
  expect(await linked('XERO')).toEqual({});
  const answers = await Promise.all([press('POST', `${xero}/allow`), press('POST', `${xero}/cancel`)]);
  for (const { body } of answers) expect(body).toContain('is connected now');
  expect((await press('POST', `${quickbooks}/allow`)).body).toContain('was not connected');
  expect(await linked('XERO')).toEqual({ provider: 'XERO' });
  expect(await linked('QUICKBOOK')).toEqual({ provider: 'XERO' });
  expect((await send('GET oms/integrate?garage_id=1')).status).toBe(400);

  expect(await linked('GOOGLE')).toEqual({});
  const calendar = await send<string>(`GET oms/integrate/google?user_id=${anita.user_id}`);
  await press('POST', `${calendar.body}/cancel`);
  expect(await linked('GOOGLE')).toEqual({});
  expect((await send(`GET oms/integrate/google?user_id=${anita.user_id + 1}`)).status).toBe(400);
});

test('message credits are only added once, even if the payment is confirmed twice', async () => {
  const { body: price } = await send<{ per_sms_cost: number; stripe_price_id: string }>('GET ledger/sms_price?countryCode=IN');
  const buy = (amount: number) =>
    send<{ vm_reference_number: string }>('POST ledger/sms_purchase/initiate_stripe_payment', {
      amount,
      garage_id: 1,
      stripe_price_id: price.stripe_price_id,
      type: 'SMS',
      provider: 'STRIPE',
    });
  const credits = async () => (await send('GET customer/garage/1')).body['message_credits'];
  const { body } = await buy(price.per_sms_cost * 5000);
  const checkout = `http://localhost/api/outside/checkout/${body.vm_reference_number}`;
  expect((await press('GET', checkout)).body).toContain('250.00');
  expect(await credits()).toBeUndefined();
  const paid = await Promise.all([press('POST', checkout), press('POST', checkout)]);
  expect(paid.map(({ headers }) => headers.location)).toEqual(['/?payment=success', '/?payment=success']);
  expect(await credits()).toBe(5000);

  expect((await buy(price.per_sms_cost * 0.4)).status).toBe(400);
  expect((await send('GET ledger/sms_price?countryCode=AD')).status).toBe(400);
});

const amountsOf = (file: string, ledger: string) =>
  [...file.matchAll(/<LEDGERNAME>(.*?)<\/LEDGERNAME>.*?<AMOUNT>(.*?)<\/AMOUNT>/gs)]
    .filter(([, name]) => !ledger || name === ledger)
    .reduce((sum, [, , amount]) => sum + Math.round(100 * Number(amount)), 0) / 100;

test("an accounting export contains the sums of its days in the garage's time zone", async () => {
  // at 00:30 and 23:30 in India
  const tea = { garage_vendor_id: null, expense_head: 'Tea & <milk>\u000b' };
  await send('POST oms/expense', { ...tea, garage_id: 1, amount: 11.1, expense_date: '2020-03-04T19:00:00' });
  await send('POST oms/expense', { ...tea, garage_id: 1, amount: 200, expense_date: '2020-03-04T18:00:00' });
  const exportOf = async (kind: string, from: string, to: string) => {
    const { body } = await send<{ sales_xml_link: string }>(`POST oms/tally${kind}?garage_id=1&date_from=${from}&date_to=${to}`, {});
    return (await press('GET', body.sales_xml_link)).body;
  };
  const day = await exportOf('/expense', '2020-03-04T18:30:00', '2020-03-05T18:29:59');
  expect(day).toContain('<DATE>20200305</DATE>');
  expect(amountsOf(day, 'Tea &#38; &#60;milk&#62;')).toBe(-11.1);

  const always = ['2019-01-01T00:00:00', '2090-01-01T00:00:00'] as const;
  const [sales, receipts, expenses] = await Promise.all(['', '/receipt', '/expense'].map((kind) => exportOf(kind, ...always)));
  for (const file of [sales!, receipts!, expenses!]) expect(amountsOf(file, '')).toBe(0);
  const switches = { income_statistics: true, expense_statistics: true };
  const { body: stats } = await send<{
    income_statistics: { total_income: number };
    expense_statistics: { total_expense: number; total_paid: number };
  }>('POST analytics/stats', { date_from: always[0], date_to: always[1], garage_ids: ['1'], ...switches });
  const debits = (file: string) =>
    [...file.matchAll(/<AMOUNT>-(.*?)</g)].reduce((sum, [, amount]) => sum + Math.round(100 * Number(amount)), 0) / 100;
  expect(debits(receipts!)).toBe(stats.income_statistics.total_income);
  // the file contains each expense and the payments for it
  const { total_expense, total_paid } = stats.expense_statistics;
  expect(debits(expenses!)).toBeCloseTo(total_expense + total_paid, 2);
  expect(debits(sales!)).toBeGreaterThan(0);

  const { body: history } = await send<{ tally_results: object[]; last: boolean }>('GET oms/tally/history?garage_id=1&type=EXPENSE&page=0');
  expect(history).toMatchObject({ tally_results: [{ type: 'EXPENSE' }, { type: 'EXPENSE' }], last: true });
});
