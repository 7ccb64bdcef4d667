/*
 * Follows appointments from request to repair order, and checks the rules for time slots on the
 * way. The helpers at the top prepare working days, slots and bookings through the backend, and
 * the tests then act on the cards in the user interface, which they find by the remark of each
 * appointment. Both tests use a slot with room for one vehicle, so that a second booking meets a
 * full slot. Times are sent in UTC and shown in the time zone of the garage, 5.5 hours ahead.
 */
import type { Page } from '@playwright/test';
import type { Appointment, TimeSlot } from '#backend/appointments';
import { expect, failNext, field, openAs, people, press, loadUntilVisible, searchField, seen, segment, send, test } from './support/test';

// the browser is in another time zone than the garage, whose clock must be used
test.use({ timezoneId: 'America/New_York' });

/**
 * Runs in the test process, not in the browser, and gives a UTC date. In UTC a day always has 24
 * hours, so no clock change can skip or repeat a date.
 */
const dayAhead = (days: number) => new Date(Date.now() + days * 24 * 3_600_000).toISOString().slice(0, 10);
/**
 * A date without a time is parsed as midnight UTC, so the weekday must be read in UTC as well. For
 * 2024-01-01 this gives MONDAY, whereas New York time would give SUNDAY.
 */
const weekdayOf = (day: string) => new Date(day).toLocaleDateString('en', { weekday: 'long', timeZone: 'UTC' }).toUpperCase();
/**
 * Finds a card by its remark at each use, so one locator keeps working after the appointment moves
 * to another list or page. The remark has to be distinctive for that.
 */
const cardOf = (page: Page, remark: string) => seen(page, 'app-appointment-card').filter({ hasText: remark });

const findRequests = async (page: Page) =>
  (await send<{ appointments: Appointment[] }>(page, 'GET', 'oms/appointment?garage_id=1&statuses=SCHEDULED')).appointments;

/** Sets the working days of the garage. The first day gets slots with room for a single vehicle. */
async function openSlots(page: Page, days: string[], ...hours: string[]): Promise<TimeSlot[]> {
  // The property is a string with unquoted names, for example [MONDAY,TUESDAY].
  const property_value = `[${days.map(weekdayOf).join()}]`;
  await send(page, 'POST', 'customer/garage/1/property/v1', { garage_id: 1, property_name: 'workingDays', property_value });
  const slot = { garage_id: 1, day_of_week: weekdayOf(days[0]!), slot_count: 1, is_active: true };
  // Each hour becomes a slot of 45 minutes: "06" runs from 06:00 to 06:45 on the clock of the
  // garage.
  const slots = hours.map((hour) => ({ ...slot, start_time: `${hour}:00:00`, end_time: `${hour}:45:00` }));
  return send<TimeSlot[]>(page, 'POST', 'oms/time_slot/v1', slots);
}

/** Books appointments for two customers. Only the first one is in a slot. */
async function bookTwo(page: Page) {
  // Existing requests supply customers and vehicles for the new bookings, so at least two must be
  // present.
  const appointments = await findRequests(page);
  const [slotDay, freeDay] = [dayAhead(7), dayAhead(8)];
  // Both days become working days, but only the first one gets a slot.
  const [slot] = await openSlots(page, [slotDay, freeDay], '06');
  const services = await send<{ service_response_list: { service_id: number }[] }>(page, 'GET', 'oms/service/v2/lucene?garage_id=1');
  const book = ({ customer_id, vehicle_id }: Appointment, input: object) =>
    send<Appointment>(page, 'POST', 'oms/appointment?is_notification_required=false', {
      garage_id: 1,
      customer_id,
      vehicle_id,
      ...input,
      other_service_ids: [services.service_response_list[0]!.service_id],
    });
  // 06:00 in the time zone of the garage
  const { customer } = await book(appointments[0]!, {
    comment: 'Brakes squeal',
    scheduled_date: `${slotDay}T00:30:00`,
    time_slot_id: slot!.time_slot_id,
  });
  // 04:30 in UTC is 10:00 at the garage. This booking has no slot, so it takes no capacity until
  // the test moves it.
  await book(appointments[1]!, { comment: 'Door rattles', scheduled_date: `${freeDay}T04:30:00` });
  return { slotDay, customer };
}

test('an appointment is confirmed, rescheduled, checked in and converted to an order', async ({ page }) => {
  test.slow();
  await openAs(page, people.anita);
  const { slotDay, customer } = await bookTwo(page);
  await page.getByRole('button', { name: 'Appointments' }).click();
  // The expected number is read from the backend, because other requests exist besides the two
  // booked here.
  await expect(segment(page, 'Requested')).toHaveText(`Requested (${(await findRequests(page)).length})`);

  // a slot belongs to one day, so that the user has to choose again after changing the date
  const movedCard = cardOf(page, 'Door rattles');
  await movedCard.getByRole('button', { name: 'Reschedule' }).click();
  const date = movedCard.getByLabel('Date');
  await date.fill(slotDay);
  // The slot already holds the appointment with the squealing brakes, so 1 of 1 is taken. Choosing
  // it brings up a notice instead of being refused outright.
  await movedCard.getByRole('button', { name: '06.00 - 06.45 1/1 appointment booked' }).click();
  await expect(page.getByText('This slot is full')).toBeVisible();
  await press(page, 'OK');
  // The ninth day ahead falls on a different weekday than the seventh and eighth, the two that
  // were set as working days.
  await date.fill(dayAhead(9));
  await expect(page.getByText('Garage is not working on this day')).toBeVisible();
  await date.fill(slotDay);
  // The date is the one of the chosen slot again, but the choice was dropped when the date
  // changed, so saving asks for a slot.
  await movedCard.getByRole('button', { name: 'Update' }).click();
  await expect(page.getByText('Please select time slot')).toBeVisible();

  // the open form of one appointment doesn't affect the other appointment
  const confirmedCard = cardOf(page, 'Brakes squeal');
  // Keeps the displayed time, against which both cards are compared after they have been saved.
  const time = await confirmedCard.locator('.vm-chip').first().innerText();
  expect(time).toContain('6:00 AM');
  await confirmedCard.getByRole('button', { name: 'Confirm' }).click();
  // The failing update must leave the appointment among the requests, so that the user can confirm
  // it again.
  await failNext(page, { method: 'PUT', path: 'oms/appointment/:id', status: 500 });
  await press(page, 'Yes & notify customer');
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  await expect(confirmedCard).toContainText('Requested');
  await confirmedCard.getByRole('button', { name: 'Confirm' }).click();
  await press(page, 'Yes & notify customer');
  // Once confirmed, the appointment leaves the list of requests.
  await expect(confirmedCard).toHaveCount(0);

  await movedCard.getByRole('button', { name: /06.00 - 06.45/ }).click();
  // Accepting the notice selects the slot although it is full, so a garage can overbook
  // deliberately.
  await press(page, 'OK');
  await movedCard.getByRole('button', { name: 'Update' }).dblclick();
  await expect(movedCard.locator('.vm-chip').first()).toHaveText(time);
  // the current slot of the appointment is marked, even after a look at another day, and its capacity counts only the other appointment
  await movedCard.getByRole('button', { name: 'Reschedule' }).click();
  // Two appointments now share the slot, but the label still says 1/1 because the one being moved
  // isn't counted against itself.
  const ownSlot = movedCard.getByRole('button', { name: '06.00 - 06.45 1/1 appointment booked', pressed: true });
  await expect(ownSlot).toBeVisible();
  await date.fill(dayAhead(8));
  await expect(ownSlot).toHaveCount(0);
  await date.fill(slotDay);
  await expect(ownSlot).toBeVisible();
  // Close only shuts the form for rescheduling. Cancel, in the next step, cancels the appointment
  // itself.
  await movedCard.getByRole('button', { name: 'Close' }).click();
  await movedCard.getByRole('button', { name: 'Cancel' }).click();
  await press(page, 'Yes');
  await expect(movedCard).toHaveCount(0);

  await segment(page, 'Confirmed').click();
  // The confirmed list may need further loading before it reaches this card.
  await loadUntilVisible(page, confirmedCard);
  await expect(confirmedCard.locator('.vm-chip').first()).toHaveText(time);
  await confirmedCard.getByRole('checkbox', { name: 'Checked in' }).dblclick();
  await expect(page.getByText('Check in done')).toBeVisible();
  await expect(confirmedCard).toContainText('Checked in time');

  await press(page, 'Other appointments');
  await press(page, 'Cancelled appointments');
  await expect(movedCard).toContainText('Cancelled');
  await press(page, 'Back');

  // the order contains the booked service and is linked to the appointment
  await confirmedCard.getByRole('button', { name: 'Convert to repair order' }).dblclick();
  await expect(field(page, 'Customer name')).toHaveValue(customer!.display_name);
  await press(page, 'Next');
  // A single row means that the double click on the conversion didn't add the booked service
  // twice.
  await expect(seen(page, 'app-cart-row')).toHaveCount(1);
  await press(page, 'Continue');
  await press(page, 'Create repair order');
  await press(page, 'Without signature');
  await expect(page.getByText('Order created successfully')).toBeVisible();
  // Loads the page afresh, so the converted appointment comes from stored data.
  await page.goto('/appointments');
  await press(page, 'Other appointments');
  await press(page, 'Converted appointments');
  await confirmedCard.getByRole('button', { name: 'View order details' }).click();
  await expect(page).toHaveURL(/order-details/);
});

test('the intake of a vehicle shows the existing appointments of its customer', async ({ page }) => {
  test.slow();
  await openAs(page, people.anita, '/create-customer');
  const { appointments } = await send<{ appointments: Appointment[] }>(page, 'GET', 'oms/appointment?garage_id=1&statuses=CONFIRMED');
  const { customer, customer_id, vehicle_id, user_vehicle, comment } = appointments[0]!;
  const day = dayAhead(7);
  // The slots for 06:00 and 07:00 have room for one vehicle each. The colleague takes the first,
  // and the second is left as the alternative.
  const [slot] = await openSlots(page, [day], '06', '07');
  const plate = user_vehicle!.reg_number!;
  await searchField(page).fill(plate);
  await page.getByRole('button', { name: plate }).first().click();
  await expect(page.getByText('Existing appointment found')).toBeVisible();

  const card = cardOf(page, comment!).first();
  await card.getByRole('button', { name: 'Reschedule' }).click();
  const date = card.getByLabel('Date');
  await date.fill(dayAhead(-3));
  // Leaving the field completes the input, after which the message about the past date appears.
  await date.blur();
  await expect(card.getByText('Not before')).toBeVisible();
  await date.fill(day);
  // The label "1 capacity" shows that the slot is still free at this moment. The booking by the
  // colleague has to come after this choice, otherwise the page would show the slot as full from
  // the start.
  await card.getByRole('button', { name: '06.00 - 06.45 1 capacity' }).click();
  // a colleague books the slot first
  const { appointment_id } = await send<Appointment>(page, 'POST', 'oms/appointment?is_notification_required=false', {
    garage_id: 1,
    customer_id,
    vehicle_id,
    comment: 'Wipers smear',
    scheduled_date: `${day}T00:30:00`,
    time_slot_id: slot!.time_slot_id,
  });
  await send(page, 'PUT', `oms/appointment/${appointment_id}?is_notification_required=false`, { appointment_status: 'CONFIRMED' });
  await press(page, 'Update');
  // The page learns only on saving that the slot is taken. It then shows the new occupancy, and
  // the user can pick the other slot.
  await expect(page.getByText('This slot is full')).toBeVisible();
  await press(page, 'OK');
  await expect(card.getByRole('button', { name: '06.00 - 06.45' })).toContainText('1/1 appointment booked');
  await card.getByRole('button', { name: '07.00 - 07.45' }).click();
  await press(page, 'Update');
  await expect(card).toContainText(', 7:00 am');
  // Reloading shows that the new time was stored and not just displayed.
  await page.reload();
  await expect(card).toContainText(', 7:00 am');

  // the converted appointment isn't offered again
  await card.getByRole('button', { name: 'Convert to repair order' }).click();
  // Waiting for the other card first proves that the appointments are displayed. Without it, the
  // count of zero below could pass on a page that is still empty.
  await expect(cardOf(page, 'Wipers smear')).toBeVisible();
  await expect(card).toHaveCount(0);
  await press(page, 'Back');
  await expect(field(page, 'Customer name')).toHaveValue(customer!.display_name);
});
