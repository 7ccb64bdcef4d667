import { bodyList, deletes, page, type Requests } from './engine/answers';
import { add, change, find, once, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, textFit } from './engine/filters';
import { search } from './engine/search';
import { defineRecord, numbers, read, text, type RecordOf } from './engine/records';
import { checkOffer, offerError } from './price-limits';
import { Part, partView, Service, serviceView } from './records/catalogue';
import { Customer } from './records/customers';

/** What was agreed with a customer for a part or a service. */
const Price = defineRecord('customer price', 'id', {}, { ...numbers('customer_id item_id price'), item_type: text });
type Price = RecordOf<typeof Price>;
type Item = 'part' | 'service';

const agreed = search(Price, { customer_id: among('customer_id') });

/** The price of an item for the customer that the request names, if there is one. */
export function customerPrice(call: Call, item: Item, item_id: number): number | undefined {
  if (!call.query['customer_id']) return undefined;
  const prices = once(call, 'customer prices', () => new Map(agreed(call).map((one) => [`${one.item_type} ${one.item_id}`, one.price])));
  return prices.get(`${item} ${item_id}`);
}

interface Agreement {
  customer_id?: number;
  item_id?: number;
  price?: number;
}
/** The price, what was agreed before, and what others pay. */
function offerFor(call: Call, item_type: Item, { customer_id, item_id, price: amount }: Agreement) {
  const listed = item_type === 'part' ? find(call, Part, item_id).mrp : find(call, Service, item_id).price;
  const [existing] = call.store.all(Price, { customer_id, item_type, item_id });
  return [call, { price: amount }, { price: existing?.price ?? listed }, listed] as const;
}
/** Why the sender may not agree on this price. */
export const agreementError = (...agreement: Parameters<typeof offerFor>) => offerError(...offerFor(...agreement));

/** A second price for an item replaces the first. */
export function agreeOn(call: Call, item_type: Item, agreement: Agreement): Price {
  const { price: amount = 0 } = agreement;
  const { user_id: customer_id } = find(call, Customer, agreement.customer_id);
  const item_id = item_type === 'part' ? find(call, Part, agreement.item_id).part_id : find(call, Service, agreement.item_id).service_id;
  if (!(amount > 0 && Number.isFinite(amount))) throw new Refusal('A price must be greater than 0');
  checkOffer(...offerFor(call, item_type, { customer_id, item_id, price: amount }));
  const [existing] = call.store.all(Price, { customer_id, item_type, item_id });
  return existing ? change(call, Price, existing, { price: amount }) : add(call, Price, { customer_id, item_type, item_id, price: amount });
}

/** The part or service that an agreement is about, as long as the garage offers it. */
function offered(call: Call, { item_type, item_id = 0 }: Price) {
  const one = item_type === 'part' ? call.store.get(Part, item_id) : call.store.get(Service, item_id);
  return one?.active === false ? undefined : one;
}

function isSearched(call: Call, price: Price): boolean {
  const master = offered(call, price);
  if (!master) return false;
  const texts =
    'part_id' in master
      ? [partView(master, call).part_display_name, master.part_barcode, master.sku]
      : [serviceView(master).service_display_name];
  return !!textFit(call.query['search_string'] ?? '')(...texts);
}

function pricesOf(item: Item): Requests {
  const address = `oms/${item}_customer_price`;
  const prices = (call: Call) => agreed(call).filter((one) => one.item_type === item && isSearched(call, one));
  const view = ({ item_id, item_type: _type, ...one }: Price, call: Call) =>
    item === 'part'
      ? { ...one, part_id: item_id, part_response: partView(find(call, Part, item_id), call) }
      : { ...one, service_id: item_id, service_response: serviceView(find(call, Service, item_id)) };
  const agree = (call: Call) =>
    bodyList(call).map((input) => {
      const { customer_id, price: amount, ...ids } = read(numbers('customer_id price part_id service_id'), input);
      return view(agreeOn(call, item, { customer_id, item_id: ids[`${item}_id`], price: amount }), call);
    });
  return {
    [`GET ${address}`]: page('content', prices, view),
    [`GET ${address}/search`]: page('content', prices, view),
    [`POST ${address}`]: agree,
    [`DELETE ${address}/:id`]: deletes(Price),
  };
}

export const customerPrices: Requests = { ...pricesOf('part'), ...pricesOf('service') };
