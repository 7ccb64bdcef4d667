import { expect, test } from 'vitest';
import { round } from '#rules/money/rounding';
import { totals } from './money';
import type { orderView } from './records/order-view';
import type { PartLine } from './records/orders';
import { startReports } from './report-tables/testing';

type View = ReturnType<typeof orderView>;
const { user_id, send, report } = await startReports('2031-03-05T10:00:00Z');
const day = { from: '2031-03-04T18:30:00', to: '2031-03-05T18:29:59' };
const taxOfDay = async () => round((await report('TAX_OUTPUT_REPORT', 'Tax', day)).reduce((sum, tax) => sum + Number(tax), 0));

const [{ customer_id } = {} as View] = (await send<{ orders: View[] }>('GET oms/order/search/v3?garage_id=1')).orders;
const tax_category = { tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] };

/** Creates a paid order with these parts, returns some of the first one, and reopens the order. */
async function reopened(parts: Partial<PartLine>[], back: number, more: object = {}) {
  const lines: PartLine[] = [];
  for (const part of parts) {
    const { part_id } = part.part_id ? part : await send('POST oms/part', { part_name: part.part_name, mrp: part.unit_price });
    lines.push({ part_id, tax_category, quantity: 1, ...part });
  }
  const { total } = totals(lines);
  const sale = { order_type: 'REPAIR_ORDER', customer_id, parts_break_up: lines, total_invoice_amount: total, ...more };
  const { order_id } = await send<View>('POST oms/order/order', sale);
  const address = `PUT oms/order/${order_id}`;
  const latest = async () => (await send<{ orders: View[] }>(`GET oms/order/search/v3?garage_id=1&order_id=${order_id}`)).orders[0]!;
  /** Stores the order with these lines and bills it. */
  const bill = async (parts_break_up = lines) => {
    const sum = totals(parts_break_up).total;
    await send(address, { ...sale, parts_break_up, total_invoice_amount: sum });
    await send('POST oms/invoice', { order_id, total: sum });
  };
  const pay = (amount: number) => send('POST oms/payment/v2', [{ order_id, amount, payment_channel: 'CASH' }]);
  await bill();
  await pay(total);
  const returned = [{ ...lines[0]!, quantity: back }];
  const { cost, tax, total: total_amount } = totals(returned);
  const refund = { parts_amount: cost, parts_tax_amount: tax, total_amount, payment_method: 'CASH' };
  await send('POST oms/order_return', { parent_order_id: order_id, parts_break_up: returned, ...refund });
  await send(address, { status: 'VEHICLE_READY' });
  const save = (parts_break_up: PartLine[], changes = {}) =>
    send<View>(address, { ...sale, parts_break_up, total_invoice_amount: totals(parts_break_up).total, ...changes });
  return { order_id, address, lines, latest, bill, pay, save };
}

test('returned items stay on a corrected bill and are refunded only once', async () => {
  const before = await taxOfDay();
  const { address, order_id, lines, latest, bill, pay, save } = await reopened([{ part_name: 'Filter', unit_price: 200, quantity: 3 }], 1);
  const [filter] = lines as [PartLine];
  const { part_id } = await send('POST oms/part', { part_name: 'Belt', mrp: 50 });
  const belt = { part_id, part_name: 'Belt', quantity: 1, unit_price: 50, tax_category };
  const changes: Partial<PartLine>[] = [
    { quantity: 2 },
    { quantity: 2.999 },
    { unit_price: 150 },
    { discount: 5 },
    { tax_category: { ...tax_category, total_value: 28 } },
    { insurance_percentage: 50 },
  ];
  for (const change of changes) await expect(save([{ ...filter, ...change }])).rejects.toThrow('Filter was already returned');
  await expect(save([belt])).rejects.toThrow('Filter was already returned');
  await expect(
    save([
      { ...filter, quantity: 1 },
      { ...filter, quantity: 1 },
    ]),
  ).rejects.toThrow('Filter was already returned');
  await expect(save([filter], { split_bill_enabled: true })).rejects.toThrow('who pays for it');
  await expect(send(`${address}/part_approval`, { parts_break_up: [{ ...filter, quantity: 0 }] })).rejects.toThrow(
    'Filter was already returned',
  );
  const used = { user_id, type: 'PART', order_id, item_id: filter.part_id, quantity: 2, end_time: '2031-03-05T09:00:00' };
  await expect(send('POST oms/activity_log', used)).rejects.toThrow('Filter was already returned');

  // a piece that was added by mistake can be removed again
  await save([{ ...filter, quantity: 33 }]);
  await bill([{ ...filter, quantity: 3 }, belt]);
  expect(await latest()).toMatchObject({ total_invoice_amount: 767, paid_amount: 708, due_amount: 59 });
  expect(round((await taxOfDay()) - before)).toBe(round(117 - 36));
  await pay(59);
  expect(await latest()).toMatchObject({ order_status: 'PAYMENT_DONE', due_amount: 0 });

  await send(address, { status: 'VEHICLE_READY' });
  await send(address, { status: 'CANCELLED' });
  expect(await latest()).toMatchObject({ order_status: 'CANCELLED', due_amount: 0 });
});

test('when a discount on the whole order is shared again, returned items keep their share', async () => {
  const whole_discount = { discount_type: 'AMOUNT', discount_value: 80 };
  const shared = { discount: 10, own_discount: 0 };
  const parts = [
    { part_name: 'Pad', unit_price: 200, quantity: 3, ...shared },
    { part_name: 'Oil', unit_price: 100, quantity: 2, ...shared },
  ];
  const { lines, latest, order_id } = await reopened(parts, 1, { whole_discount });
  const use = (line: PartLine, quantity: number) =>
    send('POST oms/activity_log', { user_id, type: 'PART', order_id, item_id: line.part_id, quantity, end_time: '2031-03-05T09:00:00' });
  await use(lines[1]!, 4);
  expect((await latest()).parts_break_up).toMatchObject([{ discount: 10 }, { discount: 5 }]);
  await use(lines[0]!, 4);
  // the fourth pad gets no more than its share of the remaining discount
  expect((await latest()).parts_break_up).toMatchObject([
    { quantity: 3, discount: 10 },
    { quantity: 1, discount: 3.3333 },
    { quantity: 4, discount: 3.3333 },
  ]);
});

test("if a part has two rows, the returned one can't be removed", async () => {
  const { part_id } = await send('POST oms/part', { part_name: 'Bulb', mrp: 100 });
  const bulb = { part_id, part_name: 'Bulb' };
  const { lines, save } = await reopened(
    [
      { ...bulb, unit_price: 80, quantity: 1.5 },
      { ...bulb, unit_price: 100, quantity: 2 },
    ],
    0.5,
  );
  const [cheap, dear] = lines as [PartLine, PartLine];
  await expect(save([dear])).rejects.toThrow('Bulb was already returned');
  expect(await save([{ ...dear, quantity: 1 }, cheap])).toMatchObject({ billed_lines: [{ unit_price: 80, quantity: 1.5 }] });
});
