import type { InvoiceType } from '#backend/words';
import { dueAmounts, dueOfSide, paidAmount, paymentsOfSide, sumDues, type DueAmounts } from '#rules/money/due';
import type { Rule } from '../engine/answers';
import { find, type Call } from '../engine/call';
import { kind, numbers, text } from '../engine/records';
import { tag } from '../lists';
import { discountOf } from '../money';
import { customer, customerView } from './customers';
import { invoicesOf } from './invoices';
import { linesOf, order, type Order } from './orders';
import { payment } from './payments';
import { userCar } from './vehicles';

export const review = kind('review', 'id', {}, { ...numbers('rating order_id customer_id'), comments: text });
const reviewOf = ({ store }: Call, { order_id }: Order) => {
  const [known] = store.all(review, { order_id });
  return known && { rating: known.rating, comments: known.comments };
};

/** What an order costs, what was paid and what is still due. */
export function amountsOf(one: Order, call: Call) {
  const { order_id, total_invoice_amount = 0 } = one;
  const payments = call.store.all(payment, { order_id });
  const bills = invoicesOf(call, one);
  const bill = bills.find(({ invoice_type }) => invoice_type === 'CUSTOMER');
  const insurance_invoice = bills.find(({ invoice_type }) => invoice_type === 'INSURANCE');
  const discount = discountOf(total_invoice_amount, linesOf(one));
  const { paid, due } = dueAmounts({ ...one, discount, invoice: bill, insurance_invoice }, payments);
  const paidBy = (side: InvoiceType) => paidAmount(paymentsOfSide(payments, side, insurance_invoice?.invoice_id));
  return {
    payments,
    bill,
    insurance_invoice,
    discount,
    paid_amount: paid,
    due_amount: due,
    paid_amount_customer: paidBy('CUSTOMER'),
    paid_amount_insurance: paidBy('INSURANCE'),
  };
}

/** What one side of the bill costs, has brought and still owes. */
export function sideOf(call: Call, one: Order, side: InvoiceType): DueAmounts {
  const { payments, bill: invoice, insurance_invoice, discount } = amountsOf(one, call);
  return dueOfSide({ ...one, discount, invoice, insurance_invoice }, payments, side);
}

export function orderView(one: Order, call: Call) {
  const { payments, bill, insurance_invoice, ...sums } = amountsOf(one, call);
  const { store, query } = call;
  const owner = one.customer_id && store.get(customer, one.customer_id);
  return {
    ...one,
    ...sums,
    tags: (one.tag_ids ?? []).flatMap((id) => store.get(tag, id) ?? []),
    user_info_response: owner ? customerView(owner, call) : undefined,
    user_vehicle_info_response: one.user_car_id ? store.get(userCar, one.user_car_id) : undefined,
    ...(query['include_invoice'] === 'true' && {
      invoice: bill,
      insurance_invoice,
      invoice_created_at: (insurance_invoice ?? bill)?.created_at,
    }),
    ...(query['include_payment'] === 'true' && { payments }),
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
