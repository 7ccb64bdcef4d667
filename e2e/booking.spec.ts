/*
 * Books garage appointments through the customer booking page in a real browser and then checks
 * the stored result over the API. The long test takes one user from a new registration number to a
 * booked slot, enters the same number again, and then switches to a second user whose garage books
 * by the hour. Its steps share server state: the first booking must exist before the later search
 * and the slot count can find it. The short test counts the requests for time slots while a date
 * is being typed.
 */
import type { Page } from '@playwright/test';
import dayjs from 'dayjs';
import type { Appointment } from '#backend/appointments';
import type { CustomerData } from '#backend/customers';
import type { Page as Answer } from '#backend/paging';
import { chooseCar } from './support/orders';
import { dialog, expect, field, loseAnswer, openAs, people, press, searchField, seen, send, test } from './support/test';

/**
 * A string name matches part of the button's name, so a button that also shows its capacity is
 * still found by its times.
 */
const slot = (page: Page, times: string) => page.getByRole('button', { name: times });
const appointments = async (page: Page, garage_id: number) =>
  (await send<Answer<Appointment, 'appointments'>>(page, 'GET', `oms/appointment?garage_id=${garage_id}&page_number=0`)).appointments;

/** The first such weekday after three weeks, when the sample garages have no appointments. */
const later = (weekday: number) => {
  // Adding 7 before the remainder keeps the offset between 0 and 6. If the day in three weeks is a
  // Thursday (4) and weekday is 2, (2 - 4 + 7) % 7 = 5 gives the Tuesday five days later. If it is
  // already the wanted weekday, the offset is 0.
  const day = dayjs().add(21, 'day');
  return day.add((weekday - day.day() + 7) % 7, 'day').format('YYYY-MM-DD');
};
/** Selects an entry in the picker that this button opens. */
async function choose(page: Page, button: string, name: string): Promise<void> {
  // The name may occur more than once in the picker, so the first match is taken. Waiting until
  // the dialog is gone keeps the next step from clicking while it still covers the page.
  await press(page, button);
  await dialog(page).getByText(name).first().click();
  await dialog(page).locator('ion-header ion-button').last().click();
  await expect(dialog(page)).toHaveCount(0);
}

test('appointments are booked for a new customer in a slot and for an existing one at an hour, each only once', async ({
  page,
  pageErrors,
}) => {
  // Triples the timeout, because this test covers two users, a reload and three lost answers.
  test.slow();
  await openAs(page, people.imran, '/customer-book-appointment');
  // Typing key by key makes the field handle each character, as with a real keyboard. The space
  // and the small letters must be gone on the next page.
  await page.getByRole('searchbox').pressSequentially('ka 01zz9999');
  // The markup must stay plain text. The stored name is expected to be 'Ravi <b>kumar', with only
  // the first letter changed.
  await field(page, 'Customer name').pressSequentially('ravi <b>kumar');
  // The leading 0 is dropped and 91 is put in front, so 919876543210 is stored.
  await field(page, 'Mobile number').fill('09876543210');
  await page.getByRole('button', { name: 'Next' }).dblclick();
  await expect(field(page, 'Registration number')).toHaveValue('KA01ZZ9999');
  await press(page, 'Select services');
  await expect(page.getByText('Please select vehicle brand and model')).toBeVisible();
  await chooseCar(page, 'Hyundai', 'i20 Petrol');

  const day = page.getByLabel('Date');
  // 0 is Sunday, when this garage is closed. The refused date must also be cleared from the field.
  await day.fill(later(0));
  await expect(page.getByText('Garage is not working on this day. Please select another day')).toBeVisible();
  await press(page, 'OK');
  await expect(day).toHaveValue('');
  // A slot belongs to its date: the one chosen for Monday must no longer be pressed once the date
  // is Tuesday.
  await day.fill(later(1));
  await slot(page, '09.00 - 10.00').click();
  await day.fill(later(2));
  await expect(slot(page, '09.00 - 10.00')).toHaveAttribute('aria-pressed', 'false');
  // Neither a service nor a slot is chosen here. The missing service is reported first, and the
  // slot only after a service has been added.
  await press(page, 'Book');
  await expect(page.getByText('Please select at least one service/package')).toBeVisible();
  await choose(page, 'Select services', 'Vehicle wash');
  await press(page, 'Book');
  await expect(page.getByText('Please select time slot')).toBeVisible();
  await expect(slot(page, '09.00 - 10.00')).toContainText('3 capacity');
  await slot(page, '09.00 - 10.00').click();
  await field(page, 'Discount code').fill('WELCOME10');
  await press(page, 'Apply');
  await expect(page.getByRole('button', { name: 'Remove coupon code' })).toBeVisible();
  await field(page, 'Comment').fill('Calls back at noon');

  await page.reload();
  await expect(field(page, 'Comment')).toHaveValue('Calls back at noon');
  await expect(slot(page, '09.00 - 10.00')).toHaveAttribute('aria-pressed', 'true');
  // Booking sends three requests in turn, for the customer, the vehicle and the appointment. Each
  // round loses the answer to one of them, and the next press of Book has to carry on without
  // creating anything twice.
  for (const address of ['customer/customer/', 'customer/customer/*/user_car', 'oms/appointment?*']) {
    await loseAnswer(page, `**/api/${address}`);
    await press(page, 'Book');
    await expect(page.getByText('Check your internet connection')).toBeVisible();
    // splice(0) returns the logged errors and empties the list, so each round sees only its own
    // error.
    await expect.poll(() => pageErrors.splice(0)).toEqual([expect.stringContaining('ERR_FAILED')]);
    // Without this wait, the next round could take the old message for its own.
    await expect(page.getByText('Check your internet connection')).toBeHidden();
  }
  await page.getByRole('button', { name: 'Book' }).dblclick();
  await expect(page.getByText('Appointment booked successfully')).toBeVisible();
  await expect(page.getByText('Appointments', { exact: true })).toBeVisible();

  // The rest element collects further appointments with this comment. It must be empty, although
  // Book was pressed repeatedly and finally double-clicked.
  const [booked, ...others] = (await appointments(page, 1)).filter(({ comment }) => comment === 'Calls back at noon');
  expect(others).toEqual([]);
  // The slot starts at 09.00 in India, which is 03:30 UTC.
  expect(booked).toMatchObject({
    scheduled_date: `${later(2)}T03:30:00`,
    discount_code: 'WELCOME10',
    customer: { display_name: 'Ravi <b>kumar', mobile_number: '919876543210' },
  });
  const existing = await send<{ user_vehicle_list: object[] }>(page, 'GET', 'customer/customer/user_car/v2?garage_id=1&number=KA01ZZ9999');
  expect(existing.user_vehicle_list).toHaveLength(1);

  await press(page, 'Book appointment');
  // A finished booking must not be offered again as an unfinished one.
  await expect(page.getByText('Continue where you left off')).toHaveCount(0);
  const existingVehicle = seen(page, 'ion-item').filter({ hasText: 'KA01ZZ9999' });
  await searchField(page).fill('ka-01-zz-9999');
  await expect(existingVehicle).toBeVisible();
  // A different customer is entered for the known number, so Book has to ask before it goes on.
  // After No, the existing vehicle can be picked and brings back the stored name.
  await field(page, 'Customer name').fill('Noor');
  await field(page, 'Mobile number').fill('9845098450');
  await press(page, 'Next');
  await chooseCar(page, 'Hyundai', 'i20 Petrol');
  await choose(page, 'Select services', 'Vehicle wash');
  // Ionic can keep an earlier page in the DOM, so only the visible date field is meant.
  await day.filter({ visible: true }).fill(later(2));
  await slot(page, '10.00 - 11.00').filter({ visible: true }).click();
  await press(page, 'Book');
  await expect(page.getByText('Are you sure you want to continue with the same vehicle registration number?')).toBeVisible();
  await press(page, 'No');
  await existingVehicle.click();
  await expect(field(page, 'Customer name')).toHaveValue('Ravi <b>kumar');
  await press(page, 'Next');
  await day.filter({ visible: true }).fill(later(2));
  // One of the three places is taken by the first booking.
  await expect(slot(page, '09.00 - 10.00')).toContainText('1/3 appointment booked');

  await openAs(page, people.abdullah, '/customer-book-appointment');
  const { customer_list } = await send<Answer<CustomerData, 'customer_list'>>(
    page,
    'GET',
    'customer/customer/serach/universal?garage_id=3&search_param=966&page=0',
  );
  // With exactly one car there is no doubt which vehicle_id the booking must contain.
  const caller = customer_list.find(({ customer_details }) => customer_details?.user_cars?.length === 1)!;
  await page.getByText('By customer name').click();
  await page.getByRole('searchbox').fill(caller.display_name.slice(0, 3));
  // Several names may start with the same three letters, so the mobile number picks the entry.
  await page.locator('ion-item').filter({ hasText: caller.mobile_number }).click();
  await expect(field(page, 'Customer name')).toHaveValue(caller.display_name);
  await press(page, 'Next');
  await choose(page, 'Select services', 'Vehicle wash');
  await day.fill(later(2));
  const time = seen(page, 'ion-select').filter({ hasText: 'Time' });
  const hour = page.locator('ion-popover').getByRole('radio', { name: '05 pm' });
  await time.click();
  await hour.click();
  await expect(page.locator('ion-popover')).toHaveCount(0);
  await time.click();
  // the list opens at the selected hour
  await expect(hour).toBeInViewport();
  await page.locator('ion-popover').getByText('09 am').click();
  // The wait starts before Book is pressed, since the request could otherwise be missed. It must
  // carry 09 am, sent as 06:00, and not the 05 pm chosen first.
  const request = page.waitForRequest('**/api/oms/appointment?*');
  // two more pages open meanwhile, and the message may disappear before a click returns on a slow machine
  await Promise.all([expect(page.getByText('Appointment booked successfully')).toBeVisible(), press(page, 'Book')]);
  expect((await request).postDataJSON()).toMatchObject({
    customer_id: caller.user_id,
    vehicle_id: caller.customer_details!.user_cars![0]!.user_car_id,
    scheduled_date: `${later(2)}T06:00:00`,
  });
});

test('a date that is typed over another one is used only when it is complete', async ({ page }) => {
  await openAs(page, people.imran, '/customer-book-appointment');
  await page.getByRole('searchbox').fill('KA01ZZ4242');
  await field(page, 'Customer name').fill('Ravi');
  await field(page, 'Mobile number').fill('9876543210');
  await press(page, 'Next');
  const day = page.getByLabel('Date');
  await day.fill(later(1));
  await expect(slot(page, '09.00 - 10.00')).toBeVisible();

  const requested: string[] = [];
  // Listens only after the slots of the first date have loaded, so the list holds just the
  // requests caused by typing.
  page.on('request', (request) => {
    if (request.url().includes('time_slot')) requested.push(request.url());
  });
  // day and month are the same, so that their order doesn't matter. The garage is closed on Sundays
  const year = dayjs().year() + 1;
  // day() is 0 on a Sunday, which selects June instead. 5 May 2024 was a Sunday, for example, and
  // 6 June 2024 a Thursday.
  const month = dayjs(`${year}-05-05`).day() ? '05' : '06';
  // While the year is typed, a date field can already hold a valid date such as one in the year
  // 0002. Only the finished date may lead to a request.
  await day.pressSequentially(`${month}${month}${year}`);
  await day.blur();
  await expect(slot(page, '09.00 - 10.00')).toBeVisible();
  await expect(day).toHaveValue(`${year}-${month}-${month}`);
  expect(requested).toEqual([expect.stringContaining(`${year}-${month}`)]);
});
