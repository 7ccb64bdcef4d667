import { expect, test } from 'vitest';
import { startForTest } from './engine/testing';
import { addHours, utcNow } from './engine/times';
import type { orderView } from './records/order-view';

type Order = ReturnType<typeof orderView>;
const { ask, signIn } = startForTest();
const { headers } = await signIn('anita');
const send = async <T = Record<string, unknown>>(address: string, body: object = {}) =>
  ask<T>(address, address.startsWith('GET') ? undefined : { garage_id: 1, ...body }, headers);
const [{ customer_id, user_car_id } = {} as Order] = (await send<{ orders: Order[] }>('GET oms/order/search/v3?garage_id=1')).body.orders;

test('an appointment occupies a time slot of its day, and is converted when an order is created from it', async () => {
  // a Monday in UTC, but already Tuesday in the garage
  const scheduled_date = '2030-03-04T20:00:00';
  const night = { garage_id: 1, day_of_week: 'TUESDAY', start_time: '01:00:00', slot_count: 2, is_active: true };
  const { body: created } = await ask<{ time_slot_id: number }[]>('POST oms/time_slot/v1', [night], headers);
  const { time_slot_id } = created[0]!;
  const slot = async () => {
    const { body } = await send<{ time_slot_id: number }[]>('GET oms/time_slot/booking?date=2030-03-05T00:00:00&garage_id=1');
    return body.find((item) => item.time_slot_id === time_slot_id);
  };
  expect(await slot()).toMatchObject({ booked_slot_count: 0 });
  const booking = { customer_id, vehicle_id: user_car_id, scheduled_date, time_slot_id };
  const { body: booked } = await send('POST oms/appointment?is_notification_required=true', booking);
  expect(booked).toMatchObject({ appointment_status: 'SCHEDULED', user_vehicle: { user_car_id } });
  expect(await slot()).toMatchObject({ booked_slot_count: 1 });
  const [message] = (await ask<{ data: string }[]>('GET _test/outbox', undefined, headers)).body;
  expect(message?.data).toContain('05 Mar 2030, 01:30');

  const address = `PUT oms/appointment/${booked['appointment_id'] as number}`;
  expect((await send(address, { appointment_status: 'CONVERTED' })).status).toBe(400);
  await send('POST customer/garage/1/property/v1', { property_name: 'workingDays', property_value: '[MONDAY]' });
  expect((await send(address, { scheduled_date })).status).toBe(400);
  expect((await send(address, { scheduled_date: '2030-03-04T10:00:00' })).body).not.toHaveProperty('time_slot_id');

  const { appointment_id } = booked;
  const order = { appointment_id, customer_id, order_type: 'REPAIR_ORDER', services_break_up: [] };
  const { order_id } = (await send<Order>('POST oms/order/order', order)).body;
  expect((await send(`GET oms/appointment?garage_id=1&order_id=${order_id}&statuses=SCHEDULED`)).body).toMatchObject({
    appointments: [{ appointment_id, appointment_status: 'CONVERTED' }],
  });
  expect((await send(address, { appointment_status: 'CONFIRMED', tag_ids: [] })).status).toBe(400);
  expect((await send(address, { tag_ids: [] })).status).toBe(400);
});

test('a change to an appointment keeps what a colleague has changed in other members', async () => {
  const scheduled_date = '2031-03-03T06:00:00';
  const { appointment_id } = (await send('POST oms/appointment', { customer_id, vehicle_id: user_car_id, scheduled_date })).body;
  const address = `PUT oms/appointment/${appointment_id as number}?is_notification_required=true`;
  await send(address, { appointment_status: 'CONFIRMED' });
  expect((await send(address, { assign_to: 2 })).body).toMatchObject({ appointment_status: 'CONFIRMED', assign_to: 2 });
  const [message, previous] = (await ask<{ data: string }[]>('GET _test/outbox', undefined, headers)).body;
  expect(message?.data).toContain('is confirmed');
  expect(previous?.data).not.toContain('is confirmed');

  const slot = { garage_id: 1, day_of_week: 'SUNDAY', start_time: '01:00:00', slot_count: 2, is_active: true };
  const [read] = (await ask<{ time_slot_id: number; updated_at?: string }[]>('POST oms/time_slot/v1', [slot], headers)).body;
  const save = async (change: object) => (await ask('PUT oms/time_slot/v1', [{ ...read, ...change }], headers)).status;
  expect(await save({ slot_count: 3 })).toBe(200);
  expect(await save({ is_active: false })).toBe(412);
});

test('a reminder is due until its day has passed or the vehicle has been serviced', async () => {
  const { user_car_id } = (await send<{ user_car_id: number }>(`POST customer/customer/${customer_id}/user_car`, { reg_number: 'KA01ZZ1' }))
    .body;
  const remind = async (days: number) => {
    const next_schedule = `${addHours(utcNow(), 24 * days).slice(0, 10)}T11:00:00`;
    return (await send<{ reminder_id: number }>('POST customer/reminder', { customer_id, vehicle_id: user_car_id, next_schedule })).body
      .reminder_id;
  };
  const idsIn = async (status: string) => {
    const address = `GET customer/reminder/v3?garage_id=1&vehicle_id=${user_car_id}&reminder_status=${status}`;
    return (await send<{ reminder_responses: { reminder_id: number }[] }>(address)).body.reminder_responses.map(
      ({ reminder_id }) => reminder_id,
    );
  };
  const [ahead, past] = [await remind(5), await remind(-5)];
  expect([await idsIn('DUE'), await idsIn('OVER_DUE'), await idsIn('DONE')]).toEqual([[ahead], [past], []]);
  await send('POST customer/reminder/setting', { reminder_schedule_one: '7', reminder_schedule_two: '3' });
  const messages = await send(`GET customer/reminder/v3?garage_id=1&parent_reminder_id=${ahead}&reminder_status=DUE`);
  // the day of the first message had already passed when the reminder was created
  expect((messages.body['reminder_responses'] as { is_sent: boolean }[]).map(({ is_sent }) => is_sent)).toEqual([false]);
  await send('POST customer/reminder/setting', { reminder_schedule_two: '6' });
  const days = await ask<{ property_value: string }[]>(
    'GET customer/garage/1/property/v1/names?property_names=firstReminderDay,secondReminderDay',
    undefined,
    headers,
  );
  expect(days.body.map(({ property_value }) => property_value).sort()).toEqual(['6', '7']);

  const order = { customer_id, user_car_id, order_type: 'REPAIR_ORDER', services_break_up: [] };
  const { order_id } = (await send<Order>('POST oms/order/order', order)).body;
  await send('POST oms/invoice', { order_id });
  await send('PUT oms/payment/complete_order', { id: order_id });
  expect(await idsIn('DONE')).toEqual([ahead, past]);
});

test("open appointments are sorted by date, and users who can only view orders can't change what was agreed with the customer", async () => {
  const [anita, lakshmi] = [await signIn('anita', 'visits'), await signIn('lakshmi', 'visits')];
  const as = <T = Record<string, unknown>>({ headers: requestHeaders }: typeof anita, address: string, body?: object) =>
    ask<T>(address, body, requestHeaders);
  // open every day, because one of these days is a Sunday
  await as(anita, 'POST customer/garage/1/property/v1', { garage_id: 1, property_name: 'workingDays', property_value: '' });
  const booking = { garage_id: 1, customer_id, vehicle_id: user_car_id };
  const created: number[] = [];
  for (const days of [9, -30, 2, -40]) {
    const { body } = await as(anita, 'POST oms/appointment', { ...booking, scheduled_date: addHours(utcNow(), 24 * days) });
    created.push(body['appointment_id'] as number);
  }
  const [inNineDays, thirtyDaysAgo, inTwoDays, fortyDaysAgo] = created;
  const list = 'GET oms/appointment?garage_id=1&page_size=100&statuses=SCHEDULED';
  const { appointments } = (await as<{ appointments: { appointment_id: number }[] }>(anita, list)).body;
  const ids = appointments.map(({ appointment_id }) => appointment_id).filter((id) => created.includes(id));
  expect(ids).toEqual([inTwoDays, inNineDays, thirtyDaysAgo, fortyDaysAgo]);

  const address = `PUT oms/appointment/${inTwoDays}`;
  const changes = [
    { appointment_status: 'CANCELLED' },
    { appointment_status: 'CONFIRMED' },
    { scheduled_date: addHours(utcNow(), 72) },
    { customer_id: customer_id! + 1 },
    { vehicle_id: user_car_id! + 1 },
    { other_service_ids: [1] },
  ];
  for (const change of changes) expect((await as(lakshmi, address, change)).status).toBe(400);
  // pages also send the customer and the vehicle, unchanged
  expect((await as(lakshmi, address, { ...booking, assign_to: 2, tag_ids: [1] })).status).toBe(200);
});
