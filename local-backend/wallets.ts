import type { PointsReason } from '#backend/discounts';
import { round } from '#rules/money/rounding';
import { page, type Requests } from './engine/answers';
import { add, change, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among } from './engine/filters';
import { search } from './engine/search';
import { kind, numbers, texts, type RecordOf } from './engine/records';
import { endLapsed, giveBack, spend } from './lapsing-points';
import { order, type Order } from './records/orders';

/** The points of a customer; one is worth one unit of the garage's currency. */
const wallet = kind('wallet', 'loyalty_id', {}, numbers('customer_id point_balance'));
const movement = kind(
  'wallet movement',
  'transaction_log_id',
  {},
  { ...numbers('loyalty_id customer_id vehicle_id external_order_id balance_used'), ...texts('transaction_type reason') },
);

type Wallet = RecordOf<typeof wallet>;
type About = Pick<Order, 'customer_id' | 'user_car_id' | 'external_order_id'>;

/** Changes a wallet, and notes why. */
function move(call: Call, known: Wallet, one: About, points: number, more: { reason?: PointsReason; created_at?: string } = {}): Wallet {
  const point_balance = round((known.point_balance ?? 0) + points);
  if (point_balance < 0) throw new Refusal('There are not enough points in the wallet');
  const { loyalty_id, customer_id } = known;
  const { user_car_id: vehicle_id, external_order_id } = one;
  const transaction_type = points > 0 ? 'CREDIT' : 'DEBIT';
  const about = { loyalty_id, customer_id, vehicle_id, external_order_id, ...more };
  add(call, movement, { ...about, transaction_type, balance_used: Math.abs(points) });
  return change(call, wallet, known, { point_balance });
}

/** The wallet without what has lapsed by now: nothing else looks after that. */
function upToDate(call: Call, known: Wallet): Wallet {
  const here = { ...call, garage_ids: [known.garage_id!] };
  return endLapsed(here, known.customer_id).reduce(
    (one, { order_id = 0, points, created_at }) =>
      move(here, one, call.store.get(order, order_id) ?? {}, -points, { reason: 'LAPSED', created_at }),
    known,
  );
}

function walletOf(call: Call, customer_id?: number): Wallet | undefined {
  const [known] = call.store.all(wallet, { customer_id });
  return known && upToDate(call, known);
}
export const balanceOf = (call: Call, customer_id?: number): number => walletOf(call, customer_id)?.point_balance ?? 0;

/** Gives a customer points (above 0) or takes them for an order. */
export function movePoints(call: Call, one: About, points: number, reason?: PointsReason): void {
  const { customer_id } = one;
  if (points) move(call, walletOf(call, customer_id) ?? add(call, wallet, { customer_id, point_balance: 0 }), one, points, { reason });
}

/** An order is paid with points, or gives some of them back (below 0). */
export function payPoints(call: Call, one: Order, points: number): void {
  movePoints(call, one, -points);
  if (points > 0) spend(call, one, points);
  else giveBack(call, one, -points);
}

const found = search(wallet, { customer_id: among('customer_id'), loyalty_id: among('loyalty_id') });
const current = (call: Call) => found(call).map((known) => upToDate(call, known));
const movements = search(movement, {
  customer_id: among('customer_id'),
  loyalty_id: among('loyalty_id'),
  transaction_type: among('transaction_type'),
});

export const wallets: Requests = {
  'GET loyalty/loyalty': (call) => ({ loyalty_response: current(call) }),
  'GET loyalty/loyalty_transaction_log': page('loyalty_transaction_logs', (call) => {
    current(call);
    return movements(call);
  }),
};
