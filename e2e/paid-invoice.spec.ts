/*
 * Takes a new customer's order through the whole app, from intake to payment, while requests fail
 * or their answers get lost on the way. After each disturbance the user simply tries again, partly
 * after a reload and partly with a double click. The screens must show the same amount throughout,
 * 212.40. At the end the API is asked for the orders, reminders, invoices and payments, because a
 * duplicate would not have to be visible on the screens.
 */
import type { Page } from '@playwright/test';
import type { Invoice } from '#backend/invoices';
import type { StoredPayment } from '#backend/payments';
import { figure, findOrders, addPricedPart, fillInIntake } from './support/orders';
import { expect, failNext, loseAnswer, openAs, people, press, seen, send, test } from './support/test';

const card = (page: Page) => seen(page, 'app-order-card').filter({ hasText: 'Ravi Menon' });

test(
  'an order of a new customer is created, billed and paid, each only once',
  { tag: '@sizes' },
  async ({ page, pageErrors, isMobile }) => {
    // Triples the timeout, as the whole path from intake to payment is one test.
    test.slow();
    await openAs(page, people.anita, '/create-customer');
    await fillInIntake(page);
    await addPricedPart(page);
    await press(page, 'Continue');
    await press(page, 'Create repair order');
    // The question about a signature is expected on mobile devices alone.
    if (isMobile) await press(page, 'Without signature');

    await card(page).getByText('Ravi Menon').click();
    await expect(figure(page, 'Total')).toContainText('212.40');
    await press(page, 'In progress');
    await press(page, 'Yes');
    await press(page, 'Vehicle ready');
    await press(page, 'Yes');

    await press(page, 'Prepare invoice');
    // Set up before the preview, but the message is expected after "Create invoice": the order is
    // updated as part of billing.
    await failNext(page, { method: 'PUT', path: 'oms/order/:id', status: 500 });
    await press(page, 'Preview invoice');
    await expect(page.getByRole('definition').last()).toHaveText('₹ 212.40');
    await press(page, 'Create invoice');
    await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
    // This time the request for the invoice gets no answer, so the page can't know whether the
    // invoice exists. Trying again must not lead to a second one.
    await loseAnswer(page, '**/api/oms/invoice?*');
    await press(page, 'Create invoice');
    await expect(page.getByText('Check your internet connection')).toBeVisible();
    // The lost answer may have left errors that are expected here. Calling splice empties the
    // array itself, so the fixture sees the removal too.
    pageErrors.splice(0);
    await page.reload();
    await page.getByRole('button', { name: 'Create invoice' }).filter({ visible: true }).dblclick();
    await expect(page.getByText('Set reminder for next service')).toBeVisible();
    await loseAnswer(page, '**/api/customer/reminder');
    await press(page, 'Set');
    await expect(page.getByText('Check your internet connection')).toBeVisible();
    pageErrors.splice(0);
    // Pressed again without a reload. The reminder must still exist once, which is checked at the
    // end.
    await press(page, 'Set');
    await expect(page.getByText('Reminder set successfully')).toBeVisible();

    await expect(page).toHaveURL(/repair-order/);
    await card(page).getByText('Ravi Menon').click();
    await expect(figure(page, 'Due')).toContainText('212.40');
    await press(page, 'Add payment');
    // the same amounts as on the invoice
    const figures = seen(page, '.vm-cells').filter({ hasText: 'PAID' });
    // The gaps match anything but digits, so the four amounts must follow each other in this order
    // with no other number in between.
    await expect(figures).toHaveText(/Total\D*212\.40\D*\(before tax\)\D*20\.00\D*0\.00\D*212\.40/);
    // the garage's default payment method is preselected
    await seen(page, 'ion-select').filter({ hasText: 'Cash' }).click();
    // Differs from the preselected method, so the check after the reload proves that the user's
    // choice was kept.
    await page.locator('ion-popover').getByText('Debit card').click();
    await loseAnswer(page, '**/api/oms/payment/v2?*');
    await press(page, 'Save');
    await expect(page.getByText('Check your internet connection')).toBeVisible();
    pageErrors.splice(0);
    await page.reload();
    await expect(page.locator('ion-select', { hasText: 'Payment method' })).toContainText('Debit card');
    await press(page, 'Save');
    await expect(page.getByText('Payment added successfully')).toBeVisible();
    await expect(figure(page, 'Received')).toContainText('212.40');
    await expect(figure(page, 'Due')).toContainText('0.00');
    await expect(seen(page, 'app-summary-card .vm-status')).toHaveText('Payment received');

    await press(page, 'Options');
    await press(page, 'Order edit history');
    await expect(page.getByRole('button', { name: 'Download estimate' }).first()).toBeVisible();
    await expect(page.getByRole('button', { name: 'Download invoice' }).first()).toBeVisible();

    const orders = await findOrders(page, 'statuses=PAYMENT_DONE');
    // Other customers may have paid orders too, so the new one is picked by name. More than one
    // match would mean that a retry had created the order again.
    const created = orders.filter(({ user_info_response }) => user_info_response?.display_name === 'Ravi Menon');
    expect(created).toHaveLength(1);
    const { customer_id } = created[0]!;
    const { reminder_responses } = await send<{ reminder_responses: object[] }>(
      page,
      'GET',
      `customer/reminder/v3?garage_id=1&customer_id=${customer_id}`,
    );
    expect(reminder_responses).toHaveLength(1);
    const details = `order_id=${created[0]!.order_id}&garage_id=1`;
    // Comparing the whole list checks number and amount together: a second invoice would give two
    // entries instead of [212.4].
    expect((await send<Invoice[]>(page, 'GET', `oms/invoice/v2?${details}`)).map(({ total }) => total)).toEqual([212.4]);
    expect((await send<StoredPayment[]>(page, 'GET', `oms/payment?${details}`)).map(({ amount }) => amount)).toEqual([212.4]);
  },
);
