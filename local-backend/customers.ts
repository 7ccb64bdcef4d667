import { paymentsOfSide, returnedAmount, sumDues } from '#rules/money/due';
import { round } from '#rules/money/rounding';
import { changes, creates, deletes, list, nothing, one, page, type Requests } from './engine/answers';
import { add, change, checkSeen, find, idList, type Call } from './engine/call';
import { among, lookingAt, plateFit, textFit } from './engine/filters';
import { briefs, lookThrough, oldestFirst, search, tenOf } from './engine/search';
import { asText, digits, phoneDigits, read, text } from './engine/records';
import { tag } from './lists';
import { sum } from './money';
import { checkPercent } from './price-limits';
import { credit, type Credit, customer, type Customer, customerView, insurer } from './records/customers';
import { insuredOrders, invoice } from './records/invoices';
import { message } from './records/messages';
import { creditUsed, sideOf } from './records/order-view';
import { order, type Order } from './records/orders';
import { payment } from './records/payments';
import { userCar } from './records/vehicles';
import { insurers } from './world';

/** A change never empties a member of a customer, nor the parts of the address that it leaves out. */
function updateCustomer(call: Call) {
  const stored = find(call, customer, call.params['id']);
  const { primary_email: email, primary_phone } = read({ primary_email: text, primary_phone: digits }, call.body);
  const given = withValues({ ...customer.read(call.body), ...withValues({ email, mobile_number: primary_phone }) });
  const merged = { ...stored.address, ...withValues(given.address ?? {}) };
  return customerView(change(call, customer, stored, { ...given, address: merged }), call);
}

const withValues = <T extends object>(record: T) =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as Partial<T>;

lookThrough(userCar, 'user_id', 'reg_number');
/** Finds customers whose name, number or one of whose plates holds the text. */
const bySought = lookingAt<Customer, 'user_id' | 'display_name' | 'mobile_number'>(
  ['user_id', 'display_name', 'mobile_number'],
  (sought, call) => {
    const byPlate = new Map<unknown, number>();
    const [fitOf, nameFit] = [plateFit(sought), textFit(sought)];
    for (const { user_id, reg_number } of briefs(call, userCar)) {
      const fits = fitOf(reg_number);
      if (fits > (byPlate.get(user_id) ?? 0)) byPlate.set(user_id, fits);
    }
    return ({ user_id, display_name, mobile_number }) => Math.max(nameFit(display_name, mobile_number), byPlate.get(user_id) ?? 0);
  },
);
/** `key`: under which the query gives the text. */
const matching = (key: string) =>
  search(customer, {
    [key]: bySought,
    customer_id: among('user_id'),
    phone: among('mobile_number'),
    tag_ids: among('tag_id'),
    statuses: lookingAt(['user_id'], (statuses, call) => {
      const wanted = statuses.split(',');
      const served = new Set<unknown>();
      for (const { order_status = '', customer_id } of briefs(call, order)) if (wanted.includes(order_status)) served.add(customer_id);
      return ({ user_id }) => served.has(user_id);
    }),
  });

// the number is asked for without the phone code that the stored one begins with
const byNumber = search(customer, {
  mobile_number: lookingAt(['mobile_number'], (given) => (one) => asText(one.mobile_number).endsWith(phoneDigits(given) || 'none')),
});

const customerTags = (call: Call) => oldestFirst(search(tag))(call).filter(({ tag_type }) => tag_type === 'CUSTOMER');
const creditOf = (call: Call) => call.store.all(credit, { customer_id: find(call, customer, call.query['customerId']).user_id })[0];

function checkDiscounts(call: Call, given: Partial<Credit>, stored?: Credit): void {
  for (const name of ['part_discount', 'service_discount'] as const) checkPercent(call, given[name] ?? stored?.[name], stored?.[name]);
}

function setCredit(call: Call) {
  const given = credit.read(call.body);
  const customer_id = find(call, customer, given.customer_id).user_id;
  const [stored] = call.store.all(credit, { customer_id });
  if (stored) checkSeen(stored, call.body as Credit, call);
  checkDiscounts(call, given, stored);
  return stored ? change(call, credit, stored, given) : add(call, credit, given);
}

function changeCredit(call: Call) {
  const stored = find(call, credit, call.params['id']);
  const given = credit.read(call.body);
  checkDiscounts(call, given, stored);
  return change(call, credit, stored, given);
}

/** What an insurer was billed for an order, less what went back to it. What is void was billed to nobody. */
function billedToInsurer({ store }: Call, { order_id, insurance_invoice_id }: Pick<Order, 'order_id' | 'insurance_invoice_id'>): number {
  if (!insurance_invoice_id) return 0;
  const payments = paymentsOfSide(store.all(payment, { order_id }), 'INSURANCE', insurance_invoice_id);
  return (store.get(invoice, insurance_invoice_id)?.total ?? 0) - returnedAmount(payments);
}

/** What each insurer was billed, by the bills that hold. */
function insurerTotals(call: Call) {
  const bills = insuredOrders(call)
    .filter(({ insurance_invoice_id }) => insurance_invoice_id)
    .map((one) => ({ insuranceCompanyId: one.insurance_company_id, total: billedToInsurer(call, one) }));
  return [...new Set(bills.map(({ insuranceCompanyId }) => insuranceCompanyId))].map((insuranceCompanyId) => {
    const theirs = bills.filter((one) => one.insuranceCompanyId === insuranceCompanyId);
    return { insuranceCompanyId, amount: round(sum(theirs.map(({ total }) => total))), invoiceCount: theirs.length };
  });
}

export const customers: Requests = {
  'POST customer/customer': creates(customer, customerView),
  'GET customer/customer/:id': one(customer, customerView),
  'PUT customer/customer/:id': updateCustomer,
  'POST customer/customer/all': list((call) => idList(call.body).map((id) => find(call, customer, id)), customerView),
  'GET customer/customer/all': list((call) => search(customer)(call), customerView),
  'GET customer/customer/category': (call) => ({ customer_category: find(call, customer, call.query['user_id']).customer_category }),
  'POST customer/customer/category': (call) =>
    void change(call, customer, find(call, customer, call.query['user_id']), { customer_category: call.query['category'] }),
  'GET customer/customer/search/v2': page('customer_list', matching('name'), customerView),
  'GET customer/customer/search/v3': list(tenOf(matching('search_string')), customerView),
  'GET customer/customer/serach/universal': page('customer_list', matching('search_param'), customerView),
  'GET customer/customer/search/lucene/v2': page('customer_list', matching('search_param'), customerView),
  'GET customer/customer/search/lucene': list(tenOf(matching('search_param')), customerView),
  'GET customer/customer/search/mobile_number': (call) => ({ customer_list: byNumber(call).map((found) => customerView(found, call)) }),
  'GET customer/customer/search': list(search(customer), customerView),
  'POST customer/search': list(matching('phone'), customerView),
  'GET customer/external/customer': nothing,

  'GET customer/tag/search': list(customerTags),
  'POST customer/tag': creates(tag),
  'PUT customer/tag/:id': changes(tag),
  'DELETE customer/tag/:id': deletes(tag),

  'GET oms/credit': creditOf,
  'GET oms/credit/summary': (call) => {
    const { credit_limit = 0, enabled = false } = creditOf(call) ?? {};
    return { credit_limit, enabled, limit_used: creditUsed(call, Number(call.query['customerId'])) };
  },
  'POST oms/credit': setCredit,
  'PUT oms/credit/:id': changeCredit,
  'DELETE oms/credit': (call) => call.store.remove(find(call, credit, call.query['creditId']).customer_credit_id),
  'GET notification/notification_history/v3': page('content', search(message, { customer_id: among('customer_id') })),

  'GET customer/insurance': list(search(insurer)),
  'GET customer/insurance/generic': () => insurers,
  'POST customer/insurance': creates(insurer),
  'PUT customer/insurance/:id': changes(insurer),
  'GET oms/insurance/company': insurerTotals,
  'GET oms/insurance/company/paid/:id': (call) => {
    const orders = insuredOrders(call, Number(call.params['id']));
    const { due, overpaid } = sumDues(orders.map((one) => sideOf(call, one, 'INSURANCE')));
    return { amount: round(sum(orders.map((one) => billedToInsurer(call, one))) - due), overpaid };
  },
};
