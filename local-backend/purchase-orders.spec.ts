import { expect, test } from 'vitest';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();
const { headers } = await signIn('anita');
const send = <T = Record<string, unknown>>(address: string, body: object = {}) => ask<T>(address, { garage_id: 1, ...body }, headers);

test("a purchase order can't be approved if it has changed since the approver opened it", async () => {
  const { garage_vendor_id: vendor_id } = (
    await send<{ garage_vendor_id: number }>('POST oms/garage_vendor', { vendor_name: 'Wheel House' })
  ).body;
  const { part_id } = (await send<{ part_id: number }>('POST oms/part', { part_name: 'Tow bar', mrp: 150 })).body;
  const order = (quantity: number, purchase_price: number) => ({
    vendor_id,
    comment: 'soon',
    total_amount: 0,
    items: [{ part_id, part_name: 'Tow bar', quantity, purchase_price, image_link: null }],
  });
  const { purchase_order_id, ...seen } = (await send<{ purchase_order_id: number }>('POST oms/purchase_order', order(2, 39))).body;
  const changed = (await send(`PUT oms/purchase_order/${purchase_order_id}`, order(500, 9999))).body;
  const approve = (order: object) => send(`PUT oms/purchase_order/status/${purchase_order_id}`, { ...order, status: 'APPROVED' });
  expect((await approve(seen)).status).toBe(412);
  expect(await approve(changed)).toMatchObject({ status: 200, body: { status: 'APPROVED', items: [{ quantity: 500 }] } });
});
