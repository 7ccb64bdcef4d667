import type { Cell } from '#rules/files/csv';
import { isSplit, keptOf, keptOfSide } from '#rules/money/due';
import { isPastTerm } from '#rules/money/overdue';
import { round } from '#rules/money/rounding';
import { invoiceNumber } from '#rules/orders/invoice-number';
import { vendorDue } from '#rules/vendors/due';
import { utcNow } from '../engine/times';
import { outgoingPayment, paidFromCredit, waysPaid } from '../ledgers';
import { statusName } from '../printed';
import { credit, customer } from '../records/customers';
import { BILLED_AT, billedAt, invoice, invoicesOf } from '../records/invoices';
import { paymentsOf, sideOf } from '../records/order-view';
import { order, type Order } from '../records/orders';
import { payment } from '../records/payments';
import { vendor } from '../records/vendors';
import { billNumber, billsOf, chargesOf, inStatus, orderOf, payerOf, returnsOf } from './bills';
import { headOf, MEMO, returned, spendings, spent, vendorsNumber } from './spendings';
import { table, type Asked, type Maker } from './table';
import { vendorLedger } from './vendor-ledger';

/** What came in, with what of it is money and what points. */
const received = (asked: Asked) =>
  asked.made(payment, ['transaction_date']).flatMap((one) => {
    const paid = orderOf(asked, one.order_id);
    if (!paid) return [];
    const side = paymentsOf(asked.call, paid).find(({ payment_id }) => payment_id === one.payment_id)!.payer;
    const [number, , plate] = asked.about(paid);
    return [{ ...one, ...keptOf([one]), paid, about: [number, payerOf(asked, paid, side).name, plate] }];
  });

/** What came in and what was spent, with what of it is paid. What went back to a vendor is spent no longer. */
const incomeAndExpense: Maker = (asked) => {
  const { include_income = true, include_expense = true, include_payment_details } = asked.request;
  const details = (references: (string | undefined)[]) => (include_payment_details ? [references.filter(Boolean).join(' ')] : []);
  const settled = (...amounts: Cell[]) => (include_expense ? amounts : []);
  const inPoints = (amount: Cell) => (include_income ? [amount] : []);
  const paymentsOf = (expense_id: number) => asked.call.store.all(outgoingPayment, { expense_id }).reverse();
  const income = (include_income ? received(asked) : [])
    .filter(({ paid }) => inStatus(asked, paid.order_status))
    .map(({ about, ...one }) => [
      asked.day(one.transaction_date),
      asked.t('Income'),
      ...about.slice(0, 2),
      one.payment_channel,
      ...details([one.reference_number]),
      one.money,
      ...inPoints(one.points),
      0,
      ...settled(0, 0, 0),
    ]);
  const expenses = spent(asked).map((one) => [
    asked.day(one.expense_date),
    asked.t('Expense'),
    vendorsNumber(asked.call, one),
    one.vendor_name ?? headOf(asked, one),
    waysPaid(asked.call, one),
    ...details(paymentsOf(one.expense_id).map(({ reference_number }) => reference_number)),
    0,
    ...inPoints(0),
    one.amount,
    ...settled(round((one.paid_amount ?? 0) - paidFromCredit(asked.call, one)), paidFromCredit(asked.call, one), vendorDue([one])),
  ]);
  const back = returned(asked).map(({ created_at, external_id, vendor_id = 0, total_amount = 0 }) => [
    asked.day(created_at),
    asked.t(MEMO),
    external_id,
    asked.call.store.get(vendor, vendor_id)?.vendor_name,
    '',
    ...details([]),
    0,
    ...inPoints(0),
    -total_amount,
    ...settled(0, 0, 0),
  ]);
  const rows = [...income, ...(include_expense ? [...expenses, ...back] : [])];
  const reference = include_payment_details ? 'Payment reference, ' : '';
  const sums = ['Income', ...inPoints('From points'), 'Expense', ...settled('Expense paid', 'From vendor credit', 'Expense due')].join(
    ', ',
  );
  return table(`Date, Kind, Number, Name, Paid by (method), ${reference}${sums}`, rows, sums);
};

/** What is too much for one bill pays for no other: so the sum of what is due is that of the accounts receivable. */
const byOrder: Maker = (asked) =>
  table(
    'Date, Invoice number, Order, Customer, Vehicle, Labour, Parts, Discount, Tax, Adjustment, Total, Paid, Due, Paid too much',
    chargesOf(asked).map(({ time, number, about, labour, parts, discount, tax, adjustment, total, paid, due }) => [
      asked.day(time),
      number,
      ...about,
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
    'Labour, Parts, Discount, Tax, Adjustment, Total, Paid, Due, Paid too much',
  );

/** Who came for the first time in the period, and who came back. */
const newAndOldCustomers: Maker = (asked) => {
  const income = new Map<number, number>();
  for (const { sold, total } of chargesOf(asked)) income.set(sold.customer_id!, (income.get(sold.customer_id!) ?? 0) + total);
  const rows = [...income].map(([id, total]) => {
    const one = asked.call.store.get(customer, id);
    const [first] = asked.call.store.all(order, { customer_id: id }).reverse();
    return [one?.display_name, one?.mobile_number, asked.t(asked.inPeriod(first?.created_at) ? 'New' : 'Repeat'), round(total)];
  });
  return table('Customer, Mobile number, Kind, Income', rows, 'Income');
};

/** What is still to be paid, by each payer of a bill. */
const owed = (asked: Asked) =>
  asked
    .all(order)
    .filter(({ order_status, customer_id }) => {
      const { customer_id: chosen = customer_id } = asked.request;
      return order_status === 'PAYMENT_DUE' && customer_id === chosen;
    })
    .flatMap((sold) =>
      // an insurer's share is none of the customer's debts
      (isSplit(sold) && !asked.request.customer_id ? (['CUSTOMER', 'INSURANCE'] as const) : (['CUSTOMER'] as const)).map((side) => {
        const bill = invoicesOf(asked.call, sold).find(({ invoice_type }) => invoice_type === side);
        return { sold, side, bill, ...sideOf(asked.call, sold, side) };
      }),
    )
    .filter(({ due }) => due > 0);

/** A customer's bills of the period, less what they got back in it. */
function customerCharges(asked: Asked) {
  const { call, request } = asked;
  const isTheirs = ({ sold }: { sold: Order }) => sold.customer_id === request.customer_id;
  const bills = billsOf(asked)
    .filter((one) => isTheirs(one) && one.bill.invoice_type === 'CUSTOMER')
    .map(({ bill, sold }) => ({ time: billedAt(bill), sold, ...sideOf(call, sold, 'CUSTOMER') }));
  const refunds = returnsOf(asked)
    .filter(isTheirs)
    .map(({ back, sold }) => {
      const payments = paymentsOf(call, sold).filter(({ order_return_id }) => order_return_id === back.order_return_id);
      const { total } = keptOfSide(sold, payments, 'CUSTOMER');
      return { time: back.created_at, sold, total, discount: 0, paid: total, due: 0 };
    });
  return [...bills, ...refunds];
}

/** What a customer was charged in the period; or what is owed today, within the term that was agreed or beyond it. */
const customerInvoices: Maker = (asked) => {
  const { call, request } = asked;
  const { customer_id, credit_due, credit_over_due } = request;
  const [terms = {}] = call.store.all(credit, { customer_id });
  const isAsked = (time: string | undefined) => (isPastTerm(time, utcNow(), terms) ? credit_over_due : credit_due);
  const charges =
    credit_due === undefined && credit_over_due === undefined
      ? customerCharges(asked)
      : owed(asked).flatMap(({ bill, ...one }) => (isAsked(bill?.created_at) ? [{ time: bill && billedAt(bill), ...one }] : []));
  return table(
    'Date, Invoice number, Order, Customer, Vehicle, Status, Total, Paid, Due',
    charges.map(({ time, sold, total, discount, paid, due }) => [
      asked.day(time),
      billNumber(asked, sold),
      ...asked.about(sold),
      asked.t(statusName(sold.order_status)),
      round(total - discount),
      paid,
      due,
    ]),
    'Total, Paid, Due',
  );
};

/** A bill has a row for each tax rate, the first with its adjustment, which isn't taxed. Void invoices explain gaps in the numbers. */
const taxOut: Maker = (asked) => {
  const charged = chargesOf(asked).flatMap(({ time, number, about: [order, name, plate], tax_number, taxed, adjustment }) =>
    taxed.map(({ rate, cost, tax }, index) => {
      const adjusted = index ? 0 : adjustment;
      const amounts = [cost, tax, adjusted, round(cost + tax + adjusted)];
      return [asked.day(time), number, order, name, tax_number, plate, rate, ...amounts];
    }),
  );
  const voided = asked
    .made(invoice, BILLED_AT)
    .filter(({ is_void }) => is_void)
    .map((bill) => {
      const number = orderOf(asked, bill.order_id)?.external_order_id;
      return [asked.day(billedAt(bill)), invoiceNumber(bill), number, asked.t('Void')];
    });
  const rows = [...charged, ...voided];
  const head = 'Date, Invoice number, Order, Customer, Tax number, Vehicle, Tax rate, Amount without tax, Tax, Adjustment, Amount';
  return { ...table(head, rows, 'Amount without tax, Tax, Adjustment, Amount'), summedBy: 'Tax rate' };
};

/** Income and expenses day by day, each less what went back. */
const revenue: Maker = (asked) => {
  const days = new Map<string, { orders: Set<number>; income: number; expense: number }>();
  const of = (time: string | undefined) => {
    const day = asked.day(time) ?? '';
    const figures = days.get(day) ?? { orders: new Set(), income: 0, expense: 0 };
    days.set(day, figures);
    return figures;
  };
  const bills = billsOf(asked);
  for (const { bill, sold } of bills) of(billedAt(bill)).orders.add(sold.order_id);
  for (const { time, total } of chargesOf(asked, bills)) of(time).income += total;
  for (const { expense_date, amount = 0 } of spent(asked)) of(expense_date).expense += amount;
  for (const { created_at, total_amount = 0 } of returned(asked)) of(created_at).expense -= total_amount;
  const rows = [...days]
    .sort()
    .map(([day, { orders, income, expense: cost }]) => [day, orders.size, round(income), round(cost), round(income - cost)]);
  return table('Date, Orders, Revenue, Expense, Profit', rows, 'Orders, Revenue, Expense, Profit');
};

const receivable: Maker = (asked) =>
  table(
    'Customer, Mobile number, Invoice number, Order, Vehicle, Date, Total, Paid, Due',
    owed(asked).map(({ sold, side, bill, due, paid }) => {
      const { name, phone } = payerOf(asked, sold, side);
      const [number, , plate] = asked.about(sold);
      return [name, phone, invoiceNumber(bill ?? {}), number, plate, asked.day(bill && billedAt(bill)), round(due + paid), paid, due];
    }),
    'Total, Paid, Due',
  );
const payments: Maker = (asked) =>
  table(
    'Date, Order, Customer, Vehicle, Paid by (method), Reference, Amount, From points',
    received(asked).map(({ about, transaction_date, payment_channel, reference_number, money, points }) => [
      asked.day(transaction_date),
      ...about,
      payment_channel,
      reference_number,
      money,
      points,
    ]),
    'Amount, From points',
  );

export const accounts = {
  GENERAL: incomeAndExpense,
  ORDER_BASED_INCOME_REPORT: byOrder,
  INVOICE_REPORT: byOrder,
  INCOME_BY_CUSTOMER_REPORT: newAndOldCustomers,
  CUSTOMER_INVOICE_REPORT: customerInvoices,
  TAX_OUTPUT_REPORT: taxOut,
  REVENUE_REPORT: revenue,
  ACCOUNT_RECEIVABLE: receivable,
  PAYMENT: payments,
  ...spendings,
  VENDOR_LEDGER: vendorLedger,
} satisfies Record<string, Maker>;
