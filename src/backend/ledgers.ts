import { Injectable } from '@angular/core';
import { chosen, whenSet } from '#core/backend/address';
import type { Dated } from '#core/backend/changed-meanwhile';
import { windowStore } from '#core/session/window-store';
import { garageNow } from '#core/words/dates';
import { BackendService, offers } from './backend-service';
import { Payments } from './payments';
import type { Page } from './paging';
import type { ExpenseStatus, JobCardNumber } from './words';

const EXPENSES = 'oms/expense';
const HEADS = 'oms/expense/head';
const OUTGOING_PAYMENTS = 'oms/outgoing_payment';
const LEDGERS = 'oms/ledger';
const MOVEMENTS = 'oms/ledger_transaction';

export interface ExpenseEntry extends Dated {
  expense_id?: number;
  garage_id: number;
  /** With tax. */
  amount: number;
  /** Missing while nothing is paid. */
  paid_amount?: number | null;
  /** The head's name; "PART PURCHASE" for purchases of parts. */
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
  /** Addresses of pictures, joined by ",". */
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
  /** Purchases of parts alone, or all others. */
  part_purchase?: boolean;
  /** One alone, on whichever day. Older backends answer all. */
  expense_id?: number;
}
/** What the expenses of a period come to. */
export interface ExpenseSummary {
  total_paid: number;
  /** Paid with what vendors owed for returned parts. Older backends count it as paid. */
  total_from_credit?: number;
  total_due: number;
  /** Older backends leave it out. */
  total_overpaid?: number;
}
export interface ExpenseHead extends Dated {
  expense_head_id?: number;
  expense_head_name: string;
  garage_id: number;
  /** Given by the backend: can't be renamed. */
  generic: boolean;
}
/** Money that the garage pays; negative when it comes back. */
export interface OutgoingPayment {
  expense_id: number;
  user_id: number;
  /** In the garage's currency. */
  amount: number;
  /** The name of a payment method, or "CREDIT_POINT". */
  payment_channel: string;
  transaction_status: 'SUCCESS';
  /** The day; it is sent with the present time. */
  transaction_date: string;
  reference_number?: string;
  comment?: string;
  currency_code?: string;
  currency_value?: number;
  exchange_rate?: number;
}

export interface Ledger extends Dated {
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
  /** The job card number of the order that the money belongs to. */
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

const UNANSWERED = 'vm.payments';
/** When payments were first sent that may or may not be stored: sent again at another time, also after a reload, they would be other ones. */
const unanswered = {
  get: () => JSON.parse(windowStore.getItem(UNANSWERED) ?? '{}') as Record<string, string>,
  set: (content: string, timeOfDay?: string) =>
    windowStore.setItem(UNANSWERED, JSON.stringify({ ...unanswered.get(), [content]: timeOfDay })),
};

export abstract class Ledgers extends BackendService {
  addExpences(expense: ExpenseEntry) {
    return this.post<ExpenseEntry>(EXPENSES, this.inUtc(expense, 'expense_date'));
  }
  updateExpence(expenseId: number, expense: ExpenseEntry) {
    return this.put<ExpenseEntry>(`${EXPENSES}/${expenseId}`, this.inUtc(expense, 'expense_date'));
  }
  /** What was paid comes back; `lost_credit` is what no vendor got back, as the expense names none. */
  deleteExpense(expenseId: number) {
    return this.delete<{ lost_credit?: number }>(`${EXPENSES}/${expenseId}`);
  }
  /**
   * Expenses as they were read, with a raised `paid_amount`: the rise is booked as a payment. Refused when one of them was changed since.
   * `another`: the same payment beside one that was stored without an answer, and has changed them.
   */
  updateExpenseInBulk(expenses: readonly ExpenseEntry[], another: () => Promise<readonly ExpenseEntry[]>) {
    const toSend = (some: readonly ExpenseEntry[]) => some.map((expense) => this.inUtc(expense, 'payment_date'));
    const options = { isMarked: true, another: async () => toSend(await another()) };
    return this.put<ExpenseEntry[]>(`${EXPENSES}/all`, toSend(expenses), undefined, options);
  }
  /** The days are whole ones in UTC, which hold more than the garage's. Older backends look at them alone. */
  getGarageExpensesV2(garage_id: number, filter: ExpenseFilter) {
    const [time_from, time_to] = this.daysInUtc(filter.date_from, filter.date_to);
    const days = { date_from: time_from?.slice(0, 10), date_to: time_to?.slice(0, 10) };
    const query = { garage_id, ...days, time_from, time_to, ...chosen(filter, 'vendor_ids', 'page_number', 'expense_status') };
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
      ...chosen(filter, 'vendor_ids', 'expense_status', 'purchase_order_id', 'ro_external_order_id', 'expense_id'),
    });
  }
  getExpenseSummary(part_purchase: boolean, from?: string, to?: string, filter: ExpenseFilter = {}) {
    const [date_from, date_to] = this.daysInUtc(from, to);
    const narrowed = chosen(filter, 'vendor_ids', 'expense_status');
    const query = { garage_id: this.garageId, part_purchase, date_from, date_to, ...narrowed };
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
    const timeOfDay = unanswered.get()[content] ?? garageNow(this.zone).slice(10);
    unanswered.set(content, timeOfDay);
    const timed = payments.map((payment) => ({
      ...payment,
      transaction_date: this.utc(payment.transaction_date.slice(0, 10) + timeOfDay),
    }));
    const stored = await this.post<OutgoingPayment[]>(`${OUTGOING_PAYMENTS}/v2`, timed);
    unanswered.set(content);
    return stored;
  }

  getDailyBook(garage_id = this.garageId) {
    return this.get<Ledger[]>(LEDGERS, { garage_id });
  }
  createDailyBook(ledger: Ledger) {
    return this.post<Ledger>(LEDGERS, ledger, undefined, { unique: 'ledger_type' });
  }
  /** A new balance is booked as a movement. */
  updateDailyBook(ledger: Ledger, ledgerId: number) {
    return this.put<Ledger>(`${LEDGERS}/${ledgerId}`, ledger, undefined, { isMarked: true });
  }
  getDailyBookTransaction(ledger_id: number, page_number: number, filter: LedgerFilter = {}) {
    const [from, to] = this.daysInUtc(filter.from, filter.to);
    const query = { ledger_id, page_number, from, to, ...chosen(filter, 'type', 'comment') };
    return this.get<Page<LedgerTransaction, 'ledger_transactions'>>(MOVEMENTS, query);
  }
  /** Answers both ledgers. */
  ledgerContraTransfer(transfer: LedgerContraTransfer) {
    return this.post<Ledger[]>(`${MOVEMENTS}/contra`, transfer);
  }
}

@Injectable({ providedIn: 'root' })
export class FinanceService extends offers(Payments, Ledgers) {}
