import { paymentsOfSide, returnedAmount, sumDues } from '#rules/money/due';
import { round } from '#rules/money/rounding';
import { changes, creates, deletes, list, nothing, byId, page, type Requests } from './engine/answers';
import { add, change, checkSeen, find, idList, type Call } from './engine/call';
import { among, lookingAt, matchPlate, matchText } from './engine/filters';
import { indexEntries, addToIndex, oldestFirst, search, tenOf } from './engine/search';
import { asText, digits, phoneDigits, read, text } from './engine/records';
import { Tag } from './lists';
import { sum } from './money';
import { checkPercent } from './price-limits';
import { Credit, Customer, customerView, Insurer } from './records/customers';
import { insuredOrders, Invoice } from './records/invoices';
import { Message } from './records/messages';
import { creditUsed, amountsOfSide } from './records/order-view';
import { Order } from './records/orders';
import { Payment } from './records/payments';
import { UserCar } from './records/vehicles';
import { insurers } from './reference-data';

/** Members that are missing or null keep their stored values, also within the address. */
function updateCustomer(call: Call) {
  const stored = find(call, Customer, call.params['id']);
  const { primary_email: email, primary_phone } = read({ primary_email: text, primary_phone: digits }, call.body);
  const input = withValues({ ...Customer.read(call.body), ...withValues({ email, mobile_number: primary_phone }) });
  const merged = { ...stored.address, ...withValues(input.address ?? {}) };
  return customerView(change(call, Customer, stored, { ...input, address: merged }), call);
}

const withValues = <T extends object>(record: T) =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as Partial<T>;

addToIndex(UserCar, 'user_id', 'reg_number');
/** Finds customers by name, by phone number, or by the registration number of one of their vehicles. */
const byNameOrNumber = lookingAt<Customer, 'user_id' | 'display_name' | 'mobile_number'>(
  ['user_id', 'display_name', 'mobile_number'],
  (query, call) => {
    const scoresByOwner = new Map<unknown, number>();
    const [plateScore, nameScore] = [matchPlate(query), matchText(query)];
    for (const { user_id, reg_number } of indexEntries(call, UserCar)) {
      const score = plateScore(reg_number);
      if (score > (scoresByOwner.get(user_id) ?? 0)) scoresByOwner.set(user_id, score);
    }
    return ({ user_id, display_name, mobile_number }) => Math.max(nameScore(display_name, mobile_number), scoresByOwner.get(user_id) ?? 0);
  },
);
/** `key` is the query parameter with the search text. */
const searchCustomers = (key: string) =>
  search(Customer, {
    [key]: byNameOrNumber,
    customer_id: among('user_id'),
    phone: among('mobile_number'),
    tag_ids: among('tag_id'),
    statuses: lookingAt(['user_id'], (statuses, call) => {
      const requestedStatuses = statuses.split(',');
      const customerIds = new Set<unknown>();
      for (const { order_status = '', customer_id } of indexEntries(call, Order))
        if (requestedStatuses.includes(order_status)) customerIds.add(customer_id);
      return ({ user_id }) => customerIds.has(user_id);
    }),
  });

// the query lacks the country code with which stored numbers begin
const byNumber = search(Customer, {
  mobile_number: lookingAt(
    ['mobile_number'],
    (input) => (customer) => asText(customer.mobile_number).endsWith(phoneDigits(input) || 'none'),
  ),
});

const customerTags = (call: Call) => oldestFirst(search(Tag))(call).filter(({ tag_type }) => tag_type === 'CUSTOMER');
const creditOf = (call: Call) => call.store.all(Credit, { customer_id: find(call, Customer, call.query['customerId']).user_id })[0];

function checkDiscounts(call: Call, input: Partial<Credit>, stored?: Credit): void {
  for (const name of ['part_discount', 'service_discount'] as const) checkPercent(call, input[name] ?? stored?.[name], stored?.[name]);
}

function setCredit(call: Call) {
  const input = Credit.read(call.body);
  const customer_id = find(call, Customer, input.customer_id).user_id;
  const [stored] = call.store.all(Credit, { customer_id });
  if (stored) checkSeen(stored, call.body as Credit, call);
  checkDiscounts(call, input, stored);
  return stored ? change(call, Credit, stored, input) : add(call, Credit, input);
}

function changeCredit(call: Call) {
  const stored = find(call, Credit, call.params['id']);
  const input = Credit.read(call.body);
  checkDiscounts(call, input, stored);
  return change(call, Credit, stored, input);
}

/** The amount billed to the insurer for an order, less refunds. Void invoices don't count. */
function billedToInsurer({ store }: Call, { order_id, insurance_invoice_id }: Pick<Order, 'order_id' | 'insurance_invoice_id'>): number {
  if (!insurance_invoice_id) return 0;
  const payments = paymentsOfSide(store.all(Payment, { order_id }), 'INSURANCE', insurance_invoice_id);
  return (store.get(Invoice, insurance_invoice_id)?.total ?? 0) - returnedAmount(payments);
}

/** The amount billed to each insurer, without void invoices. */
function insurerTotals(call: Call) {
  const bills = insuredOrders(call)
    .filter(({ insurance_invoice_id }) => insurance_invoice_id)
    .map((insuredOrder) => ({ insuranceCompanyId: insuredOrder.insurance_company_id, total: billedToInsurer(call, insuredOrder) }));
  return [...new Set(bills.map(({ insuranceCompanyId }) => insuranceCompanyId))].map((insuranceCompanyId) => {
    const insurerBills = bills.filter((bill) => bill.insuranceCompanyId === insuranceCompanyId);
    return { insuranceCompanyId, amount: round(sum(insurerBills.map(({ total }) => total))), invoiceCount: insurerBills.length };
  });
}

export const customers: Requests = {
  'POST customer/customer': creates(Customer, customerView),
  'GET customer/customer/:id': byId(Customer, customerView),
  'PUT customer/customer/:id': updateCustomer,
  'POST customer/customer/all': list((call) => idList(call.body).map((id) => find(call, Customer, id)), customerView),
  'GET customer/customer/all': list((call) => search(Customer)(call), customerView),
  'GET customer/customer/category': (call) => ({ customer_category: find(call, Customer, call.query['user_id']).customer_category }),
  'POST customer/customer/category': (call) =>
    void change(call, Customer, find(call, Customer, call.query['user_id']), { customer_category: call.query['category'] }),
  'GET customer/customer/search/v2': page('customer_list', searchCustomers('name'), customerView),
  'GET customer/customer/search/v3': list(tenOf(searchCustomers('search_string')), customerView),
  'GET customer/customer/serach/universal': page('customer_list', searchCustomers('search_param'), customerView),
  'GET customer/customer/search/lucene/v2': page('customer_list', searchCustomers('search_param'), customerView),
  'GET customer/customer/search/lucene': list(tenOf(searchCustomers('search_param')), customerView),
  'GET customer/customer/search/mobile_number': (call) => ({ customer_list: byNumber(call).map((found) => customerView(found, call)) }),
  'GET customer/customer/search': list(search(Customer), customerView),
  'POST customer/search': list(searchCustomers('phone'), customerView),
  'GET customer/external/customer': nothing,

  'GET customer/tag/search': list(customerTags),
  'POST customer/tag': creates(Tag),
  'PUT customer/tag/:id': changes(Tag),
  'DELETE customer/tag/:id': deletes(Tag),

  'GET oms/credit': creditOf,
  'GET oms/credit/summary': (call) => {
    const { credit_limit = 0, enabled = false } = creditOf(call) ?? {};
    return { credit_limit, enabled, limit_used: creditUsed(call, Number(call.query['customerId'])) };
  },
  'POST oms/credit': setCredit,
  'PUT oms/credit/:id': changeCredit,
  'DELETE oms/credit': (call) => call.store.remove(find(call, Credit, call.query['creditId']).customer_credit_id),
  'GET notification/notification_history/v3': page('content', search(Message, { customer_id: among('customer_id') })),

  'GET customer/insurance': list(search(Insurer)),
  'GET customer/insurance/generic': () => insurers,
  'POST customer/insurance': creates(Insurer),
  'PUT customer/insurance/:id': changes(Insurer),
  'GET oms/insurance/company': insurerTotals,
  'GET oms/insurance/company/paid/:id': (call) => {
    const orders = insuredOrders(call, Number(call.params['id']));
    const { due, overpaid } = sumDues(orders.map((order) => amountsOfSide(call, order, 'INSURANCE')));
    return { amount: round(sum(orders.map((order) => billedToInsurer(call, order))) - due), overpaid };
  },
};
