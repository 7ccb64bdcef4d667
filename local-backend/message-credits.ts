import { randomUUID } from 'node:crypto';
import { round } from '#rules/money/rounding';
import { Garage } from './engine/accounts';
import type { Requests } from './engine/answers';
import { add, garageOf, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { flag, ignored, defineRecord, number, numbers, read, text, type RecordOf } from './engine/records';
import type { Store } from './engine/store';

/** The price of a message by country, in the country's currency. */
const PRICES = new Map([
  ['AE', 0.12],
  ['GB', 0.04],
  ['IN', 0.05],
  ['SA', 0.11],
  ['USA', 0.02],
]);

const Purchase = defineRecord('message purchase', 'id', {}, { vm_reference_number: text, ...numbers('amount quantity'), is_paid: flag });
type Purchase = RecordOf<typeof Purchase>;

function priceIn(country = '') {
  const per_sms_cost = PRICES.get(country);
  if (!per_sms_cost) throw new Refusal('Price not found for your region, please contact Velmora support to continue');
  return { per_sms_cost, stripe_price_id: `price_sms_${country}` };
}

/** Creates an unpaid purchase. The credits are added when it is paid, which needs no more than its reference. */
function startPurchase(call: Call) {
  const members = { amount: number, stripe_price_id: text, ...ignored('type provider') };
  const { amount = 0, stripe_price_id } = read(members, call.body);
  const price = priceIn(garageOf(call).country_code);
  const quantity = Math.round(amount / price.per_sms_cost);
  const matchesPrice = quantity > 0 && round(quantity * price.per_sms_cost) === round(amount);
  if (!matchesPrice || stripe_price_id !== price.stripe_price_id)
    throw new Refusal('The price of messages has changed. Please open the page again.');
  const { vm_reference_number } = add(call, Purchase, { vm_reference_number: randomUUID(), amount, quantity });
  return { vm_reference_number };
}

export const purchaseOf = (store: Store, vm_reference_number: string): Purchase | undefined =>
  store.all(Purchase, { vm_reference_number })[0];

/** Adds the credits of a purchase, but only once if the user presses the button several times. */
export function payPurchase(store: Store, purchase: Purchase): void {
  if (purchase.is_paid) return;
  const buyer = store.get(Garage, purchase.garage_id!)!;
  store.save(Purchase, { ...purchase, is_paid: true });
  store.save(Garage, { ...buyer, message_credits: (buyer.message_credits ?? 0) + purchase.quantity! });
}

export const messageCredits: Requests = {
  'GET ledger/sms_price': ({ query }) => priceIn(query['countryCode']),
  'POST ledger/sms_purchase/initiate_stripe_payment': startPurchase,
};
