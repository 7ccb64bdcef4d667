import { expect, it } from 'vitest';
import type { OrderRequest } from '#backend/orders';
import { isRemoved } from './proposals';

const order = (services: number, parts = 0) =>
  ({
    services_break_up: Array.from({ length: services }, () => ({ service_id: 1 })),
    parts_break_up: Array.from({ length: parts }, () => ({ part_id: 1 })),
  }) as unknown as OrderRequest;

it.each([
  ['its only line is gone', order(1), order(0, 1), true],
  ['one of two lines is gone, and the other is from a package', order(2), order(1), true],
  ['it was removed and added again', order(1), order(1), false],
  ['a part with the same id is gone', order(1, 2), order(1, 1), false],
])('recognizes whether a proposed service was removed: %s', (_, before, now, isGone) =>
  expect(isRemoved({ item_id: 1, item_type: 'SERVICE' }, before, now)).toBe(isGone),
);
