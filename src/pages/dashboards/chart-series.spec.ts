import { expect, it } from 'vitest';
import { mapExpenseChartData, mapOrderAndIncomeChartData } from './chart-series';

it.each([
  ['days', ['01-02-2024', '31-01-2024', '28-12-2023'], ['28-12-2023', '31-01-2024', '01-02-2024']],
  ['months', ['2024-02', '2023-11', '2024-01'], ['2023-11', '2024-01', '2024-02']],
  ['garages', ['444', '1021', '97'], ['97', '444', '1021']],
])('sorts the bars of %s', (_, keys, drawn) => {
  const bars = mapOrderAndIncomeChartData(Object.fromEntries(keys.map((key, index) => [key, { 1: index, 2: 0.5 }])));
  expect(bars).toEqual(drawn.map((key) => ({ key, value: keys.indexOf(key) + 0.5 })));
});

it('rounds sums to cents', () => {
  expect(mapOrderAndIncomeChartData({ 1: { a: 0.1, b: 0.2 } })).toEqual([{ key: '1', value: 0.3 }]);
  expect(mapExpenseChartData({ 1: { a: { total_expense: 10.05 }, b: {}, c: { total_expense: 0.1 } }, 2: {} })).toEqual([
    { key: '1', value: 10.15 },
    { key: '2', value: 0 },
  ]);
});
