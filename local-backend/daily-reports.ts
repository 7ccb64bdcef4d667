import { createHash } from 'node:crypto';
import { round } from '#rules/money/rounding';
import type { Rule } from './engine/answers';
import { garageOf, zoneOf } from './engine/call';
import { later, localToUtc, utcNow, utcToLocal } from './engine/times';
import { keepContent } from './files';
import { accounts } from './report-tables/accounts';
import { amountsOf } from './records/order-view';
import { order, type Order } from './records/orders';
import { Asked, sectionOf, type Maker, table } from './report-tables/table';

const ordersTaken: Maker = (asked) => {
  const taken = asked.made(order).filter(({ order_status }) => order_status !== 'CANCELLED');
  const totalOf = (one: Order) => {
    const { paid_amount, due_amount } = amountsOf(one, asked.call);
    return round(paid_amount + due_amount);
  };
  return table(
    'Date, Order, Customer, Vehicle, Total',
    taken.map((one) => [asked.day(one.created_at), ...asked.about(one), totalOf(one)]),
  );
};

const PAGE = 10;
/** In days: no garage is older. */
const EVER = 36_500;
const PARTS = [
  { name: 'Takings', of: accounts.PAYMENT, columns: 'Order, Customer, Vehicle, Paid by, Amount', summed: 'Amount' },
  { name: 'Orders', of: ordersTaken, columns: 'Order, Customer, Vehicle, Total', summed: 'Total' },
  {
    name: 'Expenses',
    of: accounts.GENERAL,
    columns: 'Number, Name, Paid by, Expense, Expense paid, From vendor credit, Expense due',
    summed: 'Expense, Expense paid, From vendor credit, Expense due',
  },
];

/**
 * What came in, was ordered and was spent on each day that is over, the latest first. Days without any of it have no report. Each is
 * made when it is asked for: people also enter what happened some days ago.
 */
export const dailyReports: Rule = (call) => {
  const zone = zoneOf(call);
  const today = utcToLocal(utcNow(), zone).slice(0, 10);
  const midnight = localToUtc(`${today}T00:00:00`, zone);
  const from = (Number(call.query['page']) || 0) * PAGE;
  const lately = (length: number) => {
    const asked = new Asked(call, { include_income: false }, later(midnight, -24 * length), midnight);
    const parts = PARTS.map(({ of, ...part }) => ({ ...part, ...of(asked) }));
    return { parts, days: [...new Set(parts.flatMap(({ rows }) => rows.map(([day]) => String(day))))].filter((day) => day < today) };
  };
  // so many days hold what is shown, unless the garage was closed for long
  let length = Math.min(2 * (from + PAGE), EVER);
  let { parts, days } = lately(length);
  while (days.length <= from + PAGE && length < EVER) ({ parts, days } = lately((length = Math.min(4 * length, EVER))));

  const sectionsFor = (day: string) =>
    parts.map(({ name, head, rows, columns, summed }) => {
      const places = columns.split(', ').map((column) => head.indexOf(column));
      const ofDay = rows.filter(([date]) => date === day).map((row) => places.map((place) => row[place]));
      return sectionOf(table(columns, ofDay, summed), name);
    });
  return days
    .sort()
    .reverse()
    .slice(from, from + PAGE)
    .map((day) => {
      const content = { title: `${garageOf(call).garage_name}: Daily Report`, about: day, sections: sectionsFor(day) };
      // the same content has the same address, which nobody can guess
      const mark = createHash('sha256').update(JSON.stringify(content)).digest('hex').slice(0, 16);
      return {
        created_date: localToUtc(`${day}T23:59:59`, zone),
        pdf_link: keepContent(call, `daily-report-${day}-${mark}.pdf`, content),
      };
    });
};
