import type { Page } from '@playwright/test';
import type { Fitment, PartRecord } from '#backend/catalogue';
import type { VehicleBrand } from '#backend/vehicles';
import type { GarageUser } from '#core/session/records';
import { roleNames } from '#pages/admin/register-garage-user/garage-user-form';
import { openWith } from './support/session';
import { dialog, expect, openAs, people, press, seen, send, test } from './support/test';

const tick = (window: Page, name: string) => dialog(window).getByRole('checkbox', { name, exact: true }).click();

test('when two users each add a role to the same colleague, both roles are kept', async ({ page, context }) => {
  test.slow();
  await openAs(page);
  const staff = await send<GarageUser[]>(page, 'GET', 'customer/garage/user?garage_id=1');
  const garage_user = staff.find(({ mobile_number }) => mobile_number === people.imran.mobile_number)!;
  const windows = [page, await context.newPage()];
  for (const [index, window] of windows.entries()) {
    await openWith(window, '/register-garage-user', { mode: 'EDIT', garage_user });
    await seen(window, '[data-field=roles]').click();
    await tick(window, ['Stock auditor', 'Shift user'][index]!);
    await press(window, 'Save');
  }
  for (const window of windows) {
    await window.bringToFront();
    await press(window, 'Update user');
    await expect(window.getByText('User updated successfully')).toBeVisible();
  }
  const stored = await send<GarageUser>(page, 'GET', `customer/garage/user?user_id=${garage_user.user_id}`);
  expect(roleNames(stored).sort()).toEqual([...roleNames(garage_user), 'STOCK_AUDIT', 'SHIFT_USER'].sort());
});

test('brands that two users add to a part are merged, with a question if one of them selects all vehicles', async ({ page, context }) => {
  test.slow();
  await openAs(page);
  const brands = await send<VehicleBrand[]>(page, 'GET', 'user/vehicle/brand/car/all?garage_id=1&country_code=IN');
  const idsOf = (...names: string[]) => names.map((name) => brands.find(({ brand_name }) => brand_name === name)!.brand_id);
  const [brand_id] = idsOf('Hyundai');
  const part = { garage_id: 1, part_name: 'Wiper', type: 'PART', is_generic: false, vehicles: [{ brand_id }], active: true };
  const part_data = await send<PartRecord>(page, 'POST', 'oms/part', part);
  const path = `oms/part/${part_data.part_id}`;
  const stored = async () => (await send<Fitment[]>(page, 'GET', `${path}/vehicles`)).map((fitment) => fitment.brand_id).sort();
  const add = async (window: Page, name: string) => {
    await openWith(window, '/tabs/private/new-add-part', { mode: 'EDIT', part_data });
    await window.getByRole('button', { name: 'Choose applicable brands' }).click();
    await tick(window, name);
    await press(window, 'Choose');
  };
  const other = await context.newPage();
  // gives the form a previous page to return to
  await other.goto('/');
  await add(page, 'Tata');
  await add(other, 'Honda');
  for (const window of [page, other]) {
    await window.bringToFront();
    await press(window, 'Save');
    await window.waitForURL(/dashboard/);
  }
  expect(await stored()).toEqual(idsOf('Hyundai', 'Tata', 'Honda').sort());

  await add(page, 'Kia');
  await send(page, 'PUT', path, { is_generic: true, vehicles: [] });
  await press(page, 'Save');
  await expect(page.getByText('You have both changed: Vehicles', { exact: true })).toBeVisible();
  await press(page, 'Keep mine');
  await page.waitForURL(/dashboard/);
  expect(await stored()).toEqual(idsOf('Hyundai', 'Tata', 'Honda', 'Kia').sort());
});
