import type { Page } from '@playwright/test';
import type { Appointment } from '#backend/appointments';
import type { Order } from '#backend/orders';
import { addFirst, dialog, expect, field, press, searchField, seen, send } from './test';

const SEARCH = 'oms/order/search/v3?garage_id=1&include_customer=true&include_invoice=true&include_payment=true';
/** The garage's orders, with their invoices and payments. */
export const findOrders = async (page: Page, query = '') => (await send<{ orders: Order[] }>(page, 'GET', `${SEARCH}&${query}`)).orders;
export const readOrder = async (page: Page, order_id: number) => (await findOrders(page, `order_id=${order_id}`))[0]!;

/** An amount on the order's page, found by its label, such as "Total" or "Due". */
export const figure = (page: Page, hasText: string) => seen(page, 'app-amounts-card .vm-fact').filter({ hasText });
/** The items of the order that is being edited. */
export const rows = (page: Page) => seen(page, 'app-cart-row');

/** Selects a make and then a model. The list of models opens after the make is selected. */
export async function chooseCar(page: Page, make: string, model: string): Promise<void> {
  await page.getByRole('button', { name: 'Make' }).filter({ visible: true }).click();
  await dialog(page).getByText(make).first().click();
  await dialog(page).getByText(model).first().click();
  await expect(dialog(page)).toHaveCount(0);
}

/** An order whose customer has no confirmed appointment, because the intake would show the appointment first. */
export async function orderWithoutAppointment(page: Page): Promise<Order> {
  const orders = await findOrders(page, 'order_type=REPAIR_ORDER');
  for (const order of orders.filter(({ user_vehicle_info_response: car }) => car)) {
    const path = `oms/appointment?garage_id=1&page_number=0&statuses=CONFIRMED&customer_id=${order.customer_id}`;
    if (!(await send<{ appointments: Appointment[] }>(page, 'GET', path)).appointments.length) return order;
  }
  throw new Error('All customers have an appointment');
}

/** Fills in the intake for a new customer with a new vehicle. */
export async function fillInIntake(page: Page): Promise<void> {
  await searchField(page).fill('KA01ZZ9999');
  await press(page, 'Add new vehicle');
  await field(page, 'Customer name').fill('Ravi Menon');
  await field(page, 'Mobile number').fill('9876543210');
  await chooseCar(page, 'Hyundai', 'i20 Petrol');
  await press(page, 'Next');
}

/** Adds a part with quantity 2, a rate of 118, 18 % tax and a discount of 10 %. */
export async function addPricedPart(page: Page): Promise<void> {
  await addFirst(page, 'Add part');
  const row = rows(page).first();
  await row.getByLabel('Qty').fill('2');
  await row.getByLabel('Rate').fill('118');
  await row.getByLabel('Discount %').fill('10');
  await row.getByRole('button', { name: 'Tax %' }).click();
  await page.getByRole('radio', { name: '18%' }).click();
  await press(page, 'OK');
}

export async function drawSignature(page: Page): Promise<void> {
  const { x, y, height } = (await page.getByRole('img', { name: 'Customer signature' }).boundingBox())!;
  await page.mouse.move(x + 40, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + 200, y + height / 3, { steps: 5 });
  await page.mouse.up();
}
