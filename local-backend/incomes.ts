import { randomUUID } from 'node:crypto';
import type { InvoiceType } from '#backend/value-types';
import { refundableOf, refundableOfSide, paymentsOfSide, returnedAmount, sumDues, type PaidAmount } from '#rules/money/due';
import { round } from '#rules/money/rounding';
import { list, page, type Requests } from './engine/answers';
import { find, zoneOf, type Call } from './engine/call';
import { since, until } from './engine/filters';
import { indexEntries, findable, addToIndex, search } from './engine/search';
import { listOf, number, read } from './engine/records';
import { utcToLocal } from './engine/times';
import { keepFile } from './files';
import { languageOf } from './language';
import { statusName } from './printed';
import { sum } from './money';
import { Customer } from './records/customers';
import { BILLED_AT, insuredOrders, Invoice } from './records/invoices';
import { orderView, paymentsOf, amountsOfSide } from './records/order-view';
import { OPEN, Order } from './records/orders';
import { Payment } from './records/payments';
import { UserCar } from './records/vehicles';
import { csvOf, table } from './report-tables/table';

const findPayments = search(Payment, { date_from: since('transaction_date'), date_to: until('transaction_date') });
const findInvoices = search(Invoice, { date_from: since(BILLED_AT), date_to: until(BILLED_AT) });
/** Payments with points don't count as income, because the money was already counted when the points were earned. */
export const incomeSum = (payments: readonly PaidAmount[]) => ({ total_income: refundableOf(payments).money });

addToIndex(Payment, 'order_id', 'amount', 'payment_channel');
addToIndex(Invoice, 'order_id', 'is_void');

/** The orders with a payment or an invoice in the period. */
const ordersWithIncome = findable(Order, (call) => {
  const found = call.query['type'] === 'INVOICE' ? findInvoices.find(call).filter(({ is_void }) => !is_void) : findPayments.find(call);
  return [...new Set(found.map(({ order_id }) => order_id!))].flatMap((id) => call.store.indexEntry(Order, id) ?? []);
});
const withPayments = (order: Order, call: Call) =>
  orderView(order, { ...call, query: { include_payment: 'true', include_invoice: 'true' } });

function summaryOf(call: Call) {
  const { user_id: customer_id } = find(call, Customer, call.params['id']);
  const orders = call.store.all(Order, { customer_id }).map((order) => {
    const { money } = refundableOfSide(order, paymentsOf(call, order), 'CUSTOMER');
    return { ...amountsOfSide(call, order, 'CUSTOMER'), money, status: order.order_status };
  });
  return {
    total_due: sumDues(orders.filter(({ status }) => status === 'PAYMENT_DUE')).due,
    total_paid: round(sum(orders.map(({ status, money }) => (status === 'CANCELLED' ? 0 : money)))),
    total_overpaid: sumDues(orders.filter(({ status = '' }) => !OPEN.includes(status))).overpaid,
  };
}

/** Creates a CSV file of the orders, with the amounts of the customer or the insurer, less refunds. */
function ordersTable(call: Call, orders: Order[], side: InvoiceType): { link: string } {
  const { t } = languageOf(call);
  const rows = orders.map((order) => {
    const { total, discount, paid, due } = amountsOfSide(call, order, side);
    const returned = returnedAmount(paymentsOfSide(paymentsOf(call, order), side, order.insurance_invoice_id));
    const [car, owner] = [call.store.get(UserCar, order.user_car_id ?? 0), call.store.get(Customer, order.customer_id!)];
    const day = utcToLocal(order.created_at!, zoneOf(call)).slice(0, 10);
    const status = t(statusName(order.order_status));
    return [order.external_order_id, day, owner?.display_name, car?.reg_number, status, total - discount - returned, paid - returned, due];
  });
  const file = csvOf(call, table('Order, Date, Customer, Vehicle, Status, Total, Paid, Due', rows));
  return { link: keepFile(call, `orders-${randomUUID()}.csv`, 'text/csv; charset=utf-8', Buffer.from(file)) };
}
const withStatus = ({ query }: Call, orders: Order[]) =>
  orders.filter(({ order_status = '' }) => query['status']?.split(',').includes(order_status));

export const incomes: Requests = {
  'GET oms/payment/customer/:id/summary': summaryOf,
  'GET oms/order/csv': (call) => {
    const { user_id: customer_id } = find(call, Customer, call.query['customer_id']);
    return ordersTable(call, withStatus(call, call.store.all(Order, { customer_id })), 'CUSTOMER');
  },
  'GET oms/order/insurance/csv': (call) => {
    const insurance_company_id = Number(call.query['insurance_id']);
    return ordersTable(call, withStatus(call, insuredOrders(call, insurance_company_id)), 'INSURANCE');
  },
  'POST oms/payment/garage/:g': (call) => {
    const { order_ids = [] } = read({ order_ids: listOf(number) }, call.body);
    const requested = new Set(order_ids);
    return incomeSum([...indexEntries(call, Payment, ({ order_id = 0 }) => requested.has(order_id))]);
  },
  'GET oms/payment/garage/:g/income/v2': (call) => incomeSum(findPayments.find(call)),
  'GET oms/invoice/report/income/:g/v3': page('orders', ordersWithIncome, withPayments),
  'GET oms/invoice/report/income': (call) => {
    const { from = '', to = '', fields } = call.query;
    const requested = { ...call, query: { ...call.query, date_from: from, date_to: to } };
    if (fields === 'order_id') return ordersWithIncome.find(requested).map(({ order_id }) => ({ order_id }));
    return list(ordersWithIncome, withPayments)(requested);
  },
};
