import { expect, it } from 'vitest';
import { firstFilter, filteringStatuses } from './list-query';

const today = '2024-02-10';

it('first shows only the finished orders of this month, but other orders of any date', () => {
  const thisMonth = { day: 'THIS_MONTH', range_values: { from: '2024-02-01', to: '2024-02-29' } };
  expect(firstFilter(['PAYMENT_DONE', 'COMPLETED'], today)).toMatchObject({ ...thisMonth, status: ['PAYMENT_DONE', 'COMPLETED'] });
  expect(firstFilter(['CREATED'], today)).toMatchObject({ day: '', range_values: { from: '', to: '' }, status: ['CREATED'] });
  expect(firstFilter([], today)).toMatchObject({
    day: '',
    status: expect.arrayContaining(['CREATED', 'COMPLETED', 'CANCELLED']) as unknown,
  });
});

it('ignores the statuses in a title if they include all default ones', () => {
  expect(filteringStatuses(firstFilter([], today).status)).toEqual([]);
  expect(filteringStatuses(['PAYMENT_DONE', 'COMPLETED'])).toEqual(['PAYMENT_DONE', 'COMPLETED']);
});
