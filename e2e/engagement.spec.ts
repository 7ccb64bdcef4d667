import type { Page } from '@playwright/test';
import dayjs from 'dayjs';
import type { CustomerData } from '#backend/customers';
import type { ReminderResponse } from '#backend/engagement';
import { findOrders } from './support/orders';
import { expect, failNext, loseAnswer, openAs, people, press, reload, searchField, seen, segment, send, test } from './support/test';

const reminders = (page: Page) => seen(page, 'app-reminder-card');
const feedback = (page: Page) => seen(page, 'app-feedback-card');

test('a customer gets only one service reminder, addressed by name', async ({ page, pageErrors }) => {
  test.slow();
  const name = 'Noor "N&N" #1 نور';
  await openAs(page, people.anita, '/customer');
  const customer = await send<CustomerData>(page, 'POST', 'customer/customer', {
    garage_id: 1,
    display_name: name,
    mobile_number: '919876500011',
    country_phone_code: '91',
  });
  const stored = async () => {
    const address = `customer/reminder/v3?garage_id=1&customer_id=${customer.user_id}`;
    return (await send<{ reminder_responses: ReminderResponse[] }>(page, 'GET', address)).reminder_responses;
  };
  await searchField(page).fill('Noor');
  await page.locator('.vm-person bdi').filter({ hasText: name }).click();
  await press(page, 'Service reminder');
  await expect(page.getByText('No reminders found')).toBeVisible();
  await page.getByRole('button', { name: 'Set reminder' }).filter({ visible: true }).first().click();
  await expect(page.getByText('this customer has none yet')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Set reminder' }).filter({ visible: true }).last()).toBeDisabled();

  await send(page, 'POST', `customer/customer/${customer.user_id}/user_car`, { reg_number: 'KA01NN0001', display_name: 'Hyundai i20' });
  await page.getByText('Select date manually').click();
  await reload(page, '"typed"');
  await press(page, 'Set reminder');
  await expect(page.getByText('Please select date')).toBeVisible();
  await page.getByText('After 6 months').click();
  await loseAnswer(page, '**/api/customer/reminder');
  await press(page, 'Set reminder');
  await expect(page.getByText('Check your internet connection')).toBeVisible();
  pageErrors.splice(0);
  await page.getByRole('button', { name: 'Set reminder' }).filter({ visible: true }).dblclick();
  await expect(page.getByText('Reminder set successfully')).toBeVisible();
  await press(page, 'Service reminder');
  await expect(reminders(page)).toHaveCount(1);

  // a colleague enters another odometer reading, and the browser unloads the page
  await press(page, 'Reschedule');
  const [{ reminder_id, ...first }] = (await stored()) as [ReminderResponse];
  await send(page, 'PUT', `customer/reminder/${reminder_id}`, { odometer_reading: 77000 });
  await page.reload();
  await expect(page.getByRole('textbox', { name: 'Next service at' })).toHaveValue('77000');
  await page.getByRole('button', { name: 'Change' }).click();
  await page.getByText('After 12 months').click();
  await press(page, 'Update reminder');
  await expect(page.getByText('Reminder updated successfully')).toBeVisible();
  const rescheduled = dayjs(first.next_schedule).add(6, 'month');
  await expect(reminders(page)).toContainText(rescheduled.format('MMM YYYY'));
  expect((await stored()).map(({ odometer_reading }) => odometer_reading)).toEqual([77000]);

  await send(page, 'PUT', `customer/reminder/${reminder_id}`, { next_schedule: '2026-01-05T11:00:00' });
  await page.reload();
  await segment(page, 'Overdue').click();
  await press(page, 'Details');
  await expect(reminders(page)).toContainText('Jan 5, 2026');
  // no messages were sent for days before the reminder was set
  await expect(reminders(page).getByRole('img', { name: 'Sent', exact: true })).toHaveCount(0);
  await failNext(page, { method: 'POST', path: 'customer/notification', status: 500 });
  const resend = async (answer: string) => {
    await press(page, 'Resend reminder');
    await press(page, 'Yes');
    await expect(page.getByText(answer)).toBeVisible();
  };
  await resend('Something went wrong');
  await resend("Text messages can't be sent.");
  await send(page, 'PUT', `customer/customer/${customer.user_id}`, { email: 'noor@customer.example' });
  await page.reload();
  await segment(page, 'Overdue').click();
  await resend(`Reminder sent Successfully to ${name}`);

  await page.context().route('https://api.whatsapp.com/**', (route) => route.fulfill({ body: '' }));
  const chat = page.waitForEvent('popup');
  await press(page, 'WhatsApp');
  const { searchParams } = new URL((await chat).url());
  expect(searchParams.get('phone')).toBe('919876500011');
  expect(searchParams.get('text')).toContain(name);
  await press(page, 'Options');
  await press(page, 'Add note');
  await page.getByPlaceholder('Add note').fill('Comes on Monday');
  await press(page, 'Add');
  await press(page, 'Activity log');
  await expect(page.getByText('Comes on Monday')).toBeVisible();
});

test('the garage reads the feedback of customers, and asks for missing feedback again', async ({ page }) => {
  await openAs(page, people.anita, '/tabs/menu-screen');
  const orders = await findOrders(page, 'statuses=COMPLETED');
  const { obfuscated_order_id, external_order_id } = orders[0]!;
  const comments = 'Good & fast%reason%"Clean" car #1';
  await page.request.post(`/api/_test/feedback/${obfuscated_order_id}`, { data: { rating: 3, comments } });
  await page.getByText('Feedback').click();
  await expect(feedback(page).nth(3)).toBeVisible();
  await press(page, 'Filter');
  await seen(page, 'ion-select').filter({ hasText: 'Period' }).click();
  await page.locator('ion-popover').getByText('Today').click();
  await press(page, 'Apply');
  const today = dayjs(new Date().toLocaleDateString('sv', { timeZone: 'Asia/Kolkata' })).format('DD MMM YYYY');
  await expect(page.locator('.vm-chip').getByText(today, { exact: true })).toBeVisible();
  const review = feedback(page).filter({ hasText: `#${external_order_id}` });
  await expect(review).toContainText('Review: "Good & fast"');
  await expect(review).toContainText('Reason: ""Clean" car #1"');
  await expect(review.getByRole('img', { name: '3 / 5' })).toBeVisible();
  await review.getByRole('button', { name: 'View order' }).click();
  await expect(page).toHaveURL(/order-details/);
  await press(page, 'Back');

  const { order_feedback_map_response_list: requests } = await send<{ order_feedback_map_response_list: { customer: CustomerData }[] }>(
    page,
    'GET',
    'oms/order_feedback/v3?garage_id=1',
  );
  for (const { customer } of requests)
    await send(page, 'PUT', `customer/customer/${customer.user_id}`, { primary_email: 'asha@customer.example' });
  await page.goto('/garage-feedbacks');
  await segment(page, 'Scheduled').click();
  const sent = page.waitForRequest('**/api/oms/order_feedback');
  await feedback(page).first().getByRole('button', { name: 'Resend' }).click();
  await press(page, 'Yes');
  await expect(page.getByText('Feedback requested successfully.')).toBeVisible();
  expect((await sent).postDataJSON()).toMatchObject({ feedback_status: 'PENDING' });
});
