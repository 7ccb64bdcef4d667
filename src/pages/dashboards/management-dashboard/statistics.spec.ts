import { expect, it, test } from 'vitest';
import { calculateAverageTicketValue, statsRequest, pickStats } from './statistics';

it.each([
  [500, 4, 125],
  [100, 3, 33.33],
  [500, 0, 0],
  [undefined, 4, 0],
  [-20, 4, 0],
])('the average of %s over %s orders is %s', (amount, count, value) => expect(calculateAverageTicketValue(amount, count)).toBe(value));

test('requests one kind of statistics and ignores the others in the response', () => {
  expect(statsRequest('income_statistics', ['2', '1'], { from: '2024-03-01', to: '2024-03-05' })).toEqual({
    garage_ids: ['2', '1'],
    date_from: '2024-03-01T00:00:00',
    date_to: '2024-03-05T23:59:59',
    income_statistics: true,
    expense_statistics: false,
    stock_statistics: false,
    order_counts: false,
    appointment_counts: true,
    notification_usage: true,
  });
  const notification_statistics = { sms: 3 };
  const [income_statistics, order_statistics] = [{ total_income: 5 }, { total_orders: 2 }];
  expect(pickStats('income_statistics', { income_statistics, notification_statistics })).toEqual({ income_statistics });
  expect(pickStats('order_counts', { order_statistics, notification_statistics })).toEqual({ order_statistics, notification_statistics });
  expect(pickStats('order_counts', { notification_statistics })).toEqual({});
});
