import { expect, it, test } from 'vitest';
import type { Order } from '#backend/orders';
import type { Payment } from '#backend/payments';
import {
  amountError,
  repeatedShares,
  dueOf,
  selectMore,
  isOverdue,
  isPaidBy,
  paymentsOf,
  stillDue,
  sumOf,
  toggleDue,
  withAmount,
  withOwn,
  writtenOff,
  type Due,
  type Shares,
} from './dues';

const owing = (...amounts: number[]): Due[] =>
  amounts.map((due, order_id) => ({ order_id, due, invoice_id: 100 + order_id, order: {} as Order }));
const amounts = (shares: Shares) => [...shares].map(([order_id, { amount }]) => [order_id, amount]);
const common = { payment_channel: 'CASH', transaction_date: '2026-12-24T10:00:00' };

it.each<[string, number[], Record<number, string>, number]>([
  ['full amounts', [100.1, 50.05], {}, 150.15],
  ['forty orders with ten cents each', Array<number>(40).fill(0.1), {}, 4],
  ['amounts that binary fractions cannot represent exactly', Array<number>(40).fill(1180.35), {}, 47214],
  ['a part of one order', [100, 200], { 1: '49.99' }, 149.99],
  ['nothing for one order', [100, 200], { 0: '0' }, 200],
  ['fractions of a cent', [100, 100], { 0: '10.004', 1: '10.005' }, 20.01],
  ['amounts that are too high or negative', [100, 200, 300], { 0: '100.01', 1: '-5' }, 300],
])('spreads a payment over orders: %s', (_, dues, typed, total) => {
  const list = owing(...dues);
  let shares = selectMore(new Map(), list);
  for (const [order_id, amount] of Object.entries(typed)) shares = withAmount(shares, list[Number(order_id)]!, amount);
  const payments = paymentsOf(shares, list, common);
  expect(sumOf([...shares.values()].map(({ amount }) => amount))).toBe(total);
  expect(payments.reduce((sum, { amount }) => sum + Math.round(amount * 100), 0)).toBe(Math.round(total * 100));
  expect(payments.every(({ amount, order_id, invoice_id }) => amount > 0 && invoice_id === 100 + order_id)).toBe(true);
});

test('allows at most fifty selected orders', () => {
  const list = owing(...Array.from({ length: 120 }, (_, index) => index + 1));
  const chosen = selectMore(toggleDue(new Map(), list[70]!), list);
  expect(amounts(chosen).slice(0, 2)).toEqual([
    [70, 71],
    [0, 1],
  ]);
  expect(chosen.size).toBe(50);
  expect(withAmount(chosen, list[60]!, '5')).toBe(chosen);
  expect(toggleDue(chosen, list[0]!).size).toBe(49);
});

test('selects an order when an amount is typed, and keeps the same payment until the amount changes', () => {
  const [due] = owing(100) as [Due];
  expect(amounts(withAmount(new Map(), due, '0.'))).toEqual([]);
  const typed = withAmount(new Map(), due, '40');
  const send = (shares: Shares) => paymentsOf(shares, [due], common)[0]!;
  expect(send(typed)).toEqual(send(typed));
  expect(send(withAmount(typed, due, '50')).uuid).not.toBe(send(typed).uuid);
  expect([amountError('100', 100), amountError('100.01', 100), amountError('-1', 100)]).toEqual([
    undefined,
    'Amount paid cannot be greater than due amount',
    'Paid amount cannot be negative',
  ]);
});

test('writes off what is left of an order if it is less than 1', () => {
  const list = owing(100, 100, 100, 100.1);
  let shares = selectMore(new Map(), list);
  for (const [index, amount] of ['99.01', '99', '99.9'].entries()) shares = withAmount(shares, list[index]!, amount);
  expect(writtenOff(shares, list)).toBe(1.09);
  const unpaid = { split_bill_enabled: true, invoice_id: 5, insurance_invoice_id: 6, insurance_invoice: { total: 400 } } as Order;
  expect(writtenOff(shares, [{ ...list[0]!, order: unpaid }])).toBe(0);
});

test('repeats a payment only if enough is left after the first one and nobody else has paid', () => {
  const chosen = withAmount(withAmount(selectMore(new Map(), owing(100, 100, 100, 100)), owing(100)[0]!, '40'), owing(0, 100)[1]!, '60.01');
  const stored = [0, 1, 2].map((order_id) => ({ order_id, amount: 40 }));
  const latest = owing(60, 60, 10, 100);
  const again = stillDue(repeatedShares(chosen, stored, latest), latest);
  expect(amounts(again)).toEqual([
    [0, '40'],
    [3, 100],
  ]);
  expect(again.get(0)!.uuid).not.toBe(chosen.get(0)!.uuid);
});

test('deselects an order that a colleague has recorded a payment for', () => {
  const shares = selectMore(new Map(), owing(100, 200, 300));
  expect([...stillDue(shares, owing(100, 150)).keys()]).toEqual([0]);
});

test('keeps the selection if a payment from this page was stored without a response', () => {
  const [due] = owing(1000) as [Due];
  const chosen = withAmount(new Map(), due, '300');
  const [payment] = paymentsOf(chosen, [due], common) as [Payment];
  const latest = withOwn(withOwn(due, [payment]), [payment]);
  expect(latest).toMatchObject({ due: 700, own: 300 });
  expect(stillDue(chosen, [latest])).toEqual(chosen);
  expect(amounts(stillDue(toggleDue(new Map(), latest), [latest]))).toEqual([[0, 700]]);
  expect(stillDue(chosen, [{ ...latest, due: 600 }]).size).toBe(0);
  expect([300, 999, 999.5].map((amount) => isPaidBy([{ ...payment, amount }], chosen))).toEqual([false, false, true]);
});

test('calculates what each side of a split bill owes for its own invoice', () => {
  const order = {
    order_id: 1,
    split_bill_enabled: true,
    invoice_id: 5,
    insurance_invoice_id: 6,
    invoice_number: 3,
    insurance_invoice_number: 4,
    invoice: { total: 100.1, created_at: 'a' },
    insurance_invoice: { total: 400, created_at: 'b' },
    payments: [{ amount: 50, invoice_id: 5 }],
  } as unknown as Order;
  expect(dueOf(order, 'CUSTOMER')).toMatchObject({ due: 50.1, invoice_id: 5, billed_as: { number: 3 }, billed_at: 'a' });
  expect(dueOf(order, 'INSURANCE')).toMatchObject({ due: 400, invoice_id: 6, billed_as: { number: 4 }, billed_at: 'b' });
});

it.each([
  ['30 days and 23 hours', '2026-01-01T10:00:00', '2026-02-01T09:00:00', 30, false],
  ['31 days', '2026-01-01T10:00:00', '2026-02-01T10:00:00', 30, true],
  ['no days agreed', '2026-01-01T10:00:00', '2026-02-01T10:00:00', 0, false],
])('an invoice is overdue after more full days than agreed: %s', (_, billed_at, now, duration, expected) => {
  const due: Due = { ...owing(1)[0]!, billed_at };
  expect(isOverdue(due, { enabled: true, duration }, now, 'Asia/Kolkata')).toBe(expected);
  expect(isOverdue(due, { enabled: false, duration }, now, 'Asia/Kolkata')).toBe(false);
});
