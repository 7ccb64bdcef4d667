import { expect, it } from 'vitest';
import { refillOf } from './refill';

it.each([
  [{ running_stock: 2, capacity: 10 }, 8],
  [{ running_stock: -3, capacity: 10 }, 13],
  [{ running_stock: 0.1, capacity: 0.8 }, 0.7],
  [{ running_stock: 10, capacity: 10 }, undefined],
  [{ running_stock: 12, capacity: 10 }, undefined],
  [{ running_stock: -3, capacity: 0 }, undefined],
  [{ running_stock: 2 }, undefined],
])('the stock %j lacks %s to its maximum', (entry, quantity) => {
  expect(refillOf(entry)).toBe(quantity);
});
