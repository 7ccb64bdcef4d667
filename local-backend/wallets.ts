import type { PointsReason } from '#backend/discounts';
import { round } from '#rules/money/rounding';
import { page, type Requests } from './engine/answers';
import { add, change, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among } from './engine/filters';
import { search } from './engine/search';
import { defineRecord, numbers, texts, type RecordOf } from './engine/records';
import { removeLapsed, giveBack, spend } from './lapsing-points';
import { Order } from './records/orders';

/** A customer's points. One point is worth one unit of the garage's currency. */
const Wallet = defineRecord('wallet', 'loyalty_id', {}, numbers('customer_id point_balance'));
const Movement = defineRecord(
  'wallet movement',
  'transaction_log_id',
  {},
  { ...numbers('loyalty_id customer_id vehicle_id external_order_id balance_used'), ...texts('transaction_type reason') },
);

type Wallet = RecordOf<typeof Wallet>;
type OrderDetails = Pick<Order, 'customer_id' | 'user_car_id' | 'external_order_id'>;

/** Changes the balance and stores the reason. */
function move(
  call: Call,
  wallet: Wallet,
  order: OrderDetails,
  points: number,
  more: { reason?: PointsReason; created_at?: string } = {},
): Wallet {
  const point_balance = round((wallet.point_balance ?? 0) + points);
  if (point_balance < 0) throw new Refusal("There aren't enough points in the wallet");
  const { loyalty_id, customer_id } = wallet;
  const { user_car_id: vehicle_id, external_order_id } = order;
  const transaction_type = points > 0 ? 'CREDIT' : 'DEBIT';
  const details = { loyalty_id, customer_id, vehicle_id, external_order_id, ...more };
  add(call, Movement, { ...details, transaction_type, balance_used: Math.abs(points) });
  return change(call, Wallet, wallet, { point_balance });
}

/** The wallet without lapsed points, which are only removed here. */
function upToDate(call: Call, wallet: Wallet): Wallet {
  const walletCall = { ...call, garage_ids: [wallet.garage_id!] };
  return removeLapsed(walletCall, wallet.customer_id).reduce(
    (item, { order_id = 0, points, created_at }) =>
      move(walletCall, item, call.store.get(Order, order_id) ?? {}, -points, { reason: 'LAPSED', created_at }),
    wallet,
  );
}

function walletOf(call: Call, customer_id?: number): Wallet | undefined {
  const [existing] = call.store.all(Wallet, { customer_id });
  return existing && upToDate(call, existing);
}
export const balanceOf = (call: Call, customer_id?: number): number => walletOf(call, customer_id)?.point_balance ?? 0;

/** Adds points to a customer's wallet, or removes them if `points` is negative. */
export function movePoints(call: Call, details: OrderDetails, points: number, reason?: PointsReason): void {
  const { customer_id } = details;
  if (points) move(call, walletOf(call, customer_id) ?? add(call, Wallet, { customer_id, point_balance: 0 }), details, points, { reason });
}

/** Pays an order with points, or refunds them if `points` is negative. */
export function payPoints(call: Call, order: Order, points: number): void {
  movePoints(call, order, -points);
  if (points > 0) spend(call, order, points);
  else giveBack(call, order, -points);
}

const findWallets = search(Wallet, { customer_id: among('customer_id'), loyalty_id: among('loyalty_id') });
const currentWallets = (call: Call) => findWallets(call).map((wallet) => upToDate(call, wallet));
const movements = search(Movement, {
  customer_id: among('customer_id'),
  loyalty_id: among('loyalty_id'),
  transaction_type: among('transaction_type'),
});

export const wallets: Requests = {
  'GET loyalty/loyalty': (call) => ({ loyalty_response: currentWallets(call) }),
  'GET loyalty/loyalty_transaction_log': page('loyalty_transaction_logs', (call) => {
    // adds the movements of points that have lapsed since
    currentWallets(call);
    return movements(call);
  }),
};
