import { createHash } from 'node:crypto';
import { round } from '#rules/money/rounding';
import type { Handler } from './engine/answers';
import { garageOf, zoneOf, type Call } from './engine/call';
import { indexEntries, addToIndex } from './engine/search';
import { localToUtc, utcNow, utcToLocal } from './engine/times';
import { keepContent } from './files';
import { languageOf } from './language';
import { Expense } from './ledgers';
import { accounts } from './report-tables/accounts';
import { amountsOf } from './records/order-view';
import { Order } from './records/orders';
import { Payment } from './records/payments';
import { CreditNote } from './records/purchases';
import { ReportQuery, sectionOf, type TableBuilder, table } from './report-tables/table';

const newOrders: TableBuilder = (reportQuery) => {
  const validOrders = reportQuery.findInPeriod(Order).filter(({ order_status }) => order_status !== 'CANCELLED');
  const totalOf = (order: Order) => {
    const { paid_amount, due_amount } = amountsOf(order, reportQuery.call);
    return round(paid_amount + due_amount);
  };
  return table(
    'Date, Order, Customer, Vehicle, Total',
    validOrders.map((item) => [reportQuery.day(item.created_at), ...reportQuery.orderCells(item), totalOf(item)]),
  );
};

const DAYS_PER_PAGE = 10;
const SECTIONS = [
  {
    name: 'Takings',
    createTable: accounts.PAYMENT,
    columns: 'Order, Customer, Vehicle, Paid by (method), Amount, From points',
    summed: 'Amount, From points',
  },
  { name: 'Orders', createTable: newOrders, columns: 'Order, Customer, Vehicle, Total', summed: 'Total' },
  {
    name: 'Expenses',
    createTable: accounts.GENERAL,
    columns: 'Number, Name, Paid by (method), Expense, Expense paid, From vendor credit, Expense due',
    summed: 'Expense, Expense paid, From vendor credit, Expense due',
  },
];

addToIndex(Payment, 'transaction_date');
addToIndex(Order, 'created_at', 'order_status');
addToIndex(Expense, 'expense_date', 'is_deleted');
addToIndex(CreditNote, 'created_at');

/** The latest days before today with a payment, an order, an expense or a return to a vendor. */
function latestDays(call: Call, count: number): string[] {
  const zone = zoneOf(call);
  const startOf = (day: string) => localToUtc(`${day}T00:00:00`, zone);
  const times = [
    ...Array.from(indexEntries(call, Payment), ({ transaction_date }) => transaction_date),
    ...Array.from(indexEntries(call, Order), ({ order_status, created_at }) => (order_status === 'CANCELLED' ? undefined : created_at)),
    ...Array.from(indexEntries(call, Expense), ({ is_deleted, expense_date }) => (is_deleted ? undefined : expense_date)),
    ...Array.from(indexEntries(call, CreditNote), ({ created_at }) => created_at),
  ].filter((time) => time !== undefined);
  const days: string[] = [];
  let start = startOf(utcToLocal(utcNow(), zone).slice(0, 10));
  for (const time of times.sort().reverse()) {
    if (time >= start) continue;
    if (days.length === count) break;
    const day = utcToLocal(time, zone).slice(0, 10);
    days.push(day);
    start = startOf(day);
  }
  return days;
}

/**
 * A report for each past day with payments, orders or expenses, the latest first. Created for each request, because users also enter
 * payments and expenses of previous days.
 */
export const dailyReports: Handler = (call) => {
  const zone = zoneOf(call);
  const from = (Number(call.query['page']) || 0) * DAYS_PER_PAGE;
  const days = latestDays(call, from + DAYS_PER_PAGE).slice(from);
  if (!days.length) return [];
  const [start, end] = [localToUtc(`${days.at(-1)}T00:00:00`, zone), localToUtc(`${days[0]}T23:59:59`, zone)];
  const reportQuery = new ReportQuery(call, { include_income: false }, start, end);
  const tables = SECTIONS.map(({ createTable, ...part }) => ({ ...part, ...createTable(reportQuery) }));

  const { t, isFromRight } = languageOf(call);
  const sectionsFor = (day: string) =>
    tables.map(({ name, head, rows, columns, summed }) => {
      const positions = columns.split(', ').map((column) => head.indexOf(column));
      const dayRows = rows.filter(([date]) => date === day).map((row) => positions.map((position) => row[position]));
      return sectionOf(call, table(columns, dayRows, summed), t(name));
    });
  return days.map((day) => {
    const title = `${garageOf(call).garage_name}: ${t('Daily report (paper)')}`;
    const content = { title, about: day, sections: sectionsFor(day), isFromRight };
    // the same content gets the same address, which can't be guessed
    const hash = createHash('sha256').update(JSON.stringify(content)).digest('hex').slice(0, 16);
    return {
      created_date: localToUtc(`${day}T23:59:59`, zone),
      pdf_link: keepContent(call, `daily-report-${day}-${hash}.pdf`, content),
    };
  });
};
