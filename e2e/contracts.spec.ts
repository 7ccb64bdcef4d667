import type { CustomerAmcPackage, OutsourcedWorkEntry } from '#backend/contracts';
import { findOrders, orderWithoutAppointment } from './support/orders';
import { openWith } from './support/session';
import { dialog, expect, failNext, field, loseAnswer, openAs, people, press, reload, seen, send, test } from './support/test';

test('a contract is sold only once, even after failures, and shows which of its services are left', async ({ page, pageErrors }) => {
  test.slow();
  await openAs(page, people.anita);
  const contractsOf = (customer_id: number) =>
    send<CustomerAmcPackage[]>(page, 'GET', `oms/customer_amc_package/all?customer_id=${customer_id}`);
  const { customer_id, user_info_response: customer } = await orderWithoutAppointment(page);
  const before = (await contractsOf(customer_id)).length;

  await openWith(page, '/customer-details', { customer });
  await press(page, 'Options');
  await press(page, 'Create maintenance contract');
  await dialog(page).locator('.vm-pick').first().click();
  await press(page, 'New contract');
  await press(page, 'Create contract');
  await expect(page.getByText('Please enter contract name to continue')).toBeVisible();
  await field(page, 'Contract name').fill('Gold');
  await field(page, 'Contract price').fill('1000');
  await page.getByRole('button', { name: 'Tax' }).click();
  await page.getByRole('radio', { name: '18%' }).click();
  await press(page, 'Apply');
  await page.locator('ion-select', { hasText: 'Validity' }).click();
  await page.locator('ion-popover').getByText('12 months', { exact: true }).click();
  await press(page, 'Add service');
  await dialog(page).getByText('Vehicle wash').click();
  await press(page, 'Choose');
  await expect(page.getByText('Free', { exact: true })).toBeVisible();
  await field(page, 'Qty').fill('2');
  await expect(seen(page, 'ion-footer')).toContainText('1,180.00');
  // the input is saved after a delay
  await reload(page, '"quantity":"2"');
  await expect(field(page, 'Qty')).toHaveValue('2');

  await press(page, 'Create contract');
  await expect(dialog(page).getByText('Grand total')).toBeVisible();
  await failNext(page, { method: 'POST', path: 'oms/customer_amc_package', status: 500 });
  await page.getByRole('button', { name: 'Create maintenance contract invoice' }).dblclick();
  await expect(page.getByText('This contract is being sold')).toBeVisible();
  await page.reload();
  await loseAnswer(page, '**/api/oms/customer_amc_package');
  await press(page, 'Finish contract');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  await page.getByRole('button', { name: 'Finish contract' }).dblclick();
  await expect(page.getByText('Order created successfully')).toBeVisible();
  await expect(seen(page, '.vm-card').first()).toContainText('1,180.00');

  const sold = await contractsOf(customer_id);
  expect(sold).toHaveLength(before + 1);
  const contract = sold.find(({ amc_package_name }) => amc_package_name === 'Gold')!;
  const car = customer!.customer_details?.user_cars?.find(({ user_car_id }) => user_car_id === contract.vehicle_id);
  const contractServices = await send<{ service_response_list: object[] }>(
    page,
    'GET',
    'oms/service/v2/lucene?garage_id=1&service_name=Gold',
  );
  expect(contractServices.service_response_list).toHaveLength(1);

  // the next visit of the vehicle
  await page.goto('/create-customer');
  await page.getByRole('searchbox').fill(car!.reg_number!);
  await page.getByRole('button', { name: car!.reg_number! }).first().click();
  await press(page, 'Next');
  await press(page, 'Apply contract discount');
  await press(page, 'Continue');
  await press(page, 'Create repair order');
  await press(page, 'Without signature');
  await expect(page.getByText('Order created successfully')).toBeVisible();
  const [visit] = await findOrders(page, `user_id=${customer_id}`);
  expect(visit).toMatchObject({ total_invoice_amount: 0, customer_amc_package_id: contract.customer_package_id });

  await openWith(page, '/customer-details', { customer });
  await press(page, 'Maintenance contract history');
  await page.locator('.vm-card', { hasText: 'Gold' }).getByRole('button', { name: 'Ledger' }).click();
  await expect(page.getByRole('row', { name: 'Vehicle wash' })).toHaveText(/Vehicle wash\s*Free\s*2\s*1\s*1/);
  await page.getByRole('button', { name: `#${visit!.external_order_id}` }).click();
  await expect(page).toHaveURL(/order-details/);

  // a new contract would hide the wash that is left in the current one
  const tax = { tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] };
  const items = contract.services.map((item) => ({ ...item, quantity: '' }));
  const terms = { description: '', discount_on_services: 0, discount_on_parts: 0, parts: [], isPackage: false };
  const typed = { ...terms, name: 'Silver', price: 500, months: 12, tax, services: items };
  await openWith(page, '/create-contract', { customer_id, user_car_id: contract.vehicle_id, typed });
  await press(page, 'Create contract');
  await expect(page.getByText('Please enter the quantity of each item to continue')).toBeVisible();
  await field(page, 'Qty').fill('1');
  await press(page, 'Create contract');
  await expect(page.getByText('This vehicle has the contract "Gold"')).toBeVisible();
  await press(page, 'Go back');
  await expect(dialog(page)).toHaveCount(0);
});

test("a contract without a bill isn't valid until its sale is completed on the customer's page", async ({ page }) => {
  await openAs(page, people.anita);
  const { customer_id, user_car_id, user_info_response: customer } = await orderWithoutAppointment(page);
  const pair = `customer_id=${customer_id}&vehicle_id=${user_car_id}`;
  const current = async () => (await send<Partial<CustomerAmcPackage>>(page, 'GET', `oms/customer_amc_package?${pair}`)).amc_package_name;
  const before = await current();
  const tax = { tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] };
  const services = [{ id: 1, item_name: 'Vehicle wash', quantity: 2, discount: 100 }];
  const terms = { description: '', discount_on_services: 0, discount_on_parts: 0, parts: [], isPackage: false };
  await openWith(page, '/create-contract', {
    customer_id,
    user_car_id,
    typed: { ...terms, name: 'Platinum', price: 1234.5, months: 12, tax, services },
  });
  await press(page, 'Create contract');
  await failNext(page, { method: 'POST', path: 'oms/order/order', status: 500 });
  await press(page, 'Create maintenance contract invoice');
  await expect(page.getByText('This contract is being sold')).toBeVisible();
  expect(await current()).toBe(before);

  await openWith(page, '/customer-details', { customer });
  const offer = seen(page, 'ion-card').filter({ hasText: 'Platinum' });
  await expect(offer).toContainText('Not billed yet');
  await press(page, 'Finish contract');
  await expect(page.getByText('This contract is being sold')).toBeVisible();
  await expect(seen(page, 'ion-footer')).toContainText('1,456.71');
  await page.getByRole('button', { name: 'Finish contract' }).filter({ visible: true }).dblclick();
  await expect(page.getByText('Order created successfully')).toBeVisible();
  await expect(seen(page, '.vm-card').first()).toContainText('1,456.71');
  expect(await current()).toBe('Platinum');
  const orders = await findOrders(page, `user_id=${customer_id}`);
  expect(orders.filter(({ amc_invoice, total_invoice_amount }) => amc_invoice && total_invoice_amount === 1456.71)).toHaveLength(1);
  await openWith(page, '/customer-details', { customer });
  await expect(page.getByRole('button', { name: 'Maintenance contract history' })).toBeVisible();
  await expect(offer).toHaveCount(0);
});

test("outsourced work is listed for each vehicle, and a failed request isn't shown as an empty history", async ({ page }) => {
  await openAs(page, people.anita);
  const works = await send<(OutsourcedWorkEntry & { reg_number: string })[]>(page, 'GET', 'oms/outsource_work?garage_id=1');
  const { reg_number, invoice_number, item_list } = works.find(({ total }) => total === 7200.5)!;
  await failNext(page, { method: 'GET', path: 'oms/outsource_work', status: 500 });
  await openWith(page, '/amc-history', { type: 'Outsourced', url: 'outsourced_history', reg_number });
  await press(page, 'Try again');
  const card = page.locator('.vm-card', { hasText: invoice_number });
  await expect(card).toContainText('7,200.50');
  for (const item of item_list!.split('\n')) await expect(card).toContainText(item);
  await expect(seen(page, '.vm-card')).toHaveCount(works.filter((work) => work.reg_number === reg_number).length);
});
