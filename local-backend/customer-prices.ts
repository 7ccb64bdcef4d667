/*
 * Stores the prices agreed with customers, lists them and tells which one applies to an item.
 * Parts and services share one kind of record, told apart by `item_type`, and get the same set of
 * requests from `pricesOf`. Storing looks up the customer and the item, checks the amount and then
 * changes the existing agreement or adds one. The lists leave out items that are no longer
 * offered, but their agreements stay stored.
 */
import { bodyList, deletes, page, type Requests } from './engine/answers';
import { add, change, find, once, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, matchText } from './engine/filters';
import { search } from './engine/search';
import { defineRecord, numbers, read, text, type RecordOf } from './engine/records';
import { checkOffer, offerError } from './price-limits';
import { Part, partView, Service, serviceView } from './records/catalogue';
import { Customer } from './records/customers';

/** A price agreed with a customer for a part or a service. */
const Price = defineRecord('customer price', 'id', {}, { ...numbers('customer_id item_id price'), item_type: text });
type Price = RecordOf<typeof Price>;
type Item = 'part' | 'service';

const agreedPrices = search(Price, { customer_id: among('customer_id') });

/** The price agreed with the customer in the query, if there is one. */
export function customerPrice(call: Call, item: Item, item_id: number): number | undefined {
  if (!call.query['customer_id']) return undefined;
  // The map is made through `once`, so that a list with many items needn't search the agreements
  // for each of them. Its keys join the kind and the id, as in "part 12", and the lookup below
  // must build them the same way.
  const prices = once(
    call,
    'customer prices',
    () => new Map(agreedPrices(call).map((agreement) => [`${agreement.item_type} ${agreement.item_id}`, agreement.price])),
  );
  return prices.get(`${item} ${item_id}`);
}

/**
 * The members are optional because they come from a request that may lack them.
 * `storeCustomerPrice` deals with the gaps.
 */
interface Agreement {
  customer_id?: number;
  item_id?: number;
  price?: number;
}
/** The arguments for `offerError` and `checkOffer`: the new price, the previous one and the list price. */
function offerFor(call: Call, item_type: Item, { customer_id, item_id, price: amount }: Agreement) {
  const listed = item_type === 'part' ? find(call, Part, item_id).mrp : find(call, Service, item_id).price;
  const [existing] = call.store.all(Price, { customer_id, item_type, item_id });
  // Without an earlier agreement the list price counts as the previous one. With a list price of
  // 100 and an agreed 80, a new price of 70 is compared with 80 and 100; without the agreement,
  // with 100 and 100.
  return [call, { price: amount }, { price: existing?.price ?? listed }, listed] as const;
}
/** The reason why the user may not agree on this price, if there is one. */
export const agreementError = (...agreement: Parameters<typeof offerFor>) => offerError(...offerFor(...agreement));

/** Stores an agreed price, which replaces a previous one for the same item. */
export function storeCustomerPrice(call: Call, item_type: Item, agreement: Agreement): Price {
  const { price: amount = 0 } = agreement;
  // The customer and the item are looked up before the amount is checked, so an unknown id is
  // reported first.
  const { user_id: customer_id } = find(call, Customer, agreement.customer_id);
  const item_id = item_type === 'part' ? find(call, Part, agreement.item_id).part_id : find(call, Service, agreement.item_id).service_id;
  // A missing price has become 0 and is refused here. The condition is negated as a whole so that
  // NaN, which isn't greater than 0, is refused too.
  if (!(amount > 0 && Number.isFinite(amount))) throw new Refusal('The price must be greater than 0');
  checkOffer(...offerFor(call, item_type, { customer_id, item_id, price: amount }));
  const [existing] = call.store.all(Price, { customer_id, item_type, item_id });
  // Changing the existing agreement keeps its id and leaves one price for this customer and item.
  return existing ? change(call, Price, existing, { price: amount }) : add(call, Price, { customer_id, item_type, item_id, price: amount });
}

/** The part or service that the price is for. Undefined if the garage no longer offers it. */
function offeredItem(call: Call, { item_type, item_id = 0 }: Price) {
  const item = item_type === 'part' ? call.store.get(Part, item_id) : call.store.get(Service, item_id);
  // Only an explicit false hides an item; one without the member `active` is still offered.
  return item?.active === false ? undefined : item;
}

function matchesSearch(call: Call, price: Price): boolean {
  const master = offeredItem(call, price);
  // This applies without a search text too, so the lists never show an agreement whose item is
  // gone or inactive.
  if (!master) return false;
  const texts =
    'part_id' in master
      ? [partView(master, call).part_display_name, master.part_barcode, master.sku]
      : [serviceView(master).service_display_name];
  return !!matchText(call.query['search_string'] ?? '')(...texts);
}

function pricesOf(item: Item): Requests {
  const address = `oms/${item}_customer_price`;
  const prices = (call: Call) => agreedPrices(call).filter((price) => price.item_type === item && matchesSearch(call, price));
  // The answer names the id after its kind, `part_id` or `service_id`, and leaves out `item_type`.
  // The lists pass only agreements whose item was just found, so `find` has something to return.
  const view = ({ item_id, item_type: _type, ...price }: Price, call: Call) =>
    item === 'part'
      ? { ...price, part_id: item_id, part_response: partView(find(call, Part, item_id), call) }
      : { ...price, service_id: item_id, service_response: serviceView(find(call, Service, item_id)) };
  const storePrices = (call: Call) =>
    bodyList(call).map((input) => {
      // Both ids are read, but only the one of this kind is used: a `service_id` sent to the
      // address for parts is ignored.
      const { customer_id, price: amount, ...ids } = read(numbers('customer_id price part_id service_id'), input);
      return view(storeCustomerPrice(call, item, { customer_id, item_id: ids[`${item}_id`], price: amount }), call);
    });
  return {
    [`GET ${address}`]: page('content', prices, view),
    [`GET ${address}/search`]: page('content', prices, view),
    [`POST ${address}`]: storePrices,
    [`DELETE ${address}/:id`]: deletes(Price),
  };
}

/**
 * The addresses contain the kind, so neither set overwrites requests of the other.
 */
export const customerPrices: Requests = { ...pricesOf('part'), ...pricesOf('service') };
