import { round } from '#rules/money/rounding';
import { add, change, type Call } from './engine/call';
import { defineRecord, numbers, times } from './engine/records';
import { utcNow } from './engine/times';

/** Points earned by an order that expire. All other points in a wallet never expire. */
const LapsingPoints = defineRecord('lapsing points', 'id', {}, { ...numbers('customer_id order_id points lapsed'), ...times('last_time') });
/** Points that an order was paid with. Without `last_time`, they never expire. */
const SpentPoints = defineRecord('spent points', 'id', {}, { ...numbers('order_id earned_by points'), ...times('last_time') });

interface Earned {
  customer_id?: number;
  order_id?: number;
  points: number;
  last_time?: string;
}
/** Stores until when the points can be spent, if they expire. */
export function earnLapsing(call: Call, earned: Earned): void {
  if (earned.last_time) add(call, LapsingPoints, earned);
}

const unspentPoints = ({ store }: Call, customer_id?: number) =>
  store
    .all(LapsingPoints, { customer_id })
    .filter(({ points }) => points)
    .sort((lapsing, other) => lapsing.last_time!.localeCompare(other.last_time!));

/**
 * Takes points from a wallet: first those earned by the order `earned_by`, then those that expire next, and finally those that never
 * expire.
 */
export function takePoints(call: Call, customer_id: number | undefined, points: number, earned_by?: number) {
  const unspent = unspentPoints(call, customer_id);
  const isOwn = ({ order_id }: { order_id?: number }) => !!earned_by && order_id === earned_by;
  let remaining = points;
  const portions = [...unspent.filter(isOwn), ...unspent.filter((item) => !isOwn(item))].flatMap((item) => {
    const amount = Math.min(remaining, item.points!);
    if (!amount) return [];
    remaining = round(remaining - amount);
    change(call, LapsingPoints, item, { points: round(item.points! - amount) });
    return { earned_by: item.order_id, last_time: item.last_time, points: amount };
  });
  return remaining ? [...portions, { points: remaining }] : portions;
}

export function spend(call: Call, { order_id, customer_id }: { order_id: number; customer_id?: number }, points: number): void {
  for (const portion of takePoints(call, customer_id, points)) add(call, SpentPoints, { order_id, ...portion });
}

/**
 * Returns points that an order was paid with to the wallet, with their expiry dates. Points that expire last are returned first, as if the
 * customer had paid with fewer points.
 */
export function giveBack(call: Call, { order_id, customer_id }: { order_id: number; customer_id?: number }, points: number): void {
  let remaining = points;
  const endOf = ({ last_time = '9999' }) => last_time;
  for (const spent of call.store.all(SpentPoints, { order_id }).sort((first, second) => endOf(second).localeCompare(endOf(first)))) {
    const { earned_by, last_time, points: spentPoints = 0 } = spent;
    const amount = Math.min(remaining, spentPoints);
    if (!amount) continue;
    remaining = round(remaining - amount);
    change(call, SpentPoints, spent, { points: round(spentPoints - amount) });
    earnLapsing(call, { customer_id, order_id: earned_by, points: amount, last_time });
  }
}

/** Removes expired points and returns them. */
export function removeLapsed(call: Call, customer_id?: number) {
  const expired = unspentPoints(call, customer_id).filter(({ last_time = '' }) => last_time < utcNow());
  return expired.map((item) => {
    const { order_id, points = 0, last_time = '', created_at = '' } = item;
    change(call, LapsingPoints, item, { points: 0, lapsed: points });
    // a refund may have returned the points after they had expired
    return { order_id, points, created_at: last_time > created_at ? last_time : created_at };
  });
}

/** How many of the points earned by an order have expired. */
export const lapsedOf = ({ store }: Call, order_id: number): number =>
  round(store.all(LapsingPoints, { order_id }).reduce((sum, { lapsed = 0 }) => sum + lapsed, 0));

/** How many of the points that an order was paid with have expired since. If they are refunded, the customer can't spend them. */
export const lapsedSpentPoints = ({ store }: Call, order_id: number): number => {
  const expired = store.all(SpentPoints, { order_id }).filter(({ last_time }) => last_time && last_time < utcNow());
  return round(expired.reduce((sum, { points = 0 }) => sum + points, 0));
};
