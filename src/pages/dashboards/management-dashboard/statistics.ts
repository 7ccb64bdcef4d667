import { dayEnd, dayStart } from '#core/words/dates';
import { text } from '#core/words/text';
import type { Days } from '#shared/period/period';
import type { DashboardStats, DashboardStatsRequest } from '#backend/reports';
import { round } from '#rules/money/rounding';

/** Each kind is requested separately, in this order, so that the slowest one doesn't delay the others. */
export const KINDS = ['stock_statistics', 'expense_statistics', 'income_statistics', 'order_counts'] as const;
export type Kind = (typeof KINDS)[number];

export const statsRequest = (kind: Kind, garage_ids: readonly string[], { from, to }: Days): DashboardStatsRequest => ({
  income_statistics: false,
  expense_statistics: false,
  stock_statistics: false,
  order_counts: false,
  appointment_counts: true,
  notification_usage: true,
  [kind]: true,
  garage_ids,
  date_from: dayStart(from),
  date_to: dayEnd(to),
});

/** Picks the requested statistics from a response. Those of messages are taken from the response with the orders. */
export const pickStats = (kind: Kind, response: DashboardStats): DashboardStats => {
  if (kind !== 'order_counts') return response[kind] ? { [kind]: response[kind] } : {};
  const { order_statistics, notification_statistics } = response;
  return order_statistics ? { order_statistics, notification_statistics } : {};
};

const checkEmpty = (figure: number | undefined) => figure || 0;

export const calculateAverageTicketValue = (amount = 0, count = 0) => (amount > 0 && count > 0 ? round(amount / count) : 0);

export interface Figure {
  label: string;
  /** Returns undefined until the statistics are loaded. */
  of: (stats: DashboardStats) => number | undefined;
  isCount?: true;
}
export interface FigureCard {
  icon: string;
  title: string;
  /** The current value, which doesn't depend on the period. */
  now?: Figure;
  /** The value for the period. */
  total?: Figure;
  details?: Figure[];
}

/** Whether all figures of the card are loaded. */
export const isLoaded = ({ now, total, details = [] }: FigureCard, ...periods: DashboardStats[]) =>
  periods.every((stats) => [now, total, ...details].every((figure) => figure?.of(stats) !== undefined || !figure));

const figure = (label: string, member: keyof DashboardStats, name: string): Figure => ({
  label,
  of: ({ [member]: figures }) => figures && checkEmpty(figures[name]),
});
const count = (label: string, member: keyof DashboardStats, name: string): Figure => ({ ...figure(label, member, name), isCount: true });

export const CARDS: readonly FigureCard[] = [
  { icon: 'money-in', title: text('Income'), total: figure(text('Income'), 'income_statistics', 'total_income') },
  {
    icon: 'money-out',
    title: text('Expense'),
    total: figure(text('Expense'), 'expense_statistics', 'total_expense'),
    details: [figure(text('Paid'), 'expense_statistics', 'total_paid'), figure(text('Due'), 'expense_statistics', 'total_due')],
  },
  {
    icon: 'order',
    title: text('Orders'),
    total: count(text('Orders'), 'order_statistics', 'total_orders'),
    details: [
      count(text('Open'), 'order_statistics', 'open_orders'),
      count(text('Payment due'), 'order_statistics', 'payment_due_orders'),
      count(text('Completed'), 'order_statistics', 'completed_orders'),
    ],
  },
  {
    icon: 'receipt',
    title: text('Average ticket'),
    total: {
      label: text('Average ticket'),
      of: ({ income_statistics: income, order_statistics: orders }) =>
        income && orders && calculateAverageTicketValue(income['total_income'], orders['total_orders']),
    },
  },
  {
    icon: 'box',
    title: text('Stock'),
    now: figure(text('In stock'), 'stock_statistics', 'total_stock_value'),
    details: [figure(text('In'), 'stock_statistics', 'stock_in_value'), figure(text('Out'), 'stock_statistics', 'stock_out_value')],
  },
  {
    icon: 'message',
    title: text('Messages'),
    details: [count(text('SMS'), 'notification_statistics', 'sms'), count(text('Email'), 'notification_statistics', 'email')],
  },
];
