import { daysFromTo } from '#core/words/dates';
import { ANY_DAYS, type Days, type PeriodChoice } from '#shared/period/period';
import type { AppointmentStatus, ExpenseStatus, OrderStatus } from '#backend/words';

/** What narrows a list. Each page reads what it lets people choose. */
export interface OrderFilterData {
  day: PeriodChoice | '';
  /** The days of the period, also of a picked range. */
  range_values: Days;
  status: readonly OrderStatus[];
  /** Ids. */
  tags: readonly number[];
  isDelayed: boolean;
  /** Null: on credit or not. */
  isCreditOrder: boolean | null;
  /** Income by invoices or by payments. */
  type?: 'INVOICE' | 'PAYMENT';
  appointmentStatus?: AppointmentStatus;
  selectedUserId?: number;
  /** Stars. */
  ratings: readonly number[];
  vendorIds: readonly number[];
  selectedExpenseStatus?: ExpenseStatus;
  /** What was chosen beside period and order status, as people read it. */
  told?: readonly string[];
}

export const newOrderFilter = (input: Partial<OrderFilterData> = {}): OrderFilterData => ({
  day: '',
  range_values: ANY_DAYS,
  status: [],
  tags: [],
  ratings: [],
  vendorIds: [],
  isDelayed: false,
  isCreditOrder: null,
  ...input,
});

/** The days that a list is narrowed to, over its rows. They are still true when the list stays open over midnight: "Today" wouldn't be. */
export const periodCaption = ({ day, range_values }: Pick<OrderFilterData, 'day' | 'range_values'>) =>
  day ? daysFromTo(range_values.from, range_values.to) : '';

/** All that narrows a list, but for order statuses: those are the title of their lists. */
export const narrowedTo = (filter: OrderFilterData): string[] => [periodCaption(filter), ...(filter.told ?? [])].filter(Boolean);
