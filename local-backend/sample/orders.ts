/*
 * Turns arrivals into timed events that play each sample order through its statuses until it has
 * the planned one. An event is a pair of a time and a callback, and an order is opened only when
 * its first callback runs. The callbacks of one arrival share the variable `order`, which each
 * step replaces with the newest state, so they must run one after another, beginning with CREATED.
 * The random choices of an order come from the generator of its arrival, so an added or moved draw
 * changes the values drawn after it.
 */
import { round } from '#rules/money/rounding';
import { orderFromCart, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';
import { change, type Call } from '../engine/call';
import { utcNow } from '../engine/times';
import { billAtOnce, splitOrder } from '../invoices';
import { Tag } from '../lists';
import { totals } from '../money';
import { changeOrder } from '../order-changes';
import { openOrder } from '../order-life';
import { approveParts } from '../part-issue';
import { pay } from '../payments';
import { partView, serviceView, type Part, type Service } from '../records/catalogue';
import { hasCredit } from '../records/customers';
import { amountsOf } from '../records/order-view';
import { linesOf, Order } from '../records/orders';
import { arrivals, type Arrival } from './arrivals';
import { pricesIn } from './garages';
import type { Event, WorkingHours } from './hours';
import { SALES } from './jobs';
import { CHANNELS } from './lists';
import type { Choice } from './masters';
import type { Size } from './sizes';
import { CLAIMS, pickJobs, workFinder, type Item } from './work';

/** The statuses of an order, from its creation to its completion. */
const LIFECYCLE = ['CREATED', 'IN_PROGRESS', 'VEHICLE_READY', 'PAYMENT_DUE', 'PAYMENT_DONE', 'COMPLETED'];
const FIRST_NUMBER = 10401;

/** The orders of the last weeks. They are created by the same functions as in the app. */
export function orderEvents(staff: Call[], hours: WorkingHours, choice: Choice, size: Size): Event[] {
  // Reversing puts the last arrival at index 0, and only that one is given FIRST_NUMBER. The
  // others get undefined and keep the number that openOrder returned.
  return arrivals(staff[0]!, hours, choice.vehicles, size)
    .reverse()
    .flatMap((arrival, index) => eventsOfOrder(staff, hours, choice, arrival, index ? undefined : FIRST_NUMBER));
}

/**
 * Called from the CREATED step, so utcNow() is the time at which that step runs. The planned
 * status already matters here, because it decides on stock, claims and split bills.
 */
function newOrder(call: Call, hours: WorkingHours, choice: Choice, { status, ago, vehicle, random }: Arrival) {
  // work only begins if the parts are in stock
  const workOf = workFinder(call, choice, vehicle, status !== 'CREATED');
  // Index 2 is VEHICLE_READY, so this is true from PAYMENT_DUE on. CANCELLED isn't in the list and
  // gives -1, which counts as not billed.
  const isBilled = LIFECYCLE.indexOf(status) > 2;
  const sold = isBilled && random.percent(8) ? workOf({ parts: random.pick(SALES) }) : undefined;
  // insurers take their time to pay
  const isClaim = status === 'PAYMENT_DUE' && !!vehicle.insurance_company_id && random.percent(50);
  // A counter sale has no jobs, so it gets no split bill and no advice further down.
  const { jobs, ...work } = sold ? { jobs: [], ...sold } : pickJobs(random, workOf, isClaim ? CLAIMS : undefined);
  const split_bill_enabled = isBilled && !!vehicle.insurance_company_id && jobs.some(({ isDamage }) => isDamage);
  const discount = !split_bill_enabled && random.percent(15) ? random.pick([5, 10]) : 0;
  // Without a split bill the spread of `false` adds nothing, so insurance_percentage is absent
  // rather than 0.
  const row = ({ master, quantity }: Item<Part | Service>) => ({
    quantity,
    discount,
    tax_category: choice.taxes.find((tax) => tax.tax_category_id === master.tax_category_id),
    ...(split_bill_enabled && { insurance_percentage: 80 }),
  });
  const services = work.services.map((item) => ({ service: serviceView(item.master), ...row(item) }) as ServiceLineItem);
  const parts = work.parts.map((item) => ({ part: partView(item.master, call), ...row(item) }) as PartLineItem);

  const tag_name = split_bill_enabled ? 'Insurance' : hasCredit(call, vehicle.user_id!) ? 'Fleet' : random.percent(40) ? 'Walk-in' : '';
  const tags = call.store.all(Tag, { garage_id: call.garage_ids[0], tag_type: 'ORDER', tag_name });
  const advice = jobs.find((job) => job.advice)?.advice;
  // customers who come early mostly fetch the vehicle in the evening
  const isEarly = utcNow() < hours.ahead(utcNow(), 0, '14:00:00');
  const promised = hours.ahead(utcNow(), random.percent(80) && isEarly ? 0 : 1, '18:00:00');
  return Order.read({
    ...orderFromCart(services, parts, { isGstActive: true, serviceTaxInclusive: false, partTaxInclusive: true }),
    order_type: sold ? 'COUNTER_SALE' : 'REPAIR_ORDER',
    customer_id: vehicle.user_id,
    user_car_id: vehicle.user_car_id,
    // a vehicle that came several times has been driven in between
    odometer_reading: vehicle.odometer! - 40 * Math.floor(ago),
    fuel_tank_value: random.number(1, 8) * 10,
    order_fulfilment_date: utcNow(),
    estimated_delivery_time: promised,
    tag_ids: tags.map(({ tag_id }) => tag_id),
    comments: jobs.map(({ request }) => request).join(','),
    garage_recommendation: advice && random.percent(60) ? `1. ${advice}\n` : '',
    split_bill_enabled,
    insurance_company_id: vehicle.insurance_company_id,
  });
}

/** The events of an order, from its creation to its current status. */
function eventsOfOrder(staff: Call[], hours: WorkingHours, choice: Choice, arrival: Arrival, number?: number): Event[] {
  const { status, ago, random } = arrival;
  const call = random.pick(staff);
  // Taken when the events are built, whereas utcNow() inside a step is read when that step runs.
  const now = utcNow();
  let order: Order;
  // The status is spread last, so `changes` can't replace it.
  const move = (order_status: string, changes: Partial<Order> = {}) => (order = changeOrder(call, order, { ...changes, order_status }));
  /** Hands out parts if the garage has a parts desk. */
  const issueParts = (share: number) => {
    if (!order.parts_break_up?.[0]?.part_stock_status) return;
    // Each line has its own draw: 50 issues about half of the lines, and 100 issues all of them.
    const parts_break_up = order.parts_break_up.map((line) => (random.percent(share) ? { ...line, part_stock_status: 'ISSUED' } : line));
    const by = { issuer_name: call.user.display_name };
    const issuer_detail = Object.fromEntries(parts_break_up.map(({ part_id = 0 }) => [part_id, by]));
    approveParts({ ...call, body: { parts_break_up, issuer_detail } }, order);
    // The order is read again because later steps must not go on with the copy from before the
    // approval.
    order = call.store.get(Order, order.order_id)!;
  };
  // Stores nothing itself. When work begins, the move() that follows passes this copy on to
  // changeOrder.
  const finishServices = (share: number) =>
    (order = { ...order, services_break_up: order.services_break_up?.map((line) => ({ ...line, done: random.percent(share) })) });
  const receivePayment = (amount: number | undefined, invoice_id?: number) => {
    const [payment_channel, reference = ''] = random.pick(CHANNELS);
    const payment = { order_id: order.order_id, user_id: order.customer_id, amount: round(amount ?? 0), invoice_id, payment_channel };
    pay(call, { ...payment, reference_number: random.code(reference), transaction_date: utcNow(), transaction_status: 'SUCCESS' });
    order = call.store.get(Order, order.order_id)!;
  };

  const steps: Record<string, () => void> = {
    CREATED: () => {
      const opened = openOrder(call, newOrder(call, hours, choice, arrival));
      // the garage is older than its data in the app, so the numbers don't begin at 1
      order = number ? change(call, Order, opened, { external_order_id: number }) : opened;
    },
    CANCELLED: () => move('CANCELLED', { cancel_reason: random.pick(['Customer changed the plan', 'Estimate too high']) }),
    IN_PROGRESS: () => {
      // work in progress is promised for the next days, but some orders are late
      const promised = status === 'IN_PROGRESS' &&
        random.percent(75) && { estimated_delivery_time: hours.ahead(now, random.number(1, 2), '17:00:00') };
      const order_sub_status =
        status === 'IN_PROGRESS' && random.percent(40) ? random.pick(['Waiting for parts', 'Test drive']) : undefined;
      finishServices(40);
      move('IN_PROGRESS', { ...promised, order_sub_status });
      issueParts(50);
      // One order in ten pays a quarter or half in advance, rounded to tens. A total of 1234 with
      // a share of 0.25 is 308.5 and becomes 310.
      const share = random.percent(10) && random.number(1, 2) / 4;
      // an insurer pays most of a split bill, so hardly anything is left for an advance
      if (share && !order.split_bill_enabled) receivePayment(Math.round((totals(linesOf(order)).total * share) / 10) * 10);
    },
    VEHICLE_READY: () => {
      finishServices(100);
      issueParts(100);
      move('VEHICLE_READY');
    },
    PAYMENT_DUE: () => {
      const { total } = totals(linesOf(order));
      const bill = { invoice_date: utcNow() };
      if (order.split_bill_enabled) order = splitOrder(call, order, { ...bill, claim_charge: pricesIn(call)(100) });
      else order = billAtOnce(call, order, bill);
      if (status === 'PAYMENT_DUE' && random.percent(30) && !order.split_bill_enabled) receivePayment(total / 2, order.invoice_id);
    },
    PAYMENT_DONE: () => {
      // The amounts are read once, before either payment, so the insurer's payment can't alter
      // what the customer is asked to pay. With a customer bill of 500 and 100 already paid, the
      // customer pays 400.
      const { bill, insurance_invoice, paid_amount_customer, due_amount } = amountsOf(order, call);
      if (insurance_invoice) receivePayment(insurance_invoice.total, insurance_invoice.invoice_id);
      receivePayment(insurance_invoice ? (bill?.total ?? 0) - paid_amount_customer : due_amount, order.invoice_id);
    },
    COMPLETED: () => move('COMPLETED'),
  };
  // CANCELLED has a path of its own because it isn't in LIFECYCLE. PAYMENT_DUE has index 3 and
  // gives the first four statuses.
  const statuses = status === 'CANCELLED' ? ['CREATED', status] : LIFECYCLE.slice(0, LIFECYCLE.indexOf(status) + 1);
  // The steps cover 0.2 to 1.1 days, but never more than `ago`, which keeps them all in the past.
  // With `ago` 5, a duration of 0.8 and four statuses, they run 5, 4.8, 4.6 and 4.4 days ago.
  const duration = Math.min(ago, random.number(20, 110) / 100);
  // After the first step, a step is skipped if the order has already reached or passed its status.
  // CANCELLED is never skipped, as LIFECYCLE doesn't contain it.
  return statuses.map((step, index) => [
    hours.ago(ago - (duration * index) / statuses.length),
    () => {
      // counter sales are billed at once, which skips some steps
      if (!index || !LIFECYCLE.slice(0, LIFECYCLE.indexOf(order.order_status!) + 1).includes(step)) steps[step]!();
    },
  ]);
}
