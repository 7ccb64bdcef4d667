import type { InvoiceType } from '#backend/words';
import { dueAmounts, dueOfSide, paidAmount, paymentsOfSide, sumDues, type DueAmounts } from '#rules/money/due';
import { round } from '#rules/money/rounding';
import { invoiceNumber } from '#rules/orders/invoice-number';
import type { Rule } from '../engine/answers';
import { find, type Call } from '../engine/call';
import { kind, numbers, read, text } from '../engine/records';
import { lapsedPaidWith } from '../lapsing-points';
import { tag } from '../lists';
import { discountOf } from '../money';
import { insurerDetails } from '../world';
import { customer, customerView, insurer } from './customers';
import { invoice, invoicesOf, type Invoice } from './invoices';
import { billedLines, linesOf, order, type Order } from './orders';
import { payment, type Payment } from './payments';
import { userCar } from './vehicles';

export const review = kind('review', 'id', {}, { ...numbers('rating order_id customer_id'), comments: text });
const reviewOf = ({ store }: Call, { order_id }: Order) => {
  const [known] = store.all(review, { order_id });
  return known && { rating: known.rating, comments: known.comments };
};

/** What the insurer paid. An order that is void, or was billed anew, names that bill no longer, but its payments do. */
export function paidByInsurer(
  call: Call,
  { order_id, insurance_invoice_id }: Order,
  payments = call.store.all(payment, { order_id }),
): Payment[] {
  if (insurance_invoice_id) return payments.filter(({ invoice_id }) => invoice_id === insurance_invoice_id);
  const theirs = payments.filter((one) => payerOf(call, one) === 'INSURANCE');
  // some of it was given back as the customer's: from then on nobody can tell the two apart
  return paidAmount(payments.filter((one) => !theirs.includes(one))) < 0 ? [] : theirs;
}
export const payerOf = ({ store }: Call, { invoice_id = 0 }: Partial<Payment>): InvoiceType =>
  store.get(invoice, invoice_id)?.invoice_type === 'INSURANCE' ? 'INSURANCE' : 'CUSTOMER';

/** The payments of an order, each with whose money it is. */
export function paymentsOf(call: Call, one: Order): (Payment & { payer: InvoiceType })[] {
  const payments = call.store.all(payment, { order_id: one.order_id });
  const byInsurer = new Set(paidByInsurer(call, one, payments));
  return payments.map((each) => ({ ...each, payer: byInsurer.has(each) ? 'INSURANCE' : 'CUSTOMER' }));
}

/** What an order costs, what was paid and what is still due. */
export function amountsOf(one: Order, call: Call) {
  const { total_invoice_amount = 0 } = one;
  const payments = paymentsOf(call, one);
  const bills = invoicesOf(call, one);
  const bill = bills.find(({ invoice_type }) => invoice_type === 'CUSTOMER');
  const insurance_invoice = bills.find(({ invoice_type }) => invoice_type === 'INSURANCE');
  const discount = discountOf(total_invoice_amount, linesOf(one));
  const { paid, due } = dueAmounts({ ...one, discount, invoice: bill, insurance_invoice }, payments);
  // a bill that isn't split is the customer's alone, whoever has paid for a former one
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

/** What one side of the bill costs, has brought and still owes. */
export function sideOf(call: Call, one: Order, side: InvoiceType): DueAmounts {
  const { payments, bill: invoice, insurance_invoice, discount } = amountsOf(one, call);
  return dueOfSide({ ...one, discount, invoice, insurance_invoice }, payments, side);
}

/** The insurer of an order, who may be another than that of its vehicle by now: whoever has paid for it stays. */
export function insuranceOf({ store }: Call, { user_car_id = 0, insurance_company_id = 0 }: Order) {
  const car = store.get(userCar, user_car_id);
  const company = insurance_company_id === car?.insurance_company_id ? undefined : store.get(insurer, insurance_company_id);
  if (!company) return car;
  return { ...read(insurerDetails, company), insurance_company: company.insurance_company_name, insurance_number: undefined };
}

export const NOT_PAID = 'This order is not paid yet';
/** Whether less than 1 is missing on each side of the bill. */
export const isPaid = (call: Call, one: Order) => (['CUSTOMER', 'INSURANCE'] as const).every((side) => sideOf(call, one, side).due < 1);

export function orderView(one: Order, call: Call) {
  const { payments, bill, insurance_invoice, ...sums } = amountsOf(one, call);
  const { store, query } = call;
  const billed = billedLines(call, one);
  // an order that is void names its bills no longer, but people look for it by their numbers
  const voided = one.order_status === 'CANCELLED' ? store.all(invoice, { order_id: one.order_id }) : [];
  const numberOf = (type: InvoiceType, current?: Invoice) =>
    invoiceNumber(current ?? voided.find(({ invoice_type }) => invoice_type === type) ?? {});
  const owner = one.customer_id && store.get(customer, one.customer_id);
  return {
    ...one,
    ...sums,
    invoice_number: numberOf('CUSTOMER', bill),
    insurance_invoice_number: numberOf('INSURANCE', insurance_invoice),
    insured_by: paidAmount(paymentsOfSide(payments, 'INSURANCE', one.insurance_invoice_id)) ? insuranceOf(call, one) : undefined,
    billed_lines: billed.length ? billed : undefined,
    tags: (one.tag_ids ?? []).flatMap((id) => store.get(tag, id) ?? []),
    user_info_response: owner ? customerView(owner, call) : undefined,
    user_vehicle_info_response: one.user_car_id ? store.get(userCar, one.user_car_id) : undefined,
    ...(query['include_invoice'] === 'true' && {
      invoice: bill,
      insurance_invoice,
      invoice_created_at: (insurance_invoice ?? bill)?.created_at,
    }),
    ...(query['include_payment'] === 'true' && { payments, lapsed_points: lapsedPaidWith(call, one.order_id) || undefined }),
    ...(query['include_review'] === 'true' && { review: reviewOf(call, one) }),
  };
}

/** An insurer's share is none of the customer's debts. */
export const creditUsed = (call: Call, customer_id: number) =>
  sumDues(call.store.all(order, { customer_id, credit_order: 1 }).map((one) => sideOf(call, one, 'CUSTOMER'))).due;

/** A rule about the order that the request names. Whatever it adds belongs to the order's garage. */
export const ofOrder =
  (rule: (call: Call, one: Order) => unknown, id: (call: Call) => string | number | undefined = ({ params }) => params['id']): Rule =>
  (call) => {
    const one = find(call, order, id(call));
    return rule({ ...call, garage_ids: [one.garage_id!] }, one);
  };
