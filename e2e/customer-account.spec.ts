/*
 * Checks the money and points on a customer's profile against the orders and wallet entries behind
 * them. Each test prepares its data through the API, opens a page with the customer handed over as
 * state, and compares what is displayed with amounts known from the setup. The order of the API
 * calls matters, because balances are read before they are changed and the wallet lists its
 * entries by time.
 */
import { randomUUID } from 'node:crypto';
import type { Page } from '@playwright/test';
import type { CustomerData } from '#backend/customers';
import type { LoyaltyWallet } from '#backend/discounts';
import type { Order } from '#backend/orders';
import { findOrders } from './support/orders';
import { openWith } from './support/session';
import { expect, failNext, openAs, people, press, seen, send, test } from './support/test';

const figure = (page: Page, label: string) => seen(page, '.shares > .vm-bar').filter({ hasText: label });
/**
 * Drops currency signs, thousands separators and spaces, so "₹1,234.50" becomes 1234.5. Text
 * without a digit would give 0 or NaN.
 */
const number = (amount: string) => Number(amount.replace(/[^\d.-]/g, ''));

async function openProfile(page: Page, customerId: number): Promise<void> {
  const customer = await send<CustomerData>(page, 'GET', `customer/customer/${customerId}`);
  await openWith(page, '/customer-details', { customer });
}

test("a customer's total due is the sum of the listed orders, without the insurer's share", async ({ page }) => {
  await openAs(page, people.anita, '/customer');
  const path = 'oms/order/search/v3?garage_id=1&statuses=PAYMENT_DUE';
  const { orders } = await send<{ orders: Order[] }>(page, 'GET', path);
  // An order with an insurer's share is preferred, because only there do the customer's amount and
  // the whole due amount differ. The fallback needs at least one unpaid order.
  const shared = orders.find(({ insurance_invoice_id }) => insurance_invoice_id) ?? orders[0]!;
  await openProfile(page, shared.customer_id);
  const total = figure(page, 'Total due').locator('app-amount');
  // The text is read just once below, so the real amount must have replaced a zero first.
  await expect(total).not.toHaveText(/₹0\.00/);
  const owed = number(await total.innerText());
  await figure(page, 'Total due').getByRole('button', { name: 'Details' }).click();
  // the profile below has similar rows
  await expect(page).toHaveURL(/customer-payment/);
  const row = seen(page, '.vm-card').filter({ hasText: `#${shared.external_order_id}` });
  await expect(row).toBeVisible();
  const own = number(await row.locator('app-amount').first().innerText());
  // Reads the cards anew on each call, so that the poll below can wait until the list is complete.
  const sum = async () => (await seen(page, '.vm-card app-amount').allInnerTexts()).reduce((all, amount) => all + number(amount), 0);
  // Adding decimals leaves tiny remainders (0.1 + 0.2 is not exactly 0.3), hence the comparison
  // with two decimals.
  await expect.poll(async () => (await sum()).toFixed(2)).toBe(owed.toFixed(2));

  await failNext(page, { method: 'GET', path: 'oms/order/csv', status: 500 });
  await press(page, 'Download');
  await expect(page.getByText('No data found')).toBeVisible();

  // an order that is paid while its page is open moves to the paid orders
  await row.locator('.vm-cover').click();
  await expect(page).toHaveURL(/order-details/);
  const { order_id, insurance_invoice_id: invoice_id, due_amount = 0 } = shared;
  // The first payment covers the customer's share, the second one the rest on the insurer's
  // invoice. Rounding to cents removes remainders of the subtraction: 0.3 - 0.1 gives
  // 0.19999999999999998, which becomes 0.2.
  const payments = [
    { order_id, payment_channel: 'CASH', amount: own },
    { order_id, payment_channel: 'CASH', amount: Math.round(100 * (due_amount - own)) / 100, invoice_id },
  ];
  await send(
    page,
    'POST',
    'oms/payment/v2',
    payments.filter(({ amount }) => amount > 0),
  );
  await press(page, 'Back');
  // The locator is evaluated anew each time: the row has to leave the unpaid list before the same
  // locator may find it under the paid orders.
  await expect(row).toHaveCount(0);
  await seen(page, 'ion-segment-button[value=PAID]').click();
  await expect(row).toBeVisible();
});

test('loyalty points are earned and spent with orders', async ({ page }) => {
  await openAs(page, people.anita, '/customer');
  const { loyalty_response: wallets } = await send<{ loyalty_response: LoyaltyWallet[] }>(page, 'GET', 'loyalty/loyalty?garage_id=1');
  // The balance from before the payment; the profile has to show 5 points less.
  const { customer_id, point_balance } = wallets[0]!;
  const services_break_up = [{ service_id: 1, service_name: 'Oil change', quantity: 1, unit_price: 50, price: 50 }];
  const order = { garage_id: 1, customer_id, order_type: 'REPAIR_ORDER', services_break_up, total_invoice_amount: 50 };
  const { order_id, external_order_id } = await send<Order>(page, 'POST', 'oms/order/order', order);
  const payment = {
    order_id,
    user_id: customer_id,
    amount: 5,
    payment_channel: 'LOYALTY_POINT',
    transaction_status: 'SUCCESS',
    uuid: randomUUID(),
  };
  // Cuts the milliseconds and the zone: 2024-01-01T10:00:00.000Z becomes 2024-01-01T10:00:00.
  await send(page, 'POST', 'oms/payment/v2', [{ ...payment, transaction_date: new Date().toISOString().slice(0, 19) }]);

  await openProfile(page, customer_id);
  await expect(figure(page, 'Wallet balance')).toContainText(String(point_balance - 5));
  await figure(page, 'Wallet balance').getByRole('button', { name: 'Details' }).click();
  const entries = seen(page, 'app-loyalty-transaction tbody tr');
  await expect(entries.locator('.vm-paid').first()).toBeVisible();
  await expect(entries.locator('.vm-due').first()).toBeVisible();
  await seen(page, 'ion-segment-button[value=DEBIT]').click();
  // Waits until the filter has taken effect. Otherwise the first row could still belong to the
  // unfiltered list.
  await expect(entries.locator('.vm-paid')).toHaveCount(0);
  await expect(entries.first()).toContainText(new RegExp(`${external_order_id}.*5$`));
  await failNext(page, { method: 'GET', path: 'loyalty/loyalty_transaction_log', status: 500 });
  await seen(page, 'ion-segment-button[value=CREDIT]').click();
  await press(page, 'Try again');
  await expect(entries.locator('.vm-paid').first()).toBeVisible();
  // The repeated request has to keep the chosen filter, so no spent points may appear.
  await expect(entries.locator('.vm-due')).toHaveCount(0);
});

test('the wallet shows why cashback was taken back', async ({ page }) => {
  await openAs(page, people.anita, '/customer');
  const cashback = { is_discount_in_loyalty: true, loyalty_discount_type: 'AMOUNT', loyalty_discount_value: 20 };
  const code = { garage_id: 1, status: true, unlimited: true, discount_code: 'BACK20', valid_from: '2024-01-01T00:00:00', ...cashback };
  const { discount_code_id } = await send<{ discount_code_id: number }>(page, 'POST', 'coupon/discount_code', code);
  const orders = await findOrders(page);
  const { customer_id, user_car_id } = orders[0]!;
  const line = { service_id: 1, service_name: 'Oil change', quantity: 2, unit_price: 50, price: 100 };
  const order = { garage_id: 1, customer_id, user_car_id, order_type: 'REPAIR_ORDER', discount_code_id, total_invoice_amount: 100 };
  const { order_id } = await send<Order>(page, 'POST', 'oms/order/order', { ...order, services_break_up: [line] });
  await send(page, 'POST', 'oms/invoice', { order_id });
  await send(page, 'POST', 'oms/payment/v2', [{ order_id, amount: 100, payment_channel: 'CASH' }]);
  // One of the two oil changes is returned, which is 50 of 100 and takes back half of the cashback
  // of 20.
  const orderReturn = { parent_order_id: order_id, payment_method: 'CASH', total_amount: 50 };
  await send(page, 'POST', 'oms/order_return', { ...orderReturn, services_break_up: [{ ...line, quantity: 1 }] });
  // Setting the invoiced order back to CREATED takes back the remaining 10. It has to follow the
  // return, or the amounts and reasons below would differ.
  await send(page, 'PUT', `oms/order/${order_id}`, { status: 'CREATED' });

  await openWith(page, '/loyalty-users', { customerData: await send(page, 'GET', `customer/customer/${customer_id}`) });
  const entries = seen(page, 'app-loyalty-transaction tbody tr');
  // The newest entry comes first, and each reason has a table row of its own below its amount.
  // From the bottom up: 20 granted, 10 taken back for the return, 10 for the changed invoice.
  const texts = ['10', 'Cashback taken back: the invoice was changed or cancelled', '10', 'Cashback taken back: items were returned', '20'];
  for (const [index, text] of texts.entries()) await expect(entries.nth(index)).toContainText(text);
});
