/*
 * Drives the payment pages in a browser and checks what the user reads there, often also what the
 * backend has stored afterwards. Most tests first create their own order through direct backend
 * calls, open its page and then work only with visible controls, so the amounts due are known in
 * advance. Failures are armed just before the click that sends the request: an error status, a
 * delay or a lost answer. Several tests rest on one rule, that a payment repeated after a lost
 * answer must not be stored twice, while a deliberate second one must be.
 */
import type { Page, Request } from '@playwright/test';
import type { CustomerData } from '#backend/customers';
import type { Order } from '#backend/orders';
import type { StoredPayment } from '#backend/payments';
import { formatAmount } from '#rules/money/rounding';
import { figure, findOrders, readOrder } from './support/orders';
import { openWith } from './support/session';
import { dialog, expect, failNext, loseAnswer, openAs, people, press, says, seen, send, test } from './support/test';

/**
 * Has no leading slash, because it serves as a request path, as a part of a URL to search for and
 * as the middle of a glob pattern.
 */
const PAYMENTS = 'oms/payment/v2';
/**
 * Ionic keeps earlier pages in the DOM, so a hidden page can hold a second "Amount" field. Without
 * the filter, Playwright would refuse to act on two matches.
 */
const amount = (page: Page) => page.getByRole('textbox', { name: 'Amount' }).filter({ visible: true });

/**
 * The option is matched as a part of the text, ignoring case, so pass a label that no other option
 * in the list contains.
 */
async function choose(page: Page, label: string, option: string) {
  await seen(page, 'ion-select').filter({ hasText: label }).click();
  await page.locator('ion-popover').getByText(option).click();
  // The popover closes with an animation. Going on earlier could send the next click to its
  // backdrop, or let a following call find two popovers.
  await expect(page.locator('ion-popover')).toHaveCount(0);
}

/** Creates an order for a service with this price. */
async function createOrder(page: Page, price: number, { isInvoiced = true, ...more }: { isInvoiced?: boolean } & Partial<Order> = {}) {
  // Customer and car are borrowed from an existing order, so that they belong together. At least
  // one order with a car must exist, or the destructuring below throws.
  const orders = await findOrders(page);
  const { customer_id, user_car_id } = orders.find((order) => order.user_car_id)!;
  const services_break_up = [{ service_id: 1, service_name: 'Oil change', quantity: 1, unit_price: price, price }];
  const order = { garage_id: 1, customer_id, user_car_id, order_type: 'REPAIR_ORDER', services_break_up, total_invoice_amount: price };
  // The overrides come last and win over the defaults, even with an explicit undefined: that is
  // how a caller with its own customer drops the borrowed car.
  const { order_id } = await send<Order>(page, 'POST', 'oms/order/order', { ...order, ...more });
  if (isInvoiced) await send(page, 'POST', 'oms/invoice', { order_id, total: price });
  // Read again after the invoice was created, so that the returned order carries invoice fields
  // such as invoice_id. The answer to the first POST is older than the invoice.
  return readOrder(page, order_id);
}

async function openOrder(page: Page, order: Order) {
  // The order is handed to the page as its state, so callers must pass one that was read after
  // their last change in the backend.
  await openWith(page, '/order-details', { order });
  await expect(figure(page, 'Total')).toBeVisible();
}

/**
 * Sorted by number, so that a comparison doesn't depend on the order in which the backend lists
 * payments. The default sort compares text and would put 150 and 300 before 50. Returned amounts
 * are negative and come first.
 */
const stored = async (page: Page, { order_id }: Order) =>
  (await send<StoredPayment[]>(page, 'GET', `oms/payment?order_id=${order_id}`))
    .map((storedPayment) => storedPayment.amount)
    .sort((a, b) => a - b);

test('an invoice is paid in two parts, despite invalid input and failures', async ({ page }) => {
  // Triples the time limit, since this test goes through many dialogs one after the other.
  test.slow();
  await openAs(page);
  // The first Save below must be refused because no payment method is selected, so the garage's
  // default has to be set before the page opens.
  await send(page, 'POST', 'customer/garage/1/property/v1', { property_name: 'defaultPaymentMethodId', property_value: '' });
  const order = await createOrder(page, 1000);
  await openOrder(page, order);
  await press(page, 'Add payment');
  await expect(amount(page)).toHaveValue('1,000.00');
  await press(page, 'Save');
  await says(page, 'Please select payment method');
  await choose(page, 'Payment method', 'Cash');
  await amount(page).fill('0');
  await press(page, 'Save');
  await says(page, 'Please enter amount');
  // Less than the smallest unit of two decimals. The field must keep the text as typed, neither
  // rounded to 0.01 nor cut to 0.00, and the page must stay open.
  await amount(page).fill('0.005');
  await press(page, 'Save');
  await expect(amount(page)).toHaveValue('0.005');
  // Exceeds the invoice of 1000 by the smallest possible step. After the refusal the amount is
  // still there, now formatted, so the user can correct it.
  await amount(page).fill('1000.01');
  await press(page, 'Save');
  await says(page, "You can't add more amount than total order amount, please verify or edit invoice.");
  await press(page, 'OK');
  await expect(amount(page)).toHaveValue('1,000.01');

  await amount(page).fill('900');
  const day = page.getByLabel('Payment date').filter({ visible: true });
  // Taken from the field instead of the clock of the machine, which may be in another time zone
  // than the one the page uses.
  const today = await day.inputValue();
  // The third value is what the field must show after the refusal: a date that is too late falls
  // back to today, whereas an empty field stays empty.
  for (const [typed, message, value] of [
    ['2062-01-01', 'Not after', today],
    ['', 'Please select date', ''],
  ] as const) {
    await day.fill(typed);
    await press(page, 'Save');
    await says(page, message);
    await expect(day).toHaveValue(value);
  }
  // The last round of the loop has left the date empty, which would block the payment.
  await day.fill(today);
  // Only one request fails, so the loop below gets the error in its first round and the success in
  // its second.
  await failNext(page, { method: 'POST', path: PAYMENTS, status: 500 });
  for (const answer of ['Something went wrong. Please contact administrator.', 'Payment added successfully']) {
    // The entered amount has to survive the failed attempt. The pattern accepts both 900 and
    // 900.00, as the field may or may not be formatted at this point.
    await expect(amount(page)).toHaveValue(/^900/);
    await press(page, 'Save');
    // 1000 - 900 = 100. The question must come again in the second round, because nothing was
    // stored in the first.
    await says(page, 'There will be 100.00 outstanding remaining after this payment. Are you sure?');
    await press(page, 'Yes');
    await says(page, answer);
  }
  await expect(figure(page, 'Due')).toContainText('100.00');

  // No amount is typed this time. The field must offer the remaining 100 by itself, which the list
  // of payments confirms at the end.
  await press(page, 'Add payment');
  await choose(page, 'Payment method', 'Debit card');
  await page.getByLabel('Payment reference number').fill('A-17');
  await page.getByText('Generate gatepass').filter({ visible: true }).click();
  const requests: Request[] = [];
  // Registered only now, so that the requests of the first payment aren't counted. The double
  // click below must lead to a single one.
  page.on('request', (request) => void (request.url().includes(PAYMENTS) && requests.push(request)));
  await page.getByRole('button', { name: 'Save' }).dblclick();
  await says(page, 'Gatepass created successfully');
  // Anchored at the currency sign, because a plain search for 0.00 would also be satisfied by
  // 100.00.
  await expect(figure(page, 'Due')).toHaveText(/₹0\.00$/);
  expect(requests).toHaveLength(1);

  await press(page, 'Show payments');
  // An array demands exactly this number of cards in this order, so the later payment of 100 has
  // to stand first.
  await expect(dialog(page).locator('ion-card-content')).toHaveText([/100.*\(Ref no: A-17\).*Debit card/, /900.*Cash/]);
});

test('a date that is typed digit by digit is kept, even in Safari', async ({ page }) => {
  await openAs(page);
  const order = await createOrder(page, 100);
  await openOrder(page, order);
  await press(page, 'Add payment');
  const day = page.getByLabel('Payment date').filter({ visible: true });
  // Safari fires "change" on a date field only when it loses focus
  await page.evaluate(() => addEventListener('change', (event) => event.stopImmediatePropagation(), { capture: true }));
  // a refused date is reset completely, without the dates that appear while typing, and nothing is stored
  await expect(day).toHaveValue(/\d/);
  // inputValue returns at once, even if the field is still empty. The wait above makes sure that
  // the default date has been filled in.
  const today = await day.inputValue();
  await day.pressSequentially('03032099');
  // The first click may already have reset the field to today, which is a valid date. The second
  // click must not save with it.
  await page.getByRole('button', { name: 'Save' }).dblclick();
  await expect(page.getByText('Not after')).toBeVisible();
  await expect(day).toHaveValue(today);
  // day and month are the same, so that their order doesn't matter. While typing, the year is 0002, 0020 and 0202
  await day.pressSequentially('05052025');
  // With "change" suppressed, the page has to pick up the typed date without that event, at the
  // latest when the field loses focus.
  await day.blur();
  await expect(day).toHaveValue('2025-05-05');
  await press(page, 'Save');
  await says(page, 'Payment added successfully');
  const [payment] = await send<StoredPayment[]>(page, 'GET', `oms/payment?order_id=${order.order_id}`);
  // The stored time carries no zone, so Z marks it as UTC before it is converted to Indian time.
  // For example, 2025-05-04T20:00:00 is 01:30 on 5 May in India. The Swedish locale prints dates
  // as YYYY-MM-DD.
  expect(new Date(`${payment!.transaction_date}Z`).toLocaleDateString('sv', { timeZone: 'Asia/Kolkata' })).toBe('2025-05-05');
});

test('the insurer pays its share of a split bill', async ({ page }) => {
  await openAs(page);
  // Created without an invoice, because the split bill request below makes the invoices from the
  // percentages. These must be saved on the lines first.
  const { order_id: id, services_break_up: lines } = await createOrder(page, 1000, { isInvoiced: false });
  const services_break_up = lines.map((line) => ({ ...line, insurance_percentage: 80 }));
  await send(page, 'PUT', `oms/order/${id}`, { services_break_up, parts_break_up: [], split_bill_enabled: true });
  await send(page, 'POST', 'oms/invoice/split_bill', { invoice_data: { order_id: id, uuid: crypto.randomUUID() } });
  // The order returned by createOrder knows neither of the two invoices, whose totals are compared
  // below.
  const order = await readOrder(page, id);
  await openOrder(page, order);
  await press(page, 'Add payment');
  await choose(page, 'Payment method', 'Cash');
  // The customer's share is offered first, and choosing the insurer must replace it. Both expected
  // amounts come from the backend's invoices, so that no calculation is repeated here.
  await expect(amount(page)).toHaveValue(formatAmount(order.invoice!.total));
  await page.getByRole('radio', { name: 'Insurance' }).check();
  await expect(amount(page)).toHaveValue(formatAmount(order.insurance_invoice!.total));
  await press(page, 'Save');
  await says(page, 'Payment added successfully');
  const { order_id, insurance_invoice_id: invoice_id, insurance_invoice } = order;
  // The array also proves that there is just one payment, and invoice_id that it was booked on the
  // insurer's invoice, not on the customer's.
  expect(await send(page, 'GET', `oms/payment?order_id=${order_id}`)).toMatchObject([{ invoice_id, amount: insurance_invoice!.total }]);
});

test("a payment that was stored meanwhile isn't stored twice", async ({ page, pageErrors }) => {
  await openAs(page);
  const order = await createOrder(page, 500);
  await openOrder(page, order);
  await press(page, 'Add payment');
  await choose(page, 'Payment method', 'Cash');
  const changedMessage = 'The amount due has changed. Please check it.';

  // Must be used only where a question follows Save. The last payment of this test settles the
  // bill without one and therefore presses Save directly.
  const save = async () => {
    await press(page, 'Save');
    await press(page, 'Yes');
  };
  const savedMessage = 'Your first attempt was saved after all';

  // the payment is stored, but the response is lost. The corrected amount stays in the field
  await amount(page).fill('300');
  await loseAnswer(page, `**/${PAYMENTS}?*`);
  await save();
  await says(page, 'Check your internet connection');
  // Empties the array of the fixture in place, so that the errors caused by the lost answer are
  // gone. A new array would leave the fixture's own one unchanged.
  pageErrors.splice(0);
  await amount(page).fill('200');
  await save();
  await says(page, savedMessage);
  // Cancel means that the 300 stored by the first attempt are enough for now. The 200 stay in the
  // field, but aren't sent.
  await press(page, 'Cancel');
  await expect(amount(page)).toHaveValue('200.00');
  const figures = seen(page, '.figures');
  // Between the two numbers only non-digits are allowed, so 300 paid must be followed directly by
  // 500 - 300 = 200 due.
  await expect(figures).toContainText(/300\.00\D*200\.00/);
  expect(await stored(page, order)).toEqual([300]);
  await page.reload();
  await expect(figures).toContainText(/300\.00\D*200\.00/);
  await expect(amount(page)).toHaveValue('200.00');

  // a colleague records a payment
  const { order_id, customer_id: user_id, invoice_id } = order;
  // Bypasses the page, which still believes that 200 are due. In fact 500 - 300 - 150 = 50 are
  // left.
  await send(page, 'POST', PAYMENTS, [{ order_id, user_id, invoice_id, amount: 150, payment_channel: 'CASH', uuid: 'colleague' }]);
  await save();
  await says(page, changedMessage);
  // The warning about the changed amount doesn't settle the open question of the first attempt,
  // which must be asked again even after the reload.
  await save();
  await says(page, savedMessage);
  // Now the 200 are meant as a separate payment, so they are checked against the 50 that are
  // really due and refused.
  await press(page, 'Save as another');
  await says(page, "You can't add more amount than total order amount, please verify or edit invoice.");
  await press(page, 'OK');
  await expect(amount(page)).toHaveValue('200.00');
  await amount(page).fill('50');
  await press(page, 'Save');
  await says(page, 'Payment added successfully');
  // 50 + 150 + 300 = 500: the bill is settled, the first attempt counts once and the refused 200
  // are missing.
  expect(await stored(page, order)).toEqual([50, 150, 300]);
});

test('an advance payment without a response is stored only once, and with another payment method only after a confirmation', async ({
  page,
  pageErrors,
}) => {
  await openAs(page);
  const order = await createOrder(page, 500, { isInvoiced: false });
  await openOrder(page, order);
  const open = async (mode: string) => {
    await press(page, 'Options');
    await press(page, 'Add advance payment');
    await choose(page, 'Payment method', mode);
    await amount(page).fill('100');
  };
  const save = async () => {
    await press(page, 'Save');
    await press(page, 'Yes');
  };
  const saveWithoutResponse = async () => {
    // Armed anew for each attempt and before saving, since it has to catch the request. A plain
    // save afterwards gets its answer.
    await loseAnswer(page, `**/${PAYMENTS}?*`);
    await save();
    await says(page, 'Check your internet connection');
    pageErrors.splice(0);
  };
  await open('Cash');
  await saveWithoutResponse();
  // Leaving now would hide that the outcome is unknown, so the page warns. Cancel stays there,
  // with the entries ready for another attempt.
  await press(page, 'Back');
  await says(page, 'This may have been saved');
  await press(page, 'Cancel');
  // The same entries again are a repetition of the attempt without an answer, so the received
  // total must be 100, not 200.
  await save();
  await expect(figure(page, 'Received')).toContainText('100.00');

  await open('Cash');
  await saveWithoutResponse();
  // The second 100 are already stored, unknown to the user. Another method makes this a different
  // payment, so the page has to ask instead of treating it as a repetition.
  await choose(page, 'Payment method', 'Bank transfer');
  await save();
  await press(page, 'Save as another');
  await press(page, 'Yes');
  await expect(figure(page, 'Received')).toContainText('300.00');
  // One payment from the first round and two from the second: the Cash attempt whose answer was
  // lost and the confirmed bank transfer.
  expect(await stored(page, order)).toEqual([100, 100, 100]);
});

test('after returning to the payment page with Forward, another payment of the same amount can be added', async ({ page }) => {
  await openAs(page);
  const order = await createOrder(page, 500);
  await openOrder(page, order);
  await press(page, 'Add payment');
  const pay = async () => {
    await choose(page, 'Payment method', 'Cash');
    await amount(page).fill('40');
    await press(page, 'Save');
    await press(page, 'Yes');
  };
  await pay();
  await expect(figure(page, 'Due')).toContainText('460.00');
  // Saving has led back to the order, so the payment page is the next entry in the history. It
  // must show the new due amount, 500 - 40 = 460, not its old state.
  await page.goForward();
  await expect(amount(page)).toHaveValue('460.00');
  await pay();
  await expect(figure(page, 'Due')).toContainText('420.00');
  // The same amount and method twice, yet both count, since the first payment was answered. Only
  // an attempt without an answer may be taken for a repetition.
  expect(await stored(page, order)).toEqual([40, 40]);
});

test('a part of an advance payment is returned', async ({ page }) => {
  await openAs(page);
  const order = await createOrder(page, 200, { isInvoiced: false });
  await openOrder(page, order);
  await press(page, 'Options');
  await press(page, 'Add advance payment');
  await choose(page, 'Payment method', 'Bank transfer');
  await amount(page).fill('50');
  await press(page, 'Save');
  // Without a status the request is only held up for a second, which leaves time to see the
  // loading state and to try going back. It is armed before Yes, which sends the request.
  await failNext(page, { method: 'POST', path: PAYMENTS, delay_ms: 1000 });
  await press(page, 'Yes');
  // the user can't go back while the payment is being saved
  await expect(page.getByRole('status', { name: 'Loading...' })).toBeVisible();
  await page.goBack();
  await expect(figure(page, 'Received')).toContainText('50.00');

  await press(page, 'Options');
  await press(page, 'Return advance payment');
  // The whole advance is offered for return, with the method by which it was paid. 60 exceeds the
  // 50 received and is refused, while 20 leaves 30.
  await expect(amount(page)).toHaveValue('50.00');
  await expect(seen(page, 'ion-select').filter({ hasText: 'Payment method' })).toContainText('Bank transfer');
  await amount(page).fill('60');
  await press(page, 'Save');
  await says(page, 'Return amount cannot be greater than received amount');
  await amount(page).fill('20');
  await press(page, 'Save');
  await says(page, 'Amount returned successfully');
  await expect(figure(page, 'Received')).toContainText('30.00');
  // A return is stored as a payment of its own with a negative amount. The original 50 stay
  // unchanged.
  expect(await stored(page, order)).toEqual([-20, 50]);
});

test("an overpaid amount is returned from the order's page, and the order search shows the invoice total", async ({ page }) => {
  await openAs(page);
  const order = await createOrder(page, 2512, { isInvoiced: false });
  const { order_id, external_order_id } = order;
  await send(page, 'POST', PAYMENTS, [{ order_id, amount: 3000, payment_channel: 'CASH', uuid: 'advance' }]);
  await page.goto('/order-search');
  const row = seen(page, 'app-table .vm-card').filter({ hasText: String(external_order_id) });
  // Used before and after the invoice is created, because the table shows the new values only
  // after another request.
  const search = async () => {
    await page.getByLabel('Jobcard number').fill(String(external_order_id));
    await press(page, 'Search');
    await expect(row).toHaveCount(1);
  };
  await search();
  await expect(row).not.toContainText('Completion date');
  // The order of 2512 is reduced by 2 to 2510. As 3000 were paid in advance, 3000 - 2510 = 490 are
  // overpaid.
  await send(page, 'POST', 'oms/invoice', { order_id, total: 2510, adjustment: -2 });
  await search();
  await expect(row).toContainText('2,510.00');
  await expect(row).toContainText('Completion date');

  // Read anew, as the order from the start knows neither the advance nor the invoice.
  await openOrder(page, await readOrder(page, order_id));
  await press(page, 'Return advance payment');
  await expect(amount(page)).toHaveValue('490.00');
  await expect(seen(page, '.figures')).toContainText(/Overpaid\D*490\.00$/);
  await press(page, 'Save');
  await says(page, 'Amount returned successfully');
  await expect(figure(page, 'Due')).toContainText('0.00');
  // The returned 490 are subtracted from the 3000 received, so the paid amount equals the invoice.
  expect(await readOrder(page, order_id)).toMatchObject({ order_status: 'PAYMENT_DONE', paid_amount: 2510 });
});

test('an invoice is paid with loyalty points and a foreign currency', async ({ page }) => {
  await openAs(page);
  await send(page, 'POST', 'customer/garage/1/property/v1', { property_name: 'loyalty', property_value: 'true' });
  // At this rate one rupee is worth 4 dollars, so that amounts in the two currencies can't be
  // confused: 50 rupees become 200 dollars.
  await send(page, 'POST', 'oms/currency/exchange/1', { currency_code: 'USD', currency_symbol: '$', exchange_value: 4 });
  const cashback = { is_discount_in_loyalty: true, loyalty_discount_type: 'AMOUNT', loyalty_discount_value: 100 };
  const code = { garage_id: 1, status: true, unlimited: true, discount_code: 'BONUS', valid_from: '2024-01-01T00:00:00', ...cashback };
  const { discount_code_id } = await send<{ discount_code_id: number }>(page, 'POST', 'coupon/discount_code', code);
  // A new customer has no points from other orders, so the balances below are exact. Customer data
  // calls the id user_id, orders call it customer_id.
  const { user_id: customer_id } = await send<CustomerData>(page, 'POST', 'customer/customer', {
    garage_id: 1,
    display_name: 'Ravi Menon',
    mobile_number: '919876543210',
    address: {},
  });
  // This order with the discount code, paid in full by the next request, earns the 100 points that
  // the second order spends. The borrowed car is left out, as it belongs to another customer.
  const previous = await createOrder(page, 10, { customer_id, user_car_id: undefined, discount_code_id });
  await send(page, 'POST', PAYMENTS, [{ order_id: previous.order_id, amount: 10, payment_channel: 'CASH', uuid: 'former' }]);

  const order = await createOrder(page, 150, { customer_id, user_car_id: undefined });
  await openOrder(page, order);
  await press(page, 'Add payment');
  await choose(page, 'Payment method', 'Cash');
  await page.getByLabel('Use 100 for payment').check();
  // 150 - 100 points = 50 rupees remain to be paid in money.
  await expect(amount(page)).toHaveValue('50.00');
  await choose(page, 'Currency', 'USD($)');
  await amount(page).fill('120');
  // the 120 were entered in dollars. In rupees they would exceed the due amount
  await page.reload();
  await expect(amount(page)).toHaveValue('50.00');
  await choose(page, 'Currency', 'USD($)');
  await expect(amount(page)).toHaveValue('200.00');
  await says(page, '200.00 USD = 50.00 INR');
  await press(page, 'Save');
  await says(page, 'Payment added successfully');
  await expect(figure(page, 'Due')).toHaveText(/₹0\.00$/);
  await press(page, 'Show payments');
  await says(page, '(200.00 USD)');
  await says(page, 'Loyalty points');
  const wallet = `loyalty/loyalty?garage_id=1&customer_id=${order.customer_id}`;
  // All 100 points are used up, so they can't pay for another order.
  expect(await send(page, 'GET', wallet)).toMatchObject({ loyalty_response: [{ point_balance: 0 }] });
});

test('a payment mode is added, renamed, set as default and deactivated', async ({ page }) => {
  test.slow();
  await openAs(page, people.anita, '/preferences');
  await page.getByText('Payment modes').click();
  // Evaluated anew at each use. It finds nothing until the mode, first saved as UPJ, has been
  // renamed.
  const mode = page.locator('ion-card', { hasText: 'UPI' });
  // Looks inside the alert only, because the page behind it can have buttons with similar names.
  const answer = (name: string) => page.getByRole('alertdialog').getByRole('button', { name }).click();
  await press(page, 'Add');
  const name = page.getByLabel('Payment mode *');
  await press(page, 'Submit');
  await says(page, 'Please add payment method');
  await name.fill('Cash');
  await press(page, 'Submit');
  await says(page, 'This name already exists');
  await name.fill('UPJ');
  // The failure comes after the confirmation. The name must still be in the form, so that Submit
  // alone is enough for the second attempt.
  await failNext(page, { method: 'POST', path: 'oms/payment/methods', status: 500 });
  await press(page, 'Submit');
  await answer('Ok');
  await says(page, 'Something went wrong. Please contact administrator.');
  await expect(name).toHaveValue('UPJ');
  await press(page, 'Submit');
  await answer('Ok');
  await press(page, 'Edit UPJ');
  await name.fill('UPI');
  await press(page, 'Update');
  await answer('Ok');
  await says(page, 'Updated successfully');
  await mode.getByRole('button', { name: 'Set default' }).click();
  await answer('Confirm');
  // Names are matched in part and regardless of case, so without exact this would already be
  // satisfied by "Set default".
  await expect(mode.getByRole('button', { name: 'Default', exact: true })).toBeVisible();

  const order = await createOrder(page, 100);
  await openOrder(page, order);
  await press(page, 'Add payment');
  await expect(page.locator('ion-select', { hasText: 'Payment method' })).toContainText('UPI');

  await page.goto('/payment-master');
  const activeSwitch = mode.getByRole('switch');
  await failNext(page, { method: 'PUT', path: 'oms/payment/methods/:id', status: 500 });
  await activeSwitch.click();
  await answer('Confirm');
  await says(page, 'Something went wrong. Please contact administrator.');
  // The switch has already moved with the click and must return to on, because the backend refused
  // the change.
  await expect(activeSwitch).toBeChecked();
  await activeSwitch.click();
  await answer('Confirm');
  await expect(mode.getByText('Inactive')).toBeVisible();
  await openOrder(page, order);
  await press(page, 'Add payment');
  // The mode is still the garage's default, but an inactive one must not be preselected, so the
  // field shows its prompt again.
  await says(page, 'Select payment method');
});
