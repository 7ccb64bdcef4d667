import { round } from '#rules/money/rounding';
import { add, change, type Call } from './engine/call';
import { defineRecord, numbers, times } from './engine/records';
import { utcNow } from './engine/times';

/** Points that an order has earned, until they are spent or lapse. All others in a wallet have no end. */
const Lapsing = defineRecord('lapsing points', 'id', {}, { ...numbers('customer_id order_id points lapsed'), ...times('last_time') });
/** What an order was paid with. Without a last time these points have no end. */
const Spent = defineRecord('spent points', 'id', {}, { ...numbers('order_id earned_by points'), ...times('last_time') });

interface Earned {
  customer_id?: number;
  order_id?: number;
  points: number;
  last_time?: string;
}
/** Notes until when points can be spent, if they have an end. */
export function earnLapsing(call: Call, earned: Earned): void {
  if (earned.last_time) add(call, Lapsing, earned);
}

const leftOf = ({ store }: Call, customer_id?: number) =>
  store
    .all(Lapsing, { customer_id })
    .filter(({ points }) => points)
    .sort((lapsing, other) => lapsing.last_time!.localeCompare(other.last_time!));

/** Takes points that lapse first, but before them those that the order `earned_by` has earned. What they don't suffice for has no end. */
export function takeFirst(call: Call, customer_id: number | undefined, points: number, earned_by?: number) {
  const left = leftOf(call, customer_id);
  const isOwn = ({ order_id }: { order_id?: number }) => !!earned_by && order_id === earned_by;
  let rest = points;
  const taken = [...left.filter(isOwn), ...left.filter((item) => !isOwn(item))].flatMap((item) => {
    const some = Math.min(rest, item.points!);
    if (!some) return [];
    rest = round(rest - some);
    change(call, Lapsing, item, { points: round(item.points! - some) });
    return { earned_by: item.order_id, last_time: item.last_time, points: some };
  });
  return rest ? [...taken, { points: rest }] : taken;
}

export function spend(call: Call, { order_id, customer_id }: { order_id: number; customer_id?: number }, points: number): void {
  for (const some of takeFirst(call, customer_id, points)) add(call, Spent, { order_id, ...some });
}

/** Points that an order was paid with come back with their last day, the latest first: as if less had been paid. */
export function giveBack(call: Call, { order_id, customer_id }: { order_id: number; customer_id?: number }, points: number): void {
  let rest = points;
  const endOf = ({ last_time = '9999' }) => last_time;
  for (const spent of call.store.all(Spent, { order_id }).sort((some, others) => endOf(others).localeCompare(endOf(some)))) {
    const { earned_by, last_time, points: were = 0 } = spent;
    const some = Math.min(rest, were);
    if (!some) continue;
    rest = round(rest - some);
    change(call, Spent, spent, { points: round(were - some) });
    earnLapsing(call, { customer_id, order_id: earned_by, points: some, last_time });
  }
}

/** Ends the points whose last day is over, and tells which. */
export function endLapsed(call: Call, customer_id?: number) {
  const over = leftOf(call, customer_id).filter(({ last_time = '' }) => last_time < utcNow());
  return over.map((item) => {
    const { order_id, points = 0, last_time = '', created_at = '' } = item;
    change(call, Lapsing, item, { points: 0, lapsed: points });
    // a payment may have given them back later than that
    return { order_id, points, created_at: last_time > created_at ? last_time : created_at };
  });
}

/** How many of the points that an order has earned have lapsed. */
export const lapsedOf = ({ store }: Call, order_id: number): number =>
  round(store.all(Lapsing, { order_id }).reduce((sum, { lapsed = 0 }) => sum + lapsed, 0));

/** How many of the points that an order was paid with have lapsed since: whoever gets them back can't spend them. */
export const lapsedPaidWith = ({ store }: Call, order_id: number): number => {
  const over = store.all(Spent, { order_id }).filter(({ last_time }) => last_time && last_time < utcNow());
  return round(over.reduce((sum, { points = 0 }) => sum + points, 0));
};
