import { expect, it } from 'vitest';
import type { OrderStatus } from '#backend/value-types';
import { isDelayed } from './status';

const now = Date.parse('2025-12-23T12:00:00Z');

it.each<[string | undefined, OrderStatus[], boolean]>([
  ['2025-12-23T11:00:00', ['IN_PROGRESS'], true],
  ['2025-12-23T11:01:00', ['IN_PROGRESS'], false],
  ['2025-12-20T11:00:00', ['IN_PROGRESS', 'VEHICLE_READY'], false],
  ['2025-12-20T11:00:00', [], true],
  [undefined, ['CREATED'], false],
])('an order promised for %s is late in a list of %j: %s', (promised, listed, late) => expect(isDelayed(promised, listed, now)).toBe(late));
