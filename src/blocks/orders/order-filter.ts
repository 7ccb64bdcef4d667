import { daysFromTo } from '#core/words/dates';
import { ANY_DAYS, type Days, type PeriodChoice } from '#shared/period/period';
import type { AppointmentStatus, ExpenseStatus, OrderStatus } from '#backend/value-types';

/** The filters of a list. Each page only uses those that its users can choose. */
export interface OrderFilterData {
  day: PeriodChoice | '';
  /** The first and last day of the period, also if the user has chosen a range. */
  range_values: Days;
  status: readonly OrderStatus[];
  /** The ids of the tags. */
  tags: readonly number[];
  isDelayed: boolean;
  /** Null means both, on credit or not. */
  isCreditOrder: boolean | null;
  /** Whether income is the sum of invoices or of payments. */
  type?: 'INVOICE' | 'PAYMENT';
  appointmentStatus?: AppointmentStatus;
  selectedUserId?: number;
  /** As numbers of stars. */
  ratings: readonly number[];
  vendorIds: readonly number[];
  selectedExpenseStatus?: ExpenseStatus;
  /** Descriptions of the other filters, without period and order status, as they are shown to the user. */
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

/** The days of the filter, as shown above the rows. Dates stay correct if the list is open past midnight; "Today" wouldn't. */
export const periodCaption = ({ day, range_values }: Pick<OrderFilterData, 'day' | 'range_values'>) =>
  day ? daysFromTo(range_values.from, range_values.to) : '';

/** Descriptions of all filters except order statuses, which are already in the titles of the lists. */
export const filterTexts = (filter: OrderFilterData): string[] => [periodCaption(filter), ...(filter.told ?? [])].filter(Boolean);
