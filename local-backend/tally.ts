import type { TallyExportType } from '#backend/words';
import { PART_PURCHASE } from '#rules/expenses/expenses';
import { round } from '#rules/money/rounding';
import { invoiceNumber } from '#rules/orders/invoice-number';
import { once } from './engine/call';
import { escaped } from './engine/markup';
import { plain } from './engine/records';
import { briefs, lookThrough } from './engine/search';
import { inWords } from './printed';
import { expense, expenseView, outgoingPayment, VENDOR_CREDIT } from './ledgers';
import { customer } from './records/customers';
import { billedAt, invoice } from './records/invoices';
import { order } from './records/orders';
import { payment } from './records/payments';
import { creditNote } from './records/purchases';
import { vendor } from './records/vendors';
import { billsOf, payerOf, returnsOf, taxBack } from './report-tables/bills';
import { vendorsNumber } from './report-tables/spendings';
import type { Asked } from './report-tables/table';

type Entry = [ledger: string, amount: number];

/** One booking. Credits are above 0, debits below, and together they come to nothing. */
interface Voucher {
  /** The mark by which Tally knows the voucher at a second import. */
  id: string;
  type: string;
  time?: string;
  number?: string | number;
  party: string;
  entries: Entry[];
}

lookThrough(customer, 'display_name');
/** Whose name is whose: the customer who was there first. */
const firstNamed = (asked: Asked) =>
  once(asked.call, 'first customer of a name', () => {
    const first = new Map<string, number>();
    for (const { display_name, user_id } of briefs(asked.call, customer)) first.set(plain(display_name), user_id);
    return first;
  });

/** Tally parts accounts by their names alone: of two customers of one name, the later one has the phone number behind it. */
function payerFor(asked: Asked, order_id = 0, invoice_id = 0): string {
  const about = asked.call.store.get(order, order_id);
  const isInsured = asked.call.store.get(invoice, invoice_id)?.invoice_type === 'INSURANCE';
  const { name, phone = '', customer_id } = about ? payerOf(asked, about, isInsured ? 'INSURANCE' : 'CUSTOMER') : {};
  if (!name) return 'Walk-in customer';
  const isLater = customer_id && (firstNamed(asked).get(plain(name)) ?? customer_id) !== customer_id;
  return isLater ? `${name} ${phone}`.trim() : name;
}
const numberOf = ({ call }: Asked, order_id = 0) => call.store.get(order, order_id)?.external_order_id;

const sales = (asked: Asked) =>
  billsOf(asked).map(({ bill, sold }): Voucher => {
    const { invoice_id, total = 0, gst_amount: tax = 0 } = bill;
    const party = payerFor(asked, sold.order_id, invoice_id);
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

/** What came back is credited to whom its money went to: of a split bill, to both payers. */
const creditNotes = (asked: Asked) =>
  returnsOf(asked).map(({ back, sold }): Voucher => {
    const { order_return_id, created_at: time, total_amount: total = 0 } = back;
    const tax = taxBack(back);
    const refunds = asked.call.store
      .all(payment, { order_return_id })
      .map(({ invoice_id, amount = 0 }): Entry => [payerFor(asked, sold.order_id, invoice_id), -amount]);
    const party = refunds[0]?.[0] ?? payerFor(asked, sold.order_id);
    return {
      id: `return-${order_return_id}`,
      type: 'Credit Note',
      time,
      number: sold.external_order_id,
      party,
      entries: [...refunds, ['Sales', -round(total - tax)], ['Output tax', -tax]],
    };
  });

/** Whose account an expense stands on. */
const payeeOf = ({ vendor_name = 'Expenses payable' }: { vendor_name?: string }) => vendor_name;

const purchases = (asked: Asked) =>
  asked
    .made(expense, ['expense_date'])
    .filter(({ is_deleted }) => !is_deleted)
    .map((one) => expenseView(one, asked.call))
    .map((one): Voucher => {
      const { expense_id, expense_head = 'Expenses', expense_date: time, amount = 0, tax_amount } = one;
      const party = payeeOf(one);
      return {
        id: `expense-${expense_id}`,
        type: 'Journal',
        time,
        number: vendorsNumber(asked.call, one),
        party,
        entries: [
          [party, amount],
          [expense_head, -round(amount - tax_amount)],
          ['Input tax', -tax_amount],
        ],
      };
    });

/** A vendor's credit stands on his account since the goods went back. It is booked only where it paid for what is another one's by now. */
const purchasePayments = (asked: Asked) =>
  asked.made(outgoingPayment, ['transaction_date']).flatMap((one): Voucher[] => {
    const { outgoing_payment_id, expense_id = 0, transaction_date: time, payment_channel = 'CASH', amount = 0 } = one;
    const paid = asked.call.store.get(expense, expense_id);
    if (!paid) return [];
    const party = payeeOf(expenseView(paid, asked.call));
    const isCredit = payment_channel === VENDOR_CREDIT;
    const giver = asked.call.store.get(vendor, one.garage_vendor_id ?? paid.garage_vendor_id ?? 0);
    const account = isCredit ? payeeOf(giver ?? {}) : inWords(payment_channel);
    if (account === party) return [];
    const type = isCredit ? 'Journal' : amount < 0 ? 'Receipt' : 'Payment';
    return [
      {
        id: `outgoing-payment-${outgoing_payment_id}`,
        type,
        time,
        number: vendorsNumber(asked.call, paid),
        party,
        entries: [
          [party, -amount],
          [account, amount],
        ],
      },
    ];
  });

const debitNotes = (asked: Asked) =>
  asked.made(creditNote).map((note): Voucher => {
    const { vendor_credit_note_id, created_at: time, external_id: number, total_amount: total = 0, tax_amount: tax = 0 } = note;
    const party = payeeOf(asked.call.store.get(vendor, note.vendor_id ?? 0) ?? {});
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

const MAKERS: Record<TallyExportType, (asked: Asked) => Voucher[]> = {
  SALES: (asked) => [...sales(asked), ...creditNotes(asked)],
  SALES_RECEIPT: (asked) =>
    asked
      .made(payment, ['transaction_date'])
      .map(({ payment_id, order_id, invoice_id, transaction_date: time, payment_channel = 'CASH', amount = 0 }) => {
        const party = payerFor(asked, order_id, invoice_id);
        const type = amount < 0 ? 'Payment' : 'Receipt';
        const about = { id: `payment-${payment_id}`, type, time, number: numberOf(asked, order_id), party };
        return {
          ...about,
          entries: [
            [party, amount],
            [inWords(payment_channel), -amount],
          ],
        };
      }),
  EXPENSE: (asked) => [...purchases(asked), ...purchasePayments(asked), ...debitNotes(asked)],
};

const element = (name: string, text: string | number = '') => `<${name}>${escaped(String(text))}</${name}>`;

function written({ id, type, time, number, party, entries }: Voucher, asked: Asked): string {
  const lines = entries
    .filter(([, amount]) => amount)
    .map(
      ([ledger, amount]) => `<ALLLEDGERENTRIES.LIST>
${element('LEDGERNAME', ledger)}${element('ISDEEMEDPOSITIVE', amount < 0 ? 'Yes' : 'No')}${element('AMOUNT', amount.toFixed(2))}
</ALLLEDGERENTRIES.LIST>`,
    );
  const day = asked.day(time)?.replaceAll('-', '');
  return `<TALLYMESSAGE><VOUCHER REMOTEID="velmora-${id}" VCHTYPE="${type}" ACTION="Create">
${element('DATE', day)}${element('VOUCHERTYPENAME', type)}${element('VOUCHERNUMBER', number)}${element('PARTYLEDGERNAME', party)}
${lines.join('\n')}
</VOUCHER></TALLYMESSAGE>`;
}

/** The garage's books of a period, as Tally imports them. */
export const tallyFile = (type: TallyExportType, asked: Asked) => `<?xml version="1.0" encoding="UTF-8"?>
<ENVELOPE>
<HEADER><TALLYREQUEST>Import Data</TALLYREQUEST></HEADER>
<BODY><IMPORTDATA>
<REQUESTDESC><REPORTNAME>Vouchers</REPORTNAME></REQUESTDESC>
<REQUESTDATA>
${MAKERS[type](asked)
  .map((voucher) => written(voucher, asked))
  .join('\n')}
</REQUESTDATA>
</IMPORTDATA></BODY>
</ENVELOPE>
`;
