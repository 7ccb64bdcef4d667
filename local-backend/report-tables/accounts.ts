import { round } from '../../src/domain/money/rounding';
import { plain } from '../engine/records';
import { expense, expenseView, outgoingPayment } from '../ledgers';
import { customer } from '../records/customers';
import { invoice } from '../records/invoices';
import { amountsOf, sideOf } from '../records/order-view';
import { order, type Order } from '../records/orders';
import { payment } from '../records/payments';
import { creditNote } from '../records/purchases';
import { vendor } from '../records/vendors';
import { table, type Asked, type Maker } from './table';

const kept = (asked: Asked) => asked.all(expense).filter(({ is_deleted }) => !is_deleted);
const spent = (asked: Asked) => {
  const { vendor_ids, vendor_id, head_id } = asked.request;
  // a branch knows the same vendor under an id of its own
  const nameOf = (id = 0) => plain(asked.call.store.get(vendor, id)?.vendor_name);
  const vendors = (vendor_id ? [vendor_id] : (vendor_ids ?? [])).map(nameOf);
  return kept(asked)
    .filter(({ expense_date }) => asked.inPeriod(expense_date))
    .filter(({ garage_vendor_id }) => !vendors.length || vendors.includes(nameOf(garage_vendor_id)))
    .filter(({ expense_head = '' }) => !head_id?.length || head_id.includes(expense_head))
    .map((one) => expenseView(one, asked.call));
};
const orderOf = ({ call }: Asked, order_id = 0): Order | undefined => call.store.get(order, order_id);
const inStatus = ({ request }: Asked, status = '') => {
  const wanted: readonly string[] = request.statuses ?? request.order_statuses ?? [];
  return !wanted.length || wanted.includes(status);
};
const received = (asked: Asked) =>
  asked
    .all(payment)
    .filter(({ transaction_date }) => asked.inPeriod(transaction_date))
    .flatMap((one) => {
      const paid = orderOf(asked, one.order_id);
      return paid ? [{ ...one, paid }] : [];
    });
const billed = (asked: Asked) =>
  asked.made(invoice).flatMap((bill) => {
    const sold = orderOf(asked, bill.order_id);
    return sold && !bill.is_void && inStatus(asked, sold.order_status) ? [{ ...bill, sold }] : [];
  });

/** What came in and what went out. */
const incomeAndExpense: Maker = (asked) => {
  const { include_income = true, include_expense = true, include_payment_details } = asked.request;
  const details = (references: (string | undefined)[]) => (include_payment_details ? [references.filter(Boolean).join(' ')] : []);
  const paymentsOf = (expense_id: number) => asked.call.store.all(outgoingPayment, { expense_id }).reverse();
  const income = received(asked)
    .filter(({ paid }) => inStatus(asked, paid.order_status))
    .map(({ paid, ...one }) => [
      ...[asked.day(one.transaction_date), 'Income', ...asked.about(paid).slice(0, 2), one.payment_channel],
      ...[...details([one.reference_number]), one.amount, 0],
    ]);
  const expenses = spent(asked).map((one) => [
    ...[asked.day(one.expense_date), 'Expense', one.reference_number, one.vendor_name ?? one.expense_head, one.payment_mode],
    ...[...details(paymentsOf(one.expense_id).map(({ reference_number }) => reference_number)), 0, one.amount],
  ]);
  const rows = [...(include_income ? income : []), ...(include_expense ? expenses : [])];
  const reference = include_payment_details ? 'Payment reference, ' : '';
  return table(`Date, Kind, Number, Name, Paid by, ${reference}Income, Expense`, rows, 'Income, Expense');
};

const byOrder: Maker = (asked) =>
  table(
    'Date, Order, Customer, Vehicle, Labour, Parts, Discount, Tax, Total, Paid, Due',
    billed(asked).map(({ sold, created_at, labour_total, parts_total, discount, gst_amount, total }) => {
      const { paid_amount, due_amount } = amountsOf(sold, asked.call);
      return [asked.day(created_at), ...asked.about(sold), labour_total, parts_total, discount, gst_amount, total, paid_amount, due_amount];
    }),
    'Labour, Parts, Discount, Tax, Total, Paid, Due',
  );

/** Who came for the first time in the period, and who came back. */
const newAndOldCustomers: Maker = (asked) => {
  const income = new Map<number, number>();
  for (const { sold, total = 0 } of billed(asked)) income.set(sold.customer_id!, (income.get(sold.customer_id!) ?? 0) + total);
  const rows = [...income].map(([id, total]) => {
    const one = asked.call.store.get(customer, id);
    const [first] = asked.call.store.all(order, { customer_id: id }).reverse();
    return [one?.display_name, one?.mobile_number, asked.inPeriod(first?.created_at) ? 'New' : 'Repeat', round(total)];
  });
  return table('Customer, Mobile number, Kind, Income', rows, 'Income');
};

const customerInvoices: Maker = (asked) => {
  const { customer_id } = asked.request;
  const rows = asked
    .all(order)
    .filter((one) => one.customer_id === customer_id && inStatus(asked, one.order_status) && one.created_at! <= asked.until())
    .map((one) => {
      const { total, discount, due, paid } = sideOf(asked.call, one, 'CUSTOMER');
      return [asked.day(one.created_at), ...asked.about(one), one.order_status, round(total - discount), round(paid), round(due)];
    });
  return table('Date, Order, Customer, Vehicle, Status, Total, Paid, Due', rows, 'Total, Paid, Due');
};

const taxIn: Maker = (asked) =>
  table(
    'Date, Number, Vendor, Tax number, Head, Amount without tax, Tax, Amount',
    spent(asked).map(({ garage_vendor_id, amount = 0, tax_amount, ...one }) => {
      const from = asked.call.store.get(vendor, garage_vendor_id ?? 0);
      const about = [asked.day(one.expense_date), one.reference_number, from?.vendor_name, from?.tax_number, one.expense_head];
      return [...about, round(amount - tax_amount), tax_amount, amount];
    }),
    'Amount without tax, Tax, Amount',
  );
const taxOut: Maker = (asked) =>
  table(
    'Date, Order, Customer, Vehicle, Amount without tax, Tax, Amount',
    billed(asked).map(({ sold, created_at, gst_amount = 0, total = 0 }) => [
      ...[asked.day(created_at), ...asked.about(sold)],
      ...[round(total - gst_amount), gst_amount, total],
    ]),
    'Amount without tax, Tax, Amount',
  );

/** Day by day. */
const revenue: Maker = (asked) => {
  const days = new Map<string, { orders: number; income: number; expense: number }>();
  const of = (day = '') => {
    const figures = days.get(day) ?? { orders: 0, income: 0, expense: 0 };
    days.set(day, figures);
    return figures;
  };
  for (const { created_at, total = 0 } of billed(asked)) {
    of(asked.day(created_at)).orders++;
    of(asked.day(created_at)).income += total;
  }
  for (const { expense_date, amount = 0 } of spent(asked)) of(asked.day(expense_date)).expense += amount;
  const rows = [...days]
    .sort()
    .map(([day, { orders, income, expense: cost }]) => [day, orders, round(income), round(cost), round(income - cost)]);
  return table('Date, Orders, Revenue, Expense, Profit', rows, 'Orders, Revenue, Expense, Profit');
};

const receivable: Maker = (asked) =>
  table(
    'Customer, Mobile number, Order, Vehicle, Date, Total, Paid, Due',
    asked
      .all(order)
      .filter(({ order_status, created_at }) => order_status === 'PAYMENT_DUE' && created_at! <= asked.until())
      .map((one) => {
        const { due_amount, paid_amount } = amountsOf(one, asked.call);
        const owner = asked.call.store.get(customer, one.customer_id ?? 0);
        const [number, name, plate] = asked.about(one);
        return [
          name,
          owner?.mobile_number,
          number,
          plate,
          asked.day(one.created_at),
          round(due_amount + paid_amount),
          paid_amount,
          due_amount,
        ];
      }),
    'Total, Paid, Due',
  );
const payable: Maker = (asked) =>
  table(
    'Vendor, Head, Number, Date, Amount, Paid, Due',
    kept(asked)
      .filter(({ expense_date = '' }) => expense_date <= asked.until())
      .map((one) => expenseView(one, asked.call))
      .filter(({ status }) => status === 'CREDIT')
      .map(({ vendor_name, garage_vendor_id, expense_head, reference_number, expense_date, amount = 0, paid_amount = 0 }) => [
        ...[vendor_name ?? asked.call.store.get(vendor, garage_vendor_id ?? 0)?.vendor_name, expense_head, reference_number],
        ...[asked.day(expense_date), amount, paid_amount, round(amount - paid_amount)],
      ]),
    'Amount, Paid, Due',
  );

const paymentsOut: Maker = (asked) =>
  table(
    'Date, Vendor, Head, Paid by, Reference, Amount',
    asked
      .all(outgoingPayment)
      .filter(({ transaction_date }) => asked.inPeriod(transaction_date))
      .map(({ expense_id = 0, transaction_date, payment_channel, reference_number, amount }) => {
        const paid = asked.call.store.get(expense, expense_id);
        return [asked.day(transaction_date), paid?.vendor_name, paid?.expense_head, payment_channel, reference_number, amount];
      }),
    'Amount',
  );
const payments: Maker = (asked) =>
  table(
    'Date, Order, Customer, Vehicle, Paid by, Reference, Amount',
    received(asked).map(({ paid, transaction_date, payment_channel, reference_number, amount }) => [
      ...[asked.day(transaction_date), ...asked.about(paid), payment_channel, reference_number, amount],
    ]),
    'Amount',
  );

/** What a vendor sold, was paid and took back. */
const vendorLedger: Maker = (asked) => {
  const { store } = asked.call;
  const nameOf = (id = 0) => store.get(vendor, id)?.vendor_name;
  const { vendor_id } = asked.request;
  const theirs = (id: number | undefined) => !!id && (!vendor_id || id === vendor_id);
  const bought = spent(asked)
    .filter(({ garage_vendor_id }) => theirs(garage_vendor_id))
    .map((one) => [asked.day(one.expense_date), nameOf(one.garage_vendor_id), one.expense_head, one.reference_number, one.amount, 0]);
  const paid = asked
    .all(outgoingPayment)
    .filter(({ transaction_date }) => asked.inPeriod(transaction_date))
    .map((one) => ({ ...one, of: store.get(expense, one.expense_id ?? 0) }))
    .filter(({ of }) => theirs(of?.garage_vendor_id))
    .map((one) => [asked.day(one.transaction_date), nameOf(one.of?.garage_vendor_id), 'Payment', one.reference_number, 0, one.amount]);
  const returned = asked
    .made(creditNote)
    .filter((one) => theirs(one.vendor_id))
    .map((one) => [asked.day(one.created_at), nameOf(one.vendor_id), 'Vendor memo', one.external_id, 0, one.total_amount]);
  const rows = [...bought, ...paid, ...returned].sort((a, b) => String(a[0]).localeCompare(String(b[0])));
  return table('Date, Vendor, What for, Number, Bought, Paid or returned', rows, 'Bought, Paid or returned');
};

const cancelledExpenses: Maker = (asked) =>
  table(
    'Date, Cancelled, Vendor, Head, Number, Amount, Cancelled by',
    asked
      .all(expense)
      .filter(({ is_deleted, updated_at }) => is_deleted && asked.inPeriod(updated_at))
      .map((one) => [
        ...[asked.day(one.expense_date), asked.day(one.updated_at), one.vendor_name, one.expense_head, one.reference_number],
        ...[one.amount, one.updated_by_name],
      ]),
    'Amount',
  );

export const accounts = {
  GENERAL: incomeAndExpense,
  ORDER_BASED_INCOME_REPORT: byOrder,
  INVOICE_REPORT: byOrder,
  INCOME_BY_CUSTOMER_REPORT: newAndOldCustomers,
  CUSTOMER_INVOICE_REPORT: customerInvoices,
  TAX_INPUT_REPORT: taxIn,
  TAX_OUTPUT_REPORT: taxOut,
  REVENUE_REPORT: revenue,
  ACCOUNT_RECEIVABLE: receivable,
  ACCOUNT_PAYABLE: payable,
  OUTGOING_PAYMENT: paymentsOut,
  PAYMENT: payments,
  VENDOR_LEDGER: vendorLedger,
  CANCEL_EXPENSE_REPORT: cancelledExpenses,
} satisfies Record<string, Maker>;
