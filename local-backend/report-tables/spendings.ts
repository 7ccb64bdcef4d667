import { PART_PURCHASE, referenceOf } from '#rules/expenses/expenses';
import type { Cell } from '#rules/files/csv';
import { round } from '#rules/money/rounding';
import { withoutTax } from '#rules/money/tax';
import { purchaseDue, vendorDues } from '#rules/vendors/due';
import type { Call } from '../engine/call';
import { plain } from '../engine/records';
import { expense, expenseHead, expenseView, outgoingPayment, VENDOR_CREDIT, type Expense } from '../ledgers';
import { sum } from '../money';
import { percentOf } from '../records/catalogue';
import { creditNote, stockPurchase } from '../records/purchases';
import { vendor } from '../records/vendors';
import { table, type Asked, type Maker } from './table';
import { byTaxRate, givenBack, type Taxed } from './tax-rates';

/** Goods that went back to a vendor. */
export const MEMO = 'Vendor memo (paper)';

/** For what money was spent. What the garage named itself stays as it was typed. */
export const headOf = ({ t }: Asked, { expense_head }: { expense_head?: string }) =>
  expense_head === PART_PURCHASE ? t(expense_head) : expense_head;

/** The number of the vendor's invoice. The other costs of a delivery are on the same invoice as its parts. */
export function vendorsNumber({ store }: Call, one: Expense): string | undefined {
  const { purchase_order_id } = one;
  return (
    referenceOf(one) || (purchase_order_id && store.all(stockPurchase, { purchase_order_id })[0]?.payment_reference_number) || undefined
  );
}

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

const taxWithin = (total = 0, rate = 0): Taxed => ({ rate, cost: withoutTax(total, rate), tax: total - withoutTax(total, rate) });

/** Tax on what was bought, less that of goods that went back. A bill has a row for each tax rate. */
const taxIn: Maker = (asked) => {
  const { call } = asked;
  const from = (id = 0) => {
    const { vendor_name, tax_number } = call.store.get(vendor, id) ?? {};
    return [vendor_name, tax_number];
  };
  const rowsOf = (about: Cell[], taxed: Taxed[]) => taxed.map(({ rate, cost, tax }) => [...about, rate, cost, tax, round(cost + tax)]);
  const delivered = (purchase_order_id: number | undefined) => call.store.all(stockPurchase, { purchase_order_id });
  const bought = spent(asked).flatMap(({ garage_vendor_id, amount = 0, tax_amount: tax, purchase_tax, ...one }) => {
    const lines =
      purchase_tax === undefined
        ? [taxWithin(amount, percentOf(call, one.tax_category_id))]
        : delivered(one.purchase_order_id).map((row) => taxWithin((row.purchase_quantity ?? 0) * (row.purchase_price ?? 0), row.tax_value));
    const about = [asked.day(one.expense_date), vendorsNumber(asked.call, one), ...from(garage_vendor_id), headOf(asked, one)];
    return rowsOf(about, byTaxRate(lines, { cost: round(amount - tax), tax }));
  });
  const back = returned(asked).flatMap(({ vendor_id, total_amount = 0, tax_amount: tax = 0, items = [], ...one }) => {
    const rows = delivered(one.purchase_order_id);
    const rateOf = (part_id: number | undefined) => rows.find((row) => row.part_id === part_id)?.tax_value;
    const lines = items.map(({ part_id, total_amount_return }) => taxWithin(total_amount_return, rateOf(part_id)));
    const about = [asked.day(one.created_at), one.external_id, ...from(vendor_id), asked.t(MEMO)];
    return rowsOf(about, byTaxRate(lines, { cost: round(total_amount - tax), tax }).map(givenBack));
  });
  const head = 'Date, Number, Vendor, Tax number, Head, Tax rate, Amount without tax, Tax, Amount';
  return { ...table(head, [...bought, ...back], 'Amount without tax, Tax, Amount'), summedBy: 'Tax rate' };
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
      headOf(asked, one),
      vendorsNumber(asked.call, one),
      asked.day(one.expense_date),
      ...figures([one]),
    ]);
    return table(`Vendor, Head, Number, Date, ${FIGURES}`, rows, FIGURES);
  }
  const nameOf = (one: (typeof open)[number]) => one.vendor_name ?? headOf(asked, one);
  const rows = [...new Set(open.map(nameOf))].map((name) => {
    const theirs = open.filter((one) => nameOf(one) === name);
    return [name, theirs.length, ...figures(theirs)];
  });
  return table(`Vendor, Bills, ${FIGURES}`, rows, `Bills, ${FIGURES}`);
};

/** Money that left the garage. What a vendor's credit settled is none. */
const paymentsOut: Maker = (asked) =>
  table(
    'Date, Vendor, Head, Paid by (method), Reference, Amount, From vendor credit',
    asked
      .made(outgoingPayment, ['transaction_date'])
      .map(({ expense_id = 0, transaction_date, payment_channel, reference_number, amount }) => {
        const paid = asked.call.store.get(expense, expense_id);
        const { vendor_name } = paid ? expenseView(paid, asked.call) : {};
        const amounts = payment_channel === VENDOR_CREDIT ? [0, amount] : [amount, 0];
        return [asked.day(transaction_date), vendor_name, headOf(asked, paid ?? {}), payment_channel, reference_number, ...amounts];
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
        headOf(asked, one),
        vendorsNumber(asked.call, one),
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
