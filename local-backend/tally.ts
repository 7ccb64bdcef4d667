/*
 * Turns the sales, receipts or expenses of a period into vouchers and writes them as XML that
 * Tally can import. tallyFile picks the builders for the requested type, these map stored records
 * to vouchers, and toXml renders the result. A bill, its payment and its refund cancel out only if
 * they use the same account name, which is why names come from payerFor and payeeOf. toXml derives
 * debit or credit from the sign of an amount.
 */
import type { TallyExportType } from '#backend/value-types';
import { PART_PURCHASE } from '#rules/expenses/expenses';
import { round } from '#rules/money/rounding';
import { invoiceNumber } from '#rules/orders/invoice-number';
import { once } from './engine/call';
import { escaped } from './engine/markup';
import { plain } from './engine/records';
import { indexEntries, addToIndex } from './engine/search';
import { codesToWords } from './printed';
import { Expense, expenseView, OutgoingPayment, VENDOR_CREDIT } from './ledgers';
import { sum } from './money';
import { Customer } from './records/customers';
import { billedAt, Invoice } from './records/invoices';
import { Order } from './records/orders';
import { Payment } from './records/payments';
import { CreditNote } from './records/purchases';
import { Vendor } from './records/vendors';
import { billsOf, chargeOf, payerOf, refundsOf, returnsOf } from './report-tables/bills';
import { vendorInvoiceNumber } from './report-tables/spendings';
import type { ReportQuery } from './report-tables/table';

type Entry = [ledger: string, amount: number];

/** A booking. Credits are positive, debits are negative, and their sum is 0. */
interface Voucher {
  /** Tally uses this id to recognise a voucher that was imported before. */
  id: string;
  type: string;
  time?: string;
  number?: string | number;
  party: string;
  entries: Entry[];
}

addToIndex(Customer, 'display_name');
/** The first customer with each name. */
const firstNamed = (reportQuery: ReportQuery) =>
  once(reportQuery.call, 'first customer of a name', () => {
    const first = new Map<string, number>();
    // If two names are equal after plain, the later set overwrites the earlier one, so the user_id
    // that indexEntries yields last is kept.
    for (const { display_name, user_id } of indexEntries(reportQuery.call, Customer)) first.set(plain(display_name), user_id);
    return first;
  });

/**
 * Tally identifies accounts only by name. So if several customers have the same name, all but the first get their phone number appended.
 */
function payerFor(reportQuery: ReportQuery, order_id = 0, invoice_id = 0): string {
  const details = reportQuery.call.store.get(Order, order_id);
  // The bill decides who pays: the insurer for an invoice of type INSURANCE, otherwise the
  // customer.
  const isInsured = reportQuery.call.store.get(Invoice, invoice_id)?.invoice_type === 'INSURANCE';
  const { name, phone = '', customer_id } = details ? payerOf(reportQuery, details, isInsured ? 'INSURANCE' : 'CUSTOMER') : {};
  if (!name) return 'Walk-in customer';
  // A payer without customer_id, or whose name isn't in the map, keeps the plain name. If the map
  // holds customer 1 for both Bela and BELA, customer 2 becomes "BELA 9000000003".
  const isLater = customer_id && (firstNamed(reportQuery).get(plain(name)) ?? customer_id) !== customer_id;
  return isLater ? `${name} ${phone}`.trim() : name;
}
/**
 * Undefined if there is no such order, which leaves the voucher number empty in the XML.
 */
const numberOf = ({ call }: ReportQuery, order_id = 0) => call.store.get(Order, order_id)?.external_order_id;

const sales = (reportQuery: ReportQuery) =>
  billsOf(reportQuery).map(({ bill, sold }): Voucher => {
    const { invoice_id } = bill;
    // A bill of 1180 with 180 tax debits the payer 1180 and credits Sales 1000 and Output tax 180.
    // Sales is what remains after tax, so the entries add up to 0.
    const { total, tax } = chargeOf(reportQuery, sold, bill);
    const party = payerFor(reportQuery, sold.order_id, invoice_id);
    return {
      id: `invoice-${invoice_id}`,
      type: 'Sales',
      time: billedAt(bill),
      number: invoiceNumber(bill),
      party,
      entries: [
        [party, -total],
        ['Sales', round(total - tax)],
        ['Output tax', tax],
      ],
    };
  });

/** Credits returns to the payers who were refunded. For a split bill these are two. */
const creditNotes = (reportQuery: ReportQuery) =>
  returnsOf(reportQuery).map(({ back, sold }): Voucher => {
    const { order_return_id, created_at: time, total_amount: total = 0 } = back;
    // Refunds have a negative tax, so the sign is turned to get a positive one like that of a
    // bill.
    const tax = -sum(refundsOf(reportQuery, sold, back).map((refund) => refund.tax));
    // Money paid back is stored as a negative amount, so negating it credits the payer. The
    // voucher balances if these payments add up to the total, such as 1180 against -1000 Sales and
    // -180 Output tax.
    const refunds = reportQuery.call.store
      .all(Payment, { order_return_id })
      .map(({ invoice_id, amount = 0 }): Entry => [payerFor(reportQuery, sold.order_id, invoice_id), -amount]);
    // The voucher has one party even if two payers are credited, so the first refund names it.
    // Without a stored payment, the order does.
    const party = refunds[0]?.[0] ?? payerFor(reportQuery, sold.order_id);
    return {
      id: `return-${order_return_id}`,
      type: 'Credit Note',
      time,
      number: back.credit_note_number ?? sold.external_order_id,
      party,
      entries: [...refunds, ['Sales', -round(total - tax)], ['Output tax', -tax]],
    };
  });

/** The account on which an expense is booked. */
const payeeOf = ({ vendor_name = 'Expenses payable' }: { vendor_name?: string }) => vendor_name;

const purchases = (reportQuery: ReportQuery) =>
  reportQuery
    .findInPeriod(Expense, ['expense_date'])
    .filter(({ is_deleted }) => !is_deleted)
    .map((expense) => expenseView(expense, reportQuery.call))
    .map((item): Voucher => {
      // The amount includes the tax. An expense of 1180 with 180 tax credits the vendor 1180 and
      // debits the expense head 1000 and Input tax 180.
      const { expense_id, expense_head = 'Expenses', expense_date: time, amount = 0, tax_amount } = item;
      const party = payeeOf(item);
      return {
        id: `expense-${expense_id}`,
        type: 'Journal',
        time,
        number: vendorInvoiceNumber(reportQuery.call, item),
        party,
        entries: [
          [party, amount],
          [expense_head, -round(amount - tax_amount)],
          ['Input tax', -tax_amount],
        ],
      };
    });

/**
 * Payments for expenses. The debit note has already credited the vendor's account, so a payment with this credit is only booked if the
 * expense now belongs to another vendor.
 */
const purchasePayments = (reportQuery: ReportQuery) =>
  reportQuery.findInPeriod(OutgoingPayment, ['transaction_date']).flatMap((outgoingPayment): Voucher[] => {
    const { outgoing_payment_id, expense_id = 0, transaction_date: time, payment_channel = 'CASH', amount = 0 } = outgoingPayment;
    const paid = reportQuery.call.store.get(Expense, expense_id);
    // Without the expense there is no account to debit, so the payment gives no voucher.
    if (!paid) return [];
    const party = payeeOf(expenseView(paid, reportQuery.call));
    const isCredit = payment_channel === VENDOR_CREDIT;
    // The vendor on the payment goes first, because the expense can have moved to another vendor
    // since the credit was used.
    const giver = reportQuery.call.store.get(Vendor, outgoingPayment.garage_vendor_id ?? paid.garage_vendor_id ?? 0);
    const account = isCredit ? payeeOf(giver ?? {}) : codesToWords(payment_channel);
    // With equal names, the debit and the credit would cancel out on a single account.
    if (account === party) return [];
    // Using a credit moves no money, so it is a journal. A negative amount is money coming back,
    // so it is a receipt.
    const type = isCredit ? 'Journal' : amount < 0 ? 'Receipt' : 'Payment';
    return [
      {
        id: `outgoing-payment-${outgoing_payment_id}`,
        type,
        time,
        number: vendorInvoiceNumber(reportQuery.call, paid),
        party,
        entries: [
          [party, -amount],
          [account, amount],
        ],
      },
    ];
  });

const debitNotes = (reportQuery: ReportQuery) =>
  reportQuery.findInPeriod(CreditNote).map((note): Voucher => {
    // The reverse of a purchase: for 1180 with 180 tax, the vendor is debited 1180, and part
    // purchases and Input tax are credited 1000 and 180.
    const { vendor_credit_note_id, created_at: time, external_id: number, total_amount: total = 0, tax_amount: tax = 0 } = note;
    const party = payeeOf(reportQuery.call.store.get(Vendor, note.vendor_id ?? 0) ?? {});
    return {
      id: `vendor-memo-${vendor_credit_note_id}`,
      type: 'Debit Note',
      time,
      number,
      party,
      entries: [
        [party, -total],
        [PART_PURCHASE, round(total - tax)],
        ['Input tax', tax],
      ],
    };
  });

const VOUCHERS_BY_TYPE: Record<TallyExportType, (reportQuery: ReportQuery) => Voucher[]> = {
  // A credit note records that the payer is owed the refund. The payout is a negative payment and
  // is exported with SALES_RECEIPT, so the account is settled after both imports.
  SALES: (reportQuery) => [...sales(reportQuery), ...creditNotes(reportQuery)],
  SALES_RECEIPT: (reportQuery) =>
    reportQuery
      .findInPeriod(Payment, ['transaction_date'])
      .map(({ payment_id, order_id, invoice_id, transaction_date: time, payment_channel = 'CASH', amount = 0 }) => {
        const party = payerFor(reportQuery, order_id, invoice_id);
        // A refund of -1180 debits the payer 1180 and credits the channel from which it was paid.
        const type = amount < 0 ? 'Payment' : 'Receipt';
        const details = { id: `payment-${payment_id}`, type, time, number: numberOf(reportQuery, order_id), party };
        return {
          ...details,
          entries: [
            [party, amount],
            [codesToWords(payment_channel), -amount],
          ],
        };
      }),
  EXPENSE: (reportQuery) => [...purchases(reportQuery), ...purchasePayments(reportQuery), ...debitNotes(reportQuery)],
};

/**
 * The default text turns an undefined day or number into an empty element.
 */
const element = (name: string, text: string | number = '') => `<${name}>${escaped(String(text))}</${name}>`;

function toXml({ id, type, time, number, party, entries }: Voucher, reportQuery: ReportQuery): string {
  // Entries of 0, such as the tax of an untaxed bill, are left out, which doesn't change the sum.
  const lines = entries
    .filter(([, amount]) => amount)
    .map(
      ([ledger, amount]) => `<ALLLEDGERENTRIES.LIST>
${element('LEDGERNAME', ledger)}${element('ISDEEMEDPOSITIVE', amount < 0 ? 'Yes' : 'No')}${element('AMOUNT', amount.toFixed(2))}
</ALLLEDGERENTRIES.LIST>`,
    );
  const day = reportQuery.day(time)?.replaceAll('-', '');
  // The ids start with the kind of record, so invoice 7 and return 7 stay different vouchers.
  return `<TALLYMESSAGE><VOUCHER REMOTEID="velmora-${id}" VCHTYPE="${type}" ACTION="Create">
${element('DATE', day)}${element('VOUCHERTYPENAME', type)}${element('VOUCHERNUMBER', number)}${element('PARTYLEDGERNAME', party)}
${lines.join('\n')}
</VOUCHER></TALLYMESSAGE>`;
}

/** The garage's bookings of a period in Tally's import format. */
export const tallyFile = (type: TallyExportType, reportQuery: ReportQuery) => `<?xml version="1.0" encoding="UTF-8"?>
<ENVELOPE>
<HEADER><TALLYREQUEST>Import Data</TALLYREQUEST></HEADER>
<BODY><IMPORTDATA>
<REQUESTDESC><REPORTNAME>Vouchers</REPORTNAME></REQUESTDESC>
<REQUESTDATA>
${VOUCHERS_BY_TYPE[type](reportQuery)
  .map((voucher) => toXml(voucher, reportQuery))
  .join('\n')}
</REQUESTDATA>
</IMPORTDATA></BODY>
</ENVELOPE>
`;
