import { refundableOfSide, splitRefund } from '#rules/money/due';
import { refundOf, type Refund } from '#rules/money/refund';
import { formatAmount, round } from '#rules/money/rounding';
import { isIssued } from '#rules/orders/allowed';
import { exceedsSold, linesWithReturns } from '#rules/orders/returned';
import { shareCashback, takeOwedCashback } from './cashback';
import { printReturn } from './documents';
import { page, type Requests } from './engine/answers';
import { add, change, type Call } from './engine/call';
import { NamingRefusal, Refusal } from './engine/errors';
import { among } from './engine/filters';
import { search } from './engine/search';
import { numbers, read } from './engine/records';
import { utcNow } from './engine/times';
import { book } from './ledgers';
import { takenParts, withGarage } from './order-stock';
import { Customer, customerView } from './records/customers';
import { nextCreditNoteNumber } from './records/invoices';
import { amountsOf, ofOrder, paymentsOf } from './records/order-view';
import { linesOf, OrderReturn, type Order } from './records/orders';
import { Payment } from './records/payments';
import { UserCar } from './records/vehicles';
import { move } from './stock-entries';
import { payPoints } from './wallets';

const returnView = ({ billed_lines: _, ...orderReturn }: OrderReturn, call: Call) => {
  const owner = call.store.get(Customer, orderReturn.customer_id!);
  const user_info_response = owner && customerView(owner, call);
  return { ...orderReturn, user_info_response, user_vehicle_info_response: call.store.get(UserCar, orderReturn.user_car_id ?? 0) };
};

const SETTLED = ['PAYMENT_DONE', 'COMPLETED'];

/**
 * Calculates the refund for returned items. Refuses items that weren't sold or were returned already, and a refund that differs from the
 * calculated one.
 */
function refundFor(call: Call, parent: Order, input: Partial<OrderReturn>): Refund {
  if (!SETTLED.includes(parent.order_status ?? '') || parent.amc_invoice) throw new Refusal('Only items of a paid order can be returned');
  const previous = call.store.all(OrderReturn, { parent_order_id: parent.order_id }).flatMap(linesOf);
  if (exceedsSold(linesOf(input), linesOf(parent), previous)) throw new Refusal("You can't return more items than were sold");
  const refund = refundOf(linesOf(input), previous, { ...parent, ...amountsOf(parent, call) });
  if (round(input.total_amount ?? 0) !== refund.total)
    throw new NamingRefusal('The refund for these items has to be {{amount}}. Please open the order again.', {
      amount: formatAmount(refund.total),
    });
  return refund;
}

/** Puts returned items back into stock and refunds them. The order itself doesn't change. */
function takeBack(call: Call, parent: Order) {
  const input = OrderReturn.read(call.body);
  const refund = refundFor(call, parent, input);
  const { customer, insurer } = refund;
  const { order_id, customer_id: user_id, external_order_id: ro_external_id, invoice_id, insurance_invoice_id } = parent;
  const { payment_method, insurer_payment_method = payment_method, payment_reference_number: reference_number } = input;
  const customerRefund = splitRefund(customer, refundableOfSide(parent, paymentsOf(call, parent), 'CUSTOMER'));
  const previous = call.store.all(OrderReturn, { parent_order_id: order_id }).flatMap(linesOf);
  const billed_lines = linesWithReturns(linesOf(parent), [...previous, ...linesOf(input)]);
  const credit_note_number = nextCreditNoteNumber(call);
  const orderReturn = add(call, OrderReturn, { ...input, parent_order_id: order_id, billed_lines, credit_note_number });
  const { order_return_id } = orderReturn;
  const details = { order_id, reference_number, order_return_id, transaction_status: 'SUCCESS', transaction_date: utcNow() };
  const refunds = [
    { amount: -customerRefund.money, payment_channel: payment_method, user_id, invoice_id },
    { amount: -customerRefund.points, payment_channel: 'LOYALTY_POINT', user_id, invoice_id },
    { amount: -insurer, payment_channel: insurer_payment_method, invoice_id: insurance_invoice_id },
  ];
  for (const payment of refunds.filter(({ amount }) => amount)) {
    add(call, Payment, { ...details, ...payment });
    book(call, payment.payment_channel, payment.amount, { ro_external_id });
  }
  payPoints(call, parent, -customerRefund.points);
  shareCashback(call, parent);
  if (customerRefund.points) takeOwedCashback(call, parent);
  const handedOut = takenParts(parent, isIssued(withGarage(call, parent)));
  for (const { part_id = 0, quantity = 0 } of input.parts_break_up ?? [])
    if (handedOut.has(part_id)) move(call, part_id, quantity, { modified_by_type: 'ORDER_RETURN', order_id });
  return returnView(change(call, OrderReturn, orderReturn, { pdf_link: printReturn(call, parent, orderReturn, refund) }), call);
}

export const orderReturns: Requests = {
  'POST oms/order_return': ofOrder(takeBack, ({ body }) => read(numbers('parent_order_id'), body).parent_order_id),
  'GET oms/order_return': page(
    'content',
    search(OrderReturn, {
      parent_order_id: among('parent_order_id'),
      user_car_id: among('user_car_id'),
      customer_id: among('customer_id'),
    }),
    returnView,
  ),
};
