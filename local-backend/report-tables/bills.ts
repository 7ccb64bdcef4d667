import type { InvoiceType } from '#backend/value-types';
import type { Cell } from '#rules/files/csv';
import { isSplit, refundableOfSide } from '#rules/money/due';
import { lineAmounts, type PricedLine } from '#rules/money/line';
import { round } from '#rules/money/rounding';
import { linesPaidBy, splitAmounts, splitTotals } from '#rules/money/split';
import { taxRateOf } from '#rules/money/tax';
import { taxComponents } from '#rules/money/tax-components';
import { sumAmounts, sumsByKind } from '#rules/money/totals';
import { invoiceNumber } from '#rules/orders/invoice-number';
import { sum } from '../money';
import { Customer, Insurer } from '../records/customers';
import { BILLED_AT, billedAt, Invoice, invoicesOf } from '../records/invoices';
import { paymentsOf, amountsOfSide } from '../records/order-view';
import { linesOf, Order, OrderReturn, type Line, returnedTax } from '../records/orders';
import type { ReportQuery } from './table';
import { byTaxRate, negate, type Taxed } from './tax-rates';

/** What a payer was charged. Refunds have negative amounts. The total is labour and parts, less the discount, plus tax and adjustment. */
interface Charge {
  time: string | undefined;
  sold: Order;
  /** The invoice number. A refund has that of the original invoice. */
  number: number | undefined;
  /** The order's number, the payer's name, and the plate. */
  orderCells: Cell[];
  /** The payer's tax number. */
  tax_number: string | undefined;
  labour: number;
  parts: number;
  discount: number;
  tax: number;
  /** Cost and tax at each tax rate. */
  taxed: Taxed[];
  /** Includes the rounding of the taxes and, on a split bill, salvage and deductibles, which move an amount from one payer to the other. */
  adjustment: number;
  total: number;
  paid: number;
  due: number;
}

export const orderOf = ({ call }: ReportQuery, order_id = 0): Order | undefined => call.store.get(Order, order_id);
export const inStatus = ({ request }: ReportQuery, status = '') => {
  const statuses: readonly string[] = request.statuses ?? request.order_statuses ?? [];
  return !statuses.length || statuses.includes(status);
};

/** The insurer or the customer, depending on the side of the bill. */
export function payerOf({ call: { store } }: ReportQuery, sold: Order, side: InvoiceType) {
  const company = side === 'INSURANCE' ? store.get(Insurer, sold.insurance_company_id ?? 0) : undefined;
  if (company) {
    const { insurance_company_name: name, phone_number: phone, insurance_company_gstin: tax_number } = company;
    return { name, phone, tax_number, customer_id: undefined };
  }
  const owner = store.get(Customer, sold.customer_id ?? 0);
  return { name: owner?.display_name, phone: owner?.mobile_number, tax_number: owner?.gst, customer_id: owner?.user_id };
}

/** The number of the invoice that the customer or the insurer got for an order. */
export const billNumber = ({ call }: ReportQuery, { invoice_id, insurance_invoice_id }: Order, side: InvoiceType = 'CUSTOMER') =>
  invoiceNumber(call.store.get(Invoice, (side === 'INSURANCE' ? insurance_invoice_id : invoice_id) ?? 0) ?? {});

/** The cost of these lines at each tax rate, and the taxes on it as an invoice prints them. */
function taxedAtRates(lines: readonly PricedLine[]): Taxed[] {
  const rates = [...new Set(lines.map((line) => taxRateOf(line.tax_category)))];
  return rates.map((rate) => {
    const taxed = lines.filter((line) => taxRateOf(line.tax_category) === rate);
    const { taxes } = taxComponents(taxed, 0);
    return { rate, cost: sum(taxed.map((line) => lineAmounts(line).cost)), tax: sum(taxes.map(({ amount }) => amount)) };
  });
}

export function chargeOf(reportQuery: ReportQuery, sold: Order, bill: Invoice): Charge {
  const { labour_list = [], parts_list = [], gst_amount = 0, total = 0 } = bill;
  const side = bill.invoice_type === 'INSURANCE' ? 'INSURANCE' : 'CUSTOMER';
  const isShared = isSplit(sold);
  const ownLines = [labour_list, parts_list].map((lines: Line[]) => (isShared ? linesPaidBy(side, lines) : lines));
  const shares = ownLines.map((lines) => lines.map(lineAmounts));
  const [services = [], parts = []] = shares;
  const whole = isShared ? splitAmounts([...labour_list, ...parts_list])[side] : sumAmounts(shares.flat());
  const costs = sumsByKind(whole, services, parts);
  // the invoice prints the odd cents as rounding, not as tax
  const tax = round(gst_amount - taxComponents(ownLines.flat(), whole.tax).rounding);
  const [labourDiscount, partsDiscount] = [sumAmounts(services).discount, sumAmounts(parts).discount];
  const { paid, due } = amountsOfSide(reportQuery.call, sold, side);
  const [orderNumber, , plate] = reportQuery.orderCells(sold);
  const { name, tax_number } = payerOf(reportQuery, sold, side);
  return {
    number: invoiceNumber(bill),
    orderCells: [orderNumber, name, plate],
    tax_number,
    time: billedAt(bill),
    sold,
    labour: round(costs.services.cost + labourDiscount),
    parts: round(costs.parts.cost + partsDiscount),
    discount: round(labourDiscount + partsDiscount),
    tax,
    taxed: byTaxRate(taxedAtRates(ownLines.flat()), { cost: whole.cost, tax }),
    adjustment: round(total - whole.cost - tax),
    total,
    paid,
    due,
  };
}

/** What was refunded to each payer of the returned lines. */
export function refundsOf(reportQuery: ReportQuery, sold: Order, back: OrderReturn): Charge[] {
  const { created_at: time, order_return_id, labour_amount = 0, parts_amount = 0, total_amount = 0 } = back;
  const { services_break_up = [], parts_break_up = [] } = back;
  const whole = { labour: labour_amount, parts: parts_amount, tax: returnedTax(back), total: total_amount };
  const refund = (side: InvoiceType, lines: readonly PricedLine[], { labour, parts, tax: roundedTax, total }: typeof whole): Charge => {
    const { name, tax_number } = payerOf(reportQuery, sold, side);
    const [orderNumber, , plate] = reportQuery.orderCells(sold);
    const cost = round(labour + parts);
    // like the invoice, the credit note prints the odd cents as rounding
    const tax = round(roundedTax - taxComponents(lines, roundedTax).rounding);
    return {
      number: billNumber(reportQuery, sold, side),
      orderCells: [orderNumber, name, plate],
      tax_number,
      time,
      sold,
      labour: -labour,
      parts: -parts,
      discount: 0,
      tax: -tax,
      taxed: byTaxRate(taxedAtRates(lines), { cost, tax }).map(negate),
      adjustment: -round(total - cost - tax),
      total: -total,
      paid: -total,
      due: 0,
    };
  };
  const lines = linesOf(back);
  if (!isSplit(sold)) return [refund('CUSTOMER', lines, whole)];

  const payments = paymentsOf(reportQuery.call, sold).filter((payment) => payment.order_return_id === order_return_id);
  const { services, parts, order } = splitTotals(services_break_up, parts_break_up).INSURANCE;
  const total = -refundableOfSide(sold, payments, 'INSURANCE').total;
  const insurers = { labour: services.cost, parts: parts.cost, tax: order.tax, total };
  const customers = {
    labour: round(whole.labour - insurers.labour),
    parts: round(whole.parts - insurers.parts),
    tax: round(whole.tax - insurers.tax),
    total: round(whole.total - insurers.total),
  };
  return [
    refund('CUSTOMER', linesPaidBy('CUSTOMER', lines), customers),
    refund('INSURANCE', linesPaidBy('INSURANCE', lines), insurers),
  ].filter((charge) => charge.labour || charge.parts || charge.total);
}

/** The invoices of the period, by the date on them. */
export const billsOf = (reportQuery: ReportQuery) =>
  reportQuery.findInPeriod(Invoice, BILLED_AT).flatMap((bill) => {
    const sold = orderOf(reportQuery, bill.order_id);
    return sold && !bill.is_void && inStatus(reportQuery, sold.order_status) ? [{ bill, sold }] : [];
  });

/** What customers returned in the period. */
export const returnsOf = (reportQuery: ReportQuery) =>
  reportQuery.findInPeriod(OrderReturn).flatMap((back) => {
    const sold = orderOf(reportQuery, back.parent_order_id);
    return sold && invoicesOf(reportQuery.call, sold).length && inStatus(reportQuery, sold.order_status) ? [{ back, sold }] : [];
  });

/** What was billed in the period, and what was refunded in it. */
export const chargesOf = (reportQuery: ReportQuery, bills = billsOf(reportQuery)): Charge[] => [
  ...bills.map(({ sold, bill }) => chargeOf(reportQuery, sold, bill)),
  ...returnsOf(reportQuery).flatMap(({ sold, back }) => refundsOf(reportQuery, sold, back)),
];
