import { PART_PURCHASE, referenceOf } from '#rules/expenses/expenses';
import type { Cell } from '#rules/files/csv';
import { round } from '#rules/money/rounding';
import { withoutTax } from '#rules/money/tax';
import { purchaseDue, vendorDues } from '#rules/vendors/due';
import type { Call } from '../engine/call';
import { plain } from '../engine/records';
import { Expense, ExpenseHead, expenseView, OutgoingPayment, VENDOR_CREDIT } from '../ledgers';
import { sum } from '../money';
import { percentOf } from '../records/catalogue';
import { CreditNote, StockPurchase } from '../records/purchases';
import { Vendor } from '../records/vendors';
import { table, type ReportQuery, type TableBuilder } from './table';
import { byTaxRate, negate, type Taxed } from './tax-rates';

/** The name of a credit note for parts that were returned to a vendor. */
export const MEMO = 'Vendor memo (paper)';

/** The expense head. Only that of parts is translated, since the garage typed the others. */
export const headOf = ({ t }: ReportQuery, { expense_head }: { expense_head?: string }) =>
  expense_head === PART_PURCHASE ? t(expense_head) : expense_head;

/** The number of the vendor's invoice. Other costs of a delivery, such as freight, are on the same invoice as its parts. */
export function vendorInvoiceNumber({ store }: Call, expense: Expense): string | undefined {
  const { purchase_order_id } = expense;
  return (
    referenceOf(expense) || (purchase_order_id && store.all(StockPurchase, { purchase_order_id })[0]?.payment_reference_number) || undefined
  );
}

/** Returns a function that checks whether an expense has one of the requested vendors and one of the requested heads. */
function createFilter(reportQuery: ReportQuery) {
  const { store } = reportQuery.call;
  const { vendor_ids, vendor_id, head_id } = reportQuery.request;
  // each branch has its own id for the same vendor
  const nameOf = (id = 0) => plain(store.get(Vendor, id)?.vendor_name);
  const vendors = (vendor_id ? [vendor_id] : (vendor_ids ?? [])).map(nameOf);
  const heads = head_id?.map((id) => plain(store.get(ExpenseHead, Number(id))?.expense_head_name)) ?? [];
  return (vendor_id: number | undefined, head: string | undefined) =>
    (!vendors.length || vendors.includes(nameOf(vendor_id))) && (!heads.length || heads.includes(plain(head)));
}

/** The requested expenses without the cancelled ones. */
export const requestedExpenses = (reportQuery: ReportQuery, expenses = reportQuery.all(Expense)) => {
  const isRequested = createFilter(reportQuery);
  return expenses
    .filter(({ is_deleted, garage_vendor_id, expense_head }) => !is_deleted && isRequested(garage_vendor_id, expense_head))
    .map((expense) => expenseView(expense, reportQuery.call));
};
export const expensesInPeriod = (reportQuery: ReportQuery) =>
  requestedExpenses(reportQuery, reportQuery.findInPeriod(Expense, ['expense_date']));
/** The parts that were returned in the period. Their cost reduces the expenses. */
export const creditNotesInPeriod = (reportQuery: ReportQuery) => {
  const isRequested = createFilter(reportQuery);
  return reportQuery.findInPeriod(CreditNote).filter(({ vendor_id }) => isRequested(vendor_id, PART_PURCHASE));
};

const taxWithin = (total = 0, rate = 0): Taxed => ({ rate, cost: withoutTax(total, rate), tax: total - withoutTax(total, rate) });

/** The tax on purchases, less that on returned parts. A bill has a row for each tax rate. */
const inputTax: TableBuilder = (reportQuery) => {
  const { call } = reportQuery;
  const vendorCells = (id = 0) => {
    const { vendor_name, tax_number } = call.store.get(Vendor, id) ?? {};
    return [vendor_name, tax_number];
  };
  const rowsOf = (details: Cell[], taxed: Taxed[]) => taxed.map(({ rate, cost, tax }) => [...details, rate, cost, tax, round(cost + tax)]);
  const deliveredParts = (purchase_order_id: number | undefined) => call.store.all(StockPurchase, { purchase_order_id });
  const bought = expensesInPeriod(reportQuery).flatMap(({ garage_vendor_id, amount = 0, tax_amount: tax, purchase_tax, ...expense }) => {
    const lines =
      purchase_tax === undefined
        ? [taxWithin(amount, percentOf(call, expense.tax_category_id))]
        : deliveredParts(expense.purchase_order_id).map((row) =>
            taxWithin((row.purchase_quantity ?? 0) * (row.purchase_price ?? 0), row.tax_value),
          );
    const details = [
      reportQuery.day(expense.expense_date),
      vendorInvoiceNumber(reportQuery.call, expense),
      ...vendorCells(garage_vendor_id),
      headOf(reportQuery, expense),
    ];
    return rowsOf(details, byTaxRate(lines, { cost: round(amount - tax), tax }));
  });
  const returns = creditNotesInPeriod(reportQuery).flatMap(
    ({ vendor_id, total_amount = 0, tax_amount: tax = 0, items = [], ...creditNote }) => {
      const rows = deliveredParts(creditNote.purchase_order_id);
      const rateOf = (part_id: number | undefined) => rows.find((row) => row.part_id === part_id)?.tax_value;
      const lines = items.map(({ part_id, total_amount_return }) => taxWithin(total_amount_return, rateOf(part_id)));
      const details = [reportQuery.day(creditNote.created_at), creditNote.external_id, ...vendorCells(vendor_id), reportQuery.t(MEMO)];
      return rowsOf(details, byTaxRate(lines, { cost: round(total_amount - tax), tax }).map(negate));
    },
  );
  const head = 'Date, Number, Vendor, Tax number, Head, Tax rate, Amount without tax, Tax, Amount';
  return { ...table(head, [...bought, ...returns], 'Amount without tax, Tax, Amount'), summedBy: 'Tax rate' };
};

/** What is still to be paid, and what was paid too much: a row for each expense or, in the summary, for each vendor. */
const payable: TableBuilder = (reportQuery) => {
  const open = requestedExpenses(reportQuery).filter((item) => (item.expense_date ?? '') <= reportQuery.to && purchaseDue(item) !== 0);
  const figures = (expenses: typeof open) => {
    const { due, overpaid } = vendorDues(expenses);
    return [sum(expenses.map(({ amount }) => amount)), sum(expenses.map(({ paid_amount }) => paid_amount)), due, overpaid];
  };
  const FIGURES = 'Amount, Paid, Due, Overpaid';
  if (!reportQuery.request.summary_pdf) {
    const rows = open.map((item) => [
      item.vendor_name,
      headOf(reportQuery, item),
      vendorInvoiceNumber(reportQuery.call, item),
      reportQuery.day(item.expense_date),
      ...figures([item]),
    ]);
    return table(`Vendor, Head, Number, Date, ${FIGURES}`, rows, FIGURES);
  }
  const nameOf = (expense: (typeof open)[number]) => expense.vendor_name ?? headOf(reportQuery, expense);
  const rows = [...new Set(open.map(nameOf))].map((name) => {
    const vendorExpenses = open.filter((item) => nameOf(item) === name);
    return [name, vendorExpenses.length, ...figures(vendorExpenses)];
  });
  return table(`Vendor, Bills, ${FIGURES}`, rows, `Bills, ${FIGURES}`);
};

/** The garage's payments. What was settled with a vendor's credit has its own column, because no money was paid. */
const outgoingPayments: TableBuilder = (reportQuery) =>
  table(
    'Date, Vendor, Head, Paid by (method), Reference, Amount, From vendor credit',
    reportQuery
      .findInPeriod(OutgoingPayment, ['transaction_date'])
      .map(({ expense_id = 0, transaction_date, payment_channel, reference_number, amount }) => {
        const paid = reportQuery.call.store.get(Expense, expense_id);
        const { vendor_name } = paid ? expenseView(paid, reportQuery.call) : {};
        const amounts = payment_channel === VENDOR_CREDIT ? [0, amount] : [amount, 0];
        return [
          reportQuery.day(transaction_date),
          vendor_name,
          headOf(reportQuery, paid ?? {}),
          payment_channel,
          reference_number,
          ...amounts,
        ];
      }),
    'Amount, From vendor credit',
  );

const cancelledExpenses: TableBuilder = (reportQuery) =>
  table(
    'Date, Cancelled, Vendor, Head, Number, Amount, Cancelled by',
    reportQuery
      .all(Expense)
      .filter(({ is_deleted, updated_at }) => is_deleted && reportQuery.inPeriod(updated_at))
      .map((expense) => expenseView(expense, reportQuery.call))
      .map((item) => [
        reportQuery.day(item.expense_date),
        reportQuery.day(item.updated_at),
        item.vendor_name,
        headOf(reportQuery, item),
        vendorInvoiceNumber(reportQuery.call, item),
        item.amount,
        item.updated_by_name,
      ]),
    'Amount',
  );

export const spendings = {
  TAX_INPUT_REPORT: inputTax,
  ACCOUNT_PAYABLE: payable,
  OUTGOING_PAYMENT: outgoingPayments,
  CANCEL_EXPENSE_REPORT: cancelledExpenses,
} satisfies Record<string, TableBuilder>;
