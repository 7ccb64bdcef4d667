import type { InvoiceType } from '../src/backend/words';
import { lineAmounts } from '../src/domain/money/line';
import { addingUp, formatAmount, formatPercent } from '../src/domain/money/rounding';
import { splitAmounts } from '../src/domain/money/split';
import { taxComponents } from '../src/domain/money/tax-components';
import { add, garageOf, zoneOf, type Call } from './engine/call';
import { plainLines } from './engine/markup';
import { kind, number, text } from './engine/records';
import { utcNow, utcToLocal } from './engine/times';
import { keepDocument } from './files';
import { totals } from './money';
import { customer } from './records/customers';
import type { Invoice } from './records/invoices';
import { amountsOf } from './records/order-view';
import { linesOf, type Line, type Order, type OrderReturn } from './records/orders';
import type { Payment } from './records/payments';
import { userCar } from './records/vehicles';
import { lookOf } from './templates';

/** What was printed of an order. */
export const orderDocument = kind('order document', 'id', {}, { order_id: number, link: text });

const COLUMNS = [32, 7, 13, 10, 8, 14];
const WIDTH = 84;
const columns = (name = '', ...figures: string[]) =>
  name.slice(0, 31).padEnd(32) + figures.map((figure, index) => figure.padStart(COLUMNS[index + 1]!)).join('');
const sumLine = (name: string, amount: number | undefined) => name.padStart(70) + formatAmount(amount ?? 0).padStart(14);
const HEADINGS = columns('', 'Qty', 'Rate', 'Less', 'Tax', 'Amount');

const nameOf = (line: Line) => ('part_name' in line ? line.part_name : 'service_name' in line ? line.service_name : '');
/** Lines with what each costs its payer: they add up to the whole. */
function items(lines: Line[], total: number, amounts: number[]): string[] {
  const shown = addingUp(total, amounts);
  return lines.map((line, index) =>
    columns(
      nameOf(line),
      String(line.quantity),
      formatAmount(line.unit_price),
      `${formatPercent(line.discount ?? 0)} %`,
      `${formatPercent(line.tax_category?.total_value ?? 0)} %`,
      formatAmount(shown[index]),
    ),
  );
}

/** Keeps a page that begins with who did the work, for whom and on what, and which insurer pays; answers its address. */
function print(call: Call, one: Order, name: string, title: string, lines: string[], payer: InvoiceType = 'CUSTOMER'): string {
  const { garage_name = '', address = '', tax_number } = garageOf(call);
  const owner = one.customer_id && call.store.get(customer, one.customer_id);
  const car = one.user_car_id && call.store.get(userCar, one.user_car_id);
  const head = [
    garage_name,
    address,
    tax_number && `Tax number ${tax_number}`,
    `Date ${utcToLocal(utcNow(), zoneOf(call)).slice(0, 16).replace('T', ' ')}`,
    // apart, or a name that is read from the right would pull the number to its left
    owner && `Customer ${owner.display_name}  ${owner.mobile_number}`,
    car && `Vehicle ${car.display_name}, ${car.reg_number}`,
    ...(payer === 'INSURANCE' && car
      ? [`Insurance company ${car.insurance_company ?? ''}`, car.insurance_number && `Policy number ${car.insurance_number}`]
      : []),
  ].filter((line): line is string => !!line);
  return keepDocument(
    call,
    `${name}-${one.external_order_id}`,
    `${title} ${one.external_order_id}`,
    [...head, '', ...lines],
    lookOf(call, name),
  );
}

function printForOrder(call: Call, one: Order, name: string, title: string, lines: string[], payer?: InvoiceType): string {
  const link = print(call, one, name, title, lines, payer);
  add(call, orderDocument, { order_id: one.order_id, link });
  return link;
}

export function printEstimate(call: Call, one: Order): string {
  const lines = linesOf(one);
  const { cost, discount, tax, total } = totals(lines);
  const { taxes, rounding } = taxComponents(lines, tax);
  return printForOrder(call, one, 'estimate', 'Estimate', [
    HEADINGS,
    ...items(
      lines,
      total,
      lines.map((line) => lineAmounts(line).total),
    ),
    '',
    ...(discount ? [sumLine('Discount', discount)] : []),
    sumLine('Sub total', cost),
    ...taxes.map(({ name, amount }) => sumLine(name, amount)),
    ...(rounding ? [sumLine('Rounding', rounding)] : []),
    sumLine('Total', total),
    '',
    ...plainLines(garageOf(call).estimate_terms ?? '', WIDTH),
  ]);
}

export function printInvoice(call: Call, one: Order, bill: Invoice): string {
  const { discount, adjustment, salvage_charge = 0, claim_charge = 0, total } = bill;
  const charges = salvage_charge + claim_charge;
  const lines = [...(bill.labour_list ?? []), ...(bill.parts_list ?? [])];
  const side = bill.invoice_type === 'INSURANCE' ? 'INSURANCE' : 'CUSTOMER';
  const asked = (some: Line[]) => (one.split_bill_enabled ? splitAmounts(some)[side] : totals(some)).total;
  const document = [
    HEADINGS,
    ...items(
      lines,
      asked(lines),
      lines.map((line) => asked([line])),
    ),
    '',
    ...(discount ? [sumLine('Discount', discount)] : []),
    ...(adjustment ? [sumLine('Adjustment', adjustment)] : []),
    ...(charges ? [sumLine('Salvage and deductibles', side === 'INSURANCE' ? -charges : charges)] : []),
    sumLine('Tax included', bill.gst_amount),
    sumLine('Total', total),
    '',
    bill.comments ?? '',
    ...plainLines(garageOf(call).invoice_terms ?? '', WIDTH),
  ];
  return printForOrder(call, one, 'invoice', side === 'INSURANCE' ? 'Insurance invoice' : 'Invoice', document, side);
}

export const printTechnicianCopy = (call: Call, one: Order) =>
  print(call, one, 'technician', 'Work order', [
    ...(one.comments ?? '')
      .split(',')
      .filter(Boolean)
      .map((request) => `Asked for: ${request}`),
    '',
    ...linesOf(one).map((line) => `[${line.done ? 'x' : ' '}] ${line.quantity} x ${nameOf(line)}`),
  ]);

export function printGatePass(call: Call, one: Order): string {
  const { due_amount } = amountsOf(one, call);
  return print(call, one, 'gatepass', 'Gate pass', ['This vehicle may leave the garage.', '', sumLine('Still to be paid', due_amount)]);
}

export function printReceipt(call: Call, one: Order, received: Payment, payer: InvoiceType): string {
  const { payment_id, amount, payment_channel = '', reference_number = '' } = received;
  const lines = [`Paid by ${payment_channel} ${reference_number}`.trim(), '', sumLine('Received', amount)];
  return print(call, one, `receipt-${payment_id}`, 'Receipt for order', lines, payer);
}

export const printReturn = (call: Call, one: Order, returned: OrderReturn) =>
  print(call, one, `return-${returned.order_return_id}`, 'Return to order', [
    ...linesOf(returned).map((line) => sumLine(`${line.quantity} x ${nameOf(line)}`, line.price)),
    '',
    sumLine(`Paid back by ${returned.payment_method} ${returned.payment_reference_number ?? ''}`.trim(), returned.total_amount),
  ]);
