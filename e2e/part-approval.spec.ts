/*
 * Checks how parts move between stock and orders: issuing, reserving, buying what is missing,
 * returning, and editing an order after its part was issued. Each test first builds its own part,
 * customer, car and orders in garage 2 through the API, then works in the pages and compares the
 * result with the stored stock and orders. The stock starts at three, and the expected numbers
 * follow from that, so the order of the steps within a test matters. Some changes are sent through
 * the API while a page is open, to make the page's data outdated.
 */
import type { Page } from '@playwright/test';
import type { PartRecord } from '#backend/catalogue';
import type { CustomerData } from '#backend/customers';
import type { Order } from '#backend/orders';
import type { PurchaseOrder } from '#backend/purchase-orders';
import type { StockMaster } from '#backend/stock';
import type { UserCar } from '#backend/vehicles';
import { openWith } from './support/session';
import { dialog, expect, failNext, openAs, people, press, reload, send, test } from './support/test';

const GARAGE = { garage_id: 2 };

/** Creates a part with a stock of three, and an order for each of these quantities. */
async function createOrders(page: Page, ...quantities: number[]) {
  // The selling price of 100 goes into the order lines below, and the purchase price of 60 turns
  // up again in the purchase order.
  const { part_id } = await send<PartRecord>(page, 'POST', 'oms/part', {
    ...GARAGE,
    part_name: 'Wing mirror',
    mrp: 100,
    purchase_price: 60,
  });
  const { stock_master_id } = await send<StockMaster>(page, 'POST', 'oms/stock', { ...GARAGE, part_id, running_stock: 3 });
  // A valid tax category, maker and model are borrowed from a completed repair order. The garage
  // must already have one with at least one service, or the setup fails here.
  const { orders: existing } = await send<{ orders: Order[] }>(page, 'GET', 'oms/order/search/v3?garage_id=2&statuses=COMPLETED');
  const { services_break_up, user_vehicle_info_response } = existing.find(({ order_type }) => order_type === 'REPAIR_ORDER')!;
  const { tax_category } = services_break_up[0]!;
  const { maker_id, model_id } = user_vehicle_info_response!;
  const customer = { ...GARAGE, display_name: 'Ravi Menon', mobile_number: '919812300000', address: {} };
  const { user_id: customer_id } = await send<CustomerData>(page, 'POST', 'customer/customer', customer);
  const car = { ...GARAGE, reg_number: 'KA53ZZ0001', maker_id, model_id };
  const { user_car_id } = await send<UserCar>(page, 'POST', `customer/customer/${customer_id}/user_car`, car);
  const orders: Order[] = [];
  // One after the other, so that the orders come back in the sequence of the quantities.
  for (const quantity of quantities) {
    const line = { part_id, part_name: 'Wing mirror', quantity, unit_price: 100, price: 100 * quantity, tax_category };
    const order = { ...GARAGE, order_type: 'REPAIR_ORDER', customer_id, user_car_id, parts_break_up: [line], services_break_up: [] };
    orders.push(await send<Order>(page, 'POST', 'oms/order/order', order));
  }
  // The orders returned above are snapshots. Reading again gives the current status and lines
  // after a change.
  const read = async ({ order_id }: Order) =>
    (await send<{ orders: Order[] }>(page, 'GET', `oms/order/search/v3?garage_id=2&order_id=${order_id}`)).orders[0]!;
  const inStock = async () =>
    (await send<StockMaster[]>(page, 'GET', `oms/stock?garage_id=2&is_below_threshold=false&part_ids=${part_id}`))[0]!.running_stock;
  // Sets the stock to this number; it isn't added to what is there.
  const setStock = (running_stock: number) => send(page, 'PUT', `oms/stock/${stock_master_id}`, { running_stock });
  return { orders, read, inStock, setStock };
}

const unfold = (page: Page, { external_order_id }: Order) => page.getByRole('button', { name: `# ${external_order_id}` }).click();
const quantity = (page: Page) => page.getByLabel('Requested quantity');

/**
 * Works on a single line: the click fails if several status buttons match. The choice takes effect
 * in the form, and the caller still has to save.
 */
async function choose(page: Page, status: string): Promise<void> {
  await page.locator('app-approval-lines').getByRole('button', { name: 'Status' }).click();
  await page.getByRole('radio', { name: status, exact: true }).click();
  await press(page, 'OK');
}

test("parts are issued from stock to an order and billed, and other orders can't use them", async ({ page }) => {
  test.slow();
  await openAs(page, people.nandini);
  const { orders, read, inStock, setStock } = await createOrders(page, 2, 5);
  // The cast tells the compiler that there is one order for each quantity passed in.
  const [small, large] = orders as [Order, Order];
  // The vehicle is ready, but the part hasn't been issued yet, which alone must keep the invoice
  // from being prepared.
  await send(page, 'PUT', `oms/order/${small.order_id}`, { status: 'VEHICLE_READY' });
  await openWith(page, '/order-details', { order: await read(small) });
  await press(page, 'Prepare invoice');
  await expect(page.getByText('All parts must be issued to prepare invoice.')).toBeVisible();

  await page.goto('/tabs/private/part-approval-new');
  await unfold(page, small);
  await press(page, 'Edit');
  await page.getByRole('checkbox', { name: 'Wing mirror' }).check();
  await failNext(page, { method: 'PUT', path: 'oms/order/:id/part_approval', status: 500 });
  await press(page, 'Save');
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  // The tick was not saved because of the failure, so it has to survive the reload as unsaved
  // input.
  await reload(page, '"isTicked":true');
  await expect(page.getByRole('checkbox', { name: 'Wing mirror' })).toBeChecked();
  await page.getByRole('button', { name: 'Save', exact: true }).dblclick();
  await expect(page.getByText('Order updated successfully')).toBeVisible();
  // 3 − 2 = 1. If the double click had issued the part twice, the stock would be lower.
  expect(await inStock()).toBe(1);

  // the other order needs more of this part than are left
  await unfold(page, large);
  await expect(page.getByText('Out of stock')).toBeVisible();
  await expect(page.getByText('KA53ZZ0001', { exact: true }).first()).toBeVisible();
  // the stock has increased since the page was opened
  await setStock(2);
  await press(page, 'Purchase order');
  // The order needs 5 and the stock is now 2, so 3 are missing. With the outdated stock of 1 the
  // page would suggest 4.
  await expect(page.getByLabel('Order qty')).toHaveValue('3');
  await press(page, 'Vendor * Select vendor');
  await dialog(page).getByText('Metro Spares').click();
  await press(page, 'Apply');
  await press(page, 'Create order');
  await expect(page.getByText('Order created successfully')).toBeVisible();
  const path = 'oms/purchase_order/v3?garage_id=2&page=0&status=CREATED';
  // The purchase order must refer to the order that lacks the part, and take over the purchase
  // price of the part.
  expect((await send<{ purchase_order_responses: PurchaseOrder[] }>(page, 'GET', path)).purchase_order_responses[0]).toMatchObject({
    external_order_id: large.external_order_id,
    items: [{ part_name: 'Wing mirror', quantity: 3, purchase_price: 60 }],
  });

  await press(page, 'Edit');
  await quantity(page).fill('');
  await press(page, 'Save');
  await expect(page.getByText('Requested quantity cannot be empty.')).toBeVisible();
  await press(page, 'OK');
  // After the message the field returns to the stored quantity instead of staying empty.
  await expect(quantity(page)).toHaveValue('5');
  // One piece fits into the stock of 2, so the line becomes reserved without waiting for the
  // purchase order.
  await quantity(page).fill('1');
  await press(page, 'Save');
  await expect(page.getByText('In stock').first()).toBeVisible();
  await expect.poll(async () => (await read(large)).parts_break_up).toMatchObject([{ quantity: 1, part_stock_status: 'RESERVED' }]);

  await press(page, 'Edit');
  await choose(page, 'Issued');
  await press(page, 'Select user');
  await page.getByRole('radio', { name: people.rajesh.display_name }).click();
  await press(page, 'Select');
  await press(page, 'Save');
  // Issuing the single piece takes the stock from 2 to 1. Polled, because the page may still be
  // saving.
  await expect.poll(inStock).toBe(1);
  await page
    .locator('.vm-card', { hasText: `# ${large.external_order_id}` })
    .getByRole('button', { name: 'Part issue/return detail' })
    .click();
  await expect(dialog(page)).toContainText(people.rajesh.display_name);
  await press(page, 'Close');

  // The order that was refused at the start can be billed now that its part is issued. It is read
  // again, because the page gets the order handed over.
  await openWith(page, '/order-details', { order: await read(small) });
  await press(page, 'Prepare invoice');
  await press(page, 'Preview invoice');
  await press(page, 'Create invoice');
  await expect(page.getByText('Set reminder for next service')).toBeVisible();
  expect(await read(small)).toMatchObject({ order_status: 'PAYMENT_DUE' });
});

test('a returned part that is still billed can be issued again, and the order can be billed', async ({ page }) => {
  await openAs(page, people.nandini);
  const { orders, read, inStock } = await createOrders(page, 3);
  const [order] = orders as [Order];
  const { order_id, parts_break_up } = order;
  // The setup goes through the API: all three pieces are issued, billed and paid, then one of them
  // is returned. That is why the refund is a third of the amount.
  const issued = parts_break_up.map((line) => ({ ...line, part_stock_status: 'ISSUED' }));
  await send(page, 'PUT', `oms/order/${order_id}/part_approval`, { ...GARAGE, parts_break_up: issued });
  await send(page, 'POST', 'oms/invoice', { ...GARAGE, order_id });
  const { total_invoice_amount: amount } = await read(order);
  await send(page, 'POST', 'oms/payment/v2', [{ order_id, amount, payment_channel: 'CASH' }]);
  const orderReturn = { parts_break_up: [{ ...issued[0]!, quantity: 1 }], total_amount: amount / 3, payment_method: 'CASH' };
  await send(page, 'POST', 'oms/order_return', { ...GARAGE, parent_order_id: order_id, ...orderReturn });
  // Puts the order back into a state in which it can be worked on and billed again.
  await send(page, 'PUT', `oms/order/${order_id}`, { status: 'VEHICLE_READY' });

  await page.goto('/tabs/private/part-approval-new');
  await unfold(page, order);
  await press(page, 'Edit');
  await choose(page, 'Returned');
  await press(page, 'Skip');
  await press(page, 'Save');
  // With the remaining pieces returned as well, the whole stock of three is back.
  await expect.poll(inStock).toBe(3);

  // The second half uses another page for the same task, where the order is opened through the
  // registration number.
  await page.goto('/part-approval');
  await page
    .locator('.vm-card', { hasText: `# ${order.external_order_id}` })
    .getByRole('button', { name: 'KA53ZZ0001' })
    .click();
  await press(page, 'Edit');
  await choose(page, 'Issued');
  await page.getByRole('button', { name: 'Save', exact: true }).dblclick();
  // 3 − 2 = 1: one of the three pieces went back with the order return, so two are still billed
  // and are issued again.
  await expect.poll(inStock).toBe(1);
  await openWith(page, '/order-details', { order: await read(order) });
  await press(page, 'Prepare invoice');
  await expect(page.getByRole('button', { name: 'Preview invoice' })).toBeVisible();
});

test('if a part was issued meanwhile, its quantity in the order must stay as it was issued, and other input is kept', async ({ page }) => {
  await openAs(page, people.nandini);
  const { orders, read } = await createOrders(page, 2);
  const [order] = orders as [Order];
  const [line] = order.parts_break_up;
  // Two lines with the same part, so the page has to tell them apart although the part is the
  // same. Together they cost 300, which is 354 with 18 % tax.
  const lines = [line, { ...line, quantity: 1, price: 100 }];
  await send(page, 'PUT', `oms/order/${order.order_id}`, { parts_break_up: lines, total_invoice_amount: 354 });
  await openWith(page, '/order-details', { order: await read(order) });
  await press(page, 'Options');
  await press(page, 'Edit order');
  const quantityFields = page.getByLabel('Qty', { exact: true });
  for (const [row, quantity] of ['3', '4'].entries()) await quantityFields.nth(row).fill(quantity);
  await page.getByLabel('Garage recommendations').fill('Rotate the tyres');
  // Issues the first line with its stored quantity of 2 while the page already holds 3. The second
  // line stays open for changes.
  const issued = lines.map((item, index) => (index ? item : { ...item, part_stock_status: 'ISSUED' }));
  await send(page, 'PUT', `oms/order/${order.order_id}/part_approval`, { ...GARAGE, parts_break_up: issued });
  await press(page, 'Update order');
  await expect(page.getByText('It has to stay in the order: 2 × Wing mirror')).toBeVisible();
  // The refusal leaves the typed value in place, and the user has to correct it.
  await expect(quantityFields.first()).toHaveValue('3');
  await quantityFields.first().fill('2');
  // Once the field is back at the issued quantity, it is locked.
  await expect(quantityFields.first()).not.toBeEditable();
  await press(page, 'Update order');
  await expect(page.getByText('Order updated successfully')).toBeVisible();
  // The first line keeps the 2 that were issued, while the second quantity and the recommendation
  // arrive as typed.
  expect(await read(order)).toMatchObject({
    garage_recommendation: 'Rotate the tyres',
    parts_break_up: [{ quantity: 2 }, { quantity: 4 }],
  });
});
