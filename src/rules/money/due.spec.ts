import { expect, it } from 'vitest';
import {
  dueAmounts,
  dueOfSide,
  isBeforeTax,
  refundableOfSide,
  splitRefund,
  paymentsOfSide,
  splitPoints,
  sumDues,
  type OrderDue,
  type PaidAmount,
} from './due';

const paid = (...amounts: number[]): PaidAmount[] => amounts.map((amount) => ({ amount }));

it.each<[string, OrderDue, PaidAmount[] | undefined, object]>([
  ['nothing paid', { total_invoice_amount: 1000 }, [], { total: 1000, discount: 0, paid: 0, due: 1000 }],
  ['an advance partly returned', { total_invoice_amount: 200 }, paid(100, -30), { paid: 70, due: 130 }],
  [
    'returned goods',
    { total_invoice_amount: 1000 },
    [...paid(500, 300, -100), { amount: 200, order_return_id: 7 }],
    { paid: 700, due: 300 },
  ],
  [
    'a discounted invoice',
    { total_invoice_amount: 1162, discount: 100, invoice: { adjustment: 0 } },
    [],
    { total: 1162, discount: 100, due: 1062 },
  ],
  ['an adjustment', { total_invoice_amount: 1000, invoice: { adjustment: 5, discount: 15 } }, [], { total: 1005, discount: 15, due: 990 }],
  ['one discount, not both', { total_invoice_amount: 100, discount: 10, invoice: { discount: 15 } }, [], { due: 90 }],
  [
    'the sum of a list',
    { total_invoice_amount: 1000, discount: 100, paid_amount: 500, invoice: { adjustment: 50 } },
    undefined,
    { due: 450 },
  ],
  ['a cancelled order', { total_invoice_amount: 1086.63, order_status: 'CANCELLED' }, paid(916.62), { due: 0, overpaid: 916.62 }],
  [
    'a cancelled order whose goods had come back',
    { total_invoice_amount: 1000, order_status: 'CANCELLED' },
    [...paid(1000), { amount: -400, order_return_id: 7 }],
    { due: 0, overpaid: 600 },
  ],
  ['binary fractions', { total_invoice_amount: 100.1 }, paid(50), { due: 50.1 }],
])('calculates what is due: %s', (_, order, payments, amounts) => expect(dueAmounts(order, payments)).toMatchObject(amounts));

it.each<[string, number, number, boolean]>([
  ['before tax', 100, 18, true],
  ['without tax', 100, 0, false],
  ['none', 0, 18, false],
])('knows whether a discount was taken off before tax: %s', (_, discount, total_value, expected) => {
  const services_break_up = [{ unit_price: 1000, quantity: 1, tax_category: { total_value } }];
  expect(isBeforeTax({ discount, services_break_up })).toBe(expected);
});

it('does not use an overpaid bill to pay for another one', () => {
  const bills = [{ due: 590 }, { due: -944.63 }, { due: 236, overpaid: 177 }, { due: 0, overpaid: 530 }];
  expect(sumDues(bills)).toEqual({ due: 826, overpaid: 1651.63 });
});

it('gives each side of a split bill its payments', () => {
  const payments = [{ amount: 10 }, { amount: 20, invoice_id: 1 }, { amount: 40, invoice_id: '2' }];
  const sums = (insuranceInvoice: number | null) =>
    (['CUSTOMER', 'INSURANCE'] as const).map((side) => dueAmounts({}, paymentsOfSide(payments, side, insuranceInvoice)).paid);
  expect(sums(2)).toEqual([30, 40]);
  expect(sums(null)).toEqual([70, 0]);
});

it('charges each side of a split bill with its own invoice', () => {
  const order = {
    total_invoice_amount: 800,
    invoice_id: 1,
    insurance_invoice_id: 2,
    invoice: { total: 300 },
    insurance_invoice: { total: 500 },
  };
  const payments = [{ amount: 100, invoice_id: 1 }];
  const due = (split_bill_enabled: boolean) =>
    (['CUSTOMER', 'INSURANCE'] as const).map((side) => dueOfSide({ ...order, split_bill_enabled }, payments, side).due);
  expect([due(true), due(false)]).toEqual([
    [200, 500],
    [700, 700],
  ]);
});

it.each([
  ['a part of the money', 20, { money: 20, points: 0 }],
  ['all the money and some points', 90, { money: 62, points: 28 }],
  ['everything', 162, { money: 62, points: 100 }],
])('refunds points as points, never as money: %s', (_, amount, expected) => {
  const payments = [
    { amount: 180 },
    { amount: 100, payment_channel: 'LOYALTY_POINT' },
    { amount: -118, payment_channel: 'CASH', order_return_id: 7 },
  ];
  const kept = refundableOfSide({}, payments, 'CUSTOMER');
  expect(kept).toEqual({ money: 62, points: 100, total: 162 });
  expect(splitRefund(amount, kept)).toEqual(expected);
});

it.each([
  ['all points', 100, { lasting: 70, lapsed: 30 }],
  ['most of the points', 80, { lasting: 70, lapsed: 10 }],
  ['fewer points than can still be spent', 40, { lasting: 40, lapsed: 0 }],
])('refunds expired points last: %s', (_, points, expected) => expect(splitPoints(points, { points: 100 }, 30)).toEqual(expected));

it.each([
  ['nobody has paid', 0, 0, 1180, 0],
  ['the customer has paid a previous share of 590', 590, 0, 1180, 590],
  ['the insurer has paid, too', 590, 1180, 0, 590],
  ['the insurer has paid a part', 0, 200, 980, 0],
])('keeps the sides of a split bill separate: %s', (_, customer, insurer, due, overpaid) => {
  const order = {
    total_invoice_amount: 1180,
    split_bill_enabled: true,
    invoice_id: 1,
    insurance_invoice_id: 2,
    invoice: { total: 0 },
    insurance_invoice: { total: 1180 },
  };
  const payments = [
    { amount: customer, invoice_id: 1 },
    { amount: insurer, invoice_id: 2 },
  ];
  const sums = { paid_amount: customer + insurer, paid_amount_customer: customer, paid_amount_insurance: insurer };
  const expected = { total: 1180, paid: customer + insurer, due, overpaid };
  expect(dueAmounts(order, payments)).toMatchObject(expected);
  expect(dueAmounts({ ...order, ...sums })).toMatchObject(expected);
});

it('charges each side of a reopened split bill for its share of what was added since', () => {
  const order = {
    total_invoice_amount: 7662,
    split_bill_enabled: true,
    invoice_id: 1,
    insurance_invoice_id: 2,
    invoice: { total: 2922 },
    insurance_invoice: { total: 3930, salvage_charge: 20, claim_charge: 10 },
    services_break_up: [{ quantity: 1, unit_price: 1062, insurance_percentage: 0 }],
    // three were billed, and two parts at 420, which the customer paid for, were removed
    parts_break_up: [{ quantity: 4, unit_price: 1650, insurance_percentage: 80 }],
    paid_amount: 6852,
    paid_amount_customer: 2922,
    paid_amount_insurance: 3930,
  };
  const dueIn = (order_status: string) => {
    const { due, overpaid } = dueAmounts({ ...order, order_status });
    return { due, overpaid };
  };
  // the customer owes 1062 + 1320 + 30, the insurer 5280 - 30
  expect(dueIn('VEHICLE_READY')).toEqual({ due: 1320, overpaid: 510 });
  expect(dueIn('PAYMENT_DONE')).toEqual({ due: 0, overpaid: 0 });
});
