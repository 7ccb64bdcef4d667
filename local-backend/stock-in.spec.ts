import { expect, test, vi } from 'vitest';
import { linesOfPdf, startForTest } from './engine/testing';
import { people } from './sample/people';

const { app, ask, signIn } = startForTest();
const { headers } = await signIn('anita');
const send = async <T = Record<string, unknown>>(address: string, body: object = {}) =>
  ask<T>(address, address.startsWith('GET') ? undefined : { garage_id: 1, ...body }, headers);

const { garage_vendor_id } = (await send<{ garage_vendor_id: number }>('POST oms/garage_vendor', { vendor_name: 'Wheel House' })).body;
const { part_id } = (await send<{ part_id: number }>('POST oms/part', { part_name: 'Tow bar', mrp: 150, purchase_price: 100 })).body;
const stock = async () => (await send<{ running_stock: number }[]>(`GET oms/stock?garage_id=1&part_ids=${part_id}`)).body[0]?.running_stock;
const due = async () =>
  (
    await send<{ vendor_due_responses: { garage_vendor_id: number; total_due_amount: number }[] }>(
      'GET oms/expense/vendor/due?garage_id=1&page_size=99',
    )
  ).body.vendor_due_responses.find((response) => response.garage_vendor_id === garage_vendor_id)?.total_due_amount;
const delivery = (purchase_quantity: number, more = {}) => ({
  vendor_id: garage_vendor_id,
  purchase_date: '2026-03-05T04:50:30',
  purchase_items: [{ part_id, purchase_quantity, purchase_price: 118, mrp_per_quantity: 0, tax_value: 18 }],
  expenses: [{ expense_head: 'FREIGHT', amount: 50, paid_amount: 0, garage_id: 1, expense_date: '2026-03-05T10:20:30' }],
  payment_amount: purchase_quantity * 118 + 50,
  tax_amount: purchase_quantity * 18,
  paid_amount: 0,
  payment_mode: 'CASH',
  ...more,
});

test('a delivery, its correction and a return to the vendor change the stock by the right quantity', async () => {
  const [row] = (await send<{ stock_purchase_id: number; purchase_order_id: number }[]>('POST oms/stock_purchase/v1', delivery(3))).body;
  const { stock_purchase_id, purchase_order_id } = row!;
  expect([await stock(), await due()]).toEqual([3, 404]);
  // an empty selling price doesn't overwrite the part's
  expect((await send(`GET oms/part/all?garage_id=1&part_ids=${part_id}`)).body).toMatchObject([{ mrp: 150, purchase_price: 118 }]);

  const stored = (await send<{ expenses: { expense_id: number }[] }>(`GET oms/stock_purchase/${purchase_order_id}`)).body;
  const corrected = delivery(5, { purchase_order_id, expenses: stored.expenses });
  corrected.purchase_items = corrected.purchase_items.map((item) => ({ ...item, stock_purchase_id }));
  expect((await send('PUT oms/stock_purchase/v1', corrected)).status).toBe(200);
  expect([await stock(), await due()]).toEqual([5, 640]);

  const back = (purchase_quantity: number) => ({
    purchase_order_id,
    vendor_id: garage_vendor_id,
    total_amount: purchase_quantity * 118,
    tax_amount: 0,
    items: [{ part_id, part_name: 'Tow bar', purchase_quantity, purchase_price: 118, total_amount_return: purchase_quantity * 118 }],
  });
  expect((await send('POST oms/vendor_credit_note', back(6))).status).toBe(400);
  expect((await send('POST oms/vendor_credit_note', back(4))).status).toBe(200);
  expect((await send('POST oms/vendor_credit_note', back(2))).status).toBe(400);
  expect(await stock()).toBe(1);
  expect((await send('PUT oms/stock_purchase/v1', corrected)).status).toBe(400);
  const { garage_vendors } = (
    await send<{ garage_vendors: object[] }>(`GET oms/garage_vendor/v2?garage_id=1&vendor_ids=${garage_vendor_id}`)
  ).body;
  expect(garage_vendors).toMatchObject([{ credit_amount: 472 }]);
});

/** Creates a part and functions for orders that use it and for its stock history, latest first. */
async function partInOrders(part_name: string) {
  const { part_id } = (await send<{ part_id: number }>('POST oms/part', { part_name })).body;
  const [{ customer_id } = {}] = (await send<{ orders: { customer_id?: number }[] }>('GET oms/order/search/v3?garage_id=1')).body.orders;
  const order = (quantity: number) => ({
    order_type: 'REPAIR_ORDER',
    customer_id,
    parts_break_up: [{ part_id, part_name, quantity, unit_price: 90 }],
  });
  const createOrder = async (quantity: number, bill?: object) => {
    const { order_id } = (await send<{ order_id: number }>('POST oms/order/order', order(quantity))).body;
    if (bill) await send('POST oms/invoice', { order_id, total: 90 * quantity, ...bill });
    return order_id;
  };
  const movements = async () =>
    (await send<{ stock_flow: string; quantity: number; order_status?: string }[]>(`GET oms/stock_outflow/history?part_id=${part_id}`))
      .body;
  const history = async () => (await movements()).map(({ stock_flow, quantity }) => (stock_flow === 'STOCK_IN' ? quantity : -quantity));
  const statuses = async () => (await movements()).map(({ order_status }) => order_status);
  const deliver = async (purchase_quantity: number) => {
    const purchase_items = [{ part_id, purchase_quantity, purchase_price: 60 }];
    return (await send<{ purchase_order_id: number }[]>('POST oms/stock_purchase/v1', delivery(purchase_quantity, { purchase_items })))
      .body;
  };
  const addToInventory = (running_stock: number) => send('POST oms/stock', { part_id, running_stock, alert_threshold: 1 });
  return { fit: createOrder, history, statuses, deliver, order, addToInventory };
}
const LAST_DAY = { invoice_date: '2026-03-04T04:50:30' };
const SAME_DAY = { invoice_date: '2026-03-05T04:00:00' };

test('the first delivery of a part is reduced by what orders have used already, except those billed before the purchase', async () => {
  const { fit: createOrder, history, deliver } = await partInOrders('Battery');
  await createOrder(1, LAST_DAY);
  await createOrder(1, SAME_DAY);
  const inWork = await createOrder(1);
  await deliver(4);
  expect(await history()).toEqual([4, -1, -1]);
  await send(`PUT oms/order/${inWork}`, { status: 'CANCELLED' });
  expect(await history()).toEqual([1, 4, -1, -1]);
});

test('parts that the first delivery has booked off for a bill leave again if the bill is voided and its order reopened', async () => {
  const { fit: createOrder, history, deliver } = await partInOrders('Fan belt');
  const order_id = await createOrder(1, SAME_DAY);
  await deliver(4);
  await send(`GET oms/invoice/void?order_id=${order_id}&cancel_reason=Mistake`);
  await send(`PUT oms/order/${order_id}`, { status: 'IN_PROGRESS' });
  expect(await history()).toEqual([-1, 1, 4, -1]);
});

test('voiding a bill from before the first delivery only returns what was booked off for it, and reopening it takes nothing', async () => {
  const { fit: createOrder, history, deliver, order } = await partInOrders('Clutch cable');
  const [older, corrected, sameDay] = [await createOrder(2.5, LAST_DAY), await createOrder(1, LAST_DAY), await createOrder(1, SAME_DAY)];
  const makeVoid = (order_id: number) => send(`GET oms/invoice/void?order_id=${order_id}&cancel_reason=Mistake`);
  const openAgain = (order_id: number) => send(`PUT oms/order/${order_id}`, { status: 'IN_PROGRESS' });
  const voidBefore = await createOrder(0.5, LAST_DAY);
  await makeVoid(voidBefore);
  await deliver(10);
  expect(await history()).toEqual([10, -1]);
  await makeVoid(older);
  await openAgain(older);
  expect(await history()).toEqual([10, -1]);
  // no piece was used when the delivery arrived
  await openAgain(voidBefore);
  expect(await history()).toEqual([-0.5, 10, -1]);

  // two more were used since
  await send(`PUT oms/order/${corrected}`, order(3));
  await makeVoid(corrected);
  await makeVoid(sameDay);
  expect(await history()).toEqual([1, 2, -2, -0.5, 10, -1]);
  // only these two leave again
  await openAgain(corrected);
  await makeVoid(corrected);
  await openAgain(corrected);
  expect((await history()).slice(0, 4)).toEqual([-2, 2, -2, 1]);
});

test("removing a part from its first delivery doesn't return what orders have used, so the next delivery is counted correctly", async () => {
  const { fit: createOrder, history, deliver } = await partInOrders('Wiper');
  await createOrder(1);
  const [{ purchase_order_id } = {}] = await deliver(4);
  // the delivery contained another part
  await send('PUT oms/stock_purchase/v1', delivery(4, { purchase_order_id }));
  expect(await history()).toEqual([-4, 4, -1]);
  await deliver(4);
  expect(await history()).toEqual([4, -4, 4, -1]);
});

test('a part that was added to the inventory with 0 is booked off for orders only once, when it is delivered', async () => {
  const { fit: createOrder, history, deliver, order, addToInventory } = await partInOrders('Brake shoes');
  const [kept, cancelled, billed] = [await createOrder(1), await createOrder(0.5), await createOrder(2)];
  await createOrder(3, LAST_DAY);
  await addToInventory(0);
  const cancel = (order_id: number) => send(`PUT oms/order/${order_id}`, { status: 'CANCELLED' });
  await cancel(cancelled);
  expect(await history()).toEqual([]);
  // of three pieces, only the last one is booked off
  await send(`PUT oms/order/${billed}`, order(3));
  await send('POST oms/invoice', { order_id: billed, total: 270, ...SAME_DAY });
  expect(await history()).toEqual([-1]);

  await deliver(8);
  expect(await history()).toEqual([8, -2, -1, -1]);
  await cancel(kept);
  await send(`GET oms/invoice/void?order_id=${billed}&cancel_reason=Mistake`);
  expect(await history()).toEqual([3, 1, 8, -2, -1, -1]);
});

test("a counted stock isn't reduced by orders from before the part was added to the inventory", async () => {
  const { fit: createOrder, history, statuses, deliver, addToInventory } = await partInOrders('Brake cable');
  const older = await createOrder(1);
  await addToInventory(2.5);
  await deliver(4);
  expect(await history()).toEqual([4, 2.5]);
  const later = await createOrder(3);
  for (const order_id of [older, later]) await send(`PUT oms/order/${order_id}`, { status: 'CANCELLED' });
  expect(await history()).toEqual([3, 1, -3, 4, 2.5]);
  // clients show movements with the status "CANCELLED" as out and in again, which is only true for the later order
  expect(await statuses()).toEqual(['CANCELLED', undefined, 'CANCELLED', undefined, undefined]);
});

test('a purchase order can only be approved or rejected once, and stocked in once', async () => {
  const items = [{ part_id, part_name: 'Tow bar', quantity: '5', purchase_price: 118 }];
  const { purchase_order_id } = (
    await send<{ purchase_order_id: number }>('POST oms/purchase_order?is_notification_required=false', {
      vendor_id: garage_vendor_id,
      total_amount: 0,
      items,
    })
  ).body;
  const before = (await stock()) ?? 0;
  expect((await send('POST oms/stock_purchase/v1', delivery(5, { purchase_order_id }))).status).toBe(400);
  const decide = (status: string) => send(`PUT oms/purchase_order/status/${purchase_order_id}`, { status });
  expect((await decide('APPROVED')).body).toMatchObject({ status: 'APPROVED', items: [{ quantity: 5 }] });
  expect((await decide('REJECTED')).status).toBe(400);
  expect((await send('POST oms/stock_purchase/v1', delivery(5, { purchase_order_id }))).status).toBe(200);
  const second = await send('POST oms/stock_purchase/v1', delivery(4, { purchase_order_id }));
  expect([second.status, second.body['message']]).toEqual([400, 'This purchase order has already been stocked in']);
  expect(await stock()).toBe(before + 5);
});

test('a correction is refused if the delivery has changed since it was opened', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-03-05T10:00:00Z') });
  const [row] = (await send<{ purchase_order_id: number }[]>('POST oms/stock_purchase/v1', delivery(2))).body;
  const { purchase_order_id } = row!;
  const version = async () => {
    const { updated_at } = (await send<{ updated_at: string }>(`GET oms/purchase_order/${purchase_order_id}`)).body;
    return { updated_at };
  };
  const [previous, before] = [await version(), await stock()];
  const correct = async (purchase_quantity: number, more: object) => {
    vi.advanceTimersByTime(1000);
    const purchase_items = [{ ...row, purchase_quantity }];
    return (await send('PUT oms/stock_purchase/v1', { ...delivery(purchase_quantity), purchase_order_id, purchase_items, ...more })).status;
  };
  expect(await correct(5, previous)).toBe(200);
  expect(await correct(2, previous)).toBe(412);
  expect(await stock()).toBe(before! + 3);
  expect(await correct(2, await version())).toBe(200);

  const unpaid = await version();
  vi.advanceTimersByTime(1000);
  const bought = `GET oms/expense/v3?garage_id=1&purchase_order_id=${purchase_order_id}&part_purchase=true`;
  const [{ expense_id }] = (await send<{ expenses: [{ expense_id: number }] }>(bought)).body.expenses;
  await ask('POST oms/outgoing_payment/v2', [{ expense_id, amount: 1, payment_channel: 'CASH' }], headers);
  expect(await correct(1, unpaid)).toBe(412);
  const unchecked = await version();
  vi.advanceTimersByTime(1000);
  await send(`PUT oms/expense/${expense_id}`, { comment: 'Checked' });
  expect(await correct(1, unchecked)).toBe(412);
  vi.useRealTimers();
});

test('a correction keeps later changes to the expenses, and the invoice number is the same on both pages', async () => {
  const input = delivery(2, { payment_reference_number: 'A/1', comments: 'In the yard' });
  const [row] = (await send<{ purchase_order_id: number; stock_purchase_id: number }[]>('POST oms/stock_purchase/v1', input)).body;
  const { purchase_order_id, stock_purchase_id } = row!;
  const all = async () =>
    (await send<{ expenses: ({ expense_id: number } & object)[] }>(`GET oms/expense/v3?garage_id=1&purchase_order_id=${purchase_order_id}`))
      .body.expenses;
  const written = {
    ref_image_link: 'files/bill.jpeg',
    comment: 'Paid by Ravi',
    ro_external_order_id: 7,
    expense_date: '2026-03-07T04:00:00',
  };
  for (const item of await all()) await send(`PUT oms/expense/${item.expense_id}`, { ...item, ...written, reference_id: 'A/2' });
  const bought = (await send<{ stock_purchases: object[]; expenses: object[] }>(`GET oms/stock_purchase/${purchase_order_id}`)).body;
  expect(bought.stock_purchases).toMatchObject([{ payment_reference_number: 'A/2' }]);

  const corrected = delivery(3, { purchase_order_id, expenses: bought.expenses, payment_reference_number: 'A/3' });
  corrected.purchase_items = corrected.purchase_items.map((item) => ({ ...item, stock_purchase_id }));
  expect((await send('PUT oms/stock_purchase/v1', { ...corrected, comments: 'In the yard' })).status).toBe(200);
  expect(await all()).toEqual(expect.arrayContaining([expect.objectContaining({ ...written, amount: 354, reference_number: 'A/3' })]));
  expect(await all()).toEqual(expect.arrayContaining([expect.objectContaining({ ...written, amount: 50 })]));
});

test('a part that was bought without tax keeps its tax category, which is added to its price; an expense can lose its tax', async () => {
  const taxes = (await send<{ tax_category_id: number; total_value: number }[]>('GET oms/tax_category?garage_id=1&all=false')).body;
  const { tax_category_id } = taxes.find(({ total_value }) => total_value === 18)!;
  const filter = { part_name: 'Cabin filter', purchase_price: 59, purchase_tax_category_id: tax_category_id };
  const { part_id } = (await send<{ part_id: number }>('POST oms/part', filter)).body;
  const purchase_items = [{ part_id, purchase_quantity: 1, purchase_price: 33.333, purchase_tax_category_id: null }];
  const freight = { expense_head: 'FREIGHT', amount: 118, garage_id: 1, tax_category_id };
  const input = delivery(1, { purchase_items, expenses: [freight] });
  const { purchase_order_id, stock_purchase_id } = (
    await send<{ purchase_order_id: number; stock_purchase_id: number }[]>('POST oms/stock_purchase/v1', input)
  ).body[0]!;
  const kept = { purchase_price: 39.3329, purchase_tax_category_id: tax_category_id };
  expect((await send(`GET oms/part/all?garage_id=1&part_ids=${part_id}`)).body).toMatchObject([kept]);

  const expenses = async () => (await send<{ expenses: object[] }>(`GET oms/stock_purchase/${purchase_order_id}`)).body.expenses;
  const [stored] = await expenses();
  expect(stored).toMatchObject({ tax_amount: 18 });
  const corrected = { purchase_order_id, purchase_items: [{ ...purchase_items[0], stock_purchase_id }] };
  await send('PUT oms/stock_purchase/v1', { ...input, ...corrected, expenses: [{ ...stored, amount: 100, tax_category_id: null }] });
  expect(await expenses()).toMatchObject([{ amount: 100, tax_amount: 0 }]);
});

test('the document of a delivery shows the same totals as its form', async () => {
  const print = async (expenses: object[]) => {
    const line = { part_id, purchase_quantity: 1, purchase_price: 33.3333 };
    const input = delivery(1, { purchase_items: [line, line, line], payment_amount: 99.99 + 50 * expenses.length, expenses });
    const [{ purchase_order_id }] = (await send<[{ purchase_order_id: number }]>('POST oms/stock_purchase/v1', input)).body;
    const address = (await send<string>(`GET oms/stock_purchase/regenerate/${purchase_order_id}?garage_id=1`)).body;
    const lines = linesOfPdf((await app.inject({ url: new URL(address).pathname, headers })).rawPayload);
    return lines.map((value) => value.trim()).filter((value) => /^(Other costs|Total) /.test(value));
  };
  expect(await print([])).toEqual(['Total 99.99']);
  expect(await print([{ expense_head: 'FREIGHT', amount: 50 }])).toEqual(['Other costs 50.00', 'Total 149.99']);
});

test('a delivery is mailed to the user each time it is saved, if the form says so', async () => {
  const reports = async () => {
    const outbox = (await ask<{ type?: string; to: string; data: string }[]>('GET _test/outbox', undefined, headers)).body;
    return outbox.filter(({ type }) => type === 'STOCK_IN');
  };
  const store = async (purchase_quantity: number, more: object) => {
    const method = 'purchase_order_id' in more ? 'PUT' : 'POST';
    const input = delivery(purchase_quantity, { expenses: [], ...more });
    return (await send<{ purchase_order_id: number }[]>(`${method} oms/stock_purchase/v1`, input)).body[0]!;
  };
  const { purchase_order_id } = await store(1, { send_email: false });
  expect(await reports()).toEqual([]);
  await store(2, { purchase_order_id, send_email: true });
  await store(3, { purchase_order_id, send_email: true });
  await store(4, { send_email: true });
  const mails = await reports();
  expect(mails.map(({ to }) => to)).toEqual(Array(3).fill(people.anita.email));
  const totals = mails.map(async ({ data }) => {
    const lines = linesOfPdf((await app.inject({ url: new URL(data).pathname, headers })).rawPayload);
    return lines.find((line) => line.startsWith('Tow bar'));
  });
  expect(await Promise.all(totals)).toEqual([4, 3, 2].map((count) => `Tow bar ${count} 118.00 ${count * 118}.00`));
});

test("a credit note shows the number of the vendor's bill and the included tax", async () => {
  const bought = delivery(2, { payment_reference_number: 'WH-4711' });
  const [{ purchase_order_id }] = (await send<[{ purchase_order_id: number }]>('POST oms/stock_purchase/v1', bought)).body;
  const item = { part_id, part_name: 'Tow bar', purchase_quantity: 1, purchase_price: 118, total_amount_return: 118, total_tax: 18 };
  const note = { purchase_order_id, vendor_id: garage_vendor_id, total_amount: 118, tax_amount: 18, items: [item] };
  const { pdf } = (await send<{ pdf: string }>('POST oms/vendor_credit_note', note)).body;
  const lines = linesOfPdf((await app.inject({ url: new URL(pdf).pathname, headers })).rawPayload);
  expect(lines).toEqual(expect.arrayContaining(['WH-4711', 'Tax included 18.00']));
});

test('the average price is weighted by stock and delivery, and calculated again when the latest delivery is corrected', async () => {
  const taxes = (await send<{ tax_category_id: number; total_value: number }[]>('GET oms/tax_category?garage_id=1&all=false')).body;
  const { tax_category_id: purchase_tax_category_id } = taxes.find(({ total_value }) => total_value === 18)!;
  const pad = { part_name: 'Brake pad', purchase_price: 100, purchase_tax_category_id };
  const { part_id } = (await send<{ part_id: number }>('POST oms/part', pad)).body;
  const { stock_master_id } = (await send<{ stock_master_id: number }>('POST oms/stock', { part_id, running_stock: 2 })).body;
  const prices = async () => {
    const [part] = (await send<Record<string, number>[]>(`GET oms/part/all?garage_id=1&part_ids=${part_id}`)).body;
    return [part!['purchase_price'], part!['average_purchase_price']];
  };
  const lines = (...costs: [quantity: number, price: number, isTaxed?: boolean][]) =>
    costs.map(([purchase_quantity, purchase_price, isTaxed = true]) => ({
      part_id,
      purchase_quantity,
      purchase_price,
      purchase_tax_category_id: isTaxed ? purchase_tax_category_id : null,
    }));
  interface Row {
    stock_purchase_id?: number;
    purchase_order_id: number;
  }
  const deliver = async (purchase_items: object[]) =>
    (await send<Row[]>('POST oms/stock_purchase/v1', delivery(1, { purchase_items, expenses: [] }))).body;
  const correct = async (rows: Row[], items: object[]) => {
    const purchase_items = items.map((item, index) => ({ ...item, stock_purchase_id: rows[index]?.stock_purchase_id }));
    const [{ purchase_order_id }] = rows as [Row];
    return (await send<Row[]>('PUT oms/stock_purchase/v1', delivery(1, { purchase_order_id, purchase_items, expenses: [] }))).body;
  };

  const first = await deliver(lines([4, 149.5]));
  expect(await prices()).toEqual([149.5, 133]);
  await correct(first, lines([4, 115]));
  expect(await prices()).toEqual([115, 110]);

  // on two lines, and this time without tax: 8.4831 is 10.01 without tax
  await send(`PUT oms/stock/${stock_master_id}`, { running_stock: 3, purchase_price: 10.01 });
  const second = await deliver(lines([1, 8.4831, false], [2, 8.4831, false]));
  expect(await prices()).toEqual([10.01, 60.005]);
  await correct(first, lines([9, 500]));
  expect(await prices()).toEqual([10.01, 60.005]);
  await correct(second, lines([1, 110], [2, 200]));
  expect(await prices()).toEqual([200, 140]);

  // more was sold than was in stock
  await send(`PUT oms/stock/${stock_master_id}`, { running_stock: -2 });
  const [third] = await deliver(lines([3, 80]));
  expect(await prices()).toEqual([80, 80]);
  const hose = (await send<{ part_id: number }>('POST oms/part', { part_name: 'Hose' })).body;
  await correct([{ purchase_order_id: third!.purchase_order_id }], [{ ...lines([1, 1])[0], part_id: hose.part_id }]);
  expect((await prices())[1]).toBe(140);
});

test('a delivery only changes prices of its part that the user typed, and keeps later changes by colleagues', async () => {
  const taxes = (await send<{ tax_category_id: number; total_value: number }[]>('GET oms/tax_category?garage_id=1&all=false')).body;
  const [five, eighteen] = [5, 18].map((rate) => taxes.find(({ total_value }) => total_value === rate)!.tax_category_id);
  const then = { mrp: 380, purchase_price: 300, tax_category_id: five, purchase_tax_category_id: five };
  const now = { mrp: 480, purchase_price: 350, tax_category_id: eighteen, purchase_tax_category_id: eighteen };
  const { part_id } = (await send<{ part_id: number }>('POST oms/part', { part_name: 'Yoke bolt', ...then })).body;
  const price = (prices: object) => send(`PUT oms/part/${part_id}`, prices);
  const expectPrices = async (prices: object) =>
    expect((await send(`GET oms/part/all?garage_id=1&part_ids=${part_id}`)).body).toMatchObject([{ ...now, ...prices }]);

  interface Row {
    stock_purchase_id: number;
    purchase_order_id: number;
  }
  const line = { part_id, purchase_quantity: 2, purchase_price: 300, purchase_tax_category_id: five };
  /** What a form shows of these prices, and sends as the values that it began with. */
  const sold = ({ mrp, tax_category_id }: typeof now) => ({
    mrp_per_quantity: mrp,
    mrp_per_quantity_original: mrp,
    tax_category_id,
    tax_category_id_original: tax_category_id,
  });
  const deliver = async (...typed: object[]) => {
    const began = { ...sold(then), purchase_price_original: 300, purchase_tax_category_id_original: five };
    const purchase_items = typed.map((item) => ({ ...line, ...began, ...item }));
    return (await send<Row[]>('POST oms/stock_purchase/v1', delivery(1, { purchase_items, expenses: [] }))).body;
  };
  const correct = async (rows: Row[], ...typed: object[]) => {
    const purchase_items = typed.map((item, index) => ({
      ...line,
      ...sold(now),
      stock_purchase_id: rows[index]!.stock_purchase_id,
      ...item,
    }));
    const { purchase_order_id } = rows[0]!;
    return (await send<Row[]>('PUT oms/stock_purchase/v1', delivery(1, { purchase_order_id, purchase_items, expenses: [] }))).body;
  };

  // this form was opened before the price was raised
  await price(now);
  const older = await deliver({});
  await expectPrices({ average_purchase_price: 300 });
  const [cheap, dear, dearest] = [{}, { purchase_price: 320 }, { purchase_price: 330 }];
  const rows = await deliver(cheap, dear, dearest);
  await expectPrices({ purchase_price: 330 });

  await price({ ...now, average_purchase_price: 333 });
  expect(await correct(rows, cheap, dear, dearest)).toMatchObject([{ mrp_per_quantity: 380 }, {}, {}]);
  await expectPrices({ average_purchase_price: 333 });
  // the user typed this price, although the row contains it already and the next line doesn't
  await correct(rows, { mrp_per_quantity: 380 }, dear, dearest);
  await expectPrices({ mrp: 380 });
  // the price of an older delivery doesn't change the part's purchase price
  await correct(older, { mrp_per_quantity: 500, purchase_price: 310 });
  await expectPrices({ mrp: 500 });

  // when the line that set the price is removed, the part gets the price of the others, unless a colleague has changed it since
  await price({ ...now, purchase_price: 330 });
  await correct(rows, cheap, dear);
  await expectPrices({ purchase_price: 320 });
  await price(now);
  await correct(rows, cheap);
  await expectPrices({});
});
