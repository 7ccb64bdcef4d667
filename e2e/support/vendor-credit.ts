import type { Page } from '@playwright/test';
import { send } from './test';

/** Returns parts with this total price to the vendor, who then owes the amount to the garage. Their purchase is already paid. */
export async function sendPartsBack(page: Page, vendor_id: number, total_amount: number): Promise<void> {
  const { part_id } = await send<{ part_id: number }>(page, 'POST', 'oms/part', { garage_id: 1, part_name: 'Wrong part', type: 'SPARE' });
  const item = { part_id, purchase_quantity: 1, purchase_price: total_amount };
  const details = { garage_id: 1, vendor_id, tax_amount: 0 };
  const [bought] = await send<{ purchase_order_id: number }[]>(page, 'POST', 'oms/stock_purchase/v1', {
    ...details,
    purchase_date: '2026-01-05T10:00:00',
    purchase_items: [item],
    expenses: [],
    payment_amount: total_amount,
    paid_amount: total_amount,
    payment_mode: 'CASH',
  });
  const { purchase_order_id } = bought!;
  await send(page, 'POST', 'oms/vendor_credit_note', { ...details, purchase_order_id, total_amount, items: [item] });
}
