import { afterEach, expect, test, vi } from 'vitest';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();
afterEach(() => vi.useRealTimers());

test('a reminder is due until the end of its day, and the sticker can be printed until then', async () => {
  const { headers } = await signIn('anita');
  const send = async <T = Record<string, number>>(address: string, body?: object) => ask<T>(address, body, headers);
  const customer = { garage_id: 1, display_name: 'Asha', mobile_number: '919000000077' };
  const { user_id: customer_id } = (await send('POST customer/customer', customer)).body;
  const { user_car_id: vehicle_id } = (await send(`POST customer/customer/${customer_id}/user_car`, { reg_number: 'KA01ZZ7' })).body;
  const day = new Date(Date.now() + 5 * 24 * 3600_000).toISOString().slice(0, 10);
  await send('POST customer/reminder', { customer_id, vehicle_id, next_schedule: `${day}T11:00:00` });
  const count = async (status: string) =>
    (await send(`GET customer/reminder/v3?garage_id=1&vehicle_id=${vehicle_id}&reminder_status=${status}`)).body['total_elements'];
  const at = async (time: string) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${day}T${time}+05:30`) });
    const sticker = await send(`GET oms/reminder_sticker?garage_id=1&vehicle_id=${vehicle_id}`);
    return [await count('DUE'), await count('OVER_DUE'), sticker.status];
  };
  expect(await at('23:59:00')).toEqual([1, 0, 200]);
  expect(await at('24:00:00')).toEqual([0, 1, 400]);
});
