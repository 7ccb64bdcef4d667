import { round } from '#rules/money/rounding';
import { vendorDues } from '#rules/vendors/due';
import { Expense, OutgoingPayment, VENDOR_CREDIT } from '../ledgers';
import { CreditNote } from '../records/purchases';
import { Vendor } from '../records/vendors';
import { headOf, requestedExpenses, MEMO, vendorInvoiceNumber } from './spendings';
import { table, type ReportQuery, type TableBuilder } from './table';

interface Entry {
  time?: string;
  vendor_id?: number;
  what?: string;
  number?: string;
  expense_id?: number;
  bought?: number;
  paid?: number;
  returned?: number;
  /** By how much the entry changes the vendor's credit. */
  credit?: number;
}

function entriesOf(reportQuery: ReportQuery): Entry[] {
  const { vendor_id: chosen } = reportQuery.request;
  const isRequested = (id: number | undefined) => !!id && (!chosen || id === chosen);
  const purchases = requestedExpenses(reportQuery).filter(({ garage_vendor_id }) => isRequested(garage_vendor_id));
  const sellers = new Map(purchases.map(({ expense_id, garage_vendor_id }) => [expense_id, garage_vendor_id]));
  const bought = purchases.map((purchase): Entry => ({
    time: purchase.expense_date,
    vendor_id: purchase.garage_vendor_id,
    what: headOf(reportQuery, purchase),
    number: vendorInvoiceNumber(reportQuery.call, purchase),
    expense_id: purchase.expense_id,
    bought: purchase.amount,
  }));
  const paid = reportQuery.all(OutgoingPayment).flatMap((outgoingPayment): Entry[] => {
    const { expense_id = 0, transaction_date: time, reference_number: number, amount = 0 } = outgoingPayment;
    const seller = sellers.get(expense_id);
    const isCredit = outgoingPayment.payment_channel === VENDOR_CREDIT;
    const giver = isCredit ? (outgoingPayment.garage_vendor_id ?? seller) : undefined;
    const details = { time, what: reportQuery.t(isCredit ? 'Payment from credit' : 'Payment'), number };
    const payment = { ...details, vendor_id: seller, expense_id, paid: amount, credit: giver === seller ? -amount : 0 };
    // the expense was moved to another vendor after it was paid from the credit of `giver`
    const isFromOther = giver !== seller && isRequested(giver) && !reportQuery.call.store.get(Expense, expense_id)?.is_deleted;
    return [...(seller ? [payment] : []), ...(isFromOther ? [{ ...details, vendor_id: giver, credit: -amount }] : [])];
  });
  const returned = reportQuery
    .all(CreditNote)
    .filter(({ vendor_id }) => isRequested(vendor_id))
    .map(({ created_at: time, vendor_id, external_id: number, total_amount }): Entry => ({
      time,
      vendor_id,
      what: reportQuery.t(MEMO),
      number,
      returned: total_amount,
      credit: total_amount,
    }));
  // in the same second, returned parts come before the payment with their credit
  return [...bought, ...returned, ...paid].sort((a, b) => (a.time ?? '').localeCompare(b.time ?? ''));
}

/** Adds to each entry the balances after it: what is due, the remaining credit, and what was paid too much, as on the vendor's page. */
function withBalances(entries: Entry[]) {
  const purchases = new Map<number, { amount: number; paid_amount: number }>();
  let [due, credit, tooMuch] = [0, 0, 0];
  return entries.map((entry) => {
    const { expense_id = 0, bought = 0, paid = 0 } = entry;
    const before = purchases.get(expense_id) ?? { amount: 0, paid_amount: 0 };
    const after = { amount: before.amount + bought, paid_amount: before.paid_amount + paid };
    purchases.set(expense_id, after);
    const [duesBefore, duesAfter] = [vendorDues([before]), vendorDues([after])];
    due = round(due - duesBefore.due + duesAfter.due);
    tooMuch = round(tooMuch - duesBefore.overpaid + duesAfter.overpaid);
    credit = round(credit + (entry.credit ?? 0));
    return { ...entry, balances: [due, credit, tooMuch] };
  });
}

/** Purchases from vendors, payments to them, and returned parts. */
export const vendorLedger: TableBuilder = (reportQuery) => {
  const entries = withBalances(entriesOf(reportQuery).filter(({ time = '' }) => time <= reportQuery.to));
  const before = entries.filter(({ time }) => !reportQuery.inPeriod(time)).at(-1);
  const rows = entries
    .filter(({ time }) => reportQuery.inPeriod(time))
    .map(({ time, vendor_id = 0, what, number, bought = 0, paid = 0, returned = 0, balances }) => [
      reportQuery.day(time),
      reportQuery.call.store.get(Vendor, vendor_id)?.vendor_name,
      what,
      number,
      bought,
      paid,
      returned,
      ...balances,
    ]);
  const opening = before ? [['', '', reportQuery.t('Opening balance'), '', 0, 0, 0, ...before.balances]] : [];
  return {
    ...table(
      'Date, Vendor, What for, Number, Bought, Paid, Returned, Due, Credit (vendor), Overpaid',
      [...opening, ...rows],
      'Bought, Paid, Returned',
    ),
    balances: ['Due', 'Credit (vendor)', 'Overpaid'],
  };
};
