import type * as app from '#backend/ledgers';
import { isPartPurchase, PART_PURCHASE } from '#rules/expenses/expenses';
import { refundableOf } from '#rules/money/due';
import { round } from '#rules/money/rounding';
import { purchaseDue, vendorDue, vendorDues } from '#rules/vendors/due';
import { rolesFor } from './access';
import { bodyList, list, only, page, type Requests, type Handler } from './engine/answers';
import { add, change, checkName, checkSeen, find, once, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, type Filters, contains, lookingAt, since, until, where } from './engine/filters';
import { type Found, addToIndex, refineRows, search } from './engine/search';
import {
  asText,
  flag,
  defineRecord,
  listOf,
  number,
  numbers,
  read,
  type Reader,
  type RecordOf,
  text,
  texts,
  times,
  type StoresAll,
} from './engine/records';
import { utcNow } from './engine/times';
import { TaxCategory, taxView } from './lists';
import { sum } from './money';
import { PurchaseOrder, StockPurchase, type CreditNote } from './records/purchases';
import { Vendor } from './records/vendors';

export const ExpenseHead = defineRecord('expense head', 'expense_head_id', { expense_head_name: text, generic: flag }, {}, [
  'expense_head_name',
]) satisfies StoresAll<app.ExpenseHead>;

/** Larger amounts can't be stored exactly to the cent. */
const MAX_AMOUNT = 1e12;
const money: Reader<number> = (value, name) => {
  const amount = number(value, name);
  if (amount !== undefined && !(Math.abs(amount) < MAX_AMOUNT)) throw new Refusal('This amount is too large');
  if (amount !== undefined && round(amount) !== amount) throw new Refusal('An amount can have at most two decimals');
  return amount;
};

export const Ledger = defineRecord('ledger', 'ledger_id', { ledger_type: text, available_credits: money, comment: text }, {}, [
  'ledger_type',
]);
type Ledger = RecordOf<typeof Ledger>;
const Movement = defineRecord(
  'ledger movement',
  'id',
  {},
  { ...numbers('ledger_id amount ro_external_id'), ...texts('transaction_type transaction_channel comment'), ...times('transaction_date') },
);
type Movement = RecordOf<typeof Movement>;

function moveMoney(call: Call, ledger: Ledger, unrounded: number, details: Partial<Movement>): Ledger {
  const amount = round(unrounded);
  const transaction_type = amount > 0 ? 'CREDIT' : 'DEBIT';
  const { transaction_date = utcNow() } = details;
  const entry = { ...details, transaction_date, ledger_id: ledger.ledger_id, transaction_type, amount: Math.abs(amount) };
  if (amount) add(call, Movement, entry);
  return change(call, Ledger, ledger, { available_credits: round((ledger.available_credits ?? 0) + amount) });
}

/** Books a received payment (above 0) or an outgoing one in the ledger for its channel: cash, points, or the bank for all others. */
export function book(call: Call, channel = '', amount: number, details: Partial<Movement>): void {
  const ledger_type = ['CASH', 'LOYALTY_POINT'].includes(channel) ? channel : 'BANK';
  const [existing] = call.store.all(Ledger, { garage_id: call.garage_ids[0], ledger_type });
  moveMoney(call, existing ?? add(call, Ledger, { ledger_type }), amount, { ...details, transaction_channel: channel });
}

function createLedger(call: Call): Ledger {
  const { available_credits = 0, ...input } = Ledger.read(call.body);
  if (call.store.all(Ledger, { garage_id: call.garage_ids[0], ledger_type: input.ledger_type }).length)
    throw new Refusal('This account already exists');
  return moveMoney(call, add(call, Ledger, input), available_credits, { comment: input.comment, transaction_channel: 'MANUAL' });
}

/** If a user changes the balance, the difference is stored as a movement. */
function updateLedger(call: Call): Ledger {
  const stored = find(call, Ledger, call.params['id']);
  const { available_credits = stored.available_credits ?? 0, comment } = Ledger.read(call.body);
  const difference = round(available_credits - (stored.available_credits ?? 0));
  const moved = moveMoney(call, { ...stored, comment: comment ?? stored.comment }, difference, { comment, transaction_channel: 'MANUAL' });
  return change(call, Ledger, moved, { available_credits });
}

function transferMoney(call: Call): Ledger[] {
  const members = { ...numbers('from_ledger_id to_ledger_id'), amount: money, ...texts('comment transaction_channel') };
  const { from_ledger_id, to_ledger_id, amount = 0, comment, transaction_channel } = read(members, call.body);
  if (amount <= 0) throw new Refusal('Please enter an amount above 0');
  if (from_ledger_id === to_ledger_id) throw new Refusal('Please choose two different accounts');
  const [from, to] = [find(call, Ledger, from_ledger_id), find(call, Ledger, to_ledger_id)];
  return [moveMoney(call, from, -amount, { comment, transaction_channel }), moveMoney(call, to, amount, { comment, transaction_channel })];
}

export const Expense = defineRecord(
  'expense',
  'expense_id',
  {
    ...texts('expense_head vendor_name comment reference_id reference_number ref_image_link payment_mode payment_reference_number'),
    ...numbers('amount paid_amount garage_vendor_id purchase_order_id ro_external_order_id tax_category_id'),
    ...times('expense_date payment_date'),
  },
  // the tax of a purchase is the sum of its parts' taxes
  { is_deleted: flag, purchase_tax: number },
  ['amount'],
) satisfies StoresAll<Omit<app.ExpenseEntry, 'status' | 'tax_amount' | 'pdf_link'>>;
export type Expense = RecordOf<typeof Expense>;
const statusOf = (expense: Expense) => (purchaseDue(expense) <= 0 ? 'PAID' : 'CREDIT');

export function expenseView(expense: Expense, { store }: Call) {
  const tax = expense.tax_category_id ? store.get(TaxCategory, expense.tax_category_id) : undefined;
  const percent = tax ? taxView(tax, { store }).total_value : 0;
  const tax_amount = expense.purchase_tax ?? round(((expense.amount ?? 0) * percent) / (100 + percent));
  const vendor = expense.garage_vendor_id ? store.get(Vendor, expense.garage_vendor_id) : undefined;
  return { ...expense, vendor_name: vendor?.vendor_name ?? expense.vendor_name, status: statusOf(expense), tax_amount };
}

export const OutgoingPayment = defineRecord(
  'outgoing payment',
  'outgoing_payment_id',
  {
    ...numbers('expense_id user_id amount currency_value exchange_rate'),
    ...texts('payment_channel transaction_status reference_number currency_code comment'),
    ...times('transaction_date'),
  },
  // the vendor whose credit was used, because the expense's vendor can change
  { garage_vendor_id: number },
) satisfies StoresAll<app.OutgoingPayment>;
type OutgoingPayment = RecordOf<typeof OutgoingPayment>;
/** The payment channel for credit that a vendor owes the garage for returned goods. */
export const VENDOR_CREDIT = 'CREDIT_POINT';

/** The amount paid through each channel, in the order of the first payments. */
function paidByChannel({ store }: Call, { expense_id }: Expense): Map<string | undefined, number> {
  const paid = new Map<string | undefined, number>();
  for (const { payment_channel, amount = 0 } of store.all(OutgoingPayment, { expense_id }).reverse())
    paid.set(payment_channel, round((paid.get(payment_channel) ?? 0) + amount));
  return paid;
}
/** The payment channels of an expense, separated by commas. Empty if nothing is paid. */
export const paymentChannelsOf = (call: Call, expense: Expense): string =>
  expense.paid_amount
    ? [...paidByChannel(call, expense)].flatMap(([channel, amount]) => (channel && amount > 0 ? channel : [])).join(',')
    : '';

/** The credit used from each vendor, the latest first. Older payments don't store the vendor, so the expense's vendor is assumed. */
function usedCredits({ store }: Call, { expense_id, garage_vendor_id }: Expense): Map<number | undefined, number> {
  const credits = new Map<number | undefined, number>();
  for (const { amount = 0, ...from } of store.all(OutgoingPayment, { expense_id, payment_channel: VENDOR_CREDIT })) {
    const id = from.garage_vendor_id ?? garage_vendor_id;
    credits.set(id, round((credits.get(id) ?? 0) + amount));
  }
  return credits;
}

function findActiveExpense(call: Call, id: string | number | undefined): Expense {
  const stored = find(call, Expense, id);
  if (stored.is_deleted) throw new Refusal('This expense was cancelled');
  return stored;
}

function useCredit(call: Call, garage_vendor_id: number | undefined, amount: number): void {
  const vendor = find(call, Vendor, garage_vendor_id);
  if ((vendor.credit_amount ?? 0) < amount) throw new Refusal("The vendor's credit is lower than this amount");
  change(call, Vendor, vendor, { credit_amount: round((vendor.credit_amount ?? 0) - amount) });
}

/** Sets the purchase's `updated_at`, so that a colleague who is editing it is told that its costs or dues have changed. */
function touchPurchase(call: Call, { purchase_order_id = 0 }: Expense): void {
  const purchase = call.store.get(PurchaseOrder, purchase_order_id);
  if (purchase) change(call, PurchaseOrder, purchase, {});
}

/** The number of the vendor's invoice is stored with the delivery and with the expense. Users edit it as the expense's reference. */
function changeInvoiceNumber(
  call: Call,
  { expense_head, purchase_order_id }: Expense,
  { reference_id }: Partial<Expense>,
): Partial<Expense> {
  if (expense_head !== PART_PURCHASE || !purchase_order_id || reference_id === undefined) return {};
  const number = reference_id || undefined;
  for (const row of call.store.all(StockPurchase, { purchase_order_id }))
    change(call, StockPurchase, row, { payment_reference_number: number });
  return { reference_number: number, reference_id: undefined };
}

/** Pays an expense. A negative amount is a refund, after which the expense may be due again. */
function payOut(call: Call, input: Partial<OutgoingPayment>): OutgoingPayment {
  const { amount = 0, payment_channel } = input;
  const stored = findActiveExpense(call, input.expense_id);
  const isCredit = payment_channel === VENDOR_CREDIT;
  const garage_vendor_id = isCredit ? (input.garage_vendor_id ?? stored.garage_vendor_id) : undefined;
  // credit of an unknown vendor can't be returned
  if (isCredit && (garage_vendor_id || amount > 0)) useCredit(call, garage_vendor_id, amount);
  if (!isCredit) {
    const details = { ro_external_id: stored.ro_external_order_id, comment: stored.expense_head };
    book(call, payment_channel, -amount, { ...details, transaction_date: input.transaction_date });
  }
  change(call, Expense, stored, { paid_amount: round((stored.paid_amount ?? 0) + amount) });
  touchPurchase(call, stored);
  return add(call, OutgoingPayment, { transaction_date: utcNow(), transaction_status: 'SUCCESS', ...input, garage_vendor_id });
}

/** Refuses to pay more than is due or to take back more than is paid, because a colleague may have done the same in the meantime. */
function pay(call: Call, input: Partial<OutgoingPayment>): OutgoingPayment[] {
  const stored = findActiveExpense(call, input.expense_id);
  const { amount: total = 0, paid_amount = 0 } = stored;
  const { amount = 0 } = input;
  if (amount < 0) return takeBack(call, stored, input);
  if (round(paid_amount + amount - total) > 0) throw new Refusal('The amount due has changed. Please check it.');
  return [payOut(call, input)];
}

/** Refunds money as money, and returns credit to the vendors that gave it. */
function takeBack(call: Call, stored: Expense, input: Partial<OutgoingPayment>): OutgoingPayment[] {
  const { amount = 0, payment_channel } = input;
  if (round((stored.paid_amount ?? 0) + amount) < 0) throw new Refusal('Return amount cannot be greater than paid amount');
  const isCredit = payment_channel === VENDOR_CREDIT;
  const paid = refundableOf(call.store.all(OutgoingPayment, { expense_id: stored.expense_id }));
  if (round((isCredit ? paid.points : paid.money) + amount) < 0)
    throw new Refusal("You can't refund more than was paid with this payment mode");
  if (!isCredit) return [payOut(call, input)];
  let remaining = -amount;
  return [...usedCredits(call, stored)].flatMap(([garage_vendor_id, credit]) => {
    const refund = Math.min(remaining, credit);
    if (refund <= 0) return [];
    if (!garage_vendor_id)
      throw new Refusal("It isn't known which vendor gave this credit. Please choose the vendor of the expense first.");
    remaining = round(remaining - refund);
    return payOut(call, { ...input, garage_vendor_id, amount: -refund, currency_value: -refund });
  });
}

/** Pays the difference between `paid_amount` and what is already paid. Refuses a lower amount, because refunds are separate payments. */
export function payUpTo(
  call: Call,
  { expense_id }: Expense,
  { paid_amount = 0, payment_mode, payment_reference_number, payment_date }: Partial<Expense>,
) {
  const stored = find(call, Expense, expense_id);
  const amount = round(paid_amount - (stored.paid_amount ?? 0));
  if (amount < 0) throw new Refusal('Paid amount cannot be a negative quantity');
  const details = { payment_channel: payment_mode, reference_number: payment_reference_number, transaction_date: payment_date ?? utcNow() };
  if (amount) {
    payOut(call, { ...details, expense_id, user_id: call.user.user_id, amount });
    // the app suggests this method for refunds, so it must not be credit
    if (payment_mode && payment_mode !== VENDOR_CREDIT) change(call, Expense, find(call, Expense, expense_id), { payment_mode });
  }
  return expenseView(find(call, Expense, expense_id), call);
}

/** An amount that is paid immediately is stored as a payment, like later ones. */
function createExpense(call: Call) {
  const input = Expense.read(call.body);
  return payUpTo(call, add(call, Expense, { ...input, paid_amount: 0 }), input);
}

function updateExpense(call: Call) {
  const { paid_amount: _onlyByPayments, ...input } = Expense.read(call.body);
  // a body without a vendor removes the previous one
  const noVendor = { garage_vendor_id: undefined, vendor_name: undefined };
  const stored = findActiveExpense(call, call.params['id']);
  const changed = change(call, Expense, stored, { ...noVendor, ...input, ...changeInvoiceNumber(call, stored, input) });
  touchPurchase(call, changed);
  return expenseView(changed, call);
}

/** Refunds all payments through their original channels. Returns the credit that couldn't be returned to a vendor. */
function cancelExpense(call: Call) {
  const stored = find(call, Expense, call.params['id']);
  if (stored.is_deleted) return;
  const { expense_id } = stored;
  const refund = { expense_id, user_id: call.user.user_id };
  const credits = usedCredits(call, stored);
  for (const [payment_channel, amount] of paidByChannel(call, stored))
    if (amount && payment_channel !== VENDOR_CREDIT) payOut(call, { ...refund, payment_channel, amount: -amount });
  for (const [garage_vendor_id, amount] of credits)
    if (amount) payOut(call, { ...refund, payment_channel: VENDOR_CREDIT, garage_vendor_id, amount: -amount });
  change(call, Expense, find(call, Expense, expense_id), { is_deleted: true });
  touchPurchase(call, stored);
  return { lost_credit: credits.get(undefined) || undefined };
}

/**
 * Pays several expenses. The request contains complete expenses with a higher `paid_amount`, which is outdated if a colleague has paid as
 * well.
 */
const updateAll: Handler = (call) =>
  bodyList(call).map((item) => {
    const { expense_id } = read({ expense_id: number }, item);
    const stored = findActiveExpense(call, expense_id);
    checkSeen(stored, item);
    return payUpTo(call, stored, Expense.read(item));
  });

const filters: Filters<Expense> = {
  expense_id: among('expense_id'),
  vendor_ids: among('garage_vendor_id'),
  purchase_order_id: among('purchase_order_id'),
  ro_external_order_id: among('ro_external_order_id'),
  expense_status: where((item, input) => statusOf(item) === input),
  part_purchase: where((item, input) => String(isPartPurchase(item)) === input),
};
/** Sorts by this time, the latest first, regardless of when the records were created. */
const sortByLatest = <T>(time: keyof T, rows: Found<T>) =>
  refineRows(rows, (all) => all.sort((item, other) => asText(other[time]).localeCompare(asText(item[time]))));
addToIndex(Expense, 'is_deleted');
const activeExpenses = (rows: Found<Expense>) =>
  sortByLatest(
    'expense_date',
    refineRows(rows, (all) => all.filter(({ is_deleted }) => !is_deleted)),
  );
const expenses = activeExpenses(search(Expense, { ...filters, date_from: since('expense_date'), date_to: until('expense_date') }));
// "oms/expense/v2" filters by days in UTC, which differ from the garage's days. Newer clients also send the exact times
const expensesByUtcDay = activeExpenses(
  search(Expense, {
    ...filters,
    time_from: since('expense_date'),
    time_to: until('expense_date'),
    date_from: lookingAt(
      ['expense_date'],
      (day) =>
        ({ expense_date = '' }) =>
          expense_date.slice(0, 10) >= day,
    ),
    date_to: lookingAt(
      ['expense_date'],
      (day) =>
        ({ expense_date = '' }) =>
          expense_date.slice(0, 10) <= day,
    ),
  }),
);

const expensePage = page('expenses', expenses, expenseView);

/** The amount of an expense that was paid with the vendor's credit instead of money. */
export function paidFromCredit(call: Call, { expense_id }: Expense): number {
  const paid = once(call, 'paid from credit', () => {
    const sums = new Map<number, number>();
    for (const { expense_id: id = 0, amount = 0 } of call.store.all(OutgoingPayment, { payment_channel: VENDOR_CREDIT }))
      sums.set(id, round((sums.get(id) ?? 0) + amount));
    return sums;
  });
  return paid.get(expense_id) ?? 0;
}

/** The total of expenses less returned goods, what is paid with money or credit, and what is due or overpaid. */
export function expenseSums(call: Call, entries: readonly Expense[], creditNotes: readonly CreditNote[] = []) {
  const total_from_credit = round(sum(entries.map((item) => paidFromCredit(call, item))));
  const { due, overpaid } = vendorDues(entries);
  return {
    total_expense: round(sum(entries.map(({ amount }) => amount)) - sum(creditNotes.map(({ total_amount }) => total_amount))),
    total_paid: round(sum(entries.map(({ paid_amount }) => paid_amount)) - total_from_credit),
    total_from_credit: total_from_credit || undefined,
    total_due: due,
    total_overpaid: overpaid || undefined,
  };
}

/** The amount that the garage owes each vendor, and the purchases for which it has paid too much. */
export function openAccounts(call: Call) {
  const openExpenses = expenses(call).filter((expense) => purchaseDue(expense) !== 0);
  return search(Vendor, { vendor_ids: among('garage_vendor_id') })(call).flatMap(({ garage_vendor_id, vendor_name }) => {
    const vendorExpenses = openExpenses.filter((item) => item.garage_vendor_id === garage_vendor_id);
    const overpaid = vendorExpenses.filter((purchase) => purchaseDue(purchase) < 0).map((purchase) => expenseView(purchase, call));
    const account = { garage_vendor_id, vendor_name, total_due_amount: vendorDue(vendorExpenses) };
    return vendorExpenses.length ? [{ ...account, overpaid_purchases: overpaid.length ? overpaid : undefined }] : [];
  });
}

export const ledgers: Requests = {
  'POST oms/expense': createExpense,
  'PUT oms/expense/:id': updateExpense,
  'DELETE oms/expense/:id': cancelExpense,
  'PUT oms/expense/all': updateAll,
  'GET oms/expense': list(expenses, expenseView),
  'GET oms/expense/v2': page('expenses', expensesByUtcDay, expenseView),
  'GET oms/expense/v3': (call) => {
    const { ro_external_order_id, purchase_order_id } = call.query;
    // users who work on an order or a purchase may see its expenses without access to the accounts
    return (ro_external_order_id || purchase_order_id ? expensePage : only(rolesFor('GET oms/expense'), expensePage))(call);
  },
  'GET oms/expense/summary': (call) => expenseSums(call, expenses(call)),
  'GET oms/expense/head/v2': page('content', search(ExpenseHead, { search_string: contains('expense_head_name') })),
  'POST oms/expense/head': (call) => {
    const input = ExpenseHead.read(call.body);
    checkName(call, ExpenseHead, 'expense_head_name', input);
    return add(call, ExpenseHead, input);
  },
  'PUT oms/expense/head/:id/garage/:g': (call) => {
    const [input, stored] = [ExpenseHead.read(call.body), find(call, ExpenseHead, call.params['id'])];
    checkName(call, ExpenseHead, 'expense_head_name', input, stored);
    return change(call, ExpenseHead, stored, input);
  },
  'GET oms/outgoing_payment': (call) => {
    const { expense_id } = find(call, Expense, call.query['expense_id']);
    return call.store.all(OutgoingPayment, { expense_id });
  },
  'POST oms/outgoing_payment/v2': (call) => {
    const { payments = [] } = read({ payments: listOf((item) => OutgoingPayment.read(item)) }, { payments: call.body });
    return payments.flatMap((input) => pay(call, input));
  },
  'GET oms/ledger': list(search(Ledger)),
  'POST oms/ledger': createLedger,
  'PUT oms/ledger/:id': updateLedger,
  'GET oms/ledger_transaction': page(
    'ledger_transactions',
    sortByLatest(
      'transaction_date',
      search(Movement, {
        ledger_id: among('ledger_id'),
        from: since('transaction_date'),
        to: until('transaction_date'),
        type: among('transaction_type'),
        comment: contains('comment'),
      }),
    ),
  ),
  'POST oms/ledger_transaction/contra': transferMoney,
};
