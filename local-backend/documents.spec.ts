import { expect, test } from 'vitest';
import { round } from '../src/domain/money/rounding';
import { linesOfPdf, startForTest } from './engine/testing';
import type { orderView } from './records/order-view';

type Order = ReturnType<typeof orderView>;

test('the papers of a split bill add up, and name the insurer where the insurer pays', async () => {
  const { app, ask, signIn } = startForTest();
  const { headers } = await signIn('anita');
  const send = async <T>(address: string, body?: unknown) => (await ask<T>(address, body, headers)).body;
  /** Its lines, as they are read. */
  const read = async (address: string) => linesOfPdf((await app.inject({ url: new URL(address).pathname, headers })).rawPayload);
  const { orders } = await send<{ orders: Order[] }>('GET oms/order/search/v3?garage_id=1');
  const insured = orders.find(({ user_vehicle_info_response: car }) => car?.insurance_company && car.insurance_number)!;
  const { customer_id, user_car_id, user_vehicle_info_response: car } = insured;
  const gst = { total_value: 18, tax_component_list: ['CGST', 'SGST'].map((tax_component_name) => ({ tax_component_name, value: 9 })) };
  const line = { quantity: 1, tax_category: gst };
  const { order_id } = await send<Order>('POST oms/order/order', {
    ...{ garage_id: 1, customer_id, user_car_id, order_type: 'REPAIR_ORDER', total_invoice_amount: 1611.07 },
    services_break_up: [
      { ...line, service_id: 1, service_name: 'Dent', unit_price: 482.657, discount: 7.5834, insurance_percentage: 33.33 },
      { ...line, service_id: 2, service_name: 'Polish', unit_price: 510.035, insurance_percentage: 66.67 },
    ],
    parts_break_up: [{ ...line, part_id: 1, part_name: 'Horn', unit_price: 409.215, insurance_percentage: 12.5 }],
  });
  await send('POST oms/invoice/split_bill?garage_id=1', { invoice_data: { order_id, garage_id: 1, uuid: 's', salvage_charge: 20.5 } });
  const bills = await send<{ invoice_id: number; invoice_type: string; invoice_link: string; total: number }[]>(
    `GET oms/invoice/v2?order_id=${order_id}&garage_id=1`,
  );
  expect(bills).toHaveLength(2);
  for (const { invoice_id, invoice_type, invoice_link, total } of bills) {
    const lines = await read(invoice_link);
    const amountOf = (name: string) =>
      Number(
        lines
          .find((one) => one.trim().startsWith(name))!
          .split(' ')
          .at(-1)!
          .replace(',', ''),
      );
    expect(round(['Dent', 'Polish', 'Horn', 'Salvage'].reduce((sum, name) => sum + amountOf(name), 0))).toBe(total);
    expect(amountOf('Total')).toBe(total);
    expect(lines.find((one) => one.startsWith('Dent'))).toMatch(/ 482\.66 +7\.58 % +18 % /);

    const [payment] = await send<{ payment_receipt_link: string }[]>('POST oms/payment/v2', [
      { order_id, invoice_id, amount: 1, payment_channel: 'CASH', uuid: invoice_type },
    ]);
    for (const paper of [lines, await read(payment!.payment_receipt_link)]) {
      const named = [`Insurance company ${car!.insurance_company}`, `Policy number ${car!.insurance_number}`];
      expect(named.map((name) => paper.includes(name))).toEqual(named.map(() => invoice_type === 'INSURANCE'));
    }
  }
});
