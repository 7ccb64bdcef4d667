import type { Locator, Page } from '@playwright/test';
import { readFile } from 'node:fs/promises';
import type { GarageUser } from '#core/session/records';
import type { ActivityLog, TechnicianAssignment } from '#backend/technicians';
import { findOrders } from './support/orders';
import { openWith } from './support/session';
import type { Person } from '../local-backend/sample/people';
import { dialog, expect, failNext, openAs, people, press, reload, send, test } from './support/test';

const card = (page: Page, { external_order_id }: TechnicianAssignment) =>
  page.locator('app-work-card').filter({ hasText: `#${external_order_id}` });
const service = (page: Page, order: TechnicianAssignment) => card(page, order).locator('app-work-lines').first();
const open = (page: Page, order: TechnicianAssignment) =>
  card(page, order)
    .getByRole('button', { name: `#${order.external_order_id}` })
    .click();

async function pick(page: Page, name: string) {
  await dialog(page).getByRole('checkbox', { name }).click();
  await press(page, 'Choose');
  await expect(dialog(page)).toHaveCount(0);
}

test("the foreman assigns work, and unsaved changes aren't lost", async ({ page }) => {
  await openAs(page, people.manjunath);
  await expect(page).toHaveURL(/job-board/);
  const stored = async () =>
    (await send<{ technician_assignments: TechnicianAssignment[] }>(page, 'GET', 'oms/assignment?garage_id=1&page_number=0'))
      .technician_assignments;
  const free = (await stored()).filter(({ service_assignment_dtos: services }) => services?.length && !services[0]!.assigned_to);
  const [first, second] = free as [TechnicianAssignment, TechnicianAssignment];

  // hours can't be saved before a technician is assigned
  await open(page, first);
  await service(page, first).getByLabel('Hours').first().fill('1.5');
  await expect(card(page, first).getByText('Assign a technician to save this.')).toBeVisible();
  await press(page, 'Save assignment');
  await expect(page.getByText('Hours and notes are saved once a technician is assigned.')).toBeVisible();
  await open(page, second);
  await service(page, second).getByRole('button', { name: 'Notes to technician' }).first().click();
  await dialog(page).locator('textarea').fill('Ask for the key');
  await press(page, 'Submit');
  await reload(page, 'Ask for the key');
  await expect(card(page, second).getByText('Changes not saved')).toBeVisible();

  await open(page, first);
  await service(page, first).getByRole('button', { name: 'Assigned to' }).first().click();
  await pick(page, people.suresh.display_name);
  await failNext(page, { method: 'POST', path: 'oms/assignment/v2', status: 500 });
  await press(page, 'Save assignment');
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  await card(page, first).getByRole('button', { name: 'Save assignment' }).dblclick();
  await expect(card(page, first).getByRole('button', { name: 'Save assignment' })).toHaveCount(0);
  const saved = (await stored()).find(({ order_id }) => order_id === first.order_id)!;
  expect(saved.service_assignment_dtos![0]).toMatchObject({ hours: 1.5, status: 'ASSIGNED', assigned_to: [expect.any(Number)] });
  await expect(card(page, first)).toContainText(people.suresh.display_name);
  await expect(card(page, second).getByText('Changes not saved')).toBeVisible();
});

test('when two users assign the work of an order, the changes of both are kept', async ({ page, browser }) => {
  test.slow();
  const { manjunath, anita, ramesh, deepak, suresh } = people;
  await openAs(page, manjunath);
  const read = (query: string) =>
    send<{ technician_assignments: TechnicianAssignment[] }>(page, 'GET', `oms/assignment?garage_id=1&page_number=0${query}`);
  const [order] = (await read('')).technician_assignments.filter(({ service_assignment_dtos: [line] = [] }) => line && !line.assigned_to);
  const { order_id: orderID, service_assignment_dtos } = order!;
  const { service_name } = service_assignment_dtos![0]!;
  const stored = async () => (await read(`&order_id=${orderID}`)).technician_assignments[0]!.service_assignment_dtos![0]!;
  const owner = await (await browser.newContext()).newPage();
  await openAs(owner, anita);
  await openWith(owner, '/technician-details', { orderID });
  await open(page, order!);

  const [board, details] = [service(page, order!), owner.locator('app-work-lines').first()];
  const assigned = (lines: Locator) => lines.getByRole('button', { name: 'Assigned to' }).first();
  const hours = (lines: Locator) => lines.getByLabel('Hours').first();
  const toggleTechnician = async (lines: Locator, { display_name: name }: Person) => {
    await assigned(lines).click();
    await dialog(lines.page()).getByRole('checkbox', { name }).click();
    await press(lines.page(), 'Choose');
    await expect(dialog(lines.page())).toHaveCount(0);
  };
  const save = async (window: Page) => {
    await press(window, 'Save assignment');
    await expect(window.getByRole('button', { name: 'Save assignment' })).toHaveCount(0);
  };
  const expectTeam = async (lines: Locator, ...team: Person[]) => {
    await expect(assigned(lines)).toHaveText(new RegExp(`Assigned to\\s*${team.map(({ display_name }) => display_name).join(', ')}\\s*$`));
    expect((await stored()).assigned_to).toHaveLength(team.length);
  };

  await toggleTechnician(board, ramesh);
  await toggleTechnician(details, deepak);
  await save(page);
  await save(owner);
  await expectTeam(details, ramesh, deepak);
  // the other way round, with a board that was reloaded after the user had selected a technician
  await toggleTechnician(board, suresh);
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect(assigned(board)).toContainText(deepak.display_name);
  await toggleTechnician(details, ramesh);
  await save(owner);
  await save(page);
  await expectTeam(board, deepak, suresh);

  await hours(board).fill('9');
  await hours(details).fill('6');
  await save(page);
  await press(owner, 'Save assignment');
  await expect(owner.getByText(`Saved now: 9 (${service_name}: Hours)`)).toBeVisible();
  await press(owner, 'Cancel');
  await expect(hours(details)).toHaveValue('6');
  await press(owner, 'Save assignment');
  await press(owner, 'Use theirs');
  await expect(hours(details)).toHaveValue('9');
  expect(await stored()).toMatchObject({ hours: 9 });

  // a technician who has left the garage stays assigned, and is listed until a user removes him
  const staff = await send<GarageUser[]>(owner, 'GET', 'customer/garage/user?garage_id=1');
  const { user_id } = staff.find(({ display_name }) => display_name === deepak.display_name)!;
  await send(owner, 'PUT', 'customer/garage/user/update', { user_id, is_active: false });
  await reload(page);
  await open(page, order!);
  await toggleTechnician(board, deepak);
  await save(page);
  await expectTeam(board, suresh);
  await assigned(board).click();
  await expect(dialog(page).getByRole('checkbox', { name: suresh.display_name })).toBeChecked();
  await expect(dialog(page).getByRole('checkbox', { name: deepak.display_name })).toHaveCount(0);
  await owner.context().close();
});

test('on a shared tablet, each technician signs in with a personal passcode', async ({ page }) => {
  await openAs(page, people.tablet);
  const enter = async (code: string) => {
    await page.getByRole('button', { name: people.suresh.display_name }).click();
    await page.getByPlaceholder('Passcode').fill(code);
    await press(page, 'Verify');
  };
  await enter(people.prakash.pass_code);
  await expect(page.getByText('This passcode is wrong')).toBeVisible();
  await expect(page).toHaveURL(/job-board/);
  await enter(people.suresh.pass_code);
  await expect(page).toHaveURL(/mechanic-work-details/);
  const saved = await page.evaluate(() => JSON.stringify(history.state) + JSON.stringify(localStorage));
  expect(saved).toContain(people.suresh.display_name);
  expect(saved).not.toContain(people.suresh.pass_code);
  await page.reload();
  await expect(page).toHaveURL(/mechanic-work-details/);
  // the next user of the tablet can't open the technician's page
  await press(page, 'Back');
  await expect(page.getByRole('button', { name: people.prakash.display_name })).toBeVisible();
  await page.goForward();
  await expect(page.getByRole('button', { name: people.prakash.display_name })).toBeVisible();
  await expect(page).toHaveURL(/job-board/);
});

test('the owner downloads the work logs of an order as a CSV file', { tag: '@desktop' }, async ({ page }) => {
  await openAs(page);
  const { technician_activity_logs: logs } = await send<{ technician_activity_logs: ActivityLog[] }>(
    page,
    'GET',
    'oms/activity_log?garage_id=1&page_number=0',
  );
  const orders = await findOrders(page, 'statuses=IN_PROGRESS');
  const done = logs.find(({ end_time, order_id }) => end_time && orders.some((order) => order.order_id === order_id))!;
  await openWith(page, '/order-details', { order: orders.find(({ order_id }) => order_id === done.order_id) });
  // the garage's settings load after the order, and determine the options
  await page.waitForLoadState('networkidle');
  await press(page, 'Options');
  await press(page, 'Technician worklog');
  await page.getByText('Work logs').click();
  const download = page.waitForEvent('download');
  await press(page, 'Download');
  const file = await download;
  expect(file.suggestedFilename()).toBe('Technician_Worklog.csv');
  expect(await readFile(await file.path(), 'utf8')).toContain(done.user_name);
});
