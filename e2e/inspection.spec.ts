import type { Page } from '@playwright/test';
import type { Checklist } from '#backend/checklists';
import type { Inspection } from '#backend/inspections';
import type { Order } from '#backend/orders';
import { findOrders } from './support/orders';
import { openWith, storeSession } from './support/session';
import { chooseFile, dialog, expect, failNext, loseAnswer, openAs, people, press, seen, send, test, waitForDraft } from './support/test';

const stored = async (page: Page) =>
  (await send<{ inspection_list: Inspection[] }>(page, 'GET', 'oms/inspection?garage_id=1&page=0')).inspection_list;
const checkpoint = (page: Page, name: string) => page.locator('app-checkpoint-row').filter({ hasText: name });
const setLight = (page: Page, name: string, light: string) =>
  checkpoint(page, name).getByRole('button', { name: light, exact: true }).click();
const total = (page: Page) => page.locator('app-sheet-total .vm-total');

async function finish(page: Page) {
  await press(page, 'Finish inspection');
  await press(page, 'Yes');
}

test('an inspection is stored only once, even if the connection fails', async ({ page }) => {
  await openAs(page);
  const [inspectionSheet] = await send<Checklist[]>(page, 'GET', 'oms/checklist/v2?garage_id=1&checklist_type=INSPECTION');
  const before = await stored(page);
  const { customer: userInfo, user_vehicle: vehicleInfo } = before[0]!;
  await openWith(page, '/inspection-sheet', { mode: 'CREATE', inspectionSheet, userInfo, vehicleInfo, odometer: 42_000 });
  await setLight(page, 'Headlamps', 'Red');
  await checkpoint(page, 'Headlamps').getByRole('button', { name: 'Services' }).click();
  await dialog(page).getByRole('checkbox').first().click();
  await press(page, 'Choose');
  await page.getByPlaceholder('Qty').fill('-2');
  await press(page, 'Finish inspection');
  await expect(page.locator('app-proposed-item').getByText('Entered service quantity must be greater than 0')).toBeVisible();
  await page.getByPlaceholder('Qty').fill('2');
  await checkpoint(page, 'Headlamps').getByRole('button', { name: /price/i }).click();
  await page.getByPlaceholder('Item price').fill('150');
  await press(page, 'Add price');
  await expect(total(page)).toContainText('300.00');

  // a refused sheet isn't stored. One whose response was lost may be, and the user goes on editing it
  await failNext(page, { method: 'POST', path: 'oms/inspection', status: 500 });
  await finish(page);
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  await loseAnswer(page, '**/api/oms/inspection?*');
  await finish(page);
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  await setLight(page, 'Wipers', 'Yellow');
  await waitForDraft(page, '"yellow"');
  await page.reload();
  await expect(page.getByPlaceholder('Qty')).toHaveValue('2');
  // the app finds the stored sheet, and sends the later changes as an update
  await failNext(page, { method: 'PUT', path: 'oms/inspection/:id', status: 500 });
  await finish(page);
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  await finish(page);
  await expect(page.getByRole('button', { name: 'Skip for now' })).toBeVisible();
  const [created, previous] = await stored(page);
  expect(previous!.inspection_id).toBe(before[0]!.inspection_id);
  expect(created).toMatchObject({ status: 'CREATED', odometer_reading: 42_000 });
  expect(created!.inspection_groups[0]!.inspection_tasks).toMatchObject([{ value: 'red' }, { value: '' }, { value: 'yellow' }, {}]);
});

test('the draft of a new inspection is kept when its window closes, and each window has its own', async ({ page, context }) => {
  await openAs(page);
  const [inspectionSheet] = await send<Checklist[]>(page, 'GET', 'oms/checklist/v2?garage_id=1&checklist_type=INSPECTION');
  const { customer: userInfo, user_vehicle: vehicleInfo } = (await stored(page))[0]!;
  const open = (window: Page, visit: string) =>
    openWith(window, `/inspection-sheet/${visit}`, { mode: 'CREATE', inspectionSheet, userInfo, vehicleInfo });
  const light = (window: Page, name: string) => checkpoint(window, 'Headlamps').getByRole('button', { name, exact: true });
  await open(page, 'one');
  await light(page, 'Red').click();
  await waitForDraft(page, '"red"');

  const other = await context.newPage();
  await other.goto('/');
  await open(other, 'two');
  await press(other, 'Continue where you left off');
  await expect(light(other, 'Red')).toHaveAttribute('aria-pressed', 'true');
  await light(other, 'Green').click();
  await waitForDraft(other, '"green"');
  for (const [window, name] of [
    [page, 'Red'],
    [other, 'Green'],
  ] as const) {
    await window.reload();
    await expect(light(window, name)).toHaveAttribute('aria-pressed', 'true');
  }

  // when a window saves its inspection, other windows stop offering it as a draft
  const third = await context.newPage();
  await third.goto('/');
  await open(third, 'three');
  const offer = third.getByRole('button', { name: 'Continue where you left off' });
  await expect(offer).toBeVisible();
  await finish(other);
  await expect(other.getByRole('button', { name: 'Skip for now' })).toBeVisible();
  await expect(offer).toHaveCount(0);
});

test('the draft of an inspection is continued, finished and cancelled', async ({ page }) => {
  await openAs(page);
  const [inspectionSheet] = await send<Checklist[]>(page, 'GET', 'oms/checklist/v2?garage_id=1&checklist_type=INSPECTION');
  const [last] = await stored(page);
  const params = { userInfo: last!.customer, vehicleInfo: last!.user_vehicle };
  await openWith(page, '/inspection-sheet', { mode: 'CREATE', inspectionSheet, ...params });
  await setLight(page, 'Wipers', 'Green');
  await page.getByRole('button', { name: 'Save draft' }).dblclick();
  await expect(page).toHaveURL(/dashboard/);
  const [draft, previous] = await stored(page);
  expect(draft!.status).toBe('DRAFT');
  expect(previous!.inspection_id).toBe(last!.inspection_id);

  await openWith(page, '/inspection-sheet', { mode: 'EDIT', inspection: draft, screenStatus: 'DRAFT' });
  await setLight(page, 'Headlamps', 'Red');
  await finish(page);
  await press(page, 'Options');
  await press(page, 'Cancel inspection');
  await press(page, 'Yes');
  await expect(page.getByText('Inspection has been cancelled successfully.')).toBeVisible();
  await expect(page).toHaveURL(/dashboard/);
  const [cancelled] = await stored(page);
  expect(cancelled).toMatchObject({ inspection_id: draft!.inspection_id, status: 'REJECTED' });
  expect(cancelled!.inspection_groups[0]!.inspection_tasks).toMatchObject([{ value: 'red' }, {}, { value: 'green' }, {}]);
});

test('proposed items are approved or rejected, and notes and photos that are added later are saved at once', async ({ page }) => {
  await openAs(page);
  const inspection = (await stored(page)).find(({ status }) => status === 'CREATED')!;
  const [headlamps, , wipers] = inspection.inspection_groups[0]!.inspection_tasks;
  const item = { item_id: 1, estimated_cost: 40, quantity: 1, is_approved: false };
  const inspection_task_item_map = [
    { ...item, item_type: 'SERVICE', item_name: 'Aim them', quantity: 2 },
    { ...item, item_type: 'PART', item_name: 'Bulb' },
  ];
  await send(page, 'PUT', `oms/inspection/task/${headlamps!.task_id}`, { value: 'red', inspection_task_item_map });
  await send(page, 'PUT', `oms/inspection/task/${wipers!.task_id}`, {
    value: 'green',
    garage_note: '',
    image_url: '',
    inspection_task_item_map: [],
  });
  // the sheet is opened from a list that was loaded before this change
  await openWith(page, '/inspection-sheet', { mode: 'EDIT', inspection, screenStatus: 'CREATED' });

  const decide = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await decide('Approve: Aim them');
  await press(page, 'Convert to repair order');
  await expect(page.getByText('Please approve/reject all services/parts.')).toBeVisible();
  await press(page, 'OK');
  const previous = await total(page).innerText();
  await decide('Reject: Bulb');
  await dialog(page).locator('textarea').fill('Too dear');
  // waits for this request, because only the next one should fail
  const rejected = page.waitForResponse((answer) => answer.request().method() === 'PUT' && answer.url().includes('oms/inspection/task/'));
  await press(page, 'Save');
  await rejected;
  await expect(total(page)).not.toHaveText(previous);

  await failNext(page, { method: 'PUT', path: 'oms/inspection/task/:id', status: 500 });
  await decide('Add note: Wipers');
  await dialog(page).locator('textarea').fill('Stripes on the left');
  await press(page, 'Save');
  await press(page, 'Try again');
  await expect(page.getByText('Not saved yet')).toBeHidden();
  const photo = await page.evaluate(() => document.createElement('canvas').toDataURL('image/jpeg').split(',')[1]!);
  await decide('Add photo: Wipers');
  await chooseFile(page, 'Use camera', { name: 'wiper.jpg', mimeType: 'image/jpeg', buffer: Buffer.from(photo, 'base64') });
  await press(page, 'Save');
  await expect(checkpoint(page, 'Wipers').getByRole('button', { name: 'Open image' })).toBeVisible();
  const task = async () =>
    (await stored(page)).find((item) => item.inspection_id === inspection.inspection_id)!.inspection_groups[0]!.inspection_tasks[2];
  await expect.poll(task).toMatchObject({ garage_note: 'Stripes on the left', image_url: expect.stringContaining('/files/') });

  await press(page, 'Options');
  await page.request.post(`/api/_test/inspection/${inspection.inspection_id}/approve`);
  await press(page, 'Cancel inspection');
  await press(page, 'Yes');
  await expect(page.getByText('The customer has just approved this inspection.')).toBeVisible();
  expect((await stored(page)).find((item) => item.inspection_id === inspection.inspection_id)!.status).toBe('APPROVED');
});

test('the inspection of an order can be edited, and unsaved changes are lost only after a confirmation', async ({ page }) => {
  await openAs(page);
  const { order_id } = (await stored(page)).find(({ status }) => status === 'CONVERTED')!;
  const order = await send<Order>(page, 'GET', `oms/order/data?order_id=${order_id}`);
  await openWith(page, '/order-details', { order });
  await press(page, 'Inspection');
  await expect(checkpoint(page, 'Headlamps').getByText('Green')).toBeVisible();
  await press(page, 'Edit');
  await setLight(page, 'Headlamps', 'Yellow');

  await press(page, 'Back');
  await expect(page.getByText('Are you sure you want to continue?')).toBeVisible();
  await press(page, 'No');
  await failNext(page, { method: 'PUT', path: 'oms/inspection/:id', status: 500 });
  await finish(page);
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  await finish(page);
  await expect(page.getByRole('button', { name: 'Skip for now' })).toBeVisible();
  const saved = (await stored(page)).find((inspection) => inspection.order_id === order_id)!;
  expect(saved).toMatchObject({ status: 'CONVERTED' });
  expect(saved.inspection_groups[0]!.inspection_tasks[0]).toMatchObject({ value: 'yellow' });
  await press(page, 'Back');
  await expect(page.locator('app-summary-card')).toBeVisible();
});

test('items that the customer approves one by one are all added to the order', async ({ page }) => {
  await openAs(page);
  const { order_id, inspection_groups } = (await stored(page)).find(({ status }) => status === 'CONVERTED')!;
  const order = await send<Order>(page, 'GET', `oms/order/data?order_id=${order_id}`);
  const proposed = inspection_groups.flatMap(({ inspection_tasks }) =>
    inspection_tasks.flatMap(({ inspection_task_item_maps = [] }) => inspection_task_item_maps),
  );
  const [first, ...others] = proposed.filter(({ approved }) => !approved).map(({ item_name }) => item_name);
  const approve = (name: string | undefined) => page.getByRole('button', { name: `Approve: ${name}`, exact: true });
  await openWith(page, '/order-details', { order });
  await press(page, 'Inspection');
  await approve(first).click();
  await expect(approve(first)).toHaveAttribute('aria-pressed', 'true');
  await press(page, 'Back');

  await press(page, 'Inspection');
  await expect(approve(first)).toHaveAttribute('aria-pressed', 'true');
  const foot = seen(page, 'ion-footer');
  await expect(foot).toHaveText('Approve or reject every item, then add them to the repair order.');
  const before = await foot.boundingBox();
  for (const name of others) await approve(name).click();
  await expect(foot).toHaveText('Add to repair order');
  expect(await foot.boundingBox()).toEqual(before);
  await press(page, 'Add to repair order');
  const rows = seen(page, 'app-cart-row');
  await expect(rows).toHaveCount(order.services_break_up.length + order.parts_break_up.length + 1 + others.length);
  await expect(rows.filter({ hasText: first })).toHaveCount(1);
});

test("items can't be approved once a colleague has billed the order, nor rejected without a reason", async ({ page }) => {
  await openAs(page);
  const { inspection_id, order_id } = (await stored(page)).find(({ status }) => status === 'CONVERTED')!;
  const order = await send<Order>(page, 'GET', `oms/order/data?order_id=${order_id}`);
  const groups = async () => (await stored(page)).find((inspection) => inspection.inspection_id === inspection_id)!.inspection_groups;
  const before = await groups();
  await openWith(page, '/order-details', { order });
  await press(page, 'Inspection');
  const decisionButton = (name: string) => page.getByRole('button', { name: new RegExp(`^${name}: `), pressed: false }).first();
  await decisionButton('Reject').click();
  await press(page, 'Save');
  await expect(page.getByText('Not rejected, because no reason was given.')).toBeVisible();
  await expect(dialog(page)).toHaveCount(0);

  await send(page, 'PUT', `oms/order/${order_id}`, { status: 'VEHICLE_READY' });
  await send(page, 'POST', 'oms/invoice', { order_id });
  await decisionButton('Approve').click();
  await expect(page.getByText('A colleague has already billed this order.')).toBeVisible();
  await press(page, 'OK');
  await expect(decisionButton('Approve')).toHaveCount(0);
  expect(await groups()).toEqual(before);
});

const arm = { item_id: 1, item_type: 'SERVICE', item_name: 'Wiper arm', estimated_cost: 40, quantity: 1, is_approved: false };
const blade = { ...arm, item_id: 2, item_name: 'Wiper blade' };

test('when two users and the customer change an inspection, all changes are kept', async ({ page, pageErrors }) => {
  await openAs(page);
  const waiting = (await stored(page)).find(({ status }) => status === 'CREATED')!;
  const { inspection_id } = waiting;
  const [headlamps, , wipers] = waiting.inspection_groups[0]!.inspection_tasks;
  const changeTask = (task: { task_id: number }, change: object) => send(page, 'PUT', `oms/inspection/task/${task.task_id}`, change);
  const latest = async () => (await stored(page)).find((inspection) => inspection.inspection_id === inspection_id)!;
  const decisions = async () =>
    (await latest()).inspection_groups[0]!.inspection_tasks[2]!.inspection_task_item_maps!.map(({ approved }) => approved);

  await changeTask(wipers!, { value: 'yellow', garage_note: '', inspection_task_item_map: [arm, blade] });
  await openWith(page, '/inspection-sheet', { mode: 'EDIT', inspection: waiting, screenStatus: 'CREATED' });
  const decisionButton = (name: string) => page.getByRole('button', { name, exact: true });
  await expect(decisionButton('Approve: Wiper blade')).toBeVisible();
  await changeTask(wipers!, { inspection_task_item_map: [{ ...arm, is_approved: true }, blade] });
  await decisionButton('Approve: Wiper blade').click();
  await expect(decisionButton('Approve: Wiper arm')).toHaveAttribute('aria-pressed', 'true');
  await expect.poll(decisions).toEqual([true, true]);

  await press(page, 'Edit');
  await page.getByLabel('Quantity: Wiper blade').fill('9');
  await changeTask(headlamps!, { value: 'red' });
  await page.request.post(`/api/_test/inspection/${inspection_id}/approve`);
  await finish(page);
  await expect(page.getByText('The customer has just approved this inspection.')).toBeVisible();
  await press(page, 'OK');
  await finish(page);
  await expect(page.getByRole('button', { name: 'Skip for now' })).toBeVisible();
  expect(await latest()).toMatchObject({
    status: 'APPROVED',
    inspection_groups: [{ inspection_tasks: [{ value: 'red' }, {}, {}, {}] }, {}, {}],
  });
  // the customer never agreed to nine wiper blades
  expect(await decisions()).toEqual([true, false]);

  // the code of the dialog was loaded before the connection was lost
  await page.context().setOffline(true);
  await decisionButton('Add note: Wipers').click();
  await dialog(page).locator('textarea').fill('Stripes');
  await press(page, 'Save');
  await expect(page.getByText('Not saved yet')).toBeVisible();
  await page.context().setOffline(false);
  await press(page, 'Try again');
  await expect(page.getByText('Not saved yet')).toBeHidden();
  pageErrors.splice(0);
});

test('an inspection stays linked to its order, even if the response to creating the order is lost', async ({
  page,
  isMobile,
  pageErrors,
}) => {
  await openAs(page);
  const waiting = (await stored(page)).find(({ status }) => status === 'CREATED')!;
  await openWith(page, '/inspection-sheet', { mode: 'EDIT', inspection: waiting, screenStatus: 'CREATED' });
  const undecided = page.getByRole('button', { name: /^Approve/, pressed: false });
  await expect(undecided.first()).toBeVisible();
  for (let count = await undecided.count(); count; count = await undecided.count()) {
    await undecided.first().click();
    await expect.poll(() => undecided.count()).toBeLessThan(count);
  }
  await press(page, 'Convert to repair order');
  await loseAnswer(page, '**/api/oms/order/order?*');
  await press(page, 'Continue');
  await press(page, 'Create repair order');
  if (isMobile) await press(page, 'Without signature');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  await press(page, 'Back');
  await expect(page.getByRole('button', { name: 'Continue' })).toBeVisible();
  await press(page, 'Back');
  await press(page, 'Leave');
  await expect(page.getByRole('button', { name: 'Add to repair order' })).toBeVisible();
  await press(page, 'Edit');
  await setLight(page, 'Headlamps', 'Yellow');
  await finish(page);
  await expect(page.getByRole('button', { name: 'Skip for now' })).toBeVisible();
  const saved = (await stored(page)).find((inspection) => inspection.inspection_id === waiting.inspection_id)!;
  expect(saved).toMatchObject({ status: 'CONVERTED', order_id: expect.any(Number) });
});

test("the section for the order's own fields can be deleted and added again under its translated name", async ({ page }) => {
  await storeSession(page.context(), people.anita, 'sp');
  await page.goto('/');
  const lists = await send<Checklist[]>(page, 'GET', 'oms/checklist/v2?garage_id=1');
  await openWith(page, '/add-new-checklist', { checkList: lists.find(({ check_list_type }) => check_list_type === 'ORDER') });
  const section = page.locator('ion-card').getByRole('heading', { name: 'Orden' });
  await press(page, 'Eliminar');
  await expect(page.getByText('Va a eliminar Orden')).toBeVisible();
  await page.locator('ion-alert').getByRole('button', { name: 'Eliminar' }).click();
  await expect(section).toHaveCount(0);

  await press(page, 'Añadir sección');
  await page.locator('app-name-field input').fill('Orden');
  await press(page, 'Añadir');
  await expect(section).toBeVisible();
  const { check_list_group_list } = await send<Checklist>(page, 'GET', 'oms/checklist?garage_id=1&type=ORDER&group_name=ORDER');
  expect(check_list_group_list).toHaveLength(1);
});

test('if parts are issued from stock, an inspection of an existing order can propose a part without a price', async ({ page }) => {
  await openAs(page);
  await send(page, 'PUT', 'customer/garage/1', { part_issuance_enabled: true });
  await send(page, 'POST', 'oms/part', { garage_id: 1, part_name: 'Zebra clamp', type: 'SPARE' });
  await storeSession(page.context(), people.anita);
  const [inspectionSheet] = await send<Checklist[]>(page, 'GET', 'oms/checklist/v2?garage_id=1&checklist_type=INSPECTION');
  const [order] = await findOrders(page, 'order_type=REPAIR_ORDER&order_status=CREATED');
  const params = { userInfo: order!.user_info_response, vehicleInfo: order!.user_vehicle_info_response };
  const propose = async () => {
    await setLight(page, 'Headlamps', 'Red');
    await checkpoint(page, 'Headlamps').getByRole('button', { name: 'Parts' }).click();
    await dialog(page).getByRole('searchbox').fill('Zebra clamp');
    await dialog(page).getByRole('checkbox', { name: 'Zebra clamp' }).click();
  };
  await openWith(page, '/inspection-sheet/one', { mode: 'CREATE', inspectionSheet, ...params });
  await propose();
  await expect(page.getByText("A part without a price can't be added")).toBeVisible();
  await openWith(page, '/inspection-sheet/two', { mode: 'CREATE', inspectionSheet, ...params, order, isCreateInspection: true });
  await propose();
  await press(page, 'Choose');
  await expect(page.locator('app-proposed-item')).toContainText('Zebra clamp');
});
