import { round } from '#rules/money/rounding';
import { orderFromCart, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';
import { change, garageOf, type Call } from '../engine/call';
import { at, later, localToUtc, utcNow, utcToLocal } from '../engine/times';
import { billAtOnce, splitOrder } from '../invoices';
import { tag } from '../lists';
import { totals } from '../money';
import { changeOrder } from '../order-changes';
import { openOrder } from '../order-life';
import { approveParts } from '../part-issue';
import { pay } from '../payments';
import { partView, serviceView, type Part, type Service } from '../records/catalogue';
import { amountsOf } from '../records/order-view';
import { linesOf, order, type Order } from '../records/orders';
import type { UserCar } from '../records/vehicles';
import { stockOf } from '../shelf';
import { CHANNELS, RECOMMENDATIONS, REQUESTS } from './lists';
import type { Masters } from './masters';
import type { Chance } from './random';
import { STATUSES } from './sizes';

const WAY = ['CREATED', 'IN_PROGRESS', 'VEHICLE_READY', 'PAYMENT_DUE', 'PAYMENT_DONE', 'COMPLETED'];
const FIRST_NUMBER = 10401;

type Choice = Masters & { vehicles: UserCar[] };

/** The last months of work, from the oldest order to those of today, by the rules of the present. */
export function addOrders(staff: Call[], luck: Chance, choice: Choice, { orders, days }: { orders: number; days: number }): void {
  const zone = garageOf(staff[0]!).time_zone!;
  const midnight = localToUtc(`${utcToLocal(utcNow(), zone).slice(0, 10)}T00:00:00`, zone);
  const planned = Object.entries(STATUSES).flatMap(([status, { share, days: longest = days }]) => {
    const count = Math.max(1, Math.round((share * orders) / 100));
    return Array.from({ length: count }, (_, index) => ({ status, time: openingTime(midnight, luck, (longest * index) / count) }));
  });
  planned.sort((a, b) => Date.parse(a.time) - Date.parse(b.time));
  planned.forEach(({ status, time }, index) => {
    const call = luck.pick(staff);
    const opened = at(time, () => openOrder(call, newOrder(call, luck, choice, status)));
    // the garage has been at work for longer than the app remembers
    const numbered = index ? opened : change(call, order, opened, { external_order_id: FIRST_NUMBER });
    leadTo(status, luck.pick(staff), luck, numbered, midnight);
  });
}

const sooner = (time: string, other: string) => (time < other ? time : other);

const hoursSince = (time: string) => (Date.parse(`${utcNow()}Z`) - Date.parse(`${time}Z`)) / 3600_000;

/** Some time while the garage was open, so many days ago. Today has orders too, however early it is. */
function openingTime(midnight: string, luck: Chance, daysAgo: number): string {
  const morning = later(midnight, -24 * Math.floor(daysAgo));
  const gone = hoursSince(morning);
  const [opens, closes] = [Math.min(9, gone / 2), Math.min(18, gone)];
  return later(morning, opens + ((closes - opens) * luck.number(0, 99)) / 100);
}

/** This time, or the next morning while the garage is closed. */
function whenOpen(time: string, midnight: string): string {
  const hours = (Date.parse(`${time}Z`) - Date.parse(`${midnight}Z`)) / 3600_000;
  const hour = hours - 24 * Math.floor(hours / 24);
  return hour >= 9 && hour <= 19 ? time : later(time, (33.5 - hour) % 24);
}

const fits = ({ maker_id, model_id }: UserCar) => {
  const isFor = (one: { brand_id?: number; model_id?: number }) =>
    one.brand_id === maker_id && (!one.model_id || one.model_id === model_id);
  return ({ vehicles }: Part | Service) => !vehicles || vehicles.some(isFor);
};

function cartOf(call: Call, luck: Chance, { parts, services, taxes }: Masters, vehicle: UserCar, status: string, insured: boolean) {
  const row = ({ tax_category_id }: Part | Service) => ({
    discount: luck.percent(15) && !insured ? luck.pick([5, 10, 12.5]) : 0,
    tax_category: taxes.find((tax) => tax.tax_category_id === tax_category_id),
    ...(insured && { insurance_percentage: 80 }),
  });
  // work only begins with parts that are there
  const isThere = ({ part_id }: Part) => status === 'CREATED' || (stockOf(call, part_id)?.running_stock ?? 0) > 4;
  const chosen = luck.some(parts.filter(fits(vehicle)), luck.number(0, 6)).filter(isThere);
  return {
    services: luck
      .some(services.filter(fits(vehicle)), luck.number(1, 4))
      .map((one) => ({ service: serviceView(one), quantity: 1, ...row(one) })),
    parts: chosen.map((one) => ({ part: partView(one, call), quantity: luck.percent(75) ? 1 : luck.number(2, 4), ...row(one) })),
  } as { services: ServiceLineItem[]; parts: PartLineItem[] };
}

function newOrder(call: Call, luck: Chance, choice: Choice, status: string) {
  // the first customers, where companies have their fleets, come more often
  const vehicle = luck.pick(luck.percent(10) ? choice.vehicles.slice(0, 12) : choice.vehicles);
  const isBilled = WAY.indexOf(status) > 2;
  const split_bill_enabled = isBilled && !!vehicle.insurance_company_id && luck.percent(15);
  const { services, parts } = cartOf(call, luck, choice, vehicle, status, split_bill_enabled);
  const isSale = isBilled && !split_bill_enabled && parts.length > 0 && luck.percent(8);
  const tags = call.store.all(tag, { garage_id: call.garage_ids[0], tag_type: 'ORDER' });
  const terms = { isGstActive: true, serviceTaxInclusive: false, partTaxInclusive: true };
  return order.read({
    ...orderFromCart(isSale ? [] : services, parts, terms),
    order_type: isSale ? 'COUNTER_SALE' : 'REPAIR_ORDER',
    customer_id: vehicle.user_id,
    user_car_id: vehicle.user_car_id,
    odometer_reading: vehicle.odometer,
    fuel_tank_value: luck.number(1, 8) * 10,
    order_fulfilment_date: utcNow(),
    estimated_delivery_time: later(utcNow(), luck.number(6, 72)),
    tag_ids: luck.some(tags, luck.number(0, 2)).map(({ tag_id }) => tag_id),
    comments: luck.some(REQUESTS, luck.number(1, 3)).join(','),
    garage_recommendation: luck.percent(30) ? `1. ${luck.pick(RECOMMENDATIONS)}\n` : '',
    split_bill_enabled,
    insurance_company_id: vehicle.insurance_company_id,
  });
}

/** Takes an order through its life up to this status. */
function leadTo(status: string, call: Call, luck: Chance, opened: Order, midnight: string): void {
  let one = opened;
  let time = opened.created_at!;
  const move = (order_status: string, changes: Partial<Order> = {}) => (one = changeOrder(call, one, { ...changes, order_status }));
  /** Hands out parts where the garage has a parts desk. */
  const issueParts = (share: number) => {
    if (!one.parts_break_up?.[0]?.part_stock_status) return;
    const parts_break_up = one.parts_break_up.map((line) => (luck.percent(share) ? { ...line, part_stock_status: 'ISSUED' } : line));
    const by = { issuer_name: call.user.display_name };
    const issuer_detail = Object.fromEntries(parts_break_up.map(({ part_id = 0 }) => [part_id, by]));
    approveParts({ ...call, body: { parts_break_up, issuer_detail } }, one);
    one = call.store.get(order, one.order_id)!;
  };
  const finish = (share: number) =>
    (one = { ...one, services_break_up: one.services_break_up?.map((line) => ({ ...line, done: luck.percent(share) })) });
  const receive = (amount: number | undefined, invoice_id?: number) => {
    const [payment_channel, reference = ''] = luck.pick(CHANNELS);
    const payment = { order_id: one.order_id, user_id: one.customer_id, amount: round(amount ?? 0), invoice_id, payment_channel };
    pay(call, { ...payment, reference_number: luck.code(reference), transaction_date: time, transaction_status: 'SUCCESS' });
    one = call.store.get(order, one.order_id)!;
  };

  const steps: Record<string, () => void> = {
    CANCELLED: () => move('CANCELLED', { cancel_reason: luck.pick(['Customer changed the plan', 'Estimate too high']) }),
    IN_PROGRESS: () => {
      // open work is promised for the next days; of some the day has passed
      const promised = status === 'IN_PROGRESS' && luck.percent(75) && { estimated_delivery_time: later(utcNow(), luck.number(3, 96)) };
      const order_sub_status = status === 'IN_PROGRESS' && luck.percent(40) ? luck.pick(['Waiting for parts', 'Test drive']) : undefined;
      finish(40);
      move('IN_PROGRESS', { ...promised, order_sub_status });
      issueParts(50);
      if (luck.percent(15)) receive(luck.number(2, 20) * 100);
    },
    VEHICLE_READY: () => {
      finish(100);
      issueParts(100);
      move('VEHICLE_READY');
    },
    PAYMENT_DUE: () => {
      const { total } = totals(linesOf(one));
      const bill = { invoice_date: time, comments: luck.percent(20) ? luck.pick(RECOMMENDATIONS) : undefined };
      if (one.split_bill_enabled) one = splitOrder(call, one, { ...bill, claim_charge: 100 });
      else one = billAtOnce(call, one, bill);
      if (status === 'PAYMENT_DUE' && luck.percent(30) && !one.split_bill_enabled) receive(total / 2, one.invoice_id);
    },
    PAYMENT_DONE: () => {
      const { bill, insurance_invoice, paid_amount_customer, due_amount } = amountsOf(one, call);
      if (insurance_invoice) receive(insurance_invoice.total, insurance_invoice.invoice_id);
      receive(insurance_invoice ? (bill?.total ?? 0) - paid_amount_customer : due_amount, one.invoice_id);
    },
    COMPLETED: () => move('COMPLETED'),
  };
  const way = status === 'CANCELLED' ? [status] : WAY.slice(WAY.indexOf(one.order_status!) + 1, WAY.indexOf(status) + 1);
  for (const step of way) {
    time = sooner(whenOpen(later(time, luck.number(1, 9)), midnight), utcNow());
    at(time, steps[step]!);
  }
}
