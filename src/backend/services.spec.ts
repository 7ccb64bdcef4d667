import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { OrderRequest } from './orders';
import { garage, request } from './testing';

const { GarageService } = await import('./garage.service');
const { BayService } = await import('./bays');
const { CsvService } = await import('./catalogue-csv');
const { ReportService } = await import('./reports');

const garages = new GarageService();
const reports = new ReportService();

beforeEach(() => request.mockReset().mockResolvedValue({}));
afterEach(() => {
  garage.type = 'CAR';
  vi.useRealTimers();
});

const day = { date_from: '2024-03-05', date_to: '2024-03-05' };
const DAY_IN_UTC = 'date_from=2024-03-04T18:30:00&date_to=2024-03-05T18:29:59';

it.each<[string, () => unknown, string]>([
  [
    'sends days in UTC and lists with commas, leaves out page 0, and includes reviews of completed orders',
    () =>
      garages.getOrdersForGarageV3(3, {
        ...day,
        statuses: ['PAYMENT_DONE', 'COMPLETED'],
        tag_ids: [4, 5],
        page: 0,
        include_invoice: false,
      }),
    `GET oms/order/search/v3?garage_id=3&statuses=PAYMENT_DONE,COMPLETED&${DAY_IN_UTC}&tag_ids=4,5&include_review=true`,
  ],
  [
    'sends a first day without a last one, and page 0 of the summary',
    () => garages.getOrdersForGarageV4(3, { date_from: '2024-03-05', page: 0, is_credit_order: false }),
    'GET oms/order/summary?garage_id=3&is_credit_order=false&date_from=2024-03-04T18:30:00&page=0',
  ],
  [
    'sends no last day without a first one',
    () => garages.getOrdersForGarageV3(3, { date_to: '2024-03-05' }),
    'GET oms/order/search/v3?garage_id=3',
  ],
  [
    'sends days in the garage’s time zone where the backend expects it',
    () => garages.getOrderSearch({ ...day, external_order_id: '12/A' }),
    'GET oms/order/search/history?garage_id=3&page=0&include_invoice=true&external_order_id=12%2FA&date_from=2024-03-05T00:00:00&date_to=2024-03-05T23:59:59',
  ],
  [
    'sends dates in UTC together with the exact beginning and end of the garage’s days',
    () => garages.getGarageExpensesV2(3, { ...day, vendor_ids: [8], expense_status: 'PAID' }),
    'GET oms/expense/v2?garage_id=3&date_from=2024-03-04&date_to=2024-03-05&time_from=2024-03-04T18:30:00&time_to=2024-03-05T18:29:59&vendor_ids=8&expense_status=PAID',
  ],
  [
    'encodes a reason, so that it can’t change the request',
    () => garages.orderVoidInvoice(3, 9, 'Wrong part & price? #2 50%+'),
    'GET oms/invoice/void?cancel_reason=Wrong%20part%20%26%20price%3F%20%232%2050%25%2B&garage_id=3&order_id=9',
  ],
  [
    'encodes a job card number, so that it can’t change the path',
    () => new BayService().manualAssignBay(1, 2, '../9'),
    'POST token/bay/assign/1/2/..%2F9',
  ],
  [
    'sends the sorting of the stock together with its direction',
    () => garages.getStockMasterV2(3, { inventory_sort_by: 'INVENTORY_COUNT', manufacturer_ids: [6], is_below_threshold: false }),
    'GET oms/stock/v2?garage_id=3&inventory_sort_by=INVENTORY_COUNT&sort_isDescending=false&is_manufacturer=true&manufacturer_ids=6',
  ],
  [
    'sends an empty list of ids, since without the list all parts would be returned',
    () => garages.getPartsByIds([]),
    'GET oms/part/all?part_ids=',
  ],
  [
    'sends a discount code with a status only if its id is set, too',
    () => garages.updateOrderWithStatus({ status: 'CANCELLED', discount_code: 'DIWALI' }, 9),
    'PUT oms/order/9?is_notification_required=false',
  ],
  [
    'exports sales receipts with their own path',
    () => garages.getTallyExport(3, '2024-03-05', '2024-03-05', 'SALES_RECEIPT'),
    `POST oms/tally/receipt?garage_id=3&${DAY_IN_UTC}`,
  ],
  [
    'sends all options of a report in the URL of a GET request',
    () => reports.generateReport('SALES_REPORT', { from: '2024-03-05', to: '2024-03-05', group_by: 'day', is_price: false }),
    `GET analytics/stock_report/sales/garage/3/v1?group_by=day&${DAY_IN_UTC}&is_price=false`,
  ],
])('%s', async (_, sendRequest, expected) => {
  await sendRequest();
  expect(request.mock.calls.map(([verb, address]) => `${verb} ${address}`)).toEqual([expected]);
});

it('requests the brands and models for the garage’s type of vehicle', async () => {
  garage.type = 'BIKE';
  await garages.getAllBrand();
  expect(request.mock.lastCall![1]).toBe('user/vehicle/brand/bike/all?garage_id=3&country_code=IN');
  await garages.getAllBikeModels();
  expect(request.mock.lastCall![1]).toBe('user/vehicle/model/bike/all');
});

const order: OrderRequest = {
  order_type: 'REPAIR_ORDER',
  garage_id: 3,
  customer_id: 5,
  total_invoice_amount: 0,
  parts_break_up: [],
  services_break_up: [],
  estimated_delivery_time: '2024-03-05T10:00:00+01:00',
  order_fulfilment_date: '',
};

it('sends the same times at a second attempt and doesn’t change the order that was passed', async () => {
  const before = structuredClone(order);
  request.mockRejectedValueOnce(new Error('refused'));
  await expect(garages.createOrder(order)).rejects.toThrow('refused');
  await garages.createOrder(order);
  const [first, second] = request.mock.calls.map(([, , body]) => body);
  const times = { estimated_delivery_time: '2024-03-05T04:30:00', order_fulfilment_date: null };
  expect(first).toEqual({ ...before, ...times, parts_ids: [], service_ids: [] });
  expect(second).toEqual(first);
  expect(order).toEqual(before);
  expect(first).not.toHaveProperty('purchase_date');
});

it('sends null for values that were removed from a vehicle', async () => {
  await garages.updateUserVehicle(5, {
    reg_number: 'A1',
    vin_number: '',
    rc_images: undefined,
    insurance_expiry_date: '2024-03-05T00:00:00',
  });
  expect(request.mock.lastCall![2]).toEqual({
    reg_number: 'A1',
    vin_number: null,
    rc_images: null,
    insurance_expiry_date: '2024-03-04T18:30:00',
  });
});

it('combines the day of a payment with the current time in the garage', async () => {
  vi.useFakeTimers({ now: new Date('2024-03-09T20:00:00Z') }); // 01:30 of the next day in the garage's time zone
  const payment = { expense_id: 1, user_id: 7, amount: 10, payment_channel: 'CASH', transaction_status: 'SUCCESS' as const };
  await garages.addOutgoingPayment([{ ...payment, transaction_date: '2024-03-05' }]);
  expect(request.mock.lastCall![2]).toEqual([{ ...payment, transaction_date: '2024-03-04T20:00:00' }]);
});

it('repeats a payment with the same time after a lost response, and sends the next one with its own time', async () => {
  const payment = { expense_id: 1, user_id: 7, amount: 10, payment_channel: 'CASH', transaction_status: 'SUCCESS' as const };
  const times = [];
  for (const [time, isLost] of [
    ['20:00', true],
    ['20:01', false],
    ['20:02', false],
  ] as const) {
    vi.useFakeTimers({ now: new Date(`2024-03-05T${time}:00Z`) });
    if (isLost) request.mockRejectedValueOnce(new Error('no answer'));
    await garages.addOutgoingPayment([{ ...payment, transaction_date: '2024-03-05' }]).catch(() => undefined);
    times.push((request.mock.lastCall![2] as { transaction_date: string }[])[0]!.transaction_date.slice(11, 16));
  }
  expect(times).toEqual(['20:00', '20:00', '20:02']);
});

it('sends a CSV file unchanged', async () => {
  await new CsvService().uploadServicesCsv('YSxi', 'my services.csv');
  expect(request).toHaveBeenCalledWith('POST', 'oms/service/csv?file_name=my%20services.csv&garage_id=3', 'YSxi', undefined);
});

it.each([
  ['TAX_INPUT_REPORT', undefined, '2024-03-04T18:30:00', '2024-03-05T18:29:59'],
  ['VENDOR_LEDGER', undefined, '2024-03-05T00:00:00', '2024-03-05T23:59:59'],
  ['CANCELLED_ORDERS_REPORT', undefined, '2024-03-05T00:00:00', '2024-03-05T23:59:59'],
  ['CANCELLED_ORDERS_REPORT', [3, 4], '2024-03-04T18:30:00', '2024-03-05T23:59:59'],
] as const)('requests %s for the garages %j with the times that the backend expects', async (type, garage_ids, from, to) => {
  await reports.generateReport(type, { from: '2024-03-05', to: '2024-03-05', garage_ids });
  expect(request.mock.lastCall![2]).toEqual({ garage_id: 3, garage_ids, from, to });
});
