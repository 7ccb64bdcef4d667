import { keptOfSide } from '#rules/money/due';
import { round } from '#rules/money/rounding';
import { appointmentLabel } from '#rules/appointments/status';
import type { AppointmentStatus } from '#backend/words';
import { findingText } from '#rules/inspections/checkpoint-options';
import { readReview } from '#rules/orders/review';
import { garageUser } from '../engine/accounts';
import { zoneOf } from '../engine/call';
import { plain } from '../engine/records';
import { hoursBetween, localToUtc, utcNow } from '../engine/times';
import { awaitsOrder, endOf } from '../contracts';
import { inspectionView } from '../inspections';
import { tag } from '../lists';
import { appointment } from '../records/appointments';
import { contract } from '../records/contracts';
import { customer, insurer } from '../records/customers';
import { inspection, type Inspection } from '../records/inspections';
import { workLog } from '../records/labour';
import { feedbackRequest } from '../records/messages';
import { amountsOf, paymentsOf, review } from '../records/order-view';
import { cancellationOf, order, type Order } from '../records/orders';
import { userCar } from '../records/vehicles';
import { vendor } from '../records/vendors';
import { reminder } from '../reminders';
import { sum } from '../money';
import { billsOf, inStatus } from './bills';
import { table, type Asked, type Maker } from './table';
import { statusName } from '../printed';

const customerOf = ({ call }: Asked, id = 0) => call.store.get(customer, id);
const plateOf = ({ call }: Asked, id = 0) => call.store.get(userCar, id)?.reg_number;
const orderRow = (asked: Asked, one: Order) => {
  const { paid_amount, due_amount } = amountsOf(one, asked.call);
  return [
    asked.day(one.created_at),
    ...asked.about(one),
    asked.t(statusName(one.order_status)),
    round(paid_amount + due_amount),
    paid_amount,
    due_amount,
  ];
};
const inOrderOf =
  <T>(time: keyof T) =>
  (one: T, other: T) =>
    String(one[time] ?? '').localeCompare(String(other[time] ?? ''));
const ORDER = 'Date, Order, Customer, Vehicle, Status, Total, Paid, Due';
const ORDER_SUMS = 'Total, Paid, Due';

const openOrders: Maker = (asked) => {
  const found = asked.all(order).filter((one) => one.created_at! <= asked.until() && inStatus(asked, one.order_status));
  return table(
    ORDER,
    found.map((one) => orderRow(asked, one)),
    ORDER_SUMS,
  );
};
/** By the day on which they were cancelled: whoever tags one later hasn't done that. */
const cancelledOrders: Maker = (asked) =>
  table(
    'Date, Order, Customer, Vehicle, Cancelled, Reason, By',
    asked.all(order).flatMap((one) => {
      if (one.order_status !== 'CANCELLED') return [];
      const end = cancellationOf(asked.call, one) ?? one;
      const about = [asked.day(one.created_at), ...asked.about(one)];
      return asked.inPeriod(end.created_at) ? [[...about, asked.day(end.created_at), one.cancel_reason, end.created_by_name]] : [];
    }),
  );
const taggedOrders: Maker = (asked) => {
  const { tag_ids = [] } = asked.request;
  const found = asked
    .made(order)
    .filter((one) => inStatus(asked, one.order_status) && (!tag_ids.length || one.tag_ids?.some((id) => tag_ids.includes(id))));
  const tags = (one: Order) => (one.tag_ids ?? []).map((id) => asked.call.store.get(tag, id)?.tag_name).join(' ');
  return table(
    `${ORDER}, Tags`,
    found.map((one) => [...orderRow(asked, one), tags(one)]),
    ORDER_SUMS,
  );
};

const taggedCustomers: Maker = (asked) => {
  const { tag_ids = [], customer_tag_ids = tag_ids } = asked.request;
  // a branch keeps the same tag under an id of its own
  const nameOf = (id: number) => plain(asked.call.store.get(tag, id)?.tag_name);
  const names = customer_tag_ids.map(nameOf);
  const billed = new Map(billsOf(asked).map(({ sold }) => [sold.order_id, sold.customer_id]));
  const orders = new Map<number | undefined, number>();
  for (const id of billed.values()) orders.set(id, (orders.get(id) ?? 0) + 1);
  const rows = asked
    .all(customer)
    .filter(({ tag_id }) => tag_id && (!names.length || names.includes(nameOf(tag_id))))
    .map(({ user_id, display_name, mobile_number, tag_id }) => [
      display_name,
      mobile_number,
      asked.call.store.get(tag, tag_id!)?.tag_name,
      orders.get(user_id) ?? 0,
    ]);
  return table('Customer, Mobile number, Tag, Orders', rows, 'Orders');
};

/** When the technicians clocked in and out, and at what they worked. */
const technicians: Maker = (asked) => {
  const { user_ids = [] } = asked.request;
  const rows = asked
    .all(workLog)
    .filter(({ start_time, user_id = 0 }) => asked.inPeriod(start_time) && (!user_ids.length || user_ids.includes(user_id)))
    .sort(inOrderOf('start_time'))
    .map(({ user_name, order_id, type, start_time, end_time }) => {
      // whoever is still at work has worked until now
      const hours = round(hoursBetween(start_time!, end_time ?? utcNow()));
      return [
        asked.day(start_time),
        user_name,
        asked.call.store.get(order, order_id ?? 0)?.external_order_id,
        type,
        asked.hour(start_time),
        asked.hour(end_time),
        hours,
      ];
    });
  return table('Date, Technician, Order, Work, Clock in, Clock out, Hours', rows, 'Hours');
};

/** One row for each inspection, or for each of its checkpoints. */
const inspections: Maker = (asked) => {
  const heads = 'Date, Number, Customer, Vehicle, Status, Order';
  const found = asked.made(inspection);
  const about = ({ created_at, inspection_number, customer_id, vehicle_id, status, order_id }: Inspection) => [
    asked.day(created_at),
    inspection_number,
    customerOf(asked, customer_id)?.display_name,
    plateOf(asked, vehicle_id),
    status,
    asked.call.store.get(order, order_id ?? 0)?.external_order_id,
  ];
  if (asked.request.inspection_wise) return table(heads, found.map(about));
  const checked = found.flatMap((one) =>
    inspectionView(one, asked.call).inspection_groups.flatMap(({ group_name, inspection_tasks }) =>
      inspection_tasks.map(({ task_desc, value, garage_note }) => [
        ...about(one),
        group_name,
        task_desc,
        value && findingText(value, asked.t),
        garage_note,
      ]),
    ),
  );
  return table(`${heads}, Group, Checkpoint, Result, Note`, checked);
};
const appointments: Maker = (asked) => {
  const { appointment_statuses = [], by_created_date } = asked.request;
  const wanted: readonly string[] = appointment_statuses;
  const rows = asked
    .all(appointment)
    .filter(({ created_at, scheduled_date }) => asked.inPeriod(by_created_date ? created_at : scheduled_date))
    .filter(({ appointment_status = '' }) => !wanted.length || wanted.includes(appointment_status))
    .sort(inOrderOf('scheduled_date'))
    .map(({ scheduled_date, created_at, customer_id, vehicle_id, appointment_status, assign_to_name, comment }) => [
      asked.day(scheduled_date),
      asked.hour(scheduled_date),
      asked.day(created_at),
      customerOf(asked, customer_id)?.display_name,
      customerOf(asked, customer_id)?.mobile_number,
      plateOf(asked, vehicle_id),
      appointment_status && asked.t(appointmentLabel(appointment_status as AppointmentStatus)),
      assign_to_name,
      comment,
    ]);
  return table('Date, Time, Booked, Customer, Mobile number, Vehicle, Status, Assigned to, Comment', rows);
};
/** The answers of the period, and who was asked in it and hasn't answered yet. */
const feedback: Maker = (asked) => {
  const { store } = asked.call;
  const answers = asked.made(review).map(({ created_at, order_id, rating, comments }) => ({ created_at, order_id, rating, comments }));
  const open = asked
    .made(feedbackRequest)
    .filter(({ order_id }) => !store.all(review, { order_id }).length)
    .map(({ created_at, order_id }) => ({ created_at, order_id, rating: undefined, comments: undefined }));
  return table(
    'Date, Order, Customer, Vehicle, Status, Rating, Comment, Reason',
    [...answers, ...open].sort(inOrderOf('created_at')).flatMap(({ order_id, created_at, rating, comments }) => {
      const one = store.get(order, order_id ?? 0);
      const { review, reason } = readReview(comments);
      return one ? [[asked.day(created_at), ...asked.about(one), asked.t(rating ? 'Done' : 'Pending'), rating, review, reason]] : [];
    }),
  );
};
const reminders: Maker = (asked) =>
  table(
    'Date, Customer, Mobile number, Vehicle, Kind, Done',
    asked
      .all(reminder)
      .filter(({ next_schedule }) => next_schedule && asked.inPeriod(localToUtc(next_schedule, zoneOf(asked.call))))
      .map(({ next_schedule, customer_id, vehicle_id, type, service_availed }) => [
        next_schedule?.slice(0, 10),
        customerOf(asked, customer_id)?.display_name,
        customerOf(asked, customer_id)?.mobile_number,
        plateOf(asked, vehicle_id),
        type,
        asked.t(service_availed ? 'Yes' : 'No'),
      ]),
  );

/** Contracts that run at the end of the day that was asked for, or now while it lasts. */
const contracts: Maker = (asked) => {
  const now = utcNow();
  const time = asked.until() < now ? asked.until() : now;
  return table(
    'Contract, Customer, Vehicle, Sold, Ends, Price',
    asked
      .all(contract)
      .filter((one) => !awaitsOrder(asked.call, one))
      .map((one) => ({ ...one, ends: endOf(asked.call, one) }))
      .filter(({ purchase_date = '', ends }) => purchase_date <= time && ends > time)
      .map(({ amc_package_name, customer_id, vehicle_id, purchase_date, ends, total_price }) => [
        amc_package_name,
        customerOf(asked, customer_id)?.display_name,
        plateOf(asked, vehicle_id),
        asked.day(purchase_date),
        asked.day(ends),
        total_price,
      ]),
    'Price',
  );
};
const renewals: Maker = (asked) =>
  table(
    'Ends, Customer, Mobile number, Vehicle, Insurance company, Policy number',
    asked
      .all(userCar)
      .filter(({ insurance_expiry_date }) => asked.inPeriod(insurance_expiry_date))
      .map(({ insurance_expiry_date, user_id, reg_number, insurance_company, insurance_number }) => [
        asked.day(insurance_expiry_date),
        customerOf(asked, user_id)?.display_name,
        customerOf(asked, user_id)?.mobile_number,
        reg_number,
        insurance_company,
        insurance_number,
      ]),
  );

/** Everybody whom the garage knows. */
const customers = (asked: Asked, all = asked.all(customer)) =>
  table(
    'Customer, Mobile number, Email, Vehicles, Orders, Paid',
    all.map(({ user_id, display_name, mobile_number, email }) => {
      const orders = asked.call.store.all(order, { customer_id: user_id }).filter(({ order_status }) => order_status !== 'CANCELLED');
      const cars = asked.call.store.all(userCar, { user_id }).map(({ reg_number }) => reg_number);
      return [
        display_name,
        mobile_number,
        email,
        cars.join(' '),
        orders.length,
        // as the customer's own page tells
        round(sum(orders.map((one) => keptOfSide(one, paymentsOf(asked.call, one), 'CUSTOMER').money))),
      ];
    }),
    'Orders, Paid',
  );

const masters: Record<string, Maker> = {
  CUSTOMER: (asked) => customers(asked),
  VENDOR: (asked) =>
    table(
      'Vendor, Phone, Email, Address, Tax number, Credit (vendor)',
      asked.all(vendor).map((one) => [one.vendor_name, one.phone, one.email, one.address, one.tax_number, one.credit_amount]),
    ),
  INSURANCE: (asked) =>
    table(
      'Insurance company, Phone, Email',
      asked.all(insurer).map(({ insurance_company_name, phone_number, email }) => [insurance_company_name, phone_number, email]),
    ),
  GARAGE_USER: (asked) =>
    table(
      'Name, Mobile number, Email, Roles, Active',
      asked.call.store
        .all(garageUser)
        .filter(({ garages = [] }) => garages.some((id) => asked.call.garage_ids.includes(id)))
        .map(({ display_name, mobile_number, email, roles, is_active }) => [
          display_name,
          mobile_number,
          email,
          roles,
          asked.t(is_active === false ? 'No' : 'Yes'),
        ]),
    ),
};

export const people = {
  OPEN_ORDERS_REPORT: openOrders,
  CANCELLED_ORDERS_REPORT: cancelledOrders,
  CUSTOMER_TAG_WISE_REPORT: taggedOrders,
  CUSTOMERS_TAG_REPORT: taggedCustomers,
  TECHNICIAN_REPORT: technicians,
  INSPECTION: inspections,
  APPOINTMENT_REPORT: appointments,
  CUSTOMER_FEEDBACK_REPORT: feedback,
  REMINDER_REPORT: reminders,
  AMC_REPORT: contracts,
  INSURANCE_RENEWAL_REPORT: renewals,
  CUSTOMER_DETAIL_REPORT: (asked) => customers(asked, asked.made(customer)),
  MASTER_DETAIL_REPORT: (asked) => masters[asked.request.type ?? 'CUSTOMER']!(asked),
} satisfies Record<string, Maker>;
