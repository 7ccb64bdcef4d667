import { expect, test, vi } from 'vitest';
import type { ReportRequest, ReportType } from '#backend/report-endpoints';
import type { orderView } from '../records/order-view';
import { startReports } from './testing';

type Order = ReturnType<typeof orderView>;
const { send, made, report } = await startReports('2031-03-05T10:00:00Z');
const [{ customer_id, user_car_id } = {} as Order] = (await send<{ orders: Order[] }>('GET oms/order/search/v3?garage_id=1')).orders;

/** The rows of a report that contain this name. */
async function rowsOf(type: ReportType, name: string, requested: ReportRequest = {}): Promise<string[]> {
  const { csv = '' } = await made(type, { from: '2020-01-01T00:00:00', to: '2090-01-01T00:00:00', ...requested });
  return csv
    .replaceAll('"', '')
    .split('\r\n')
    .filter((line) => line.includes(name));
}

test('sold items count once, even on a split bill, and returned items do not count', async () => {
  const { part_id } = await send('POST oms/part', { part_name: 'Tow hook', part_number: 'TH-1', mrp: 100 });
  const { service_id } = await send('POST oms/service', { service_name: 'Towing', service_number: 'T-1', price: 2118.6441 });
  const hook = { part_id, part_name: 'TH-1 Tow hook', part_number: 'TH-1', quantity: 3, unit_price: 100, insurance_percentage: 50 };
  const towing = { service_id, service_name: 'T-1 Towing', quantity: 1, unit_price: 2118.6441, insurance_percentage: 50 };
  const repair = { order_type: 'REPAIR_ORDER', customer_id, user_car_id, total_invoice_amount: 2418.64 };
  const split = await send<Order>('POST oms/order/order', { ...repair, parts_break_up: [hook], services_break_up: [towing] });
  await send('POST oms/invoice/split_bill', { invoice_data: { order_id: split.order_id, garage_id: 1 } });
  const today = '2031-03-05';

  expect(await rowsOf('SALES_REPORT', 'Tow hook', { group_by: 'day' })).toEqual([`${today},TH-1,Tow hook,3,300.00`]);
  expect(await rowsOf('SALES_REPORT', 'Tow hook', { is_price: false })).toEqual(['TH-1,Tow hook,3']);
  const [service, ...others] = await rowsOf('SERVICE_OUT_REPORT', 'Towing');
  expect(others).toEqual([]);
  expect(service).toMatch(new RegExp(`^${today},${split.external_order_id},.*,T-1,Towing,1,2118.64$`));

  const sale = { order_type: 'COUNTER_SALE', customer_id, parts_break_up: [hook], total_invoice_amount: 300 };
  const { order_id } = await send<Order>('POST oms/order/order', sale);
  await send('POST oms/payment/v2', [{ order_id, amount: 300, payment_channel: 'CASH' }]);
  expect(await rowsOf('SALES_REPORT', 'Tow hook')).toEqual(['TH-1,Tow hook,6,600.00']);
  const back = { parent_order_id: order_id, total_amount: 200, payment_method: 'CASH' };
  const now = Date.now();
  vi.setSystemTime(now + 24 * 3600_000);
  expect(await send('POST oms/order_return', { ...back, parts_break_up: [{ ...hook, quantity: 2 }] })).toHaveProperty('pdf_link');
  vi.setSystemTime(now);
  expect(await rowsOf('SALES_REPORT', 'Tow hook')).toEqual(['TH-1,Tow hook,4,400.00']);
  // the row has the date of the bill, not of the return
  const days = (await rowsOf('PART_WITHOUT_INVENTORY_REPORT', 'Tow hook')).map((row) => row.split(',')[0]);
  expect(days).toEqual([today, today]);
});

test('if as many items were sold as returned, but at another price, the difference is reported', async () => {
  const { part_id } = await send('POST oms/part', { part_name: 'Ski box', mrp: 100 });
  const box = (unit_price: number) => ({ part_id, part_name: 'Ski box', quantity: 1, unit_price });
  const sell = async (amount: number) => {
    const sale = { order_type: 'COUNTER_SALE', customer_id, parts_break_up: [box(amount)], total_invoice_amount: amount };
    const { order_id } = await send<Order>('POST oms/order/order', sale);
    await send('POST oms/payment/v2', [{ order_id, amount, payment_channel: 'CASH' }]);
    return order_id;
  };
  const parent_order_id = await sell(80);
  const now = Date.now();
  vi.setSystemTime(now + 24 * 3600_000);
  await sell(100);
  await send('POST oms/order_return', { parent_order_id, total_amount: 80, payment_method: 'CASH', parts_break_up: [box(80)] });
  vi.setSystemTime(now);
  expect(await rowsOf('SALES_REPORT', 'Ski box', { group_by: 'day' })).toEqual([
    '2031-03-05,,Ski box,1,80.00',
    '2031-03-06,,Ski box,0,20.00',
  ]);
  expect(await rowsOf('SALES_REPORT', 'Ski box', { group_by: 'day', is_price: false })).toEqual(['2031-03-05,,Ski box,1']);
});

test('a category includes the categories below it', async () => {
  const above = await send('POST oms/component_category', { component_category_name: 'Trailers', type: 'PART' });
  const { component_category_id: parent_id } = above;
  await send('POST oms/component_category', { component_category_name: 'Couplings', type: 'PART', parent_id });
  const parts = [{ part_name: 'Coupling', component_category: 'Couplings' }, { part_name: 'Uncoupling' }];
  const lines = [];
  for (const part of parts) {
    const { part_id } = await send('POST oms/part', { ...part, mrp: 10 });
    await send('POST oms/stock', { part_id, running_stock: 5 });
    lines.push({ part_id, part_name: part.part_name, quantity: 2, unit_price: 10 });
  }
  await send('POST oms/order/order', { order_type: 'COUNTER_SALE', customer_id, parts_break_up: lines, total_invoice_amount: 40 });
  expect(await rowsOf('STOCK_OUT_REPORT', 'oupling')).toHaveLength(2);
  const [row, ...others] = await rowsOf('STOCK_OUT_REPORT', 'oupling', { category_id: parent_id });
  expect(row).toMatch(/,Coupling,Order,\d+,2$/);
  expect(others).toEqual([]);
});

test('the report has a row for each inspection, or for each checkpoint', async () => {
  const each = await rowsOf('INSPECTION', 'KA', { inspection_wise: true });
  const checkpoints = await rowsOf('INSPECTION', 'KA', { inspection_wise: false });
  expect(new Set(each).size).toBe(each.length);
  expect(checkpoints.length).toBeGreaterThan(3 * each.length);
});

test('the files of a report name its period', async () => {
  const days = { from: '2024-03-04T18:30:00', to: '2024-03-09T18:29:59' };
  expect((await made('OUTGOING_PAYMENT', days)).pdf.slice(0, 2)).toEqual([
    'Shree Ganesh Motors: Outgoing payment',
    '2024-03-05 to 2024-03-09',
  ]);
  expect((await made('STOCK_STATUS', { from: '2024-03-04T18:30:00' })).pdf[1]).toBe('As of 2024-03-05');
});

test('a part that is returned from an order keeps its day of arrival', async () => {
  const { part_id } = await send('POST oms/part', { part_name: 'Awning', mrp: 100 });
  await send('POST oms/stock', { part_id, running_stock: 5 });
  vi.setSystemTime(Date.parse('2031-03-09T10:00:00Z'));
  const awning = { part_id, part_name: 'Awning', quantity: 2, unit_price: 100 };
  const { order_id } = await send('POST oms/order/order', {
    order_type: 'COUNTER_SALE',
    customer_id,
    parts_break_up: [awning],
    total_invoice_amount: 200,
  });
  await send('POST oms/payment/v2', [{ order_id, amount: 200, payment_channel: 'CASH' }]);
  await send('POST oms/order_return', { parent_order_id: order_id, total_amount: 200, payment_method: 'CASH', parts_break_up: [awning] });
  const rows = await report('STOCK_STATUS', 'Part name, Stock, Last arrival', { from: '2031-03-08T18:30:00' });
  expect(rows).toContain('Awning 5 2031-03-05');
  // one row, although the part moved several times
  expect(await rowsOf('PART_AUDIT', 'Awning')).toEqual([',Awning,,5']);
});

test('stock in less stock out is the change in stock, even after corrections, cancellations and returns', async () => {
  vi.setSystemTime(Date.parse('2031-03-12T10:00:00Z'));
  const { part_id } = await send('POST oms/part', { part_name: 'Gasket', mrp: 100 });
  const { stock_master_id } = await send('POST oms/stock', { part_id, running_stock: 2.5 });
  const { garage_vendor_id: vendor_id } = await send('POST oms/garage_vendor', { vendor_name: 'Seal House' });
  const bought = { vendor_id, purchase_date: '2031-03-11T10:00:00', payment_amount: 0 };
  const item = { part_id, purchase_quantity: 12, purchase_price: 10 };
  const [row] = await send<[object & { purchase_order_id: number }]>('POST oms/stock_purchase/v1', { ...bought, purchase_items: [item] });
  const { purchase_order_id } = row;
  await send('PUT oms/stock_purchase/v1', { ...bought, purchase_order_id, purchase_items: [{ ...row, ...item, purchase_quantity: 9 }] });

  const gaskets = (quantity: number) => ({ parts_break_up: [{ part_id, part_name: 'Gasket', quantity, unit_price: 100 }] });
  const repair = (quantity: number) =>
    send<Order>('POST oms/order/order', { order_type: 'REPAIR_ORDER', customer_id, ...gaskets(quantity) });
  const [changed, cancelled, cancelledLater] = [await repair(1.5), await repair(3), await repair(0.5)];
  await send(`PUT oms/order/${changed.order_id}`, { parts_break_up: [] });
  await send(`PUT oms/order/${changed.order_id}`, gaskets(2));
  await send(`PUT oms/order/${cancelled.order_id}`, { status: 'CANCELLED' });
  const sale = { order_type: 'COUNTER_SALE', customer_id, total_invoice_amount: 400, ...gaskets(4) };
  const sold = await send<Order>('POST oms/order/order', sale);
  await send('POST oms/payment/v2', [{ order_id: sold.order_id, amount: 400, payment_channel: 'CASH' }]);
  const back = { parent_order_id: sold.order_id, total_amount: 100, payment_method: 'CASH', ...gaskets(1) };
  await send('POST oms/order_return', back);

  vi.setSystemTime(Date.parse('2031-03-13T10:00:00Z'));
  await send(`PUT oms/order/${cancelledLater.order_id}`, { status: 'CANCELLED' });
  await send(`PUT oms/stock/${stock_master_id}`, { running_stock: 6.25 });

  expect(await rowsOf('STOCK_IN_REPORT', 'Gasket')).toEqual([
    '2031-03-12,Seal House,,,Gasket,Delivery,9,10.00,90.00',
    '2031-03-12,,,,Gasket,Manual,2.5,,',
  ]);
  expect(await rowsOf('STOCK_OUT_REPORT', 'Gasket')).toEqual([
    `2031-03-12,,Gasket,Order,${changed.external_order_id},2`,
    `2031-03-12,,Gasket,Order,${cancelledLater.external_order_id},0.5`,
    `2031-03-12,,Gasket,Order,${sold.external_order_id},4`,
    `2031-03-12,,Gasket,Order return,${sold.external_order_id},-1`,
    `2031-03-13,,Gasket,Order,${cancelledLater.external_order_id},-0.5`,
    '2031-03-13,,Gasket,Manual,,0.25',
  ]);
  expect(await rowsOf('PART_AUDIT', 'Gasket')).toEqual([',Gasket,,6.25']);
  expect(await rowsOf('STOCK_OUT_REPORT', 'Gasket', { by_invoice_date: true })).toHaveLength(2);
});
