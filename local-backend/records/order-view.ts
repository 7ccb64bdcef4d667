import type { InvoiceType } from '#backend/value-types';
import { dueAmounts, dueOfSide, paidAmount, paymentsOfSide, sumDues, type DueAmounts } from '#rules/money/due';
import { round } from '#rules/money/rounding';
import { invoiceNumber } from '#rules/orders/invoice-number';
import type { Handler } from '../engine/answers';
import { find, type Call } from '../engine/call';
import { Refusal } from '../engine/errors';
import { defineRecord, numbers, read, text } from '../engine/records';
import { lapsedSpentPoints } from '../lapsing-points';
import { Tag } from '../lists';
import { discountOf } from '../money';
import { insurerDetails } from '../reference-data';
import { Customer, customerView, Insurer } from './customers';
import { Invoice, invoicesOf } from './invoices';
import { billedLines, linesOf, Order } from './orders';
import { Payment } from './payments';
import { UserCar } from './vehicles';

export const Review = defineRecord('review', 'id', {}, { ...numbers('rating order_id customer_id'), comments: text });
const reviewOf = ({ store }: Call, { order_id }: Order) => {
  const [existing] = store.all(Review, { order_id });
  return existing && { rating: existing.rating, comments: existing.comments };
};

/**
 * The payments of the insurer. An order that was cancelled or billed again has no `insurance_invoice_id` any more, but its payments still
 * refer to that invoice.
 */
export function paidByInsurer(
  call: Call,
  { order_id, insurance_invoice_id }: Order,
  payments = call.store.all(Payment, { order_id }),
): Payment[] {
  if (insurance_invoice_id) return payments.filter(({ invoice_id }) => invoice_id === insurance_invoice_id);
  const insurerPayments = payments.filter((payment) => payerOf(call, payment) === 'INSURANCE');
  // some of it was refunded to the customer, so the payments can't be divided between the two any more
  return paidAmount(payments.filter((payment) => !insurerPayments.includes(payment))) < 0 ? [] : insurerPayments;
}
export const payerOf = ({ store }: Call, { invoice_id = 0 }: Partial<Payment>): InvoiceType =>
  store.get(Invoice, invoice_id)?.invoice_type === 'INSURANCE' ? 'INSURANCE' : 'CUSTOMER';

/** The payments of an order, each with its payer. */
export function paymentsOf(call: Call, order: Order): (Payment & { payer: InvoiceType })[] {
  const payments = call.store.all(Payment, { order_id: order.order_id });
  const byInsurer = new Set(paidByInsurer(call, order, payments));
  return payments.map((payment) => ({ ...payment, payer: byInsurer.has(payment) ? 'INSURANCE' : 'CUSTOMER' }));
}

/** The invoices, payments and amounts of an order. */
export function amountsOf(order: Order, call: Call) {
  const { total_invoice_amount = 0 } = order;
  const payments = paymentsOf(call, order);
  const bills = invoicesOf(call, order);
  const bill = bills.find(({ invoice_type }) => invoice_type === 'CUSTOMER');
  const insurance_invoice = bills.find(({ invoice_type }) => invoice_type === 'INSURANCE');
  const discount = discountOf(total_invoice_amount, linesOf(order));
  const { paid, due } = dueAmounts({ ...order, discount, invoice: bill, insurance_invoice }, payments);
  // a bill that isn't split belongs to the customer alone, even if an insurer paid for a previous one
  const byInsurer = insurance_invoice ? paidAmount(paymentsOfSide(payments, 'INSURANCE', insurance_invoice.invoice_id)) : 0;
  return {
    payments,
    bill,
    insurance_invoice,
    discount,
    paid_amount: paid,
    due_amount: due,
    paid_amount_customer: round(paidAmount(payments) - byInsurer),
    paid_amount_insurance: byInsurer,
  };
}

/** The total, paid and due amount of the customer or of the insurer. */
export function amountsOfSide(call: Call, order: Order, side: InvoiceType): DueAmounts {
  const { payments, bill: invoice, insurance_invoice, discount } = amountsOf(order, call);
  return dueOfSide({ ...order, discount, invoice, insurance_invoice }, payments, side);
}

/** The insurance details of an order. Its insurer may differ from the current insurer of the vehicle. */
export function insuranceOf({ store }: Call, { user_car_id = 0, insurance_company_id = 0 }: Order) {
  const car = store.get(UserCar, user_car_id);
  const company = insurance_company_id === car?.insurance_company_id ? undefined : store.get(Insurer, insurance_company_id);
  if (!company) return car;
  return { ...read(insurerDetails, company), insurance_company: company.insurance_company_name, insurance_number: undefined };
}

/** Whether the customer and the insurer each owe less than 1. */
export const isPaid = (call: Call, order: Order) =>
  (['CUSTOMER', 'INSURANCE'] as const).every((side) => amountsOfSide(call, order, side).due < 1);
export function checkPaid(call: Call, order: Order): void {
  if (!isPaid(call, order)) throw new Refusal("This order isn't paid yet");
}

export function orderView(order: Order, call: Call) {
  const { payments, bill, insurance_invoice, ...sums } = amountsOf(order, call);
  const { store, query } = call;
  const billed = billedLines(call, order);
  // a cancelled order doesn't refer to its invoices any more, but users search for their numbers
  const voided = order.order_status === 'CANCELLED' ? store.all(Invoice, { order_id: order.order_id }) : [];
  const numberOf = (type: InvoiceType, current?: Invoice) =>
    invoiceNumber(current ?? voided.find(({ invoice_type }) => invoice_type === type) ?? {});
  const owner = order.customer_id && store.get(Customer, order.customer_id);
  return {
    ...order,
    ...sums,
    invoice_number: numberOf('CUSTOMER', bill),
    insurance_invoice_number: numberOf('INSURANCE', insurance_invoice),
    insured_by: paidAmount(paymentsOfSide(payments, 'INSURANCE', order.insurance_invoice_id)) ? insuranceOf(call, order) : undefined,
    billed_lines: billed.length ? billed : undefined,
    tags: (order.tag_ids ?? []).flatMap((id) => store.get(Tag, id) ?? []),
    user_info_response: owner ? customerView(owner, call) : undefined,
    user_vehicle_info_response: order.user_car_id ? store.get(UserCar, order.user_car_id) : undefined,
    ...(query['include_invoice'] === 'true' && {
      invoice: bill,
      insurance_invoice,
      invoice_created_at: (insurance_invoice ?? bill)?.created_at,
    }),
    ...(query['include_payment'] === 'true' && { payments, lapsed_points: lapsedSpentPoints(call, order.order_id) || undefined }),
    ...(query['include_review'] === 'true' && { review: reviewOf(call, order) }),
  };
}

/** What the customer owes for orders on credit. The shares of insurers don't count. */
export const creditUsed = (call: Call, customer_id: number) =>
  sumDues(call.store.all(Order, { customer_id, credit_order: 1 }).map((order) => amountsOfSide(call, order, 'CUSTOMER'))).due;

/** Creates a handler for the order in the request. The records that it adds belong to the order's garage. */
export const ofOrder =
  (
    handler: (call: Call, order: Order) => unknown,
    id: (call: Call) => string | number | undefined = ({ params }) => params['id'],
  ): Handler =>
  (call) => {
    const order = find(call, Order, id(call));
    return handler({ ...call, garage_ids: [order.garage_id!] }, order);
  };
