import { createHash } from 'node:crypto';
import type { InvoiceType } from '#backend/value-types';
import { addressLines, insurerAddress } from '#rules/addresses/address';
import { paidAmount } from '#rules/money/due';
import { formatAmount, formatExact, round } from '#rules/money/rounding';
import type { Refund } from '#rules/money/refund';
import { linesPaidBy, splitAmounts } from '#rules/money/split';
import { taxComponents } from '#rules/money/tax-components';
import { discountRows } from '#rules/money/totals';
import { invoiceNumber } from '#rules/orders/invoice-number';
import { storedRequests } from '#rules/orders/requests';
import { add, garageOf, type Call } from './engine/call';
import { defineRecord, number, text } from './engine/records';
import { utcNow } from './engine/times';
import { keepDocument } from './files';
import { languageOf } from './language';
import { Warranty } from './lists';
import { totals } from './money';
import type { Letterhead } from './pdf/letterhead';
import type { Block } from './pdf/pdf';
import type { Section } from './pdf/table';
import { columns, letterhead, paymentMethodName, notes, type Sum, sums } from './printed';
import { itemTables, nameOf, percent } from './printed-items';
import { Contract } from './records/contracts';
import { billedAt, invoicesOf, type Invoice } from './records/invoices';
import { insuranceOf, paymentsOf, amountsOfSide } from './records/order-view';
import { linesOf, type Line, type Order, type OrderReturn, returnedTax } from './records/orders';
import type { Payment } from './records/payments';
import { lookOf } from './templates';

/** A document that was created for an order. */
export const OrderDocument = defineRecord('order document', 'id', {}, { order_id: number, link: text });

/**
 * The rows above the total: discounts, the sum before tax, and each tax. For a split bill, `side` is its payer, and the rows contain only
 * this payer's share.
 */
function rowsBeforeTotal(lines: Line[], side?: InvoiceType): Sum[] {
  const orderTotals = totals(lines);
  const { cost, tax } = side ? splitAmounts(lines)[side] : orderTotals;
  const { taxes, rounding } = taxComponents(side ? linesPaidBy(side, lines) : lines, tax);
  return [
    ...(side ? [] : discountRows(orderTotals)).map(({ name, amount }): Sum => [name, amount]),
    ['Sub total', cost],
    ...taxes.map(({ name, amount, rate }): Sum => [name, amount, rate]),
    ...(rounding ? [['Rounding', rounding] satisfies Sum] : []),
  ];
}

interface DocumentDetails {
  /** In English. Translated when the document is created. */
  title: string;
  /** The document's own number. Without it, the document has the order's number. */
  number?: number;
  blocks: Block[];
  payer?: InvoiceType;
  /** In UTC. Now, if missing. */
  date?: string;
}
/**
 * Stores a document that begins with the garage, the customer, the vehicle and, if the insurer pays, the insurance. Returns its address.
 * The PDF is created when somebody opens it (`openFile`).
 */
function print(
  call: Call,
  order: Order,
  name: string,
  { title, number, blocks, payer = 'CUSTOMER', date = utcNow() }: DocumentDetails,
): string {
  const { t } = languageOf(call);
  const insured = payer === 'INSURANCE' ? insuranceOf(call, order) : undefined;
  const { insurance_company = '', insurance_number, insurance_company_gstin: taxNumber } = insured ?? {};
  const details = [
    insurance_number && `${t('Policy number')} ${insurance_number}`,
    taxNumber && `${t('Tax no.')} ${taxNumber}`,
    ...addressLines(insurerAddress.of(insured ?? {}), garageOf(call).country_code),
  ];
  const insurer: Letterhead['parties'][number] = [
    t('Insurance company'),
    insurance_company,
    ...details.filter((line): line is string => !!line),
  ];
  const documentNumber = number ?? order.external_order_id;
  const head = letterhead(call, { ...order, date, order: number && order.external_order_id, payer: insured && insurer });
  return keepDocument(call, `${name}-${documentNumber}`, `${t(title)} ${documentNumber}`, [head, ...blocks], lookOf(call, name));
}

function printForOrder(call: Call, order: Order, name: string, printed: DocumentDetails): string {
  const link = print(call, order, name, printed);
  add(call, OrderDocument, { order_id: order.order_id, link });
  return link;
}

const signatureOf = ({ order_properties = [] }: Order) => order_properties.find(({ key }) => key === 'SIGNATURE')?.value ?? '';
/** A hash of the items, quantities and prices of an order. It shows whether the customer has signed the current estimate. */
const estimateHash = (order: Order) =>
  createHash('sha256')
    .update(JSON.stringify(linesOf(order).map((line) => [nameOf(line), line.quantity, totals([line]).total])))
    .digest('base64url');
/**
 * The hash of the estimate that the customer has signed. A new signature is for the changed order, an existing one for the order as it was
 * before.
 */
export function signedEstimateHash(before: Order, after: Order): string | undefined {
  const signature = signatureOf(after);
  const isNew = !before.estimate_invoice_link || signatureOf(before) !== signature;
  return signature ? (isNew ? estimateHash(after) : (before.signed_mark ?? estimateHash(before))) : undefined;
}

export function printEstimate(call: Call, order: Order): string {
  const lines = linesOf(order);
  const closing = notes(
    call,
    [
      ['Customer remarks', storedRequests(order.comments).join('\n')],
      ['Garage recommendation', order.garage_recommendation],
    ],
    garageOf(call).estimate_terms,
  );
  // a changed order needs a new signature
  const signed = order.signed_mark === estimateHash(order) ? signatureOf(order) : '';
  const signature = order.order_type === 'COUNTER_SALE' ? undefined : { caption: languageOf(call).t('Signature'), address: signed };
  const blocks = [
    ...itemTables(call, lines),
    sums(call, ['Total', totals(lines).total], rowsBeforeTotal(lines)),
    { ...closing, signature },
  ];
  return printForOrder(call, order, 'estimate', { title: 'Estimate', blocks });
}

/** The items included in a contract, for the invoice with which it is sold. */
function contractTable(call: Call, { amc_invoice, customer_amc_package_id = 0 }: Order): Section[] {
  const contract = amc_invoice && call.store.get(Contract, customer_amc_package_id);
  if (!contract) return [];
  const { t } = languageOf(call);
  const { services = [], parts = [], discount_on_services, discount_on_parts } = contract;
  const others: [name: string, discount: number | undefined][] = [
    ['Other part discount', discount_on_parts],
    ['Other service discount', discount_on_services],
  ];
  const rows = [
    ...[...services, ...parts].map(({ item_name = '', quantity, discount }) => [item_name, formatExact(quantity), percent(discount)]),
    ...others.flatMap(([name, discount]) => (discount ? [[t(name), '', percent(discount)]] : [])),
  ];
  return rows.length ? [{ name: t('Contract details'), columns: columns([t('Item')], [t('Qty'), t('Discount')]), rows }] : [];
}

const dueRow = (due: number): Sum => (due < 0 ? ['Overpaid', -due] : ['Still to be paid', due]);

export function printInvoice(call: Call, order: Order, bill: Invoice): string {
  const { discount, adjustment, salvage_charge = 0, claim_charge = 0, total, warranty_id, comments } = bill;
  const lines = [...(bill.labour_list ?? []), ...(bill.parts_list ?? [])];
  const payer = bill.invoice_type === 'INSURANCE' ? 'INSURANCE' : 'CUSTOMER';
  const side = order.split_bill_enabled ? payer : undefined;
  const sign = payer === 'INSURANCE' ? -1 : 1;
  // discounts on single lines are printed there and already included in their amounts
  const isDiscountOnWhole = !!discount && !side && round(totals(lines).total + (adjustment ?? 0)) !== total;
  const sumsBefore: Sum[] = [
    ...rowsBeforeTotal(lines, side),
    ...(isDiscountOnWhole ? [['Discount', -discount] satisfies Sum] : []),
    ...(adjustment ? [['Adjustment', adjustment] satisfies Sum] : []),
    ...(salvage_charge ? [['Salvage', sign * salvage_charge] satisfies Sum] : []),
    ...(claim_charge ? [['Deductibles (as per policy)', sign * claim_charge] satisfies Sum] : []),
  ];
  const closing = notes(
    call,
    [
      ['Garage recommendation', comments],
      ['Warranty', warranty_id ? call.store.get(Warranty, warranty_id)?.warranty_description : undefined],
    ],
    garageOf(call).invoice_terms,
  );
  // on a split bill, only the payer's own payments are printed. Payments after the last billing get receipts, so the invoice doesn't change
  const isAdvance = ({ created_at = '' }: Payment) => !bill.updated_at || created_at <= bill.updated_at;
  const advance = paidAmount(paymentsOf(call, order).filter((payment) => isAdvance(payment) && (!side || payment.payer === side)));
  const sumsAfter: Sum[] = advance ? [['Advance payment', advance], dueRow(round(total! - advance))] : [];
  const blocks = [
    ...itemTables(call, lines, side),
    ...contractTable(call, order),
    sums(call, ['Total', total], sumsBefore, sumsAfter),
    closing,
  ];
  const title = payer === 'INSURANCE' ? 'Insurance invoice' : 'Invoice';
  return printForOrder(call, order, 'invoice', { title, number: invoiceNumber(bill), blocks, payer, date: billedAt(bill) });
}

export function printTechnicianCopy(call: Call, order: Order): string {
  const { t } = languageOf(call);
  const rows = linesOf(order).map((line) => [
    `[${line.done ? 'x' : '  '}]  ${nameOf(line)}`,
    `${formatExact(line.quantity)} ${line.unit ?? ''}`,
  ]);
  const requested = storedRequests(order.comments).join('\n');
  const blocks = [
    notes(call, [['Customer remarks', requested]]),
    ...(rows.length ? [{ columns: columns([t('Item')], [t('Qty')]), rows }] : []),
  ];
  return print(call, order, 'technician', { title: 'Work order', blocks });
}

export function printGatePass(call: Call, order: Order): string {
  const { due } = amountsOfSide(call, order, 'CUSTOMER');
  const blocks = [notes(call, [['', languageOf(call).t('This vehicle may leave the garage.')]]), sums(call, dueRow(due))];
  return print(call, order, 'gatepass', { title: 'Gate pass', blocks });
}

/** A receipt for a payment or a refund, which can be in another currency than the garage's. */
export function printReceipt(call: Call, order: Order, payment: Payment, payer: InvoiceType): string {
  const { payment_id, amount = 0, payment_channel, reference_number, transaction_date: date, currency_code, currency_value } = payment;
  const isForeign = currency_value && currency_code && currency_code !== garageOf(call).currency_code;
  const paymentDetails = [
    paymentMethodName(call, payment_channel),
    reference_number,
    isForeign && `${currency_code} ${formatAmount(Math.abs(currency_value))}`,
  ];
  const blocks = [
    notes(call, [['Payment mode', paymentDetails.filter(Boolean).join(' · ')]]),
    sums(call, amount < 0 ? ['Paid back', -amount] : ['Received', amount]),
  ];
  return print(call, order, `receipt-${payment_id}`, { title: 'Receipt for order', blocks, payer, date });
}

/**
 * A credit note. Its amounts without tax and its taxes are those of the tax report, except that the report rounds the taxes of a split bill
 * for each payer.
 */
export function printReturn(call: Call, order: Order, orderReturn: OrderReturn, { customer, insurer }: Refund): string {
  const { t } = languageOf(call);
  const { payment_method, insurer_payment_method: insurerMethod, payment_reference_number } = orderReturn;
  const { labour_amount = 0, parts_amount = 0, total_amount = 0, credit_note_number: number } = orderReturn;
  const toInsurer = insurerMethod && insurerMethod !== payment_method ? paymentMethodName(call, insurerMethod) : undefined;
  const lines = linesOf(orderReturn);
  const rows = lines.map((line) => [nameOf(line), formatExact(line.quantity), formatAmount(line.price)]);
  const [cost, tax] = [round(labour_amount + parts_amount), returnedTax(orderReturn)];
  const { taxes, rounding } = taxComponents(lines, tax);
  // the customer gets back less if the order wasn't fully paid
  const adjustment = round(total_amount - cost - tax);
  const before: Sum[] = [
    ['Amount without tax', cost],
    ...taxes.map(({ name, amount, rate }): Sum => [name, amount, rate]),
    ...(rounding ? [['Rounding', rounding] satisfies Sum] : []),
    ...(adjustment ? [['Adjustment', adjustment] satisfies Sum] : []),
  ];
  const shares: Sum[] = [
    ['Customer', customer],
    ['Insurance', insurer],
  ];
  const numbers = invoicesOf(call, order).map(invoiceNumber).reverse();
  const blocks = [
    notes(call, [['Invoice number', numbers.join(', ')]]),
    { columns: columns([t('Item')], [t('Qty'), t('Amount')]), rows },
    sums(call, ['Paid back', total_amount], tax || adjustment ? before : [], insurer ? shares : []),
    notes(call, [
      ['Payment mode', [paymentMethodName(call, payment_method), payment_reference_number].filter(Boolean).join(' · ')],
      ['Payment mode (insurer)', toInsurer],
    ]),
  ];
  return print(call, order, 'return', { title: 'Credit note', number, blocks });
}
