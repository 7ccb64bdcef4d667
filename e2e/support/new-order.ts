import type { Page } from '@playwright/test';
import type { Appointment } from '#backend/appointments';
import type { Order } from '#backend/orders';
import { expect, press, send } from './test';

/** The rows of the cart. */
export const rows = (page: Page) => page.locator('app-cart-row').filter({ visible: true });
const field = (page: Page, label: string) => page.getByRole('textbox', { name: label }).filter({ visible: true });

/** Once the make is chosen, its models open. */
export async function chooseCar(page: Page, make: string, model: string): Promise<void> {
  await page.getByRole('button', { name: 'Make' }).filter({ visible: true }).click();
  const dialog = page.locator('ion-modal');
  await dialog.getByText(make).first().click();
  await dialog.getByText(model).first().click();
  await expect(dialog).toHaveCount(0);
}

/** An order of somebody who is expected for no appointment: the intake would lead there first. */
export async function orderWithoutAppointment(page: Page): Promise<Order> {
  const ask = <T>(path: string) => send<T>(page, 'GET', path);
  const search = 'oms/order/search/v3?garage_id=1&include_customer=true&order_type=REPAIR_ORDER&page=0';
  const { orders } = await ask<{ orders: Order[] }>(search);
  for (const order of orders.filter(({ user_vehicle_info_response: car }) => car)) {
    const path = `oms/appointment?garage_id=1&page_number=0&statuses=CONFIRMED&customer_id=${order.customer_id}`;
    if (!(await ask<{ appointments: Appointment[] }>(path)).appointments.length) return order;
  }
  throw new Error('Everybody has an appointment');
}

/** Somebody comes for the first time. */
export async function takeIn(page: Page): Promise<void> {
  await page.getByRole('searchbox').filter({ visible: true }).fill('KA01ZZ9999');
  await press(page, 'Add new vehicle');
  await field(page, 'Customer name').fill('Ravi Menon');
  await field(page, 'Mobile number').fill('9876543210');
  await chooseCar(page, 'Hyundai', 'i20 Petrol');
  await press(page, 'Next');
}

/** Two of a part for 118 each with 18 % tax, and 10 % off. */
export async function priceOrder(page: Page): Promise<void> {
  await press(page, 'Add part');
  await page.locator('ion-modal').getByRole('checkbox').first().click();
  await press(page, 'Choose');
  const row = rows(page).first();
  await row.getByLabel('Qty').fill('2');
  await row.getByLabel('Rate').fill('118');
  await row.getByLabel('Discount (%)').fill('10');
  await row.getByRole('button', { name: 'TAX%' }).click();
  await page.getByRole('radio', { name: '18%' }).click();
  await press(page, 'OK');
}

export async function draw(page: Page): Promise<void> {
  const { x, y, height } = (await page.getByRole('img', { name: 'Customer Signature' }).boundingBox())!;
  await page.mouse.move(x + 40, y + height / 2);
  await page.mouse.down();
  await page.mouse.move(x + 200, y + height / 3, { steps: 5 });
  await page.mouse.up();
}
