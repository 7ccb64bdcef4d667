/*
 * Takes one service through creation, change and deletion on its pages, and checks in between what
 * the backend holds. `open` hands the edit page a service object directly, so the page starts from
 * whatever state the caller read earlier, while `findServices` fetches the present state. The
 * steps build on each other: the same service is created, repriced, made generic and deleted. A
 * separate test compares the positions of two messages.
 */
import type { Page } from '@playwright/test';
import type { Fitment, ServiceMaster } from '#backend/catalogue';
import type { TaxCategory } from '#backend/lists';
import { openWith } from './support/session';
import { dialog, expect, failNext, field, loseAnswer, openAs, press, reload, send, test } from './support/test';

const open = (page: Page, service_data: ServiceMaster) =>
  openWith(page, '/tabs/private/add-new-service/edit', { mode: 'EDIT', service_data });
const findServices = async (page: Page, name: string) =>
  (await send<{ service_response_list: ServiceMaster[] }>(page, 'GET', `oms/service/v2/lucene?garage_id=1&service_name=${name}`))
    .service_response_list;

test('a service is stored only once for the selected vehicles, changed, and deleted only if the request succeeds', async ({
  page,
  pageErrors,
}) => {
  test.slow();
  await openAs(page, undefined, '/tabs/private/add-new-service/new');
  await page.getByRole('radio', { name: /^Specific service/ }).click();
  await press(page, 'Add service');
  await expect(page.getByText('Please select brand first')).toBeVisible();
  await page.getByRole('button', { name: 'Choose applicable brands' }).click();
  // Two brands but one model: the i20 narrows Hyundai to a model, while Tata stays selected as a
  // whole brand. This gives the two vehicle entries that are checked below, one with a `model_id`
  // and one without.
  for (const name of ['Hyundai', 'Tata']) await dialog(page).getByRole('checkbox', { name }).click();
  await press(page, 'Choose');
  await page.getByRole('button', { name: 'Choose applicable models' }).click();
  await dialog(page).getByRole('checkbox', { name: 'i20' }).first().click();
  await press(page, 'Choose');
  await expect(page.getByText('Models: 1')).toBeVisible();
  await press(page, 'Add service');
  await expect(page.getByText('Please enter service name')).toBeVisible();
  // The trailing space has to be gone in the stored name, and the price typed as 1,200 is kept as
  // 1200 in the draft and stored as a number.
  await field(page, 'Service name').fill('Hinge oiling ');
  await field(page, 'Hours').fill('0.5');
  await field(page, 'Price').fill('1,200');
  await reload(page, '"price":"1200"');

  // The first attempt loses its answer and the second is a double click, yet the search must find
  // one service, with `others` empty.
  await loseAnswer(page, '**/api/oms/service');
  await press(page, 'Add service');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  await page.getByRole('button', { name: 'Add service', exact: true }).dblclick();
  await expect(page.getByText('Service created successfully')).toBeVisible();
  const [service, ...others] = await findServices(page, 'hinge');
  const [tax] = await send<TaxCategory[]>(page, 'GET', 'oms/tax_category?garage_id=1');
  const { tax_category_id } = tax!;
  expect(service).toMatchObject({ service_name: 'Hinge oiling', hours: 0.5, price: 1200, is_generic: false, tax_category_id });
  expect(others).toEqual([]);
  const vehicles = () => send<Fitment[]>(page, 'GET', `oms/service/${service!.service_id}/vehicles`);
  const [model, brand] = await vehicles();
  expect([!!model?.model_id, brand?.model_id, (await vehicles()).length]).toEqual([true, undefined, 2]);

  await open(page, service!);
  await field(page, 'Price').fill('1300');
  // Deleting sends a PUT to the same path as saving, so Delete uses up this failure and the later
  // Save goes through. The typed 1300 must outlast the failed deletion.
  await failNext(page, { method: 'PUT', path: 'oms/service/:id', status: 500 });
  await press(page, 'Delete');
  await press(page, 'Yes');
  await expect(page.getByText('Something went wrong')).toBeVisible();
  await expect(field(page, 'Price')).toHaveValue('1300');
  await press(page, 'Save');
  await expect(page).not.toHaveURL(/edit$/);
  expect(await findServices(page, 'hinge')).toMatchObject([{ price: 1300, active: true }]);
  expect(await vehicles()).toEqual([model, brand]);

  // the service is opened from a list that was loaded before the change
  await open(page, service!);
  // `service` still has the price 1200 from its creation. Just the type and the name are edited
  // here, and the price must be 1300 afterwards, so the outdated value must not be written back.
  await page.getByRole('radio', { name: /^Generic service/ }).click();
  await field(page, 'Service name').fill((await findServices(page, 'oil'))[1]!.service_name);
  await press(page, 'Save');
  await expect(page.getByText('Service with same name/number already exists')).toBeVisible();
  await press(page, 'No');
  await field(page, 'Service name').fill('Hinge oiling');
  await press(page, 'Save');
  await expect(page).not.toHaveURL(/edit$/);
  expect([await vehicles(), (await findServices(page, 'hinge'))[0]!.price]).toEqual([[], 1300]);

  await open(page, service!);
  await press(page, 'Delete');
  await press(page, 'Yes');
  await expect(page).not.toHaveURL(/edit$/);
  expect(await findServices(page, 'hinge')).toEqual([]);
});

test('saving a service without a tax category shows a warning below the confirmation', async ({ page }) => {
  await page.route('**/api/oms/tax_category?*', (route) => route.fulfill({ json: [] }));
  await openAs(page, undefined, '/tabs/private/garage-items-new');
  await press(page, 'Service');
  await field(page, 'Service name').fill('Hinge oiling');
  const positionOf = async (text: string) => {
    const toast = page.locator('ion-toast .toast-wrapper', { hasText: text });
    await expect(toast).toBeVisible();
    return (await toast.boundingBox())!;
  };
  // Both positions are awaited alongside the click, so each is measured as soon as its message is
  // visible.
  const [untaxed, saved] = await Promise.all([
    positionOf('Saved without a tax category. Please choose one.'),
    positionOf('Service created successfully'),
    press(page, 'Add service'),
  ]);
  // Coordinates grow downwards: the lower edge of the confirmation must not reach below the upper
  // edge of the warning.
  expect(saved.y + saved.height).toBeLessThanOrEqual(untaxed.y);
});
