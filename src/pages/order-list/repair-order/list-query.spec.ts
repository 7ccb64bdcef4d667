import { expect, it } from 'vitest';
import { firstFilter, narrowing } from './list-query';

const today = '2024-02-10';

it('opens finished orders on this month, all others on whatever day', () => {
  const thisMonth = { day: 'THIS_MONTH', range_values: { from: '2024-02-01', to: '2024-02-29' } };
  expect(firstFilter(['PAYMENT_DONE', 'COMPLETED'], today)).toMatchObject({ ...thisMonth, status: ['PAYMENT_DONE', 'COMPLETED'] });
  expect(firstFilter(['CREATED'], today)).toMatchObject({ day: '', range_values: { from: '', to: '' }, status: ['CREATED'] });
  expect(firstFilter([], today)).toMatchObject({
    day: '',
    status: expect.arrayContaining(['CREATED', 'COMPLETED', 'CANCELLED']) as unknown,
  });
});

it('is titled by the statuses that narrow it', () => {
  expect(narrowing(firstFilter([], today).status)).toEqual([]);
  expect(narrowing(['PAYMENT_DONE', 'COMPLETED'])).toEqual(['PAYMENT_DONE', 'COMPLETED']);
});
