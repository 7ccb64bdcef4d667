/*
 * Checks how an order is billed to a customer and an insurer, from the shares in the editor
 * through both invoices to payments and refunds. Most amounts follow from the order that
 * createOrder makes; the tests then set the insurer's percentage for each row, either in the
 * editor or through the API. The amounts on the page are compared with those that the backend has
 * stored, which bills and readOrder fetch anew. Several tests lose a response after the backend
 * has done its work, and expect that a repetition creates nothing twice.
 */
import type { Page } from '@playwright/test';
import type { Invoice } from '#backend/invoices';
import type { Order } from '#backend/orders';
import type { UserCar } from '#backend/vehicles';
import { findOrders, readOrder, rows } from './support/orders';
import { openWith } from './support/session';
import { addFirst, dialog, expect, failNext, field, loseAnswer, openAs, press, says, seen, send, test } from './support/test';

/**
 * Finds an amount by its label: the value is the dd directly after the matching dt, so another
 * element between them would break this.
 */
const sum = (page: Page, name: string) => seen(page, '.vm-summary dt').filter({ hasText: name }).locator('+ dd');
const shareWithInsurer = (page: Page) => seen(page, 'app-insurance-card ion-toggle').click();

/**
 * Maps the type of each invoice to its total, such as { CUSTOMER: 168, INSURANCE: 118 }. An order
 * without invoices gives an empty object. If two invoices had the same type, the later one would
 * replace the earlier one here.
 */
const bills = async (page: Page, order_id: number) =>
  Object.fromEntries(
    (await send<Invoice[]>(page, 'GET', `oms/invoice/v2?order_id=${order_id}&garage_id=1`)).map((bill) => [bill.invoice_type!, bill.total]),
  );

/** Creates an order for two services of 100 each with 18 % tax and a part of 50. `isInsured` selects the vehicle. */
async function createOrder(page: Page, isInsured: (car: UserCar) => boolean) {
  const orders = await findOrders(page);
  // The customer and the vehicle are borrowed from an existing order. At least one order must have
  // a vehicle that fits, otherwise the destructuring throws.
  const { customer_id, user_car_id } = orders.find(({ user_vehicle_info_response: car }) => car && isInsured(car))!;
  const tax_category = { tax_category_id: 1, tax_name: 'GST 18', total_value: 18, tax_component_list: [] };
  // The total is 200 less 10 % = 180, plus 18 % tax = 212.40, plus the untaxed part of 50 =
  // 262.40. Sharing the bill removes the discount, and the total becomes 236 + 50 = 286, on which
  // the expected amounts of the tests in the editor are based.
  const { order_id } = await send<Order>(page, 'POST', 'oms/order/order', {
    garage_id: 1,
    customer_id,
    user_car_id,
    order_type: 'REPAIR_ORDER',
    total_invoice_amount: 262.4,
    services_break_up: [{ service_id: 1, service_name: 'Dent', quantity: 2, unit_price: 100, price: 200, discount: 10, tax_category }],
    parts_break_up: [
      { part_id: 1, part_name: 'Horn', quantity: 1, unit_price: 50, price: 50, tax_category: { ...tax_category, total_value: 0 } },
    ],
  });
  // The status is set in a second request, and the order is read afterwards, so that callers get
  // it in the state in which it can be invoiced.
  await send(page, 'PUT', `oms/order/${order_id}`, { status: 'VEHICLE_READY' });
  return readOrder(page, order_id);
}

test('customer and insurer share a bill despite failures, and both pay', async ({ page, pageErrors }) => {
  test.slow();
  await openAs(page);
  const order = await createOrder(page, (car) => !!car.insurance_company_id);
  const { order_id } = order;
  await openWith(page, '/order-details', { order });
  await press(page, 'Prepare invoice');
  await shareWithInsurer(page);
  // Cancelling must leave the discount as it was. Only the confirmation below removes it, together
  // with its field.
  await press(page, 'Cancel');
  await expect(rows(page).first().getByLabel('Discount %')).toHaveValue('10');
  await shareWithInsurer(page);
  await press(page, 'Continue anyway');
  await expect(rows(page).first().getByLabel('Discount %')).toHaveCount(0);
  await rows(page).first().getByLabel('Insurance %').fill('101');
  await rows(page).first().getByLabel('Insurance %').blur();
  await says(page, 'Insurance percentage cannot exceed 100%');
  await rows(page).first().getByLabel('Insurance %').fill('80');
  await rows(page).nth(1).getByLabel('Insurance %').fill('0');
  // Salvage and deductibles add up to 161. That is just above 160, the insurer's 80 % of 200
  // before tax, though below the 188.80 with tax, so this also checks which amount is the limit.
  await field(page, 'Salvage').fill('131');
  await field(page, 'Deductibles').fill('30');
  await press(page, 'Preview invoice');
  await press(page, 'Create invoice');
  await says(page, 'Salvage and deductibles cannot be greater than the total insurance amount');
  // The message appears in the preview, while the amounts are corrected in the editor one page
  // before.
  await page.goBack();
  await field(page, 'Salvage').fill('20');
  await press(page, 'Preview invoice');
  // The customer pays 20 % of 236 = 47.20 and the whole part of 50, which gives 97.20. The salvage
  // of 20 and the deductibles of 30 are added to the customer's net amount: 147.20.
  await expect(sum(page, 'Grand total')).toContainText('97.20');
  await expect(sum(page, 'Net amount')).toContainText('147.20');

  // the order is saved, but its invoices aren't
  await failNext(page, { method: 'POST', path: 'oms/invoice/split_bill', status: 500 });
  await press(page, 'Create invoice');
  await says(page, 'Something went wrong. Please contact administrator.');
  expect(await bills(page, order_id)).toEqual({});
  await page.reload();
  await page.getByText('Insurance invoice').click();
  // The insurer's side mirrors the customer's: 80 % of 236 = 188.80, less 20 and 30 = 138.80. Both
  // net amounts together are 286 again.
  await expect(sum(page, 'Grand total')).toContainText('188.80');
  await expect(sum(page, 'Net amount')).toContainText('138.80');
  // the invoices are stored, but the response is lost
  await loseAnswer(page, '**/api/oms/invoice/split_bill?*');
  await press(page, 'Create invoice');
  await says(page, 'Check your internet connection');
  // The lost response has left errors that the test expects. The array is emptied in place,
  // because the fixture holds the same array and wouldn't notice a new one.
  pageErrors.splice(0);
  // From here on, each request that could change data is recorded. The invoices exist already, so
  // even a double click on the button must lead to the next page without another write to the
  // order API.
  const posted: string[] = [];
  page.on('request', (request) => void (request.method() !== 'GET' && posted.push(request.url())));
  await page.getByRole('button', { name: 'Create invoice' }).filter({ visible: true }).dblclick();
  await press(page, 'Do not set');
  await expect(page).toHaveURL(/repair-order/);
  expect(posted.filter((url) => url.includes('oms/'))).toEqual([]);
  expect(await bills(page, order_id)).toEqual({ CUSTOMER: 147.2, INSURANCE: 138.8 });

  // an edited invoice is still shared by the customer and the insurer
  await openWith(page, '/order-details', { order: await readOrder(page, order_id) });
  await press(page, 'Options');
  await press(page, 'Edit invoice');
  await expect(field(page, 'Salvage')).toHaveValue('20.00');
  await expect(rows(page).first().getByLabel('Insurance %')).toHaveValue('80');
  await field(page, 'Deductibles').fill('0');
  await press(page, 'Preview invoice');
  await press(page, 'Create invoice');
  await says(page, 'Invoice created successfully');
  // Without the deductibles, 30 moves back from the customer to the insurer: 147.20 - 30 = 117.20
  // and 138.80 + 30 = 168.80.
  expect(await bills(page, order_id)).toEqual({ CUSTOMER: 117.2, INSURANCE: 168.8 });

  await openWith(page, '/order-details', { order: await readOrder(page, order_id) });
  for (const side of ['Customer', 'Insurance']) {
    await press(page, 'Add payment');
    await seen(page, 'ion-select').filter({ hasText: 'Payment method' }).click();
    await page.locator('ion-popover').getByText('Cash').click();
    // The closing popover could still cover the page, so the test waits until it is gone before it
    // selects the payer.
    await expect(page.locator('ion-popover')).toHaveCount(0);
    await page.getByRole('radio', { name: side }).check();
    // the customer gets no message about the insurer's payment
    await expect(seen(page, 'ion-toggle').filter({ hasText: 'Notify customer' })).toHaveCount(side === 'Customer' ? 1 : 0);
    await press(page, 'Save');
    await says(page, 'Payment added successfully');
    await expect(page).toHaveURL(/order-details/);
  }
  // The two payments of 117.20 and 168.80 make up the 286, and only both together complete the
  // order.
  expect(await readOrder(page, order_id)).toMatchObject({ order_status: 'PAYMENT_DONE', paid_amount: 286, due_amount: 0 });
});

test('the shares of a split bill can be changed after a lost response, and after the customer has paid', async ({ page, pageErrors }) => {
  test.slow();
  await openAs(page);
  const { order_id } = await createOrder(page, (car) => !!car.insurance_company_id);
  // Locators are evaluated at each use, so this one also finds the field after the editor was
  // left, reloaded or opened again.
  const share = rows(page).first().getByLabel('Insurance %');
  const openOrder = async () => openWith(page, '/order-details', { order: await readOrder(page, order_id) });
  await openOrder();
  await press(page, 'Prepare invoice');
  await shareWithInsurer(page);
  await press(page, 'Continue anyway');
  await rows(page).nth(1).getByLabel('Insurance %').fill('0');
  await share.fill('50');
  await press(page, 'Preview invoice');
  await expect(sum(page, 'Grand total')).toContainText('168.00');
  await loseAnswer(page, '**/api/oms/invoice/split_bill?*');
  await press(page, 'Create invoice');
  await says(page, 'Check your internet connection');
  pageErrors.splice(0);
  // Half of 236 is 118 for the insurer. The customer pays the other half and the part: 118 + 50 =
  // 168.
  expect(await bills(page, order_id)).toEqual({ CUSTOMER: 168, INSURANCE: 118 });
  await page.goBack();
  // the preview is clicked while the last digit of the share is still being typed
  const preview = await page.getByRole('button', { name: 'Preview invoice' }).filter({ visible: true }).elementHandle();
  // The input and the click happen in one go inside the browser. With separate fill and click
  // calls, the page would have time to process the input in between, and the test would miss a
  // preview with the old share.
  await share.evaluate((input: HTMLInputElement, button) => {
    input.value = '25';
    input.dispatchEvent(new Event('input', { bubbles: true }));
    (button as HTMLElement).click();
  }, preview);
  // At 25 % the insurer pays 59 and the customer 177 + 50 = 227. A preview that had missed the
  // input would still show 168.00.
  await expect(sum(page, 'Grand total')).toContainText('227.00');
  // the browser has unloaded the editor meanwhile
  await page.reload();
  await page.goBack();
  await expect(share).toHaveValue('25');
  await press(page, 'Preview invoice');
  // no colleague has changed the order, so that there is no question
  await press(page, 'Create invoice');
  await press(page, 'Do not set');
  await expect(page).toHaveURL(/repair-order/);
  // The invoices from the lost response have been replaced by those with the new shares.
  expect(await bills(page, order_id)).toEqual({ CUSTOMER: 227, INSURANCE: 59 });

  const { invoice_id } = await readOrder(page, order_id);
  const uuid = crypto.randomUUID();
  // In a split bill, invoice_id refers to the customer's invoice, so this pays the customer's 227
  // in full. The insurer's invoice has an id of its own, which is used further below.
  await send(page, 'POST', 'oms/payment/v2', [{ order_id, invoice_id, uuid, amount: 227, payment_channel: 'CASH' }]);
  await openOrder();
  await press(page, 'Options');
  await press(page, 'Edit invoice');
  // With 100 % the insurer takes over the whole service, and the customer owes only the part of
  // 50. They have paid 227, so 177 is too much.
  await share.fill('100');
  await press(page, 'Preview invoice');
  await press(page, 'Create invoice');
  await says(page, 'The customer has paid 177.00 more than their new share.');
  await press(page, 'OK');
  await expect(page).toHaveURL(/repair-order/);
  await openOrder();
  // The overpayment isn't set off against the insurer's debt: 177 is overpaid while the full 236
  // is due. The pattern allows a currency sign between label and amount, but no other digits.
  await expect(seen(page, 'app-amounts-card')).toContainText(/Overpaid\D*177.*Due\D*236/);

  // the insurer pays its share, which completes the order. The customer's overpayment can still be returned
  const { insurance_invoice_id } = await readOrder(page, order_id);
  const payment = { order_id, invoice_id: insurance_invoice_id, uuid: crypto.randomUUID(), amount: 236, payment_channel: 'CASH' };
  await send(page, 'POST', 'oms/payment/v2', [payment]);
  expect(await readOrder(page, order_id)).toMatchObject({ order_status: 'PAYMENT_DONE' });
  await openOrder();
  // the menu depends on the payments, so this waits until they are loaded
  await expect(seen(page, 'app-amounts-card')).toContainText('Overpaid');
  await press(page, 'Options');
  await press(page, 'Return advance payment');
  await expect(page.getByRole('radio', { name: 'Customer' })).toBeChecked();
  await expect(page.getByLabel('Amount').filter({ visible: true })).toHaveValue('177.00');
  await press(page, 'Save');
  await says(page, 'Amount returned successfully');
  await expect(seen(page, 'app-amounts-card')).not.toContainText('Overpaid');
  await press(page, 'Options');
  await expect(page.getByRole('button', { name: 'Return advance payment' })).toHaveCount(0);
});

test('when a split bill is voided, insurer and customer get their payments back', async ({ page }) => {
  await openAs(page);
  const {
    order_id,
    external_order_id,
    services_break_up,
    user_vehicle_info_response: car,
  } = await createOrder(page, (car) => !!car.insurance_company_id);
  const { insurance_company_id } = car!;
  const shared = services_break_up.map((line) => ({ ...line, insurance_percentage: 50 }));
  // The shares must be stored before the bill is split, since the request for the invoices carries
  // none. Only after that does the order have the two invoice ids that the payments need.
  await send(page, 'PUT', `oms/order/${order_id}`, { services_break_up: shared, insurance_company_id });
  await send(page, 'POST', 'oms/invoice/split_bill', { invoice_data: { order_id, uuid: crypto.randomUUID() } });
  const { invoice_id, insurance_invoice_id } = await readOrder(page, order_id);
  const paid = { order_id, payment_channel: 'BANK_TRANSFER' };
  await send(page, 'POST', 'oms/payment/v2', [{ ...paid, invoice_id: insurance_invoice_id, uuid: crypto.randomUUID(), amount: 100 }]);
  await send(page, 'POST', 'oms/payment/v2', [{ ...paid, invoice_id, uuid: crypto.randomUUID(), amount: 30 }]);
  await send(page, 'GET', `oms/invoice/void?garage_id=1&order_id=${order_id}&cancel_reason=Withdrawn`);

  // Lists the payments as short texts with the newest first, so the refunds come before the
  // payments they return.
  const payers = async () => (await readOrder(page, order_id)).payments!.map(({ payer, amount }) => `${payer} ${amount}`);
  const returnPayment = async (side: string, amount: string) => {
    await press(page, 'Options');
    await press(page, 'Return advance payment');
    await expect(page.getByRole('radio', { name: side })).toBeChecked();
    await expect(page.getByLabel('Amount').filter({ visible: true })).toHaveValue(amount);
    // The double click must not return the money twice. A second refund would show up in the list
    // of payers at the end.
    await page.getByRole('button', { name: 'Save' }).filter({ visible: true }).dblclick();
    await says(page, 'Amount returned successfully');
    await expect(page).toHaveURL(/order-details/);
  };
  // the overpayment is shown in the insurer's account
  const insurers = await send<{ id: number }[]>(page, 'GET', 'customer/insurance?garage_id=1');
  await openWith(page, '/insurance-history', { insuranceData: insurers.find(({ id }) => id === insurance_company_id) });
  await expect(page.locator('app-insurer-info-card').getByText('Overpaid').locator('+ app-amount')).toContainText('100.00');
  const row = page.locator('app-order-card', { hasText: `#${external_order_id}` });
  await expect(row).toContainText(/Overpaid\D*100\.00/);
  await row.getByRole('button', { name: `#${external_order_id}` }).click();
  // The insurer's refund is offered first. Once it is done, the form has to suggest the customer
  // and their 30 by itself.
  await returnPayment('Insurance', '100.00');
  await returnPayment('Customer', '30.00');
  await page.goBack();
  await expect(page.getByText('Overpaid').filter({ visible: true })).toHaveCount(0);
  expect(await payers()).toEqual(['CUSTOMER -30', 'INSURANCE -100', 'CUSTOMER 30', 'INSURANCE 100']);
});

test('for returned items of a split bill, each payer is refunded their share with their own payment method', async ({
  page,
  pageErrors,
}) => {
  await openAs(page);
  const { order_id, services_break_up } = await createOrder(page, (car) => !!car.insurance_company_id);
  // The discount is set to 0, so that one of the two services costs exactly 118 with tax. The
  // insurer bears 25 % of it.
  const shared = services_break_up.map((line) => ({ ...line, discount: 0, insurance_percentage: 25 }));
  await send(page, 'PUT', `oms/order/${order_id}`, { services_break_up: shared });
  await send(page, 'POST', 'oms/invoice/split_bill', { invoice_data: { order_id, uuid: crypto.randomUUID() } });
  const { invoice_id, insurance_invoice_id } = await readOrder(page, order_id);
  const pay = (bill: number | undefined, amount: number, payment_channel: string) =>
    send(page, 'POST', 'oms/payment/v2', [{ order_id, invoice_id: bill, uuid: crypto.randomUUID(), amount, payment_channel }]);
  const { CUSTOMER, INSURANCE } = await bills(page, order_id);
  // Each bill is paid in full and with a different method, so that a mix-up of the payers would be
  // noticed in the refunds.
  await pay(insurance_invoice_id, INSURANCE!, 'BANK_TRANSFER');
  await pay(invoice_id, CUSTOMER!, 'CHEQUE');

  await openWith(page, '/order-details', { order: await readOrder(page, order_id) });
  await press(page, 'Options');
  await press(page, 'Sales order return');
  await press(page, 'Create sales return');
  const methods = '**/api/oms/payment/method/*';
  let lost = 0;
  // Requests for the payment methods fail until the route is removed. The counter shows how many
  // were attempted: one for each payer at first, and one more for each when the user tries to
  // save.
  await page.route(methods, (route) => {
    lost++;
    return route.abort();
  });
  await press(page, 'Services');
  await dialog(page).getByText('Dent').click();
  await press(page, 'Choose');
  await field(page, 'Return qty').fill('1');
  // the request for the payment methods has failed for both payers
  await expect.poll(() => lost).toBe(2);
  // without the payment methods the return can't be saved
  await press(page, 'Return');
  await press(page, 'OK');
  await says(page, 'Check your internet connection');
  await expect.poll(() => lost).toBe(4);
  await page.unroute(methods);
  pageErrors.splice(0);
  await page.getByRole('button', { name: 'Payment method (Insurance)' }).click();
  await expect(page.locator('ion-select', { hasText: 'Payment method (Insurance)' })).toContainText('Bank transfer');
  await press(page, 'Return');
  await page.locator('ion-alert').getByRole('button', { name: 'OK' }).click();
  await expect(seen(page, 'app-sales-returns .vm-card')).toHaveCount(1);
  const { payments } = await readOrder(page, order_id);
  // One of two services is returned, which is worth 118. The insurer gets 25 % = 29.50 and the
  // customer 75 % = 88.50, each with the method used for paying. The refunds are the two newest
  // payments.
  expect(payments!.slice(0, 2)).toMatchObject([
    { payer: 'INSURANCE', amount: -29.5, payment_channel: 'BANK_TRANSFER' },
    { payer: 'CUSTOMER', amount: -88.5, payment_channel: 'CHEQUE' },
  ]);
});

test("a new order keeps the insurer's shares, if the vehicle is insured", async ({ page, pageErrors }) => {
  await openAs(page);
  // Creates an order merely to get a customer and a vehicle of the wanted kind, and opens the form
  // for a new order with them. The returned order serves as a mark: orders created later have
  // higher ids.
  const open = async (isInsured: (car: UserCar) => boolean) => {
    const { user_info_response: userInfo, user_vehicle_info_response: vehicleInfo, ...order } = await createOrder(page, isInsured);
    await openWith(page, '/create-repair-order', { mode: 'CREATE', userInfo, vehicleInfo, comment: 'Door scratched' });
    return order;
  };
  await open((car) => !car.insurance_company_id);
  await shareWithInsurer(page);
  await says(page, 'No insurance details found for this vehicle.');
  await press(page, 'OK');
  await expect(seen(page, 'app-insurance-card ion-toggle')).not.toBeChecked();

  const { order_id } = await open((car) => !!car.insurance_company_id);
  await addFirst(page, 'Add service');
  await rows(page).first().getByLabel('Rate').fill('100');
  await shareWithInsurer(page);
  await press(page, 'Continue anyway');
  await rows(page).first().getByLabel('Insurance %').fill('70');
  await press(page, 'Continue');
  // The backend creates the order, but the app doesn't learn about it. The second click must find
  // this order instead of creating another.
  await loseAnswer(page, '**/api/oms/order/order?*');
  await press(page, 'Create repair order');
  await says(page, 'Check your internet connection');
  pageErrors.splice(0);
  await press(page, 'Create repair order');
  await says(page, 'Order created successfully');
  const orders = await findOrders(page, 'statuses=CREATED');
  const added = orders.filter((order) => order.order_id > order_id);
  // The expected array has one element, and toMatchObject compares the lengths, so a duplicate
  // order would fail here. The order from the helper is no match either, because its id isn't
  // above the mark.
  expect(added).toMatchObject([
    { split_bill_enabled: true, comments: 'Door scratched', services_break_up: [{ insurance_percentage: 70 }] },
  ]);
  expect(await bills(page, added[0]!.order_id)).toEqual({});
});
