import type { Page } from '@playwright/test';
import type { Appointment, TimeSlot } from '#backend/appointments';
import type { Checklist } from '#backend/checklists';
import type { CustomerData } from '#backend/customers';
import type { GaragePropertyItem } from '#backend/garages';
import type { Invoice } from '#backend/invoices';
import type { GarageTag, Warranty } from '#backend/lists';
import type { Order } from '#backend/orders';
import type { UserCar } from '#backend/vehicles';
import type { GarageVendor } from '#backend/vendors';
import { round } from '#rules/money/rounding';
import { findOrders, orderWithoutAppointment, readOrder } from './support/orders';
import { openWith } from './support/session';
import {
  answer,
  dialog,
  expect,
  field,
  loseAnswer,
  openAs,
  people,
  press,
  loadUntilVisible,
  seen,
  segment,
  send,
  beforeNextChange,
  test,
} from './support/test';

const CHANGED = 'A colleague has changed this.';

test('changes that a colleague makes to an order are kept when the user saves or bills it', async ({ page }) => {
  test.slow();
  await openAs(page, people.anita);
  const ready = await findOrders(page, 'statuses=VEHICLE_READY');
  const order = ready.find(({ order_type }) => order_type === 'REPAIR_ORDER')!;
  const load = () => readOrder(page, order.order_id);
  const write = (changes: Partial<Order>) => send(page, 'PUT', `oms/order/${order.order_id}`, changes);
  const address = `**/api/oms/order/${order.order_id}?*`;

  await openWith(page, '/order-details', { order });
  await press(page, 'Options');
  await press(page, 'Edit order');
  const advice = page.getByLabel('Garage recommendations');
  await advice.fill('Rotate the tyres');
  await beforeNextChange(page, address, () => write({ garage_recommendation: 'The brakes are worn', comments: 'Wipers smear' }));
  await press(page, 'Update order');
  await expect(page.getByText(CHANGED)).toBeVisible();
  expect((await load()).garage_recommendation).toBe('The brakes are worn');
  await expect(advice).toHaveValue('Rotate the tyres');
  await press(page, 'Update order');
  await expect(page.getByText('Saved now: The brakes are worn (Garage recommendations)')).toBeVisible();
  await press(page, 'Keep mine');
  await expect(page.getByText('Order updated successfully')).toBeVisible();
  await press(page, 'OK');
  expect(await load()).toMatchObject({ garage_recommendation: 'Rotate the tyres', comments: 'Wipers smear' });

  await openWith(page, '/order-details', { order: await load() });
  await press(page, 'Prepare invoice');
  await press(page, 'Preview invoice');
  // while the preview is open, a technician completes services and a colleague adds a tag and a delivery time
  const [tag] = await send<GarageTag[]>(page, 'GET', 'oms/tags/all?garage_id=1');
  await send(page, 'PUT', `oms/order/${order.order_id}/tags`, [tag!.tag_id]);
  const done = order.services_break_up.map((line) => ({ ...line, done: true }));
  await send(page, 'PUT', `oms/order/${order.order_id}/progress`, { services_break_up: done });
  await write({ estimated_delivery_time: '2030-01-01T10:00:00' });
  await beforeNextChange(page, address, () => write({ garage_recommendation: 'The clutch slips' }));
  await press(page, 'Create invoice');
  await expect(page.getByText(CHANGED)).toBeVisible();
  expect(await load()).toMatchObject({ garage_recommendation: 'The clutch slips', order_status: 'VEHICLE_READY' });
  await expect(page.getByText(CHANGED)).toBeHidden();
  // between the requests that save the order and create its invoice
  await beforeNextChange(page, '**/api/oms/invoice?*', () => write({ comments: 'The horn is weak' }));
  await press(page, 'Create invoice');
  await expect(page.getByText(CHANGED)).toBeVisible();
  expect((await load()).order_status).toBe('VEHICLE_READY');
  await press(page, 'Create invoice');
  await expect.poll(async () => (await load()).invoice?.total).toBe(order.total_invoice_amount);
  expect(await load()).toMatchObject({
    garage_recommendation: 'The clutch slips',
    comments: 'The horn is weak',
    estimated_delivery_time: '2030-01-01T10:00:00',
    tags: [{ tag_id: tag!.tag_id }],
    services_break_up: done.map(({ service_id }) => ({ service_id, done: true })),
  });
});

test("a colleague's discount is noticed, but the user's own discount code isn't taken for a colleague's", async ({ page, pageErrors }) => {
  test.slow();
  await openAs(page, people.anita);
  const code = { discount_code: 'TENTH', discount_type: 'PERCENTAGE', discount_value: 10, max_discount: 1000, minimum_order_amount: 300 };
  const terms = { garage_id: 1, status: true, valid_from: '2024-01-01T00:00:00', unlimited: true };
  await send(page, 'POST', 'coupon/discount_code', { ...terms, ...code });
  const ready = await findOrders(page, 'statuses=VEHICLE_READY');
  const order = ready.find(({ order_type }) => order_type === 'REPAIR_ORDER')!;
  const { order_id, services_break_up, parts_break_up, total_invoice_amount } = order;
  const reduced = round(total_invoice_amount * 0.9);
  const load = () => readOrder(page, order_id);
  const write = (changes: Partial<Order>) => send(page, 'PUT', `oms/order/${order_id}`, changes);

  await openWith(page, '/order-details', { order });
  await press(page, 'Prepare invoice');
  await segment(page, '%').click();
  for (const percent of ['10', '']) {
    await page.getByLabel('Discount', { exact: true }).fill(percent);
    await press(page, 'Preview invoice');
    await expect(page.getByRole('button', { name: 'Create invoice' })).toBeVisible();
    if (percent) await page.goBack();
  }
  const tenth = <L extends object>(lines: readonly L[]) => lines.map((line) => ({ ...line, discount: 10, own_discount: 0 }));
  await write({
    services_break_up: tenth(services_break_up),
    parts_break_up: tenth(parts_break_up),
    total_invoice_amount: reduced,
    whole_discount: { discount_type: 'PERCENTAGE', discount_value: 10 },
  });
  await press(page, 'Create invoice');
  await expect(page.getByText('A colleague has changed: Discount.')).toBeVisible();
  await answer(page, 'Cancel');
  expect(await load()).toMatchObject({ order_status: 'VEHICLE_READY', total_invoice_amount: reduced });

  await write({ services_break_up, parts_break_up, total_invoice_amount, whole_discount: null });
  await page.goBack();
  await page.getByLabel('Discount code', { exact: true }).fill(code.discount_code);
  await press(page, 'Apply');
  await press(page, 'Preview invoice');
  await loseAnswer(page, `**/api/oms/order/${order_id}?*`);
  await press(page, 'Create invoice');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  await press(page, 'Create invoice');
  await expect.poll(async () => (await load()).invoice?.total).toBe(reduced);
});

test("an order that a colleague has billed, paid or cancelled can't be overwritten", async ({ page }) => {
  await openAs(page, people.anita);
  const orders = await findOrders(page, 'statuses=VEHICLE_READY');
  const order = orders.find(({ order_type, parts_break_up }) => order_type === 'REPAIR_ORDER' && parts_break_up.length)!;
  const { order_id, due_amount: amount } = order;
  const load = () => send<Order>(page, 'GET', `oms/order/data?order_id=${order_id}`);
  await openWith(page, '/order-details', { order });
  await press(page, 'Options');
  await press(page, 'Edit order');
  await page.getByRole('textbox', { name: 'Qty' }).first().fill('9');
  const steps: [change: () => Promise<unknown>, message: string][] = [
    [() => send(page, 'POST', 'oms/invoice', { order_id }), 'Please edit its invoice instead'],
    [() => send(page, 'POST', 'oms/payment/v2', [{ order_id, amount, payment_channel: 'CASH' }]), 'billed and paid'],
    [() => send(page, 'GET', `oms/invoice/void?order_id=${order_id}&cancel_reason=Mistake`), 'cancelled this order'],
  ];
  for (const [change, message] of steps) {
    await change();
    const before = await load();
    await press(page, 'Update order');
    await expect(page.getByText(message)).toBeVisible();
    await press(page, 'OK');
    expect(await load()).toEqual(before);
  }
});

test('when two users bill the same order, the second one is told so and replaces no invoice', async ({ page, context }) => {
  test.slow();
  await openAs(page, people.anita);
  const orders = await findOrders(page, 'statuses=VEHICLE_READY');
  // with an insured vehicle, so that the bill can be shared with an insurer
  const order = orders.find(
    ({ order_type, user_vehicle_info_response: car }) => order_type === 'REPAIR_ORDER' && car?.insurance_company_id,
  )!;
  const bills = () => send<Invoice[]>(page, 'GET', `oms/invoice/v2?order_id=${order.order_id}&garage_id=1`);
  const prepare = async (window: Page) => {
    await openWith(window, '/order-details', { order });
    await press(window, 'Prepare invoice');
    await expect(window.getByRole('button', { name: 'Preview invoice' })).toBeVisible();
  };
  const [editor, preview, shared] = [await context.newPage(), await context.newPage(), await context.newPage()];
  await prepare(editor);
  await prepare(preview);
  await press(preview, 'Preview invoice');
  await prepare(shared);
  await shared.locator('app-insurance-card ion-toggle').filter({ visible: true }).click();
  await press(shared, 'Continue anyway');
  await press(shared, 'Preview invoice');
  await expect(shared.getByText('Insurance invoice')).toBeVisible();

  await prepare(page);
  await press(page, 'Preview invoice');
  await press(page, 'Create invoice');
  await press(page, 'Do not set');
  await expect(page).toHaveURL(/repair-order/);
  const stored = await bills();
  expect(stored).toHaveLength(1);
  for (const [window, button] of [
    [editor, 'Preview invoice'],
    [preview, 'Create invoice'],
    [shared, 'Create invoice'],
  ] as const) {
    await window.bringToFront();
    await press(window, button);
    await expect(window.getByText('A colleague has already billed this order. Please edit its invoice instead.')).toBeVisible();
    await press(window, 'OK');
    expect(await bills()).toEqual(stored);
  }
});

test('an invoice that two users edit at the same time contains the changes of both', async ({ page }) => {
  await openAs(page, people.anita);
  const orders = await findOrders(page, 'statuses=VEHICLE_READY');
  const { order_id, total_invoice_amount } = orders.find(({ order_type }) => order_type === 'REPAIR_ORDER')!;
  const load = () => readOrder(page, order_id);
  const bill = (uuid: string, adjustment: number, warranty_id?: number) =>
    send(page, 'POST', 'oms/invoice', { order_id, uuid, adjustment, total: total_invoice_amount + adjustment, warranty_id });
  const [, warranty] = await send<Warranty[]>(page, 'GET', 'oms/warranty?garage_id=1');
  const adjustment = page.getByLabel('Adjustment').filter({ visible: true });

  await bill('first', 0);
  await openWith(page, '/order-details', { order: await load() });
  await press(page, 'Options');
  await press(page, 'Edit invoice');
  await adjustment.fill('-0.5');
  await bill('second', 0, warranty!.warranty_id);
  await press(page, 'Preview invoice');
  await expect(page.getByRole('paragraph').filter({ hasText: warranty!.warranty_description })).toBeVisible();
  await page.goBack();
  await bill('third', 1, warranty!.warranty_id);
  await press(page, 'Preview invoice');
  await expect(page.getByText('Saved now: 1 (Adjustment)')).toBeVisible();
  await press(page, 'Keep mine');
  await press(page, 'Create invoice');
  await expect(page.getByText('Invoice created successfully')).toBeVisible();
  expect((await load()).invoice).toMatchObject({ adjustment: -0.5, warranty_id: warranty!.warranty_id });
});

test('after a conflict, a form shows the stored values and asks which value to keep where both users changed the same field', async ({
  page,
}) => {
  await openAs(page, people.anita);
  const search = 'customer/customer/search/v3?search_string=Divya&garage_id=1&page=0';
  const [customer_data] = await send<CustomerData[]>(page, 'GET', search);
  const path = `customer/customer/${customer_data!.user_id}`;
  await openWith(page, '/customer-info', { customer_data });
  await page.getByLabel('Customer name').fill('Divya Rao');
  await press(page, 'More');
  await page.getByLabel('City').fill('Hampi');
  const theirs = { primary_email: 'divya@example.in', display_name: 'Divya Nair', address: { street: 'Temple Road' } };
  await beforeNextChange(page, `**/api/${path}`, () => send(page, 'PUT', path, theirs));
  await press(page, 'Save');
  await expect(page.getByText(CHANGED)).toBeVisible();
  await expect(page.getByLabel('Email')).toHaveValue('divya@example.in');
  await expect(page.getByLabel('Customer name')).toHaveValue('Divya Rao');
  await press(page, 'Save');
  await expect(page.getByText('Saved now: Divya Nair (Customer name)', { exact: true })).toBeVisible();
  await press(page, 'Keep mine');
  // closing the form reloads the page below
  await page.waitForURL(/dashboard/);
  await expect
    .poll(() => send<CustomerData>(page, 'GET', path))
    .toMatchObject({
      display_name: 'Divya Rao',
      email: 'divya@example.in',
      customer_details: { customer_address: { street: 'Temple Road', city: 'Hampi' } },
    });
});

test('saving a form keeps the changes that a colleague has made to other fields since it was opened', async ({ page }) => {
  await openAs(page, people.anita, '/my-vendors');
  const vendor = { garage_id: 1, vendor_name: 'Corner Shop', phone: '9845000001', tax_number: '29ABCDE1234F1Z5' };
  const { garage_vendor_id } = await send<GarageVendor>(page, 'POST', 'oms/garage_vendor', vendor);
  await page.reload();
  await page.getByRole('button', { name: vendor.vendor_name }).click();
  await press(page, 'Edit');
  await page.getByLabel('Phone').fill('9845000002');
  await send(page, 'PUT', `oms/garage_vendor/${garage_vendor_id}`, { email: 'shop@example.in' });
  await press(page, 'Save vendor');
  await expect(page.getByText('Vendor updated successfully')).toBeVisible();
  const { garage_vendors } = await send<{ garage_vendors: GarageVendor[] }>(
    page,
    'GET',
    `oms/garage_vendor/v2?garage_id=1&vendor_ids=${garage_vendor_id}`,
  );
  expect(garage_vendors[0]).toMatchObject({ ...vendor, phone: '9845000002', email: 'shop@example.in' });

  const orders = await findOrders(page, 'statuses=IN_PROGRESS');
  const { customer_id, user_car_id } = orders.find((order) => order.user_car_id)!;
  const customer_data = await send<CustomerData>(page, 'GET', `customer/customer/${customer_id}`);
  await openWith(page, '/customer-vehicles', { customer_data, vehicle_data: { user_car_id } });
  await page.getByLabel('Engine number').fill('EN-77');
  await send(page, 'PUT', `customer/customer/user_car/${user_car_id}`, { vehicle_color: 'Copper' });
  await press(page, 'Save');
  await expect(page.getByLabel('Engine number')).toBeHidden();
  const load = async () =>
    (await send<UserCar[]>(page, 'GET', `customer/customer/${customer_id}/user_car`)).find(
      (userCar) => userCar.user_car_id === user_car_id,
    );
  await expect.poll(load).toMatchObject({ engine_number: 'EN-77', vehicle_color: 'Copper' });
});

test('when two users change the same field of a vehicle, the second one is asked which value to keep', async ({ page }) => {
  await openAs(page, people.anita);
  const { customer_id, user_car_id } = await orderWithoutAppointment(page);
  const customer_data = await send<CustomerData>(page, 'GET', `customer/customer/${customer_id}`);
  const change = (vehicle: object) => send(page, 'PUT', `customer/customer/user_car/${user_car_id}`, vehicle);
  const load = async () =>
    (await send<UserCar[]>(page, 'GET', `customer/customer/${customer_id}/user_car`)).find(
      (userCar) => userCar.user_car_id === user_car_id,
    );
  const colour = page.getByLabel('Vehicle colour');
  const begin = async () => {
    await openWith(page, '/customer-vehicles', { customer_data, vehicle_data: { user_car_id } });
    await colour.fill('Red');
    await page.getByLabel('Engine number').fill('EN-79');
  };

  await begin();
  await page.waitForFunction(() => JSON.stringify(history.state).includes('EN-79'));
  await change({ vehicle_color: 'Copper', engine_capacity: '998' });
  // the phone unloads the page meanwhile
  await page.reload();
  await expect(page.getByLabel('Engine capacity')).toHaveValue('998');
  await press(page, 'Save');
  await expect(page.getByText('Saved now: Copper')).toBeVisible();
  await press(page, 'Cancel');
  await expect(colour).toHaveValue('Red');
  await press(page, 'Save');
  await press(page, 'Use theirs');
  await expect(colour).toBeHidden();
  await expect.poll(load).toMatchObject({ vehicle_color: 'Copper', engine_capacity: '998', engine_number: 'EN-79' });

  await begin();
  await change({ vehicle_color: 'Blue', engine_number: 'EN-79' });
  await press(page, 'Save');
  await press(page, 'Keep mine');
  await expect(colour).toBeHidden();
  await expect.poll(load).toMatchObject({ vehicle_color: 'Red', engine_capacity: '998' });
});

test('the intake of an existing customer keeps what a colleague has changed in the customer and the vehicle', async ({ page }) => {
  await openAs(page, people.anita);
  const { customer_id, user_car_id, user_vehicle_info_response: vehicle } = await orderWithoutAppointment(page);
  const customer = `customer/customer/${customer_id}`;
  const car = `customer/customer/user_car/${user_car_id}`;
  const load = async () => {
    const { gst, email, customer_details } = await send<CustomerData>(page, 'GET', customer);
    const { vehicle_color, rc_images, engine_number } = customer_details!.user_cars!.find(
      (userCar) => userCar.user_car_id === user_car_id,
    )!;
    return { gst, email, city: customer_details!.customer_address?.city, vehicle_color, rc_images, engine_number };
  };
  const find = async (address: string) => {
    await page.goto(address);
    await page.getByRole('searchbox').fill(vehicle!.reg_number!);
    await seen(page, 'ion-item').filter({ hasText: vehicle!.reg_number! }).first().click();
    await expect(field(page, 'Customer name')).toHaveValue(/./);
  };

  await find('/create-customer');
  await send(page, 'PUT', customer, { gst: '29ABCDE1234F1Z5', address: { city: 'Hampi' } });
  await send(page, 'PUT', car, { vehicle_color: 'Copper', rc_images: '/assets/logo.svg' });
  await field(page, 'Email').fill('new@example.in');
  await page.getByRole('button', { name: 'More' }).last().click();
  await field(page, 'Engine number').fill('EN-78');
  await press(page, 'Next');
  await expect(page.getByText('Repair order')).toBeVisible();
  const theirs = { gst: '29ABCDE1234F1Z5', city: 'Hampi', vehicle_color: 'Copper', rc_images: '/assets/logo.svg' };
  expect(await load()).toEqual({ ...theirs, email: 'new@example.in', engine_number: 'EN-78' });
});

test('a tag that a colleague has changed is overwritten only after a confirmation', async ({ page, pageErrors }) => {
  await openAs(page, people.anita, '/garage-tags');
  const [tag] = await send<GarageTag[]>(page, 'GET', 'oms/tags/all?garage_id=1');
  const name = page.getByLabel('Tag name');
  const question = page.getByText('Do you want to replace it with yours?');
  const open = () => page.locator('.vm-head', { hasText: tag!.tag_name }).getByRole('button', { name: 'Edit' }).click();
  const load = async () => (await send<GarageTag[]>(page, 'GET', 'oms/tags/all?garage_id=1')).find(({ tag_id }) => tag_id === tag!.tag_id);

  await open();
  await name.fill('Mine');
  await send(page, 'PUT', `oms/tags/${tag!.tag_id}`, { tag_color: '#123456' });
  await press(page, 'Save');
  await expect(question).toBeVisible();
  await press(page, 'Cancel');
  await expect(name).toHaveValue('Mine');
  expect(await load()).toMatchObject({ tag_name: tag!.tag_name, tag_color: '#123456' });
  await press(page, 'Save');
  await press(page, 'Yes');
  await expect(page.getByText('Tag updated successfully')).toBeVisible();
  expect(await load()).toMatchObject({ tag_name: 'Mine', tag_color: tag!.tag_color });

  // when the user's own change was stored without a response, it doesn't count as a colleague's change
  await page.locator('.vm-head', { hasText: 'Mine' }).getByRole('button', { name: 'Edit' }).click();
  for (const [typed, isTheirs] of [
    ['First', false],
    ['Second', false],
    ['Third', true],
  ] as const) {
    await name.fill(typed);
    if (isTheirs) await send(page, 'PUT', `oms/tags/${tag!.tag_id}`, { tag_color: '#654321' });
    else await loseAnswer(page, '**/api/oms/tags/*');
    await press(page, 'Save');
    await expect(isTheirs ? question : page.getByText('Check your internet connection')).toBeVisible();
    pageErrors.splice(0);
  }
  expect(await load()).toMatchObject({ tag_name: 'Second', tag_color: '#654321' });
});

test('updating an appointment keeps the changes of colleagues, and the customer is told the stored state', async ({ page }) => {
  test.slow();
  await openAs(page, people.anita);
  const find = async (query: string) =>
    (await send<{ appointments: Appointment[] }>(page, 'GET', `oms/appointment?garage_id=1&${query}`)).appointments[0]!;
  const { appointment_id } = await find('statuses=SCHEDULED');
  const load = () => find(`appointment_id=${appointment_id}`);
  const write = (change: object) => send(page, 'PUT', `oms/appointment/${appointment_id}?is_notification_required=false`, change);
  const lastMessage = async () => ((await (await page.request.get('/api/_test/outbox')).json()) as { data: string }[])[0]!.data;
  const [walkIn, fleet] = await send<GarageTag[]>(page, 'GET', 'oms/tags/all?garage_id=1');
  await write({ comment: 'Brakes squeal', tag_ids: [], assign_to: null });
  await page.goto('/appointments');
  const card = seen(page, 'app-work-card').filter({ hasText: 'Brakes squeal' });
  const waitUntilUpdated = async () => {
    await expect(page.getByText('Updated successfully')).toBeVisible();
    await expect(page.getByText('Updated successfully')).toBeHidden();
  };

  await card.getByRole('button', { name: 'Assign user' }).click();
  await write({ appointment_status: 'CONFIRMED', tag_ids: [walkIn!.tag_id] });
  await page.getByRole('radio', { name: people.imran.display_name }).click();
  await press(page, 'OK');
  await waitUntilUpdated();
  expect(await load()).toMatchObject({
    appointment_status: 'CONFIRMED',
    tag_ids: [walkIn!.tag_id],
    assign_to_name: people.imran.display_name,
  });

  await segment(page, 'Confirmed').click();
  await loadUntilVisible(page, card);
  await card.getByRole('button', { name: 'Options' }).click();
  await press(page, 'Add/edit tag');
  await write({ tag_ids: [] });
  await page.getByRole('checkbox', { name: fleet!.tag_name }).click();
  await press(page, 'OK');
  await waitUntilUpdated();
  expect((await load()).tag_ids).toEqual([fleet!.tag_id]);

  // both users reschedule it. 10:00 in the garage is 04:30 in UTC
  const mine = '2031-03-04T04:30:00';
  for (const [theirs, answer, stays] of [
    ['2031-03-03T04:30:00', 'Use theirs', '2031-03-03T04:30:00'],
    ['2031-03-05T04:30:00', 'Keep mine', mine],
  ] as const) {
    await loadUntilVisible(page, card);
    await card.getByRole('button', { name: 'Reschedule' }).click();
    await card.getByLabel('Date').fill(mine.slice(0, 10));
    await card.getByRole('button', { name: '10.00 - 11.00' }).click();
    await write({ scheduled_date: theirs });
    await press(page, 'Update');
    await expect(page.getByText(/Saved now: March .* 2031, 10:00 AM/)).toBeVisible();
    await press(page, answer);
    await expect(card.getByRole('button', { name: 'Update' })).toHaveCount(0);
    expect((await load()).scheduled_date).toBe(stays);
  }

  // a customer whose appointment was confirmed meanwhile is told that it is cancelled
  await write({ appointment_status: 'SCHEDULED' });
  await page.reload();
  await loadUntilVisible(page, card);
  await card.getByRole('button', { name: 'Cancel' }).click();
  await write({ appointment_status: 'CONFIRMED' });
  await press(page, 'Yes');
  await expect(page.getByText('Saved now: CONFIRMED')).toBeVisible();
  await press(page, 'Keep mine');
  await expect(card).toHaveCount(0);
  expect((await load()).appointment_status).toBe('CANCELLED');
  expect(await lastMessage()).toContain('is cancelled');
});

test('an appointment that a colleague has moved or cancelled is changed from an outdated list only after a confirmation', async ({
  page,
}) => {
  await openAs(page, people.anita);
  const find = async (query: string) =>
    (await send<{ appointments: Appointment[] }>(page, 'GET', `oms/appointment?garage_id=1&${query}`)).appointments[0]!;
  const { appointment_id } = await find('statuses=SCHEDULED');
  const load = () => find(`appointment_id=${appointment_id}`);
  const path = `oms/appointment/${appointment_id}`;
  const write = (change: object) => send(page, 'PUT', `${path}?is_notification_required=false`, change);
  await write({ comment: 'Brakes squeal', scheduled_date: '2031-03-03T04:30:00', assign_to: null });
  await page.goto('/appointments');
  const card = seen(page, 'app-work-card').filter({ hasText: 'Brakes squeal' });
  const moved = page.getByText('Saved now: March 6th 2031, 11:00 AM');

  await loadUntilVisible(page, card);
  await card.getByRole('button', { name: 'Cancel' }).click();
  await write({ scheduled_date: '2031-03-06T05:30:00' });
  await press(page, 'Yes');
  await expect(moved).toBeVisible();
  await press(page, 'No');
  await expect(card).toContainText('March 6th 2031, 11:00 AM');
  expect((await load()).appointment_status).toBe('SCHEDULED');

  // between the page's last GET request and its update
  await beforeNextChange(page, `**/api/${path}?*`, () => write({ comment: 'Brakes squeal, wipers smear' }));
  await card.getByRole('button', { name: 'Assign user' }).click();
  await page.getByRole('radio', { name: people.imran.display_name }).click();
  await press(page, 'OK');
  await expect(card).toContainText(people.imran.display_name);
  await expect(page.getByText(CHANGED)).toHaveCount(0);
  expect(await load()).toMatchObject({ comment: 'Brakes squeal, wipers smear', assign_to_name: people.imran.display_name });

  await write({ scheduled_date: '2031-03-03T04:30:00' });
  await page.reload();
  await loadUntilVisible(page, card);
  await card.getByRole('button', { name: 'Confirm' }).click();
  await beforeNextChange(page, `**/api/${path}?*`, () => write({ scheduled_date: '2031-03-06T05:30:00' }));
  await press(page, 'Yes');
  await expect(moved).toBeVisible();
  await press(page, 'Yes');
  await expect(card).toHaveCount(0);
  expect(await load()).toMatchObject({ appointment_status: 'CONFIRMED', scheduled_date: '2031-03-06T05:30:00' });

  await segment(page, 'Confirmed').click();
  await loadUntilVisible(page, card);
  await write({ appointment_status: 'CANCELLED' });
  await card.getByRole('checkbox', { name: 'Checked in' }).click();
  await expect(page.getByText('This appointment was already cancelled or converted')).toBeVisible();
  await expect(card).toHaveCount(0);
  expect((await load()).checked_in_time).toBeFalsy();
});

test('order tags, working days, slots and reminder days keep the changes that a colleague has made since they were loaded', async ({
  page,
}) => {
  test.slow();
  await openAs(page, people.anita);
  const orders = await findOrders(page, 'statuses=IN_PROGRESS');
  const order = orders.find(({ order_type }) => order_type === 'REPAIR_ORDER')!;
  const address = `oms/order/${order.order_id}/tags`;
  const [walkIn, fleet, insurance] = await send<GarageTag[]>(page, 'GET', 'oms/tags/all?garage_id=1');
  const setTags = (...tags: GarageTag[]) =>
    send<Order>(
      page,
      'PUT',
      address,
      tags.map(({ tag_id }) => tag_id),
    );
  const loadTags = async () =>
    (await send<Order>(page, 'GET', `oms/order/data?order_id=${order.order_id}`)).tags!.map(({ tag_name }) => tag_name).sort();

  await openWith(page, '/order-details', { order: await setTags(walkIn!) });
  await press(page, 'Edit tags');
  await setTags(walkIn!, fleet!);
  await page.getByRole('checkbox', { name: insurance!.tag_name }).click();
  await press(page, 'OK');
  // the customer's own tag may be shown next to them
  await expect(page.locator('app-summary-card .vm-tag')).toContainText(['Walk-in', 'Fleet', 'Insurance']);
  expect(await loadTags()).toEqual(['Fleet', 'Insurance', 'Walk-in']);

  await press(page, 'Options');
  await press(page, 'Edit order');
  await page.locator('app-tags-card').getByRole('button').click();
  await setTags(fleet!, insurance!);
  await dialog(page).getByText('Insurance').click();
  await press(page, 'Choose');
  await expect(page.locator('app-tags-card .vm-tag')).toHaveText(['Fleet']);
  expect(await loadTags()).toEqual(['Fleet']);

  const property = async (property_name: string) =>
    (await send<GaragePropertyItem[]>(page, 'GET', `customer/garage/1/property/v1/names?property_names=${property_name}`))[0]
      ?.property_value;
  const set = (property_name: string, property_value: string) =>
    send(page, 'POST', 'customer/garage/1/property/v1', { garage_id: 1, property_name, property_value });
  await set('workingDays', '[MONDAY,TUESDAY]');
  await page.goto('/preferences');
  await page.getByText('Booking slots').click();
  await press(page, 'Working days');
  await page.getByRole('checkbox', { name: 'SUNDAY' }).click();
  await set('workingDays', '[TUESDAY,FRIDAY]');
  await press(page, 'Save');
  await expect(page.getByText('Updated successfully')).toBeVisible();
  expect(await property('workingDays')).toBe('[TUESDAY,FRIDAY,SUNDAY]');

  const slot = async () =>
    (await send<TimeSlot[]>(page, 'GET', 'oms/time_slot?garage_id=1')).find((timeSlot) => timeSlot.day_of_week === 'TUESDAY')!;
  await page.getByRole('button', { name: 'Edit', exact: true }).first().click();
  await page.getByLabel('End time').fill('09:45');
  await send(page, 'PUT', 'oms/time_slot/v1', [{ time_slot_id: (await slot()).time_slot_id, slot_count: 7 }]);
  await press(page, 'Update');
  await expect(page.getByText('Do you want to replace it with yours?')).toBeVisible();
  expect(await slot()).toMatchObject({ slot_count: 7, end_time: '10:00:00' });

  await page.goto('/preferences');
  await page.getByText('Service reminders').click();
  const second = page.locator('ion-select').filter({ hasText: 'Second reminder' });
  await second.click();
  await page.locator('ion-popover').getByRole('radio', { name: '4' }).click();
  await set('firstReminderDay', '7');
  await press(page, 'Save');
  await expect(second).toHaveCount(0);
  expect([await property('firstReminderDay'), await property('secondReminderDay')]).toEqual(['7', '4']);
});

test('a checkpoint keeps the type that a colleague has set, and its text is overwritten only after a confirmation', async ({ page }) => {
  await openAs(page, people.anita);
  const load = async () => (await send<Checklist[]>(page, 'GET', 'oms/checklist/v2?garage_id=1&checklist_type=HEALTH_CARD'))[0]!;
  const checkList = await load();
  const [section] = checkList.check_list_group_list!;
  const [task] = section!.check_list_task_list!;
  const change = (checkpoint: object) =>
    send(page, 'PUT', `oms/checklist/${checkList.checklist_id}/group/${section!.id}/task/${task!.id}`, checkpoint);
  const stored = async () => (await load()).check_list_group_list![0]!.check_list_task_list![0];
  const name = page.getByLabel('What is checked');
  const question = page.getByText('Do you want to replace it with yours?');

  await openWith(page, '/add-new-checklist', { checkList });
  await page.getByRole('button', { name: 'points' }).first().click();
  await page.locator('.vm-head', { hasText: task!.task_desc }).getByRole('button', { name: 'Edit' }).click();
  await name.fill('Mine');
  await change({ data_type: 'text' });
  await press(page, 'Save');
  await expect(question).toBeVisible();
  await press(page, 'Cancel');
  await expect(name).toHaveValue('Mine');
  expect(await stored()).toMatchObject({ task_desc: task!.task_desc, data_type: 'text' });
  await press(page, 'Save');
  await press(page, 'Yes');
  await expect(name).toBeHidden();
  expect(await stored()).toMatchObject({ task_desc: 'Mine', data_type: 'text' });
});
