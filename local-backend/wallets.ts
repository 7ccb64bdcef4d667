import { round } from '#rules/money/rounding';
import { page, type Requests } from './engine/answers';
import { add, change, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, search } from './engine/filters';
import { kind, numbers, text } from './engine/records';
import type { Order } from './records/orders';

/** The points of a customer; one is worth one unit of the garage's currency. */
const wallet = kind('wallet', 'loyalty_id', {}, numbers('customer_id point_balance'));
const movement = kind(
  'wallet movement',
  'transaction_log_id',
  {},
  { ...numbers('loyalty_id customer_id vehicle_id external_order_id balance_used'), transaction_type: text },
);

/** Gives a customer points (above 0) or takes them for an order. */
export function movePoints(call: Call, { customer_id, user_car_id: vehicle_id, external_order_id }: Order, points: number): void {
  if (!points) return;
  const known = call.store.all(wallet, { customer_id })[0] ?? add(call, wallet, { customer_id, point_balance: 0 });
  const point_balance = round((known.point_balance ?? 0) + points);
  if (point_balance < 0) throw new Refusal('There are not enough points in the wallet');
  change(call, wallet, known, { point_balance });
  const transaction_type = points > 0 ? 'CREDIT' : 'DEBIT';
  const about = { loyalty_id: known.loyalty_id, customer_id, vehicle_id, external_order_id };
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
