import { round } from '#rules/money/rounding';
import type { Handler } from './engine/answers';
import { zoneOf, type Call } from './engine/call';
import { indexEntries, addToIndex } from './engine/search';
import { asText, flags, ignored, read, text, times, type Audited, type RecordType } from './engine/records';
import { utcToLocal } from './engine/times';
import { incomeSum } from './incomes';
import { Expense, expenseSums } from './ledgers';
import { sum } from './money';
import { Part } from './records/catalogue';
import { Message } from './records/messages';
import { OPEN, Order } from './records/orders';
import { Payment } from './records/payments';
import { CreditNote } from './records/purchases';
import { Movement, StockEntry } from './stock-entries';

interface Period {
  date_from?: string;
  date_to?: string;
}
/** Finds a garage's records in a period, or all of them if the request has none. `members` are those that the statistics need. */
function inPeriod<T extends Audited>(recordType: RecordType<T>, time: keyof T & string, ...members: (keyof T & string)[]) {
  addToIndex(recordType, time, ...members);
  return (call: Call, { date_from = '', date_to = '9' }: Period) => {
    const isIn = (row: T) => asText(row[time]) >= date_from && asText(row[time]) <= date_to;
    return (garage_id: number) => [...indexEntries({ ...call, garage_ids: [garage_id] }, recordType, isIn)];
  };
}

const paymentsIn = inPeriod(Payment, 'transaction_date', 'amount', 'payment_channel');
const allExpensesIn = inPeriod(Expense, 'expense_date', 'amount', 'paid_amount', 'is_deleted');
const expensesIn = (call: Call, period: Period) => (id: number) => allExpensesIn(call, period)(id).filter(({ is_deleted }) => !is_deleted);
const creditNotesIn = inPeriod(CreditNote, 'created_at', 'total_amount');
const allOrdersIn = inPeriod(Order, 'created_at', 'order_status');
const validOrdersIn = (call: Call, period: Period) => (id: number) =>
  allOrdersIn(call, period)(id).filter(({ order_status }) => order_status !== 'CANCELLED');
const movementsIn = inPeriod(Movement, 'created_at', 'quantity', 'part_id');
const messagesIn = inPeriod(Message, 'created_at', 'channel');

/** Totals of all requested garages together. */
export const stats: Handler = (call) => {
  const switches = flags('income_statistics expense_statistics order_counts notification_statistics notification_usage stock_statistics');
  const requested = read({ ...times('date_from date_to'), ...switches, ...ignored('garage_ids appointment_counts') }, call.body);
  const all = <T>(rows: (garage_id: number) => T[]) => call.garage_ids.flatMap(rows);
  const orders = () => {
    const found = all(validOrdersIn(call, requested));
    const count = (...statuses: string[]) => found.filter(({ order_status = '' }) => statuses.includes(order_status)).length;
    return {
      total_orders: found.length,
      open_orders: count(...OPEN),
      payment_due_orders: count('PAYMENT_DUE'),
      completed_orders: count('PAYMENT_DONE', 'COMPLETED'),
    };
  };
  const shelves = () => {
    const price = (id = 0) => call.store.get(Part, id)?.purchase_price ?? 0;
    const entries = all((garage_id) => call.store.all(StockEntry, { garage_id }));
    const changed = all(movementsIn(call, requested)).map(({ quantity = 0, part_id }) => ({
      quantity,
      value: quantity * price(part_id),
    }));
    const value = (rows: typeof changed) => round(Math.abs(sum(rows.map((row) => row.value))));
    return {
      total_stock_value: round(sum(entries.map(({ running_stock = 0, part_id }) => running_stock * price(part_id)))),
      stock_in_value: value(changed.filter(({ quantity }) => quantity > 0)),
      stock_out_value: value(changed.filter(({ quantity }) => quantity < 0)),
    };
  };
  const messages = () => {
    const found = all(messagesIn(call, requested));
    const countBy = (channel: string) => found.filter((item) => item.channel === channel).length;
    return { sms: countBy('SMS'), email: countBy('EMAIL') };
  };
  return {
    ...(requested.income_statistics && { income_statistics: incomeSum(all(paymentsIn(call, requested))) }),
    ...(requested.expense_statistics && {
      expense_statistics: expenseSums(call, all(expensesIn(call, requested)), all(creditNotesIn(call, requested))),
    }),
    ...(requested.order_counts && { order_statistics: orders() }),
    ...((requested.notification_statistics ?? requested.notification_usage) && { notification_statistics: messages() }),
    ...(requested.stock_statistics && { stock_statistics: shelves() }),
  };
};

/** One value for each garage and each day or month, grouped both ways: by period and garage, and by garage and period. */
function series<T extends object, F>(
  call: Call,
  rows: (id: number) => T[],
  time: keyof T,
  interval: (time: string) => string,
  figure: (rows: T[]) => F,
) {
  const byInterval: Record<string, Record<string, F>> = {};
  const byGarage: Record<string, Record<string, F>> = {};
  for (const id of call.garage_ids) {
    const groups = new Map<string, T[]>();
    for (const row of rows(id).filter((item) => item[time])) {
      const key = interval(String(row[time]));
      const group = groups.get(key) ?? [];
      group.push(row);
      groups.set(key, group);
    }
    byGarage[id] = {};
    for (const [key, found] of groups) (byInterval[key] ??= {})[id] = byGarage[id][key] = figure(found);
  }
  return { byInterval, byGarage };
}

export const grouped: Handler = (call) => {
  const period = read({ ...times('date_from date_to'), grouped_by: text, ...ignored('garage_ids') }, call.body);
  const zone = zoneOf(call);
  const interval = (time: string) => {
    const [year, month, day] = utcToLocal(time, zone).slice(0, 10).split('-');
    return period.grouped_by === 'MONTH' ? `${year}-${month}` : `${day}-${month}-${year}`;
  };
  const income = series(call, paymentsIn(call, period), 'transaction_date', interval, (rows) => incomeSum(rows).total_income);
  const orders = series(call, validOrdersIn(call, period), 'created_at', interval, (rows) => rows.length);
  const spendings = (id: number) => [
    ...expensesIn(call, period)(id).map((bought) => ({ time: bought.expense_date, bought, returned: undefined })),
    ...creditNotesIn(call, period)(id).map((returned) => ({ time: returned.created_at, bought: undefined, returned })),
  ];
  const expenses = series(call, spendings, 'time', interval, (rows) =>
    expenseSums(
      call,
      rows.flatMap(({ bought }) => bought ?? []),
      rows.flatMap(({ returned }) => returned ?? []),
    ),
  );
  return {
    income_details: { income_per_interval_per_garage: income.byInterval, income_per_garage_per_interval: income.byGarage },
    order_count_details: { order_counts_per_interval_per_garage: orders.byInterval, order_counts_per_garage_per_interval: orders.byGarage },
    expense_details: {
      expense_stats_per_interval_per_garage: expenses.byInterval,
      expense_stats_per_garage_per_interval: expenses.byGarage,
    },
  };
};
