import { round } from '../src/domain/money/rounding';
import { printReturn } from './documents';
import { page, type Requests } from './engine/answers';
import { add, change, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, search } from './engine/filters';
import { numbers, read } from './engine/records';
import { utcNow } from './engine/times';
import { book } from './ledgers';
import { sum } from './money';
import { customer, customerView } from './records/customers';
import { ofOrder } from './records/order-view';
import { linesOf, orderReturn, type Line, type Order, type OrderReturn, type ServiceLine } from './records/orders';
import { payment } from './records/payments';
import { userCar } from './records/vehicles';
import { move } from './shelf';

const returnView = (one: OrderReturn, call: Call) => {
  const owner = call.store.get(customer, one.customer_id!);
  const user_info_response = owner && customerView(owner, call);
  return { ...one, user_info_response, user_vehicle_info_response: call.store.get(userCar, one.user_car_id ?? 0) };
};

/** Nothing can come back that wasn't sold, or has come back before. */
function checkQuantities(call: Call, parent: Order, given: Partial<OrderReturn>): void {
  const former = call.store.all(orderReturn, { parent_order_id: parent.order_id });
  const count = (items: Line[], sought: Line) => sum(items.filter((line) => idOf(line) === idOf(sought)).map(({ quantity }) => quantity));
  for (const line of linesOf(given)) {
    const left = count(linesOf(parent), line) - count(former.flatMap(linesOf), line);
    if (count(linesOf(given), line) > left) throw new Refusal('More items come back than were sold');
  }
}
const idOf = (line: Line) => ('part_id' in line ? `part ${line.part_id}` : `service ${(line as ServiceLine).service_id}`);

/** Sold items come back into stock, their money leaves. The order itself stays as it was. */
function takeBack(call: Call, parent: Order) {
  const given = orderReturn.read(call.body);
  checkQuantities(call, parent, given);
  const { order_id, customer_id: user_id, external_order_id: ro_external_id } = parent;
  const { payment_method: payment_channel, payment_reference_number: reference_number, total_amount = 0 } = given;
  const returned = add(call, orderReturn, { ...given, parent_order_id: order_id });
  const { order_return_id } = returned;
  const about = { order_id, user_id, payment_channel, reference_number, order_return_id };
  add(call, payment, { ...about, amount: round(-total_amount), transaction_status: 'SUCCESS', transaction_date: utcNow() });
  book(call, payment_channel, round(-total_amount), { ro_external_id });
  for (const { part_id = 0, quantity = 0 } of given.parts_break_up ?? [])
    move(call, part_id, quantity, { modified_by_type: 'ORDER_RETURN', order_id });
  return returnView(change(call, orderReturn, returned, { pdf_link: printReturn(call, parent, returned) }), call);
}

export const orderReturns: Requests = {
  'POST oms/order_return': ofOrder(takeBack, ({ body }) => read(numbers('parent_order_id'), body).parent_order_id),
  'GET oms/order_return': page(
    'content',
    search(orderReturn, {
      parent_order_id: among('parent_order_id'),
      user_car_id: among('user_car_id'),
      customer_id: among('customer_id'),
    }),
    returnView,
  ),
};
