/*
 * Creates bays, puts a vehicle into them, and limits how many can be active. The first test plays
 * a second user by sending an assignment straight to the backend while the dialog is open, and
 * then loses a response, to check that the vehicle still ends up in one bay. Bay master and the
 * history of a bay serve as the final evidence. The second test changes the limit in the
 * preferences and then runs into it when adding a bay.
 */
import type { Page } from '@playwright/test';
import type { Bay } from '#backend/bays';
import type { Order } from '#backend/orders';
import { findOrders } from './support/orders';
import { openWith } from './support/session';
import { dialog, expect, failNext, loseAnswer, openAs, people, press, says, send, test } from './support/test';

/**
 * Options in the dialog are radio buttons, while bay master shows a card for each bay.
 */
const bay = (page: Page, name: string) => dialog(page).getByRole('radio', { name });
const card = (page: Page, name: string) => page.locator('app-bay-card', { hasText: name });

test('a vehicle is in only one bay, even if a colleague is faster or a response is lost, and the bay lists its past orders', async ({
  page,
}) => {
  test.slow();
  await openAs(page, people.anita, '/my-garage');
  await page.getByText('Bays', { exact: true }).click();
  await press(page, 'Add new bay');
  const name = dialog(page).getByLabel('Name');
  // A name of blanks counts as empty.
  await name.fill('  ');
  await press(page, 'Save');
  await says(page, 'Please enter bay name to continue');
  await name.fill(' Paint booth ');
  await failNext(page, { method: 'POST', path: 'token/bay', status: 500 });
  await press(page, 'Save');
  await says(page, 'Something went wrong');
  await page.getByRole('button', { name: 'Save' }).dblclick();
  await says(page, 'Bay created successfully');
  // Neither the failed attempt nor the double click may leave a second bay behind.
  await expect(card(page, 'Paint booth')).toHaveCount(1);

  const orders = await findOrders(page, 'statuses=CREATED');
  // Needs two repair orders: one for the vehicle under test and one for the colleague to assign.
  const [order, other] = orders.filter(({ order_type }) => order_type === 'REPAIR_ORDER') as [Order, Order];
  const bays = await send<Bay[]>(page, 'GET', 'token/bay?garage_id=1&busy=false&status=true');
  const [first, second] = bays as [Bay, Bay];
  await openWith(page, '/order-details', { order });
  await press(page, 'Assign bay');
  // The dialog has to list the bay as free before the colleague takes it. Otherwise the list would
  // already lack the bay, and the conflict wouldn't occur.
  await bay(page, first.name).waitFor();
  // a colleague assigns the bay first
  await send(page, 'POST', `token/bay/assign/${first.bay_id}/${other.order_id}/${other.external_order_id}`, {});
  await bay(page, first.name).click();
  await says(page, 'This bay is no longer free');
  // After the conflict, the taken bay disappears from the choices.
  await expect(bay(page, first.name)).toBeHidden();
  await loseAnswer(page, '**/token/bay/assign/**');
  await bay(page, second.name).dblclick();
  // Success is reported although a response was lost, since the vehicle is in the bay.
  await says(page, 'Bay assigned successfully');

  // Once assigned, the button carries the name of the bay and opens the dialog for switching.
  await press(page, second.name);
  await expect(page.getByText('Switch bay')).toBeVisible();
  await bay(page, 'Paint booth').dblclick();
  await says(page, 'Bay switched successfully');
  await expect(page.getByRole('button', { name: 'Paint booth' })).toBeVisible();

  await page.goto('/bay-master');
  await expect(card(page, 'Paint booth')).toContainText(`Order ${order.external_order_id}`);
  // Switching has to free the previous bay, or the vehicle would occupy two.
  await expect(card(page, second.name)).not.toContainText('Order');
  await card(page, 'Paint booth').getByRole('button', { name: 'History' }).click();
  await says(page, 'Currently occupied');
  await press(page, 'Back');
  await card(page, second.name).getByRole('button', { name: 'History' }).click();
  // The stay in the second bay lasted only moments, so its history shows 0 minutes.
  await expect(page.locator('ion-card', { hasText: `# ${order.external_order_id}` })).toContainText('0 mins');
});

test('the owner limits the number of active bays', async ({ page }) => {
  await openAs(page, people.anita, '/preferences');
  const limit = dialog(page).getByLabel('Maximum active bays');
  const open = () => page.locator('ion-item').getByText('Maximum active bays').click();
  await open();
  for (const invalid of ['', '-1']) {
    await limit.fill(invalid);
    await press(page, 'Save configurations');
    await says(page, 'Please enter a number of bays');
  }
  // Zero is a valid limit, unlike an empty field. The dialog is opened again each time to read the
  // stored value, and the last one, 5, stays in force for the steps below.
  for (const valid of ['0', '5']) {
    await limit.fill(valid);
    await press(page, 'Save configurations');
    await says(page, 'Configuration updated successfully');
    await open();
    await expect(limit).toHaveValue(valid);
  }
  await page.goto('/bay-master');
  await press(page, 'Add new bay');
  await dialog(page).getByLabel('Name').fill('Bay 6');
  await press(page, 'Save');
  await says(page, "The preferences don't allow another active bay.");
  // The limit counts only active bays, so the same bay can be saved once it is switched to not
  // working.
  await page.getByRole('switch', { name: 'Working?' }).click();
  await press(page, 'Save');
  await expect(card(page, 'Bay 6')).toContainText('Inactive');
});
