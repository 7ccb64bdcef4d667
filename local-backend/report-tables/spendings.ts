import { round } from '#rules/money/rounding';
import { plain } from '../engine/records';
import { expense, expenseHead, expenseView, outgoingPayment, VENDOR_CREDIT } from '../ledgers';
import { sum } from '../money';
import { creditNote } from '../records/purchases';
import { vendor } from '../records/vendors';
import { table, type Asked, type Maker } from './table';

/** Goods that went back to a vendor. */
export const MEMO = 'Vendor memo';

/** Expenses that weren't cancelled, of the vendors and heads that were asked for. */
export const kept = (asked: Asked) => {
  const { store } = asked.call;
  const { vendor_ids, vendor_id, head_id } = asked.request;
  // a branch knows the same vendor under an id of its own
  const nameOf = (id = 0) => plain(store.get(vendor, id)?.vendor_name);
  const vendors = (vendor_id ? [vendor_id] : (vendor_ids ?? [])).map(nameOf);
  const heads = head_id?.map((id) => plain(store.get(expenseHead, Number(id))?.expense_head_name)) ?? [];
  return asked
    .all(expense)
    .filter(({ is_deleted }) => !is_deleted)
    .filter(({ garage_vendor_id }) => !vendors.length || vendors.includes(nameOf(garage_vendor_id)))
    .filter(({ expense_head }) => !heads.length || heads.includes(plain(expense_head)))
    .map((one) => expenseView(one, asked.call));
};
export const spent = (asked: Asked) => kept(asked).filter(({ expense_date }) => asked.inPeriod(expense_date));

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
  const returned = asked
    .made(creditNote)
    .map(({ created_at, external_id, vendor_id, total_amount = 0, tax_amount = 0 }) => [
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
    [...bought, ...returned],
    'Amount without tax, Tax, Amount',
  );
};

/** What is still owed: each expense, or one row for each vendor. */
const payable: Maker = (asked) => {
  const owed = kept(asked).filter(({ expense_date = '', status }) => expense_date <= asked.until() && status === 'CREDIT');
  if (!asked.request.summary_pdf) {
    const rows = owed.map(({ vendor_name, expense_head, reference_number, expense_date, amount = 0, paid_amount = 0 }) => [
      vendor_name,
      expense_head,
      reference_number,
      asked.day(expense_date),
      amount,
      paid_amount,
      round(amount - paid_amount),
    ]);
    return table('Vendor, Head, Number, Date, Amount, Paid, Due', rows, 'Amount, Paid, Due');
  }
  const nameOf = ({ vendor_name, expense_head }: (typeof owed)[number]) => vendor_name ?? expense_head;
  const rows = [...new Set(owed.map(nameOf))].map((name) => {
    const theirs = owed.filter((one) => nameOf(one) === name);
    const [amount, paid] = [sum(theirs.map((one) => one.amount)), sum(theirs.map((one) => one.paid_amount))];
    return [name, theirs.length, amount, paid, round(amount - paid)];
  });
  return table('Vendor, Bills, Amount, Paid, Due', rows, 'Bills, Amount, Paid, Due');
};

/** Money that left the garage. What a vendor's credit settled is none. */
const paymentsOut: Maker = (asked) =>
  table(
    'Date, Vendor, Head, Paid by, Reference, Amount, From vendor credit',
    asked
      .all(outgoingPayment)
      .filter(({ transaction_date }) => asked.inPeriod(transaction_date))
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
