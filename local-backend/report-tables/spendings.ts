import { PART_PURCHASE } from '#rules/expenses/expenses';
import { round } from '#rules/money/rounding';
import { purchaseDue, vendorDues } from '#rules/vendors/due';
import { plain } from '../engine/records';
import { expense, expenseHead, expenseView, outgoingPayment, VENDOR_CREDIT } from '../ledgers';
import { sum } from '../money';
import { creditNote } from '../records/purchases';
import { vendor } from '../records/vendors';
import { table, type Asked, type Maker } from './table';

/** Goods that went back to a vendor. */
export const MEMO = 'Vendor memo';

/** Whether something was bought from one of the vendors, and under one of the heads, that were asked for. */
function isAsked(asked: Asked) {
  const { store } = asked.call;
  const { vendor_ids, vendor_id, head_id } = asked.request;
  // a branch knows the same vendor under an id of its own
  const nameOf = (id = 0) => plain(store.get(vendor, id)?.vendor_name);
  const vendors = (vendor_id ? [vendor_id] : (vendor_ids ?? [])).map(nameOf);
  const heads = head_id?.map((id) => plain(store.get(expenseHead, Number(id))?.expense_head_name)) ?? [];
  return (vendor_id: number | undefined, head: string | undefined) =>
    (!vendors.length || vendors.includes(nameOf(vendor_id))) && (!heads.length || heads.includes(plain(head)));
}

/** Expenses that weren't cancelled. */
export const kept = (asked: Asked, expenses = asked.all(expense)) => {
  const fits = isAsked(asked);
  return expenses
    .filter(({ is_deleted, garage_vendor_id, expense_head }) => !is_deleted && fits(garage_vendor_id, expense_head))
    .map((one) => expenseView(one, asked.call));
};
export const spent = (asked: Asked) => kept(asked, asked.made(expense, ['expense_date']));
/** Parts that went back in the period: what they cost is spent no longer. */
export const returned = (asked: Asked) => {
  const fits = isAsked(asked);
  return asked.made(creditNote).filter(({ vendor_id }) => fits(vendor_id, PART_PURCHASE));
};

/** Tax on what was bought, less that of goods that went back. */
const taxIn: Maker = (asked) => {
  const from = (id = 0) => {
    const { vendor_name, tax_number } = asked.call.store.get(vendor, id) ?? {};
    return [vendor_name, tax_number];
  };
  const bought = spent(asked).map(({ garage_vendor_id, amount = 0, tax_amount, ...one }) => [
    asked.day(one.expense_date),
    one.reference_number,
    ...from(garage_vendor_id),
    one.expense_head,
    round(amount - tax_amount),
    tax_amount,
    amount,
  ]);
  const back = returned(asked).map(({ created_at, external_id, vendor_id, total_amount = 0, tax_amount = 0 }) => [
    asked.day(created_at),
    external_id,
    ...from(vendor_id),
    MEMO,
    -round(total_amount - tax_amount),
    -tax_amount,
    -total_amount,
  ]);
  return table(
    'Date, Number, Vendor, Tax number, Head, Amount without tax, Tax, Amount',
    [...bought, ...back],
    'Amount without tax, Tax, Amount',
  );
};

/** What is still to be paid, and what was paid too much and has to come back: each expense, or one row for each vendor. */
const payable: Maker = (asked) => {
  const open = kept(asked).filter((one) => (one.expense_date ?? '') <= asked.until() && purchaseDue(one) !== 0);
  const figures = (expenses: typeof open) => {
    const { due, overpaid } = vendorDues(expenses);
    return [sum(expenses.map(({ amount }) => amount)), sum(expenses.map(({ paid_amount }) => paid_amount)), due, overpaid];
  };
  const FIGURES = 'Amount, Paid, Due, Paid too much';
  if (!asked.request.summary_pdf) {
    const rows = open.map((one) => [
      one.vendor_name,
      one.expense_head,
      one.reference_number,
      asked.day(one.expense_date),
      ...figures([one]),
    ]);
    return table(`Vendor, Head, Number, Date, ${FIGURES}`, rows, FIGURES);
  }
  const nameOf = ({ vendor_name, expense_head }: (typeof open)[number]) => vendor_name ?? expense_head;
  const rows = [...new Set(open.map(nameOf))].map((name) => {
    const theirs = open.filter((one) => nameOf(one) === name);
    return [name, theirs.length, ...figures(theirs)];
  });
  return table(`Vendor, Bills, ${FIGURES}`, rows, `Bills, ${FIGURES}`);
};

/** Money that left the garage. What a vendor's credit settled is none. */
const paymentsOut: Maker = (asked) =>
  table(
    'Date, Vendor, Head, Paid by, Reference, Amount, From vendor credit',
    asked
      .made(outgoingPayment, ['transaction_date'])
      .map(({ expense_id = 0, transaction_date, payment_channel, reference_number, amount }) => {
        const paid = asked.call.store.get(expense, expense_id);
        const { vendor_name } = paid ? expenseView(paid, asked.call) : {};
        const amounts = payment_channel === VENDOR_CREDIT ? [0, amount] : [amount, 0];
        return [asked.day(transaction_date), vendor_name, paid?.expense_head, payment_channel, reference_number, ...amounts];
      }),
    'Amount, From vendor credit',
  );

const cancelledExpenses: Maker = (asked) =>
  table(
    'Date, Cancelled, Vendor, Head, Number, Amount, Cancelled by',
    asked
      .all(expense)
      .filter(({ is_deleted, updated_at }) => is_deleted && asked.inPeriod(updated_at))
      .map((one) => expenseView(one, asked.call))
      .map((one) => [
        asked.day(one.expense_date),
        asked.day(one.updated_at),
        one.vendor_name,
        one.expense_head,
        one.reference_number,
        one.amount,
        one.updated_by_name,
      ]),
    'Amount',
  );

export const spendings = {
  TAX_INPUT_REPORT: taxIn,
  ACCOUNT_PAYABLE: payable,
  OUTGOING_PAYMENT: paymentsOut,
  CANCEL_EXPENSE_REPORT: cancelledExpenses,
} satisfies Record<string, Maker>;
