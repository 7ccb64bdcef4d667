import { randomUUID } from 'node:crypto';
import type { InvoiceType } from '#backend/words';
import { keptOf, keptOfSide, paymentsOfSide, returnedAmount, sumDues, type PaidAmount } from '#rules/money/due';
import { round } from '#rules/money/rounding';
import { list, page, type Requests } from './engine/answers';
import { find, zoneOf, type Call } from './engine/call';
import { since, until } from './engine/filters';
import { briefs, findable, lookThrough, search } from './engine/search';
import { listOf, number, read } from './engine/records';
import { utcToLocal } from './engine/times';
import { keepFile } from './files';
import { languageOf } from './language';
import { statusName } from './printed';
import { sum } from './money';
import { customer } from './records/customers';
import { BILLED_AT, insuredOrders, invoice } from './records/invoices';
import { orderView, paymentsOf, sideOf } from './records/order-view';
import { OPEN, order, type Order } from './records/orders';
import { payment } from './records/payments';
import { userCar } from './records/vehicles';
import { csvOf, table } from './report-tables/table';

const received = search(payment, { date_from: since('transaction_date'), date_to: until('transaction_date') });
const billed = search(invoice, { date_from: since(BILLED_AT), date_to: until(BILLED_AT) });
/** Points were money when they were earned: what is paid with them comes in no second time. */
export const incomeSum = (payments: readonly PaidAmount[]) => ({ total_income: keptOf(payments).money });

lookThrough(payment, 'order_id', 'amount', 'payment_channel');
lookThrough(invoice, 'order_id', 'is_void');

/** The orders that were paid, or billed, in a period, each with its payments. */
const ordersWithIncome = findable(order, (call) => {
  const found = call.query['type'] === 'INVOICE' ? billed.find(call).filter(({ is_void }) => !is_void) : received.find(call);
  return [...new Set(found.map(({ order_id }) => order_id!))].flatMap((id) => call.store.brief(order, id) ?? []);
});
const withPayments = (one: Order, call: Call) => orderView(one, { ...call, query: { include_payment: 'true', include_invoice: 'true' } });

function summaryOf(call: Call) {
  const { user_id: customer_id } = find(call, customer, call.params['id']);
  const orders = call.store.all(order, { customer_id }).map((one) => {
    const { money } = keptOfSide(one, paymentsOf(call, one), 'CUSTOMER');
    return { ...sideOf(call, one, 'CUSTOMER'), money, status: one.order_status };
  });
  return {
    total_due: sumDues(orders.filter(({ status }) => status === 'PAYMENT_DUE')).due,
    total_paid: round(sum(orders.map(({ status, money }) => (status === 'CANCELLED' ? 0 : money)))),
    total_overpaid: sumDues(orders.filter(({ status = '' }) => !OPEN.includes(status))).overpaid,
  };
}

/** A file with the orders that a customer or an insurer has in these statuses, each less what went back. */
function ordersTable(call: Call, orders: Order[], side: InvoiceType): { link: string } {
  const { t } = languageOf(call);
  const rows = orders.map((one) => {
    const { total, discount, paid, due } = sideOf(call, one, side);
    const returned = returnedAmount(paymentsOfSide(paymentsOf(call, one), side, one.insurance_invoice_id));
    const [car, owner] = [call.store.get(userCar, one.user_car_id ?? 0), call.store.get(customer, one.customer_id!)];
    const day = utcToLocal(one.created_at!, zoneOf(call)).slice(0, 10);
    const status = t(statusName(one.order_status));
    return [one.external_order_id, day, owner?.display_name, car?.reg_number, status, total - discount - returned, paid - returned, due];
  });
  const file = csvOf(call, table('Order, Date, Customer, Vehicle, Status, Total, Paid, Due', rows));
  return { link: keepFile(call, `orders-${randomUUID()}.csv`, 'text/csv; charset=utf-8', Buffer.from(file)) };
}
const inStatus = ({ query }: Call, orders: Order[]) =>
  orders.filter(({ order_status = '' }) => query['status']?.split(',').includes(order_status));

export const incomes: Requests = {
  'GET oms/payment/customer/:id/summary': summaryOf,
  'GET oms/order/csv': (call) => {
    const { user_id: customer_id } = find(call, customer, call.query['customer_id']);
    return ordersTable(call, inStatus(call, call.store.all(order, { customer_id })), 'CUSTOMER');
  },
  'GET oms/order/insurance/csv': (call) => {
    const insurance_company_id = Number(call.query['insurance_id']);
    return ordersTable(call, inStatus(call, insuredOrders(call, insurance_company_id)), 'INSURANCE');
  },
  'POST oms/payment/garage/:g': (call) => {
    const { order_ids = [] } = read({ order_ids: listOf(number) }, call.body);
    const asked = new Set(order_ids);
    return incomeSum([...briefs(call, payment, ({ order_id = 0 }) => asked.has(order_id))]);
  },
  'GET oms/payment/garage/:g/income/v2': (call) => incomeSum(received.find(call)),
  'GET oms/invoice/report/income/:g/v3': page('orders', ordersWithIncome, withPayments),
  'GET oms/invoice/report/income': (call) => {
    const { from = '', to = '', fields } = call.query;
    const asked = { ...call, query: { ...call.query, date_from: from, date_to: to } };
    if (fields === 'order_id') return ordersWithIncome.find(asked).map(({ order_id }) => ({ order_id }));
    return list(ordersWithIncome, withPayments)(asked);
  },
};
