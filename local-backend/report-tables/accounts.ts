import type { Cell } from '#rules/files/csv';
import { isSplit, refundableOf, refundableOfSide } from '#rules/money/due';
import { isPastTerm } from '#rules/money/overdue';
import { round } from '#rules/money/rounding';
import { invoiceNumber } from '#rules/orders/invoice-number';
import { vendorDue } from '#rules/vendors/due';
import { utcNow } from '../engine/times';
import { OutgoingPayment, paidFromCredit, paymentChannelsOf } from '../ledgers';
import { statusName } from '../printed';
import { Credit, Customer } from '../records/customers';
import { BILLED_AT, billedAt, Invoice, invoicesOf } from '../records/invoices';
import { paymentsOf, amountsOfSide } from '../records/order-view';
import { Order } from '../records/orders';
import { Payment } from '../records/payments';
import { Vendor } from '../records/vendors';
import { billNumber, billsOf, chargesOf, inStatus, orderOf, payerOf, returnsOf } from './bills';
import { headOf, MEMO, creditNotesInPeriod, spendings, expensesInPeriod, vendorInvoiceNumber } from './spendings';
import { table, type ReportQuery, type TableBuilder } from './table';
import { vendorLedger } from './vendor-ledger';

/** The received payments, divided into money and points. */
const receivedPayments = (reportQuery: ReportQuery) =>
  reportQuery.findInPeriod(Payment, ['transaction_date']).flatMap((payment) => {
    const order = orderOf(reportQuery, payment.order_id);
    if (!order) return [];
    const side = paymentsOf(reportQuery.call, order).find(({ payment_id }) => payment_id === payment.payment_id)!.payer;
    const [number, , plate] = reportQuery.orderCells(order);
    return [{ ...payment, ...refundableOf([payment]), order, orderCells: [number, payerOf(reportQuery, order, side).name, plate] }];
  });

/** Income and expenses. For each expense, also how much of it is paid. Parts that were returned to a vendor reduce the expenses. */
const incomeAndExpense: TableBuilder = (reportQuery) => {
  const { include_income = true, include_expense = true, include_payment_details } = reportQuery.request;
  const details = (references: (string | undefined)[]) => (include_payment_details ? [references.filter(Boolean).join(' ')] : []);
  const ifExpense = (...amounts: Cell[]) => (include_expense ? amounts : []);
  const ifIncome = (amount: Cell) => (include_income ? [amount] : []);
  const paymentsFor = (expense_id: number) => reportQuery.call.store.all(OutgoingPayment, { expense_id }).reverse();
  const income = (include_income ? receivedPayments(reportQuery) : [])
    .filter(({ order }) => inStatus(reportQuery, order.order_status))
    .map(({ orderCells, ...payment }) => [
      reportQuery.day(payment.transaction_date),
      reportQuery.t('Income'),
      ...orderCells.slice(0, 2),
      payment.payment_channel,
      ...details([payment.reference_number]),
      payment.money,
      ...ifIncome(payment.points),
      0,
      ...ifExpense(0, 0, 0),
    ]);
  const expenses = expensesInPeriod(reportQuery).map((item) => [
    reportQuery.day(item.expense_date),
    reportQuery.t('Expense'),
    vendorInvoiceNumber(reportQuery.call, item),
    item.vendor_name ?? headOf(reportQuery, item),
    paymentChannelsOf(reportQuery.call, item),
    ...details(paymentsFor(item.expense_id).map(({ reference_number }) => reference_number)),
    0,
    ...ifIncome(0),
    item.amount,
    ...ifExpense(
      round((item.paid_amount ?? 0) - paidFromCredit(reportQuery.call, item)),
      paidFromCredit(reportQuery.call, item),
      vendorDue([item]),
    ),
  ]);
  const returns = creditNotesInPeriod(reportQuery).map(({ created_at, external_id, vendor_id = 0, total_amount = 0 }) => [
    reportQuery.day(created_at),
    reportQuery.t(MEMO),
    external_id,
    reportQuery.call.store.get(Vendor, vendor_id)?.vendor_name,
    '',
    ...details([]),
    0,
    ...ifIncome(0),
    -total_amount,
    ...ifExpense(0, 0, 0),
  ]);
  const rows = [...income, ...(include_expense ? [...expenses, ...returns] : [])];
  const reference = include_payment_details ? 'Payment reference, ' : '';
  const sums = ['Income', ...ifIncome('From points'), 'Expense', ...ifExpense('Expense paid', 'From vendor credit', 'Expense due')].join(
    ', ',
  );
  return table(`Date, Kind, Number, Name, Paid by (method), ${reference}${sums}`, rows, sums);
};

/**
 * What was paid too much for one bill doesn't reduce what is due for others. So "Due" adds up to the same total as in the accounts
 * receivable.
 */
const invoiceList: TableBuilder = (reportQuery) =>
  table(
    'Date, Invoice number, Order, Customer, Vehicle, Labour, Parts, Discount, Tax, Adjustment, Total, Paid, Due, Overpaid',
    chargesOf(reportQuery).map(({ time, number, orderCells, labour, parts, discount, tax, adjustment, total, paid, due }) => [
      reportQuery.day(time),
      number,
      ...orderCells,
      labour,
      parts,
      discount,
      tax,
      adjustment,
      total,
      paid,
      Math.max(0, due),
      Math.max(0, -due),
    ]),
    'Labour, Parts, Discount, Tax, Adjustment, Total, Paid, Due, Overpaid',
  );

/** The customers who were billed in the period. They are new if their first order is in it, too. */
const newAndOldCustomers: TableBuilder = (reportQuery) => {
  const income = new Map<number, number>();
  for (const { sold, total } of chargesOf(reportQuery)) income.set(sold.customer_id!, (income.get(sold.customer_id!) ?? 0) + total);
  const rows = [...income].map(([id, total]) => {
    const customer = reportQuery.call.store.get(Customer, id);
    const [first] = reportQuery.call.store.all(Order, { customer_id: id }).reverse();
    return [
      customer?.display_name,
      customer?.mobile_number,
      reportQuery.t(reportQuery.inPeriod(first?.created_at) ? 'New' : 'Repeat'),
      round(total),
    ];
  });
  return table('Customer, Mobile number, Kind, Income', rows, 'Income');
};

/** The unpaid bills. A split bill has an entry for each payer who owes something. */
const unpaidBills = (reportQuery: ReportQuery) =>
  reportQuery
    .all(Order)
    .filter(({ order_status, customer_id }) => {
      const { customer_id: chosen = customer_id } = reportQuery.request;
      return order_status === 'PAYMENT_DUE' && customer_id === chosen;
    })
    .flatMap((sold) =>
      // the insurer's share isn't a debt of the customer
      (isSplit(sold) && !reportQuery.request.customer_id ? (['CUSTOMER', 'INSURANCE'] as const) : (['CUSTOMER'] as const)).map((side) => {
        const bill = invoicesOf(reportQuery.call, sold).find(({ invoice_type }) => invoice_type === side);
        return { sold, side, bill, ...amountsOfSide(reportQuery.call, sold, side) };
      }),
    )
    .filter(({ due }) => due > 0);

/** A customer's bills of the period, and the refunds to the customer in it. */
function customerCharges(reportQuery: ReportQuery) {
  const { call, request } = reportQuery;
  const isTheirs = ({ sold }: { sold: Order }) => sold.customer_id === request.customer_id;
  const bills = billsOf(reportQuery)
    .filter((bill) => isTheirs(bill) && bill.bill.invoice_type === 'CUSTOMER')
    .map(({ bill, sold }) => ({ time: billedAt(bill), sold, ...amountsOfSide(call, sold, 'CUSTOMER') }));
  const refunds = returnsOf(reportQuery)
    .filter(isTheirs)
    .map(({ back, sold }) => {
      const payments = paymentsOf(call, sold).filter(({ order_return_id }) => order_return_id === back.order_return_id);
      const { total } = refundableOfSide(sold, payments, 'CUSTOMER');
      return { time: back.created_at, sold, total, discount: 0, paid: total, due: 0 };
    });
  return [...bills, ...refunds];
}

/**
 * A customer's bills and refunds of the period. With `credit_due` or `credit_over_due`, the bills that are unpaid today, within or beyond
 * the credit term.
 */
const customerInvoices: TableBuilder = (reportQuery) => {
  const { call, request } = reportQuery;
  const { customer_id, credit_due, credit_over_due } = request;
  const [terms = {}] = call.store.all(Credit, { customer_id });
  const isRequested = (time: string | undefined) => (isPastTerm(time, utcNow(), terms) ? credit_over_due : credit_due);
  const charges =
    credit_due === undefined && credit_over_due === undefined
      ? customerCharges(reportQuery)
      : unpaidBills(reportQuery).flatMap(({ bill, ...amounts }) =>
          isRequested(bill?.created_at) ? [{ time: bill && billedAt(bill), ...amounts }] : [],
        );
  return table(
    'Date, Invoice number, Order, Customer, Vehicle, Status, Total, Paid, Due',
    charges.map(({ time, sold, total, discount, paid, due }) => [
      reportQuery.day(time),
      billNumber(reportQuery, sold),
      ...reportQuery.orderCells(sold),
      reportQuery.t(statusName(sold.order_status)),
      round(total - discount),
      paid,
      due,
    ]),
    'Total, Paid, Due',
  );
};

/**
 * A bill has a row for each tax rate. The first row contains its adjustment, which isn't taxed. Void invoices are listed, because they
 * explain gaps in the numbers.
 */
const outputTax: TableBuilder = (reportQuery) => {
  const charged = chargesOf(reportQuery).flatMap(
    ({ time, number, orderCells: [orderNumber, name, plate], tax_number, taxed, adjustment }) =>
      taxed.map(({ rate, cost, tax }, index) => {
        const adjusted = index ? 0 : adjustment;
        const amounts = [cost, tax, adjusted, round(cost + tax + adjusted)];
        return [reportQuery.day(time), number, orderNumber, name, tax_number, plate, rate, ...amounts];
      }),
  );
  const voided = reportQuery
    .findInPeriod(Invoice, BILLED_AT)
    .filter(({ is_void }) => is_void)
    .map((bill) => {
      const number = orderOf(reportQuery, bill.order_id)?.external_order_id;
      return [reportQuery.day(billedAt(bill)), invoiceNumber(bill), number, reportQuery.t('Void')];
    });
  const rows = [...charged, ...voided];
  const head = 'Date, Invoice number, Order, Customer, Tax number, Vehicle, Tax rate, Amount without tax, Tax, Adjustment, Amount';
  return { ...table(head, rows, 'Amount without tax, Tax, Adjustment, Amount'), summedBy: 'Tax rate' };
};

/** Income and expenses of each day, less refunds and returned parts. */
const revenue: TableBuilder = (reportQuery) => {
  const days = new Map<string, { orders: Set<number>; income: number; expense: number }>();
  const figuresOf = (time: string | undefined) => {
    const day = reportQuery.day(time) ?? '';
    const figures = days.get(day) ?? { orders: new Set(), income: 0, expense: 0 };
    days.set(day, figures);
    return figures;
  };
  const bills = billsOf(reportQuery);
  for (const { bill, sold } of bills) figuresOf(billedAt(bill)).orders.add(sold.order_id);
  for (const { time, total } of chargesOf(reportQuery, bills)) figuresOf(time).income += total;
  for (const { expense_date, amount = 0 } of expensesInPeriod(reportQuery)) figuresOf(expense_date).expense += amount;
  for (const { created_at, total_amount = 0 } of creditNotesInPeriod(reportQuery)) figuresOf(created_at).expense -= total_amount;
  const rows = [...days]
    .sort()
    .map(([day, { orders, income, expense: cost }]) => [day, orders.size, round(income), round(cost), round(income - cost)]);
  return table('Date, Orders, Revenue, Expense, Profit', rows, 'Orders, Revenue, Expense, Profit');
};

const receivable: TableBuilder = (reportQuery) =>
  table(
    'Customer, Mobile number, Invoice number, Order, Vehicle, Date, Total, Paid, Due',
    unpaidBills(reportQuery).map(({ sold, side, bill, due, paid }) => {
      const { name, phone } = payerOf(reportQuery, sold, side);
      const [number, , plate] = reportQuery.orderCells(sold);
      return [name, phone, invoiceNumber(bill ?? {}), number, plate, reportQuery.day(bill && billedAt(bill)), round(due + paid), paid, due];
    }),
    'Total, Paid, Due',
  );
const payments: TableBuilder = (reportQuery) =>
  table(
    'Date, Order, Customer, Vehicle, Paid by (method), Reference, Amount, From points',
    receivedPayments(reportQuery).map(({ orderCells, transaction_date, payment_channel, reference_number, money, points }) => [
      reportQuery.day(transaction_date),
      ...orderCells,
      payment_channel,
      reference_number,
      money,
      points,
    ]),
    'Amount, From points',
  );

export const accounts = {
  GENERAL: incomeAndExpense,
  ORDER_BASED_INCOME_REPORT: invoiceList,
  INVOICE_REPORT: invoiceList,
  INCOME_BY_CUSTOMER_REPORT: newAndOldCustomers,
  CUSTOMER_INVOICE_REPORT: customerInvoices,
  TAX_OUTPUT_REPORT: outputTax,
  REVENUE_REPORT: revenue,
  ACCOUNT_RECEIVABLE: receivable,
  PAYMENT: payments,
  ...spendings,
  VENDOR_LEDGER: vendorLedger,
} satisfies Record<string, TableBuilder>;
