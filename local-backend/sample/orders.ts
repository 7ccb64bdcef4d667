import dayjs from 'dayjs';
import { round } from '../../src/domain/money/rounding';
import type { Part, Service } from '../catalogue';
import { printEstimate, printInvoice } from '../documents';
import { add, change, garageOf, type Call } from '../engine/call';
import { localToUtc, utcNow, utcToLocal } from '../engine/times';
import { invoice } from '../invoices';
import { tag, taxCategory, taxView } from '../lists';
import { totals } from '../money';
import { linesOf, order, orderStep, type Order } from '../order-record';
import { payment } from '../payments';
import type { UserCar } from '../vehicles';
import { REQUESTS } from './lists';
import type { Masters } from './masters';
import type { Chance } from './random';
import { STATUSES } from './sizes';

const BILLED = ['PAYMENT_DUE', 'PAYMENT_DONE', 'COMPLETED'];
const FIRST_NUMBER = 10401;

/** The last weeks of work, from the oldest order to those of today. */
export function addOrders(
  staff: Call[],
  luck: Chance,
  choice: Masters & { vehicles: UserCar[] },
  { orders, days }: { orders: number; days: number },
) {
  const statuses = Object.entries(STATUSES).flatMap(([status, share]) =>
    Array<string>(Math.max(1, Math.round((share * orders) / 100))).fill(status),
  );
  const [call] = staff as [Call];
  const times = statuses.map((_, index) => openingTime(call, luck, days * (index / statuses.length) ** 2)).sort();
  statuses
    .reverse()
    .forEach((status, index) =>
      addOrder(luck.pick(staff), luck, choice, { status, created_at: times[index]!, number: FIRST_NUMBER + index }),
    );
}

/** Some time while the garage was open, so many days ago. */
function openingTime(call: Call, luck: Chance, daysAgo: number): string {
  const zone = garageOf(call).time_zone!;
  const day = utcToLocal(dayjs.utc().subtract(daysAgo, 'day').format(), zone).slice(0, 10);
  const time = localToUtc(`${day}T${String(luck.number(9, 17)).padStart(2, '0')}:${luck.number(10, 59)}:00`, zone);
  const minutesAgo = dayjs.utc().subtract(luck.number(5, 240), 'minute').format('YYYY-MM-DDTHH:mm:ss');
  return time < minutesAgo ? time : minutesAgo;
}

const later = (time: string, hours: number) => dayjs.utc(time).add(hours, 'hour').format('YYYY-MM-DDTHH:mm:ss');
/** So many hours after another, but not in the future. */
const since = (time: string, hours: number) => (later(time, hours) < utcNow() ? later(time, hours) : utcNow());

function addOrder(
  call: Call,
  luck: Chance,
  choice: Masters & { vehicles: UserCar[] },
  { status, created_at, number }: { status: string; created_at: string; number: number },
) {
  const vehicle = luck.pick(choice.vehicles);
  const services_break_up = luck.some(choice.services, luck.number(1, 3)).map((one) => serviceLine(call, luck, one, status));
  const parts_break_up = luck.some(choice.parts, luck.number(0, 4)).map((one) => partLine(call, luck, one, status));
  const [services, parts] = [totals(services_break_up), totals(parts_break_up)];
  const billed = BILLED.includes(status);
  // a bill states the discount apart from its total
  const total = round(services.total + parts.total + (billed ? services.discount + parts.discount : 0));
  const tags = call.store.all(tag, { garage_id: call.garage_ids[0], tag_type: 'ORDER' });
  const credit_order = Number(luck.percent(12));

  const created = add(call, order, {
    order_type: 'REPAIR_ORDER',
    order_status: status,
    external_order_id: number,
    obfuscated_order_id: luck.code('????????????'),
    customer_id: vehicle.user_id,
    user_car_id: vehicle.user_car_id,
    services_break_up,
    parts_break_up,
    created_at,
    credit_order,
    labour_estimate: services.cost,
    parts_estimate: parts.cost,
    total_invoice_amount: total,
    estimated_delivery_time: later(created_at, luck.number(6, 72)),
    order_fulfilment_date: created_at,
    odometer_reading: vehicle.odometer,
    tag_ids: luck.some(tags, luck.number(0, 2)).map(({ tag_id }) => tag_id),
    comments: luck.some(REQUESTS, luck.number(1, 2)).join(','),
    ...(status === 'IN_PROGRESS' && luck.percent(40) && { order_sub_status: luck.pick(['Waiting for parts', 'Test drive']) }),
    ...(status === 'CANCELLED' && { cancel_reason: 'Customer changed the plan' }),
    ...(status === 'COMPLETED' && { completed_at: since(created_at, 30) }),
  });
  const steps = status === 'CANCELLED' ? ['CREATED', status] : Object.keys(STATUSES).filter((step) => step !== 'CANCELLED');
  steps
    .slice(0, steps.indexOf(status) + 1)
    .forEach((order_status, index) =>
      add(call, orderStep, { order_id: created.order_id, order_status, created_at: since(created_at, index * 5) }),
    );
  const bill = billed ? addInvoice(call, created, round(services.tax + parts.tax)) : undefined;
  change(call, order, created, { invoice_id: bill, estimate_invoice_link: printEstimate(call, created) });
  if (billed) addPayment(call, luck, created, status === 'PAYMENT_DUE' ? luck.pick([0, 0, 0.5]) : 1);
}

function taxOf(call: Call, { tax_category_id }: Part | Service) {
  const found = tax_category_id && call.store.get(taxCategory, tax_category_id);
  if (!found) return undefined;
  const { tax_name, total_value, tax_component_list } = taxView(found, call);
  const components = tax_component_list.map(({ tax_component_id, tax_component_name = '', value = 0 }) => ({
    tax_component_id,
    tax_component_name,
    value,
  }));
  return { tax_category_id, tax_name, total_value, tax_component_list: components };
}

// parts are priced with tax, services without
function partLine(call: Call, luck: Chance, one: Part, status: string) {
  const tax_category = taxOf(call, one);
  const { part_id, part_name, unit, mrp = 0 } = one;
  const quantity = luck.percent(75) ? 1 : luck.number(2, 4);
  const unit_price = Math.round((mrp / (1 + (tax_category?.total_value ?? 0) / 100)) * 10000) / 10000;
  const done = status !== 'CREATED' && status !== 'IN_PROGRESS';
  return { part_id, part_name, unit, quantity, unit_price, price: mrp * quantity, discount: 0, tax_category, tax_inclusive: true, done };
}

function serviceLine(call: Call, luck: Chance, one: Service, status: string) {
  const { service_id, service_name, hours, price = 0 } = one;
  const done = status !== 'CREATED' && (status !== 'IN_PROGRESS' || luck.percent(40));
  const discount = luck.percent(12) ? 10 : 0;
  const tax_category = taxOf(call, one);
  return { service_id, service_name, hours, quantity: 1, unit_price: price, price, discount, tax_category, tax_inclusive: false, done };
}

function addInvoice(call: Call, one: Order, gst_amount: number): number {
  const { order_id, services_break_up: labour_list, parts_break_up: parts_list, created_at = utcNow() } = one;
  const { total } = totals(linesOf(one));
  const at = since(created_at, 20);
  const sums = { total, discount: 0, adjustment: 0, gst_amount };
  const bill = add(call, invoice, {
    ...sums,
    order_id,
    invoice_type: 'CUSTOMER',
    labour_list,
    parts_list,
    invoice_date: at,
    created_at: at,
  });
  return change(call, invoice, bill, { invoice_link: printInvoice(call, one, bill) }).invoice_id;
}

function addPayment(call: Call, luck: Chance, one: Order, share: number): void {
  if (!share) return;
  const { total } = totals(linesOf(one));
  const at = since(one.created_at!, 21);
  add(call, payment, {
    order_id: one.order_id,
    user_id: one.customer_id,
    amount: round(total * share),
    payment_channel: luck.pick(['CASH', 'DEBIT_CARD', 'BANK_TRANSFER']),
    transaction_status: 'SUCCESS',
    transaction_date: at,
    created_at: at,
    uuid: luck.code('################'),
  });
}
