import { expect, it } from 'vitest';
import type { OrderRequest } from '#backend/orders';
import { isTakenOff } from './proposals';

const order = (services: number, parts = 0) =>
  ({
    services_break_up: Array.from({ length: services }, () => ({ service_id: 1 })),
    parts_break_up: Array.from({ length: parts }, () => ({ part_id: 1 })),
  }) as unknown as OrderRequest;

it.each([
  ['its only line', order(1), order(0, 1), true],
  ['one of two, where a package has brought the other', order(2), order(1), true],
  ['none in the end: it was put in again', order(1), order(1), false],
  ['none of its lines, but one of a part with the same number', order(1, 2), order(1, 1), false],
])('an order that has lost %s', (_, before, now, isGone) =>
  expect(isTakenOff({ item_id: 1, item_type: 'SERVICE' }, before, now)).toBe(isGone),
);
