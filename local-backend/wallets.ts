import type { CashbackReason } from '#backend/discounts';
import { round } from '#rules/money/rounding';
import { page, type Requests } from './engine/answers';
import { add, change, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among } from './engine/filters';
import { search } from './engine/search';
import { kind, numbers, texts } from './engine/records';
import type { Order } from './records/orders';

/** The points of a customer; one is worth one unit of the garage's currency. */
const wallet = kind('wallet', 'loyalty_id', {}, numbers('customer_id point_balance'));
const movement = kind(
  'wallet movement',
  'transaction_log_id',
  {},
  { ...numbers('loyalty_id customer_id vehicle_id external_order_id balance_used'), ...texts('transaction_type reason') },
);

const walletOf = ({ store }: Call, customer_id?: number) => store.all(wallet, { customer_id })[0];
export const balanceOf = (call: Call, customer_id?: number): number => walletOf(call, customer_id)?.point_balance ?? 0;

/** Gives a customer points (above 0) or takes them for an order. */
export function movePoints(call: Call, one: Order, points: number, reason?: CashbackReason): void {
  if (!points) return;
  const { customer_id, user_car_id: vehicle_id, external_order_id } = one;
  const known = walletOf(call, customer_id) ?? add(call, wallet, { customer_id, point_balance: 0 });
  const point_balance = round((known.point_balance ?? 0) + points);
  if (point_balance < 0) throw new Refusal('There are not enough points in the wallet');
  change(call, wallet, known, { point_balance });
  const transaction_type = points > 0 ? 'CREDIT' : 'DEBIT';
  const about = { loyalty_id: known.loyalty_id, customer_id, vehicle_id, external_order_id, reason };
  add(call, movement, { ...about, transaction_type, balance_used: Math.abs(points) });
}

export const wallets: Requests = {
  'GET loyalty/loyalty': (call) => ({ loyalty_response: search(wallet, { customer_id: among('customer_id') })(call) }),
  'GET loyalty/loyalty_transaction_log': page(
    'loyalty_transaction_logs',
    search(movement, {
      customer_id: among('customer_id'),
      loyalty_id: among('loyalty_id'),
      transaction_type: among('transaction_type'),
    }),
  ),
};
