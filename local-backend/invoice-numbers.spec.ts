import { expect, test } from 'vitest';
import { Garage } from './engine/accounts';
import type { Call } from './engine/call';
import { Store } from './engine/store';
import { linesOfPdf, startForTest } from './engine/testing';
import { Invoice, nextInvoiceNumber } from './records/invoices';

interface Bill {
  invoice_id: number;
  invoice_number: number;
  invoice_type: string;
  invoice_link: string;
}

test('the invoices of a new garage are numbered from 1, and each keeps its number', async () => {
  const { app, ask, signIn } = startForTest();
  const { headers } = await signIn({ mobile_number: '9000012345' });
  const { garage_id } = (await ask<Garage>('POST customer/garage', { garage_name: 'Corner Garage', time_zone: 'UTC' }, headers)).body;
  const send = async <T>(address: string, body?: object) => {
    const answer = await ask<T>(address, body && { garage_id, ...body }, { ...headers, 'x-garage-id': String(garage_id) });
    expect(answer.status, `${address} ${JSON.stringify(answer.body)}`).toBe(200);
    return answer.body;
  };
  await send('POST user_token/sign_up', {});
  const { user_id: customer_id } = await send<{ user_id: number }>('POST customer/customer', {
    display_name: 'Asha',
    mobile_number: '9000000001',
    country_phone_code: '91',
  });
  const line = { service_id: 1, service_name: 'Dent', quantity: 1, unit_price: 100, insurance_percentage: 80 };
  const create = () =>
    send<{ order_id: number }>('POST oms/order/order', {
      order_type: 'REPAIR_ORDER',
      customer_id,
      services_break_up: [line],
      total_invoice_amount: 100,
    });
  const bill = (order_id: number, uuid: string) => send<Bill>('POST oms/invoice', { order_id, uuid, total: 100 });
  const split = async (order_id: number, uuid: string) => {
    const bills = await send<Bill[]>(`POST oms/invoice/split_bill?garage_id=${garage_id}`, { invoice_data: { order_id, garage_id, uuid } });
    return Object.fromEntries(bills.map(({ invoice_type, invoice_number }) => [invoice_type, invoice_number]));
  };
  const find = async (typed: number) =>
    (await send<{ orders: { order_id: number }[] }>(`GET oms/order/search/history?garage_id=${garage_id}&invoice_id=${typed}`)).orders;

  const [unsplit, shared, last] = [await create(), await create(), await create()];
  const first = await bill(unsplit.order_id, 'a');
  expect(first.invoice_number).toBe(1);
  expect(await split(shared.order_id, 'b')).toEqual({ CUSTOMER: 2, INSURANCE: 3 });

  const edited = await bill(unsplit.order_id, 'c');
  expect(edited).toMatchObject({ invoice_id: first.invoice_id, invoice_number: 1 });
  const read = async (link: string) => (await app.inject({ url: new URL(link).pathname, headers })).rawPayload;
  expect(linesOfPdf(await read(edited.invoice_link))).toContain('Invoice 1');
  const period = 'date_from=2020-01-01T00:00:00&date_to=2090-01-01T00:00:00';
  const { sales_xml_link } = await send<{ sales_xml_link: string }>(`POST oms/tally?garage_id=${garage_id}&${period}`, {});
  const booked = Array.from((await read(sales_xml_link)).toString().matchAll(/<VOUCHERNUMBER>(\d+)</g), ([, number]) => Number(number));
  expect(booked.sort()).toEqual([1, 2, 3]);
  expect(await find(3)).toMatchObject([{ order_id: shared.order_id, invoice_number: 2, insurance_invoice_number: 3 }]);
  expect(await find(first.invoice_id)).toEqual([]);

  // a void invoice keeps its number as well
  await send(`GET oms/invoice/void?garage_id=${garage_id}&order_id=${shared.order_id}&cancel_reason=None`);
  expect(await find(3)).toMatchObject([{ order_id: shared.order_id, order_status: 'CANCELLED' }]);
  expect((await bill(last.order_id, 'd')).invoice_number).toBe(4);
  expect(await split(last.order_id, 'e')).toEqual({ CUSTOMER: 4, INSURANCE: 5 });
  await bill(last.order_id, 'f');
  // the order can still be found by this number, because the customer may have the printed invoice
  expect(await find(5)).toMatchObject([{ order_id: last.order_id, invoice_number: 4 }]);
  // the insurer's previous invoice is void, so its number isn't used again
  expect(await split(last.order_id, 'g')).toEqual({ CUSTOMER: 4, INSURANCE: 6 });
});

const OURS = { garage_group_id: 1, tax_number: '29ABCDE1234F1Z5' };
test.each<[string, Partial<Garage>, Partial<Garage>, number]>([
  ['a branch with the same tax number', OURS, { ...OURS, tax_number: '29 abcde 1234 F1Z5' }, 8],
  ['a branch with a tax number of its own', OURS, { ...OURS, tax_number: '27ABCDE1234F1Z5' }, 3],
  ['a branch that pays no tax either', { garage_group_id: 1 }, { garage_group_id: 1 }, 3],
  ['a garage of another owner with the same tax number', OURS, { ...OURS, garage_group_id: 2 }, 3],
  ['a garage without a group', { tax_number: '1' }, { tax_number: '1' }, 3],
])('next to %s, a garage gets the correct next invoice number', (_, home, other, next) => {
  const store = new Store(':memory:');
  const [here, there] = [home, other].map((values) => store.add(Garage, values).garage_id);
  const call = { store, garage_ids: [here], reach: [here] } as unknown as Call;
  for (const invoice_number of [1, 2]) store.add(Invoice, { garage_id: here, invoice_number });
  store.add(Invoice, { garage_id: there, invoice_number: 7 });
  expect(nextInvoiceNumber(call)).toBe(next);
  // an invoice without a number shows its id instead
  const { invoice_id } = store.add(Invoice, { garage_id: here });
  store.save(Invoice, { invoice_id, garage_id: here });
  expect(nextInvoiceNumber(call)).toBe(Math.max(next, invoice_id + 1));
});
