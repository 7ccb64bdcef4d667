import { expect, test } from 'vitest';
import type { ShiftStatus } from '#backend/bays';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();
const { headers, user_id } = await signIn('anita');
const send = <T>(address: string, body?: object) => ask<T>(address, body && { garage_id: 1, ...body }, headers);

test('a shift can only be started and its cash declared once, and it ends with a summary', async () => {
  const start = { user_id, user_name: 'Anita', initial_cash_amount: 500 };
  const { body: open } = await send<ShiftStatus>('POST oms/shift/module', start);
  expect(open).toMatchObject({ active_shift: true, initial_cash_amount: 500 });
  expect((await send('POST oms/shift/module', start)).status).toBe(400);

  const { shift_id } = open;
  const counted = {
    shift_id,
    user_id,
    total_amount: 700,
    declarations: [],
    denomination: [{ currency_code: 'INR', denomination: 100, count: 7 }],
  };
  const { body: stored } = await send<{ shift_denomination_id: number }>('POST oms/shift/denomination', counted);
  expect((await send('POST oms/shift/denomination', counted)).status).toBe(400);
  await send(`PUT oms/shift/denomination/${stored.shift_denomination_id}`, { ...counted, total_amount: 800 });
  expect((await send(`GET oms/shift/denomination?ShiftId=${shift_id}`)).body).toMatchObject({ total_amount: 800 });

  expect((await send(`PUT oms/shift/module/${shift_id}`, {})).status).toBe(200);
  expect((await send(`GET oms/shift/module?garageId=1&userId=${user_id}`)).body).toEqual({});
  const { body: history } = await send<{ content: object[] }>('GET oms/shift/module/history?garageId=1&pageNumber=0');
  expect(history.content[0]).toMatchObject({ shift_id, active_shift: false, pdf_link: expect.stringContaining('.pdf') as string });
});

test('only a supervisor can correct the cash of a closed shift, and other users only see their own shifts', async () => {
  const cashier = await signIn('lakshmi');
  const own = <T>(address: string, body?: object) => ask<T>(address, body && { garage_id: 1, ...body }, cashier.headers);
  const { body: open } = await own<ShiftStatus>('POST oms/shift/module', { user_id: cashier.user_id, initial_cash_amount: 500 });
  const counted = { shift_id: open.shift_id, total_amount: 700, declarations: [], denomination: [] };
  const { body: stored } = await own<{ shift_denomination_id: number }>('POST oms/shift/denomination', counted);
  const { body: ended } = await own<{ pdf_link: string }>(`PUT oms/shift/module/${open.shift_id}`, {});

  const correction = `PUT oms/shift/denomination/${stored.shift_denomination_id}`;
  expect((await own(correction, counted)).status).toBe(400);
  expect((await send(correction, { ...counted, total_amount: 900 })).body).toMatchObject({ user_id: cashier.user_id, total_amount: 900 });

  const history = 'GET oms/shift/module/history?garageId=1&pageNumber=0';
  const { content } = (await own<{ content: { user_id: number; pdf_link: string }[] }>(history)).body;
  expect(new Set(content.map((item) => item.user_id))).toEqual(new Set([cashier.user_id]));
  expect(content[0]!.pdf_link).not.toBe(ended.pdf_link);
  const { body: other } = await send<ShiftStatus>('POST oms/shift/module', { user_id, initial_cash_amount: 0 });
  expect((await own(`GET oms/shift/denomination?ShiftId=${other.shift_id}`)).status).toBe(400);
});
