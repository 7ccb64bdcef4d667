import type { InvoiceType } from '#backend/words';
import { addingUp, type Amount, formatAmount, formatExact, formatPercent, printedRate, round } from '#rules/money/rounding';
import { borneBy, customerPercentage, splitAmounts } from '#rules/money/split';
import { taxComponents } from '#rules/money/tax-components';
import { discountRows } from '#rules/money/totals';
import { invoiceNumber } from '#rules/orders/invoice-number';
import { add, garageOf, type Call } from './engine/call';
import { plainText } from './engine/markup';
import type { Block } from './engine/pdf';
import type { Section } from './engine/pdf-table';
import { kind, number, text } from './engine/records';
import { utcNow } from './engine/times';
import { keepDocument } from './files';
import { warranty } from './lists';
import { totals } from './money';
import { columns, inWords, letterhead, type Sum, sums } from './printed';
import { billedAt, type Invoice } from './records/invoices';
import { amountsOf, insuranceOf } from './records/order-view';
import { linesOf, type Line, type Order, type OrderReturn } from './records/orders';
import type { Payment } from './records/payments';
import { lookOf } from './templates';

/** What was printed of an order. */
export const orderDocument = kind('order document', 'id', {}, { order_id: number, link: text });

const nameOf = (line: Line) => ('part_name' in line ? line.part_name : 'service_name' in line ? line.service_name : '') ?? '';
const percent = (value: Amount) => `${formatPercent(value ?? 0)} %`;

/** Lines with what each costs its payer: they add up to the whole. One of two payers also reads which share is theirs. */
function items(lines: Line[], side?: InvoiceType): Section {
  const asked = (some: Line[]) => (side ? splitAmounts(some)[side] : totals(some)).total;
  const amounts = addingUp(
    asked(lines),
    lines.map((line) => asked([line])),
  );
  const shareOf = (line: Line) => (side === 'INSURANCE' ? line.insurance_percentage : customerPercentage(line));
  return {
    columns: columns(['Item'], ['Qty', 'Rate', 'Less', 'Tax', ...(side ? ['Share'] : []), 'Amount']),
    rows: lines.map((line, index) => [
      nameOf(line),
      formatExact(line.quantity),
      printedRate(line.unit_price ?? 0),
      percent(line.discount),
      `${formatExact(line.tax_category?.total_value ?? 0)} %`,
      ...(side ? [percent(shareOf(line))] : []),
      formatAmount(amounts[index]),
    ]),
  };
}

/** What the lines come to before tax, once discounts are off, and each tax on them. */
function taxed(lines: Line[], side?: InvoiceType): Sum[] {
  const named = (sums: { name: string; amount: number }[]) => sums.map(({ name, amount }): Sum => [name, amount]);
  const whole = totals(lines);
  const { cost, tax } = side ? splitAmounts(lines)[side] : whole;
  const { taxes, rounding } = taxComponents(side ? borneBy(side, lines) : lines, tax);
  return [
    ...named(side ? [] : discountRows(whole)),
    ['Sub total', cost],
    ...named(taxes),
    ...(rounding ? [['Rounding', rounding] satisfies Sum] : []),
  ];
}
export const totalName = (call: Call) => `Total ${garageOf(call).currency_code ?? ''}`.trim();

interface Printed {
  title: string;
  /** The document's own, beside which the order's stands. */
  number?: number;
  blocks: Block[];
  payer?: InvoiceType;
  /** In UTC; now if it isn't said. */
  date?: string;
}
/** Keeps a page that begins with who did the work, for whom and on what, and which insurer pays; answers its address. */
function print(call: Call, one: Order, name: string, { title, number, blocks, payer = 'CUSTOMER', date = utcNow() }: Printed): string {
  const insured = payer === 'INSURANCE' ? insuranceOf(call, one) : undefined;
  const insurer = insured
    ? [
        `Insurance company ${insured.insurance_company ?? ''}`,
        ...(insured.insurance_number ? [`Policy number ${insured.insurance_number}`] : []),
      ]
    : [];
  const about = number ? [`Order ${one.external_order_id}`] : [];
  const head = [...letterhead(call, { ...one, date }), ...about, ...insurer, ''];
  const known = number ?? one.external_order_id;
  return keepDocument(call, `${name}-${known}`, `${title} ${known}`, [...head, ...blocks], lookOf(call, name));
}

function printForOrder(call: Call, one: Order, name: string, printed: Printed): string {
  const link = print(call, one, name, printed);
  add(call, orderDocument, { order_id: one.order_id, link });
  return link;
}

export function printEstimate(call: Call, one: Order): string {
  const lines = linesOf(one);
  const terms = plainText(garageOf(call).estimate_terms ?? '');
  const blocks = [items(lines), '', sums([totalName(call), totals(lines).total], taxed(lines)), '', terms];
  return printForOrder(call, one, 'estimate', { title: 'Estimate', blocks });
}

export function printInvoice(call: Call, one: Order, bill: Invoice): string {
  const { discount, adjustment, salvage_charge = 0, claim_charge = 0, total, warranty_id, comments } = bill;
  const charges = salvage_charge + claim_charge;
  const lines = [...(bill.labour_list ?? []), ...(bill.parts_list ?? [])];
  const payer = bill.invoice_type === 'INSURANCE' ? 'INSURANCE' : 'CUSTOMER';
  const side = one.split_bill_enabled ? payer : undefined;
  // the discounts of single lines stand on these and are in their amounts
  const isOfWhole = !!discount && !side && round(totals(lines).total + (adjustment ?? 0)) !== total;
  const before: Sum[] = [
    ...taxed(lines, side),
    ...(isOfWhole ? [['Discount', -discount] satisfies Sum] : []),
    ...(adjustment ? [['Adjustment', adjustment] satisfies Sum] : []),
    ...(charges ? [['Salvage and deductibles', payer === 'INSURANCE' ? -charges : charges] satisfies Sum] : []),
  ];
  const promised = warranty_id && call.store.get(warranty, warranty_id)?.warranty_description;
  const blocks = [
    items(lines, side),
    '',
    sums([totalName(call), total], before),
    '',
    ...(promised ? [`Warranty: ${promised}`] : []),
    ...(comments ? [comments] : []),
    '',
    plainText(garageOf(call).invoice_terms ?? ''),
  ];
  const title = payer === 'INSURANCE' ? 'Insurance invoice' : 'Invoice';
  return printForOrder(call, one, 'invoice', { title, number: invoiceNumber(bill), blocks, payer, date: billedAt(bill) });
}

export const printTechnicianCopy = (call: Call, one: Order) =>
  print(call, one, 'technician', {
    title: 'Work order',
    blocks: [
      ...(one.comments ?? '')
        .split(',')
        .filter(Boolean)
        .map((request) => `Asked for: ${request}`),
      '',
      ...linesOf(one).map((line) => `[${line.done ? 'x' : ' '}] ${line.quantity} x ${nameOf(line)}`),
    ],
  });

export function printGatePass(call: Call, one: Order): string {
  const { due_amount } = amountsOf(one, call);
  const blocks = ['This vehicle may leave the garage.', '', sums(['Still to be paid', due_amount])];
  return print(call, one, 'gatepass', { title: 'Gate pass', blocks });
}

const paidBy = (channel = '', reference = '') => `${inWords(channel)} ${reference}`.trim();

export function printReceipt(call: Call, one: Order, received: Payment, payer: InvoiceType): string {
  const { payment_id, amount, payment_channel, reference_number, transaction_date: date } = received;
  const blocks = [`Paid by ${paidBy(payment_channel, reference_number)}`, '', sums(['Received', amount])];
  return print(call, one, `receipt-${payment_id}`, { title: 'Receipt for order', blocks, payer, date });
}

export function printReturn(call: Call, one: Order, returned: OrderReturn): string {
  const { payment_method, insurer_payment_method: insurers, payment_reference_number, total_amount } = returned;
  const toInsurer = insurers && insurers !== payment_method ? `, to the insurer by ${paidBy(insurers)}` : '';
  const rows = linesOf(returned).map((line) => [nameOf(line), formatExact(line.quantity), formatAmount(line.price)]);
  const blocks = [
    { columns: columns(['Item'], ['Qty', 'Amount']), rows },
    '',
    `Paid back by ${paidBy(payment_method, payment_reference_number)}${toInsurer}`,
    '',
    sums(['Paid back', total_amount]),
  ];
  return print(call, one, `return-${returned.order_return_id}`, { title: 'Return to order', blocks });
}
