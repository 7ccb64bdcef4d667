import { bodyList, deletes, page, type Requests } from './engine/answers';
import { add, change, find, once, type Call } from './engine/call';
import { among, search, textFit } from './engine/filters';
import { kind, numbers, read, text, type RecordOf } from './engine/records';
import { part, partView, service, serviceView } from './records/catalogue';

/** What was agreed with a customer for a part or a service. */
const price = kind('customer price', 'id', {}, { ...numbers('customer_id item_id price'), item_type: text });
type Item = 'part' | 'service';

const agreed = search(price, { customer_id: among('customer_id') });

/** The price of an item for the customer that the request names, if there is one. */
export function customerPrice(call: Call, item: Item, item_id: number): number | undefined {
  if (!call.query['customer_id']) return undefined;
  const prices = once(call, 'customer prices', () => new Map(agreed(call).map((one) => [`${one.item_type} ${one.item_id}`, one.price])));
  return prices.get(`${item} ${item_id}`);
}

function priceView({ item_id, item_type, ...one }: RecordOf<typeof price>, call: Call) {
  return item_type === 'part'
    ? { ...one, part_id: item_id, part_response: partView(find(call, part, item_id), call) }
    : { ...one, service_id: item_id, service_response: serviceView(find(call, service, item_id)) };
}

const nameOf = (call: Call, item: Item, id: number) =>
  item === 'part' ? call.store.get(part, id)?.part_name : call.store.get(service, id)?.service_name;

/** Of several prices for one item, the last wins. */
function agree(call: Call, item_type: Item) {
  const stored = bodyList(call).map((given) => {
    const { customer_id, price: amount, ...ids } = read(numbers('customer_id price part_id service_id'), given);
    const item_id = ids[`${item_type}_id`];
    const [known] = call.store.all(price, { customer_id, item_type, item_id });
    return known ? change(call, price, known, { price: amount }) : add(call, price, { customer_id, item_type, item_id, price: amount });
  });
  return stored.map((one) => priceView(one, call));
}

function pricesOf(item: Item): Requests {
  const address = `oms/${item}_customer_price`;
  const prices = (call: Call) =>
    agreed(call).filter(
      ({ item_type, item_id = 0 }) => item_type === item && textFit(call.query['search_string'] ?? '', [nameOf(call, item, item_id)]),
    );
  return {
    [`GET ${address}`]: page('content', prices, priceView),
    [`GET ${address}/search`]: page('content', prices, priceView),
    [`POST ${address}`]: (call) => agree(call, item),
    [`DELETE ${address}/:id`]: deletes(price),
  };
}

export const customerPrices: Requests = { ...pricesOf('part'), ...pricesOf('service') };
