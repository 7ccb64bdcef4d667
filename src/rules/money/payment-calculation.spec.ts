import { expect, it } from 'vitest';
import { calculatePayment, type Terms } from './payment-calculation';

const bill = (due: number, paid = 0) => ({ total: due + paid, discount: 0, due, paid });
const terms = (changes: Partial<Terms> = {}) => ({ isReturn: false, rate: 1, balance: 0, ...changes });
const points = { usesPoints: true };

it.each<[string, ReturnType<typeof calculatePayment>, object]>([
  ['all that is due', calculatePayment(bill(1062), {}, terms()), { amount: '1062.00', value: 1062, remainder: 0 }],
  ['a part', calculatePayment(bill(100), { amount: '95' }, terms()), { value: 95, remainder: 5 }],
  ['nothing for a paid order', calculatePayment(bill(-3, 50), {}, terms()), { amount: '0.00', value: 0 }],
  [
    'more points than needed',
    calculatePayment(bill(80), points, terms({ balance: 100 })),
    { points: 80, amount: '0.00', value: 0, remainder: 0 },
  ],
  ['points and money', calculatePayment(bill(150), points, terms({ balance: 100 })), { points: 100, amount: '50.00', remainder: 0 }],
  ['points and foreign money', calculatePayment(bill(150), points, terms({ balance: 100, rate: 4 })), { amount: '200.00', value: 50 }],
  ['a weak currency', calculatePayment(bill(25), {}, terms({ rate: 4 })), { amount: '100.00', value: 25 }],
  // 11.99 / 0.012 is 999.17
  ['a strong currency', calculatePayment(bill(999), {}, terms({ rate: 0.012 })), { amount: '11.99', value: 999, remainder: 0 }],
  ['a typed foreign amount', calculatePayment(bill(999), { amount: '6' }, terms({ rate: 0.012 })), { value: 500, remainder: 499 }],
  ['an advance to return', calculatePayment(bill(130, 70), {}, terms({ isReturn: true })), { amount: '70.00', value: 70 }],
  ['the overpaid amount', calculatePayment(bill(-910.66, 1028.66), {}, terms({ isReturn: true })), { amount: '910.66', value: 910.66 }],
  ['no more than was paid', calculatePayment(bill(-80, 50), {}, terms({ isReturn: true })), { amount: '50.00', value: 50 }],
])('calculates a payment: %s', (_, sum, expected) => expect(sum).toMatchObject(expected));
