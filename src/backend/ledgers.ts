import { Injectable } from '@angular/core';
import { pickWhenSet, whenSet } from '#core/backend/address';
import type { Versioned } from '#core/backend/changed-meanwhile';
import { windowStore } from '#core/session/window-store';
import { garageNow } from '#core/words/dates';
import { BackendService, mixin } from './backend-service';
import { Payments } from './payments';
import type { Page } from './paging';
import type { ExpenseStatus, JobCardNumber } from './value-types';

const EXPENSES = 'oms/expense';
const HEADS = 'oms/expense/head';
const OUTGOING_PAYMENTS = 'oms/outgoing_payment';
const LEDGERS = 'oms/ledger';
const MOVEMENTS = 'oms/ledger_transaction';

export interface ExpenseEntry extends Versioned {
  expense_id?: number;
  garage_id: number;
  /** Including tax. */
  amount: number;
  /** Undefined or null if nothing has been paid. */
  paid_amount?: number | null;
  /** The name of the expense head. "PART PURCHASE" for purchases of parts. */
  expense_head: string;
  garage_vendor_id?: number;
  vendor_name?: string;
  purchase_order_id?: number;
  /** The repair order that the money was spent for. */
  ro_external_order_id?: JobCardNumber | null;
  status?: ExpenseStatus;
  expense_date: string;
  created_at?: string;
  tax_category_id?: number | null;
  tax_amount?: number;
  comment?: string;
  reference_id?: string;
  reference_number?: string;
  /** URLs of pictures, separated by ",". */
  ref_image_link?: string;
  pdf_link?: string;
  payment_mode?: string;
  payment_reference_number?: string;
  payment_date?: string;
}
export interface ExpenseFilter {
  date_from?: string;
  date_to?: string;
  vendor_ids?: readonly number[];
  page_number?: number;
  expense_status?: ExpenseStatus;
  purchase_order_id?: number;
  ro_external_order_id?: JobCardNumber;
  /** True for purchases of parts only, false for all other expenses. */
  part_purchase?: boolean;
  /** Finds a single expense, on any date. Older backends ignore this and return all expenses. */
  expense_id?: number;
}
/** The totals of the expenses in a period. */
export interface ExpenseSummary {
  total_paid: number;
  /** Paid with credit that vendors gave for returned parts. Older backends include it in `total_paid`. */
  total_from_credit?: number;
  total_due: number;
  /** Older backends don't send it. */
  total_overpaid?: number;
}
export interface ExpenseHead extends Versioned {
  expense_head_id?: number;
  expense_head_name: string;
  garage_id: number;
  /** Created by the backend, so the garage can't rename it. */
  generic: boolean;
}
/** Money that the garage pays. Negative if it gets money back. */
export interface OutgoingPayment {
  expense_id: number;
  user_id: number;
  /** In the garage's currency. */
  amount: number;
  /** The name of a payment method, or "CREDIT_POINT". */
  payment_channel: string;
  transaction_status: 'SUCCESS';
  /** The day of the payment. The current time of day is added when it is sent. */
  transaction_date: string;
  reference_number?: string;
  comment?: string;
  currency_code?: string;
  currency_value?: number;
  exchange_rate?: number;
}

export interface Ledger extends Versioned {
  ledger_id?: number;
  garage_id?: number;
  ledger_type: 'CASH' | 'BANK' | 'LOYALTY_POINT';
  /** The balance. */
  available_credits: number;
  comment?: string;
}
export type LedgerDirection = 'CREDIT' | 'DEBIT';
export type ContraChannel = 'CASH_TO_BANK' | 'BANK_TO_CASH';
export interface LedgerTransaction {
  ledger_id: number;
  amount: number;
  transaction_date: string;
  transaction_type: LedgerDirection;
  transaction_channel: string;
  /** The job card number of the order that the payment belongs to. */
  ro_external_id?: JobCardNumber;
  comment?: string;
  created_by_name?: string;
}
export interface LedgerFilter {
  from?: string;
  to?: string;
  type?: LedgerDirection;
  comment?: string;
}
export interface LedgerContraTransfer {
  from_ledger_id: number;
  to_ledger_id: number;
  amount: number;
  comment?: string;
  transaction_channel: ContraChannel;
}

const UNCONFIRMED_KEY = 'vm.payments';
/**
 * The times of day of payments whose response got lost, by the content of the request. If such a payment is sent again, also after a
 * reload, it must have the same time. Otherwise it would be stored as another payment.
 */
const unconfirmedTimes = {
  get: () => JSON.parse(windowStore.getItem(UNCONFIRMED_KEY) ?? '{}') as Record<string, string>,
  set: (content: string, timeOfDay?: string) =>
    windowStore.setItem(UNCONFIRMED_KEY, JSON.stringify({ ...unconfirmedTimes.get(), [content]: timeOfDay })),
};

export abstract class Ledgers extends BackendService {
  addExpences(expense: ExpenseEntry) {
    return this.post<ExpenseEntry>(EXPENSES, this.inUtc(expense, 'expense_date'));
  }
  updateExpence(expenseId: number, expense: ExpenseEntry) {
    return this.put<ExpenseEntry>(`${EXPENSES}/${expenseId}`, this.inUtc(expense, 'expense_date'));
  }
  /**
   * Cancels an expense and books back what was paid. `lost_credit` is vendor credit that couldn't be returned, because the expense has no
   * vendor.
   */
  deleteExpense(expenseId: number) {
    return this.delete<{ lost_credit?: number }>(`${EXPENSES}/${expenseId}`);
  }
  /**
   * Pays several expenses. Pass them as they were loaded, but with a higher `paid_amount`: the difference is booked as a payment. The
   * request is refused if one of the expenses has changed since.
   *
   * `another` loads the expenses again. It is called if the same payment is already stored, because its response got lost, and the user
   * confirms that this is a second payment.
   */
  updateExpenseInBulk(expenses: readonly ExpenseEntry[], another: () => Promise<readonly ExpenseEntry[]>) {
    const toSend = (entries: readonly ExpenseEntry[]) => entries.map((expense) => this.inUtc(expense, 'payment_date'));
    const options = { hasIdempotencyKey: true, bodyForAnother: async () => toSend(await another()) };
    return this.put<ExpenseEntry[]>(`${EXPENSES}/all`, toSend(expenses), undefined, options);
  }
  /**
   * The dates are whole days in UTC, which also include some hours of the garage's previous or next day. So the exact times are sent, too.
   * Older backends only read the dates.
   */
  getGarageExpensesV2(garage_id: number, filter: ExpenseFilter) {
    const [time_from, time_to] = this.daysInUtc(filter.date_from, filter.date_to);
    const days = { date_from: time_from?.slice(0, 10), date_to: time_to?.slice(0, 10) };
    const query = { garage_id, ...days, time_from, time_to, ...pickWhenSet(filter, 'vendor_ids', 'page_number', 'expense_status') };
    return this.get<Page<ExpenseEntry, 'expenses'>>(`${EXPENSES}/v2`, query);
  }
  getGarageExpensesV3(garage_id: number, filter: ExpenseFilter) {
    const [date_from, date_to] = this.daysInUtc(filter.date_from, filter.date_to);
    return this.get<Page<ExpenseEntry, 'expenses'>>(`${EXPENSES}/v3`, {
      garage_id,
      part_purchase: filter.part_purchase,
      page_number: filter.page_number,
      date_from,
      date_to,
      ...pickWhenSet(filter, 'vendor_ids', 'expense_status', 'purchase_order_id', 'ro_external_order_id', 'expense_id'),
    });
  }
  getExpenseSummary(part_purchase: boolean, from?: string, to?: string, filter: ExpenseFilter = {}) {
    const [date_from, date_to] = this.daysInUtc(from, to);
    const filters = pickWhenSet(filter, 'vendor_ids', 'expense_status');
    const query = { garage_id: this.garageId, part_purchase, date_from, date_to, ...filters };
    return this.get<ExpenseSummary>(`${EXPENSES}/summary`, query);
  }

  getExpenseHeadV2(garage_id: number, page_number = 0, search_string?: string) {
    const query = { garage_id, page_number: whenSet(page_number), search_string: whenSet(search_string) };
    return this.get<Page<ExpenseHead>>(`${HEADS}/v2`, query);
  }
  createExpenseHead(head: ExpenseHead) {
    return this.post<ExpenseHead>(HEADS, head);
  }
  updateExpenseHead(head: ExpenseHead, headId: number) {
    return this.putRow<ExpenseHead>(`${HEADS}/${headId}/garage/${head.garage_id}`, head);
  }

  getOutgoingPayment(expense_id: number, user_id: number) {
    return this.get<OutgoingPayment[]>(OUTGOING_PAYMENTS, { expense_id, user_id });
  }
  async addOutgoingPayment(payments: readonly OutgoingPayment[]) {
    const content = JSON.stringify(payments);
    const timeOfDay = unconfirmedTimes.get()[content] ?? garageNow(this.zone).slice(10);
    unconfirmedTimes.set(content, timeOfDay);
    const timed = payments.map((payment) => ({
      ...payment,
      transaction_date: this.utc(payment.transaction_date.slice(0, 10) + timeOfDay),
    }));
    const stored = await this.post<OutgoingPayment[]>(`${OUTGOING_PAYMENTS}/v2`, timed);
    unconfirmedTimes.set(content);
    return stored;
  }

  getDailyBook(garage_id = this.garageId) {
    return this.get<Ledger[]>(LEDGERS, { garage_id });
  }
  createDailyBook(ledger: Ledger) {
    return this.post<Ledger>(LEDGERS, ledger, undefined, { unique: 'ledger_type' });
  }
  /** If the balance has changed, the difference is booked as a transaction. */
  updateDailyBook(ledger: Ledger, ledgerId: number) {
    return this.put<Ledger>(`${LEDGERS}/${ledgerId}`, ledger, undefined, { hasIdempotencyKey: true });
  }
  getDailyBookTransaction(ledger_id: number, page_number: number, filter: LedgerFilter = {}) {
    const [from, to] = this.daysInUtc(filter.from, filter.to);
    const query = { ledger_id, page_number, from, to, ...pickWhenSet(filter, 'type', 'comment') };
    return this.get<Page<LedgerTransaction, 'ledger_transactions'>>(MOVEMENTS, query);
  }
  /** Returns both ledgers. */
  ledgerContraTransfer(transfer: LedgerContraTransfer) {
    return this.post<Ledger[]>(`${MOVEMENTS}/contra`, transfer);
  }
}

@Injectable({ providedIn: 'root' })
export class FinanceService extends mixin(Payments, Ledgers) {}
