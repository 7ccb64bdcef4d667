/*
 * Follows booked and inspected items into a repair order and checks that none is lost or counted
 * twice. The first test books through the backend, inspects the vehicle, converts the appointment
 * and later edits the order. The second lets two users convert one inspection and then changes an
 * approved quantity. Both compare what the page shows, read by quantities and total, with the
 * appointment, inspection and order fetched from the backend. The steps depend on each other,
 * since approvals made on the inspection decide what the order contains.
 */
import type { Page } from '@playwright/test';
import type { Appointment, AppointmentRequest } from '#backend/appointments';
import type { PartRecord, ServiceMaster } from '#backend/catalogue';
import type { DiscountCode } from '#backend/discounts';
import type { Inspection } from '#backend/inspections';
import type { GarageTag } from '#backend/lists';
import type { Order } from '#backend/orders';
import type { ServicePackage } from '#backend/packages';
import { intakeOf } from '#pages/appointments/changes';
import { orderWithoutAppointment, rows } from './support/orders';
import { openWith } from './support/session';
import { dialog, expect, failNext, field, openAs, people, press, reload, seen, send, test } from './support/test';

const load = <T>(page: Page, path: string) => send<T>(page, 'GET', path);

/** Books an appointment with a package, an oil change, 2.5 units of a part, a tag and a discount code that is valid for one order. */
async function book(page: Page): Promise<Appointment> {
  const [service] = await load<ServiceMaster[]>(page, 'oms/service?garage_id=1');
  const [part] = await load<PartRecord[]>(page, 'oms/part?garage_id=1');
  const [bundle] = await load<ServicePackage[]>(page, 'oms/service_package?garage_id=1');
  const [tag] = await load<GarageTag[]>(page, 'oms/tags/all?garage_id=1');
  // The code can be used once. Converting the same appointment repeatedly must therefore not use
  // it up before the order exists.
  const code = await send<DiscountCode>(page, 'POST', 'coupon/discount_code', {
    discount_code: 'ONCE10',
    discount_type: 'PERCENTAGE',
    discount_value: 10,
    garage_id: 1,
    status: true,
    valid_from: '2024-01-01T00:00:00',
    max_usage_count: 1,
    unlimited: false,
  });
  // The customer and vehicle come from an order without an appointment, so the booking made here
  // is the one that the conversion has to find.
  const { customer_id, user_car_id: vehicle_id } = await orderWithoutAppointment(page);
  return send(page, 'POST', 'oms/appointment', {
    garage_id: 1,
    customer_id,
    vehicle_id: vehicle_id!,
    scheduled_date: '2026-12-28T04:30:00',
    comment: 'Horn',
    discount_code_id: code.discount_code_id,
    discount_code: code.discount_code,
    tag_ids: [tag!.tag_id!],
    other_service_ids: [service!.service_id],
    other_parts_json: [{ id: part!.part_id, quantity: 2.5 }],
    package_ids: [bundle!.service_package_id],
  } satisfies AppointmentRequest);
}

/**
 * Reads the input values in the order of the rows and as numbers, so a different order of rows
 * also fails the comparison.
 */
const quantities = (page: Page) =>
  rows(page)
    .getByLabel('Qty')
    .evaluateAll((fields: HTMLInputElement[]) => fields.map(({ value }) => Number(value)));
const total = (page: Page) => seen(page, 'ion-footer .vm-total').innerText();

/**
 * Flattens groups and tasks into one list of proposed items. A task without items may lack the
 * property, hence the empty default.
 */
const itemsOf = ({ inspection_groups }: Inspection) =>
  inspection_groups.flatMap(({ inspection_tasks }) =>
    inspection_tasks.flatMap(({ inspection_task_item_maps = [] }) => inspection_task_item_maps),
  );

test('an order contains the booked and the approved items, each only once', async ({ page, isMobile }) => {
  test.slow();
  await openAs(page, people.anita);
  // The inspection step is switched on for this garage before the intake is opened.
  const garage_property_request_v1 = [{ garage_id: 1, property_name: 'isInspectionEnabled', property_value: 'true' }];
  await send(page, 'POST', 'customer/garage/1/property/v1/bulk', { garage_property_request_v1 });
  const { appointment_id, ...booked } = await book(page);
  // Starts the intake with the booked appointment, in the same form that the appointments page
  // hands over.
  await openWith(page, '/create-customer', intakeOf({ appointment_id, ...booked }));
  await press(page, 'Next');
  await page.getByRole('button', { name: 'Multi-point inspection' }).click();

  const checkpoint = page.locator('app-checkpoint-row').first();
  await checkpoint.getByRole('button', { name: 'Red', exact: true }).click();
  // Proposes one service and one part on the same checkpoint. The service is also part of the
  // booking, which creates the overlap examined below.
  for (const [type, name] of [
    ['Services', 'Oil change'],
    ['Parts', 'Engine oil'],
  ] as const) {
    await checkpoint.getByRole('button', { name: type }).click();
    await dialog(page).getByRole('checkbox', { name }).first().click();
    await press(page, 'Choose');
    // The dialog must be gone before the next round, which opens another one and looks for its
    // checkbox there.
    await expect(dialog(page)).toHaveCount(0);
  }
  await press(page, 'Finish inspection');
  await press(page, 'Yes');
  const item = (name: string) => page.locator('app-proposed-item').filter({ hasText: name });
  const approve = item('Oil change').getByRole('button', { name: /^Approve/ });
  await failNext(page, { method: 'PUT', path: 'oms/inspection/task/:id', status: 500 });
  await approve.click();
  await expect(page.getByText('Something went wrong. Please contact administrator.')).toBeVisible();
  // The button must not show an approval that the backend failed to store.
  await expect(approve).toHaveAttribute('aria-pressed', 'false');
  await approve.click();
  await item('Engine oil')
    .getByRole('button', { name: /^Reject/ })
    .click();
  // A rejection needs a reason. This text is offered as a suggestion later in the test.
  await dialog(page).locator('textarea').fill('Too dear');
  await press(page, 'Save');

  // converting an appointment twice leads to the same order
  await press(page, 'Convert to repair order');
  await expect(page.getByText('ONCE10')).toBeVisible();
  // the oil change was booked, and also approved at the inspection
  const expected = [1, 1, 2, 2, 2.5];
  // The 2.5 is the booked part. Approving the oil change adds neither another row nor a higher
  // quantity, and the rejected engine oil doesn't bring in a row of its own.
  expect(await quantities(page)).toEqual(expected);
  const price = await total(page);
  // Goes back and converts again. Quantities and price have to stay the same, so the second
  // conversion doesn't add to the first.
  await press(page, 'Back');
  await press(page, 'Convert to repair order');
  await expect(page.getByText('ONCE10')).toBeVisible();
  expect([await quantities(page), await total(page)]).toEqual([expected, price]);
  await press(page, 'Continue');
  await press(page, 'Create repair order');
  // the customer doesn't sign
  if (isMobile) await press(page, 'Without signature');
  await expect(page.getByText('Order created successfully')).toBeVisible();

  const { appointments } = await load<{ appointments: Appointment[] }>(
    page,
    `oms/appointment?garage_id=1&page_number=0&appointment_id=${appointment_id}`,
  );
  // The array must hold exactly one appointment, whose order_id leads to the new order.
  expect(appointments).toMatchObject([{ appointment_status: 'CONVERTED' }]);
  const { order_id } = appointments[0]!;
  // Fetches the inspection anew on each call, because its approvals change while the test runs.
  const inspections = async () => {
    const path = `oms/inspection?garage_id=1&page=0&order_id=${order_id}`;
    return (await load<{ inspection_list: Inspection[] }>(page, path)).inspection_list;
  };
  expect(await inspections()).toMatchObject([{ status: 'CONVERTED' }]);
  const order = await load<Order>(page, `oms/order/data?order_id=${order_id}`);
  // Matching against [{}] requires exactly one element with any content, so a duplicated tag or
  // package would fail.
  expect(order).toMatchObject({ appointment_id, discount_code: 'ONCE10', comments: 'Horn', tags: [{}], packages: [{}] });

  // adding the inspection to the order doesn't add its items twice
  await openWith(page, '/order-details', { order });
  await press(page, 'Inspection');
  await press(page, 'Add to repair order');
  await expect(rows(page).first()).toBeVisible();
  // The order already contains the approved items, so adding the inspection again changes neither
  // quantities nor price.
  expect([await quantities(page), await total(page)]).toEqual([expected, price]);

  // an item that the inspection proposed can be removed only with a reason
  const approved = rows(page).filter({ hasText: 'Oil change' });
  await approved.getByRole('button', { name: 'Remove' }).click();
  // Without a reason the removal is abandoned, and the item stays.
  await press(page, 'Cancel');
  await expect(approved).toBeVisible();
  await approved.getByRole('button', { name: 'Remove' }).click();
  // The beginning of a text brings up the earlier reason "Too dear", which is then chosen instead
  // of typed.
  await dialog(page).locator('textarea').fill('Too d');
  await dialog(page).getByRole('button', { name: 'Too dear' }).click();
  await press(page, 'Save');
  await expect(approved).toBeHidden();
  // the approval stays until the order is saved
  const isApproved = async () => itemsOf((await inspections())[0]!).some((row) => row.approved);
  // Removing the item on screen changes only the draft. The stored inspection still has the
  // approval.
  expect(await isApproved()).toBe(true);
  // the draft is saved after a delay
  await page.waitForFunction((name) => {
    const { kept } = history.state as { kept?: { draft?: { cart: { services: unknown[] } } } };
    return !!kept?.draft && !JSON.stringify(kept.draft.cart.services).includes(name);
  }, 'Oil change');
  await reload(page, 'Too dear');
  await expect(approved).toBeHidden();
  await press(page, 'Update order');
  await expect(page.getByText('Order updated successfully')).toBeVisible();
  const [inspection] = await inspections();
  // Both proposed items are now rejected: the oil change with the reason chosen on removal, the
  // engine oil with the one given during the inspection.
  expect(itemsOf(inspection!)).toMatchObject([
    { approved: false, reason: 'Too dear' },
    { approved: false, reason: 'Too dear' },
  ]);
});

test('two users who convert the same inspection get one order, with the latest approvals', async ({ page, browser }) => {
  test.slow();
  await openAs(page, people.anita);
  const path = 'oms/inspection?garage_id=1&page=0';
  // Returns the first inspection that matches the filter. At least one approved inspection has to
  // exist.
  const find = async (filter: string) => (await load<{ inspection_list: Inspection[] }>(page, path + filter)).inspection_list[0]!;
  const { inspection_id, inspection_groups } = await find('&statuses=APPROVED');
  // Searches by id and not by status, so the inspection is still found after its status changes.
  const latest = () => find(`&inspection_id=${inspection_id}`);
  const [wash, check] = await load<ServiceMaster[]>(page, 'oms/service?garage_id=1');
  // Two approved services of quantity 1 form the known starting point. One is rejected later, and
  // the other has its quantity changed.
  const approved = [wash!, check!].map(({ service_id: item_id, service_display_name: item_name }) => ({
    item_id,
    item_name,
    item_type: 'SERVICE',
    quantity: 1,
    estimated_cost: 100,
    is_approved: true,
  }));
  const tasks = inspection_groups.flatMap(({ inspection_tasks }) => inspection_tasks);
  for (const [index, { task_id }] of tasks.entries()) {
    // The first task gets both services, and the others are emptied, so the inspection holds
    // exactly two items whatever it contained before.
    const found = index ? { inspection_task_item_map: [] } : { value: 'red', inspection_task_item_map: approved };
    await send(page, 'PUT', `oms/inspection/task/${task_id}`, found);
  }

  // A separate browser context has its own cookies and storage, so both users are signed in at the
  // same time.
  const imran = await (await browser.newContext()).newPage();
  await openAs(imran, people.imran);
  // Read once and handed to both users. When one of them rejects an item, the sheet of the other
  // is out of date.
  const sheet = { mode: 'EDIT', inspection: await latest(), screenStatus: 'APPROVED' };
  for (const userPage of [page, imran]) {
    await openWith(userPage, '/inspection-sheet', sheet);
    await expect(userPage.locator('app-proposed-item')).toHaveCount(2);
  }
  await page.getByRole('button', { name: `Reject: ${check!.service_display_name}`, exact: true }).click();
  await dialog(page).locator('textarea').fill('Too dear');
  await press(page, 'Save');
  // Waits until the rejection is stored. Only then does the second user convert, with a page that
  // was opened while both items were approved.
  await expect.poll(async () => itemsOf(await latest())).toMatchObject([{ approved: true }, { approved: false }]);

  for (const userPage of [imran, page]) {
    await press(userPage, 'Convert to repair order');
    // Both users get one row, the service that is still approved. The outdated page must not bring
    // back the rejected one.
    await expect(rows(userPage)).toHaveCount(1);
    await expect(rows(userPage)).toContainText(wash!.service_display_name);
  }
  const request = field(page, 'Customer requests/complaints').first();
  await request.fill('Horn is silent');
  // The order of the pairs matters: the first user creates the order, and the second is then
  // offered that order instead of a new one.
  for (const [userPage, answer] of [
    [imran, imran.getByText('Order created successfully')],
    [page, page.getByRole('button', { name: 'Open order' })],
  ] as const) {
    await press(userPage, 'Continue');
    await press(userPage, 'Create repair order');
    // the customer doesn't sign. The message may disappear before a slow click returns, so both are awaited together
    await Promise.all([expect(answer).toBeVisible(), press(userPage, 'Without signature')]);
  }
  await press(page, 'Open order');
  await expect(page.locator('app-summary-card')).toBeVisible();
  // Going back twice returns to the form, which must still hold the complaint typed before the
  // other user's order was opened.
  await press(page, 'Back');
  await press(page, 'Back');
  await expect(request).toHaveValue('Horn is silent');

  // items that were added to an approved inspection get into the order only after their approval
  const { order_id } = await latest();
  const order = await load<Order>(page, `oms/order/data?order_id=${order_id}`);
  await openWith(page, '/order-details', { order });
  await press(page, 'Inspection');
  await press(page, 'Edit');
  // Raises the quantity of the approved service from 1 to 4, which withdraws its approval.
  await page.getByPlaceholder('Qty').first().fill('4');
  await press(page, 'Add to repair order');
  await press(page, 'Continue without them');
  await expect(rows(page).first()).toBeVisible();
  // The order keeps the single unit, because the changed item was left out.
  expect(await quantities(page)).toEqual([1]);
  await press(page, 'Back');
  await press(page, 'Add to repair order');
  // The alternative to continuing without the items is to finish the inspection, which is refused
  // while an item has neither approval nor rejection.
  await page.locator('ion-alert').getByRole('button', { name: 'Finish inspection' }).click();
  await expect(page.getByText('Please approve/reject all services/parts.')).toBeVisible();
  // The new quantity is stored on the inspection, but without approval.
  expect(itemsOf(await latest())).toMatchObject([{ quantity: 4, approved: false }, { quantity: 1 }]);

  // the order already contains one unit. The approved quantity replaces it instead of being added
  await openWith(page, '/order-details', { order });
  await press(page, 'Inspection');
  await press(page, 'Edit');
  await press(page, 'Finish inspection');
  await page.locator('ion-alert').getByRole('button', { name: 'Yes', exact: true }).click();
  // Approving the four units is what allows them into the order.
  await page.getByRole('button', { name: `Approve: ${wash!.service_display_name}`, exact: true }).click();
  await press(page, 'Add to repair order');
  await expect(rows(page).first()).toBeVisible();
  // The result is 4, not 1 + 4 = 5.
  expect(await quantities(page)).toEqual([4]);
});
