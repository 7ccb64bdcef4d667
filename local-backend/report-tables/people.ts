import { round } from '../../src/domain/money/rounding';
import { garageUser } from '../engine/accounts';
import { zoneOf } from '../engine/call';
import { plain } from '../engine/records';
import { localToUtc } from '../engine/times';
import { feedbackRequest } from '../engagement';
import { inspectionView } from '../inspections';
import { tag } from '../lists';
import { appointment } from '../records/appointments';
import { contract } from '../records/contracts';
import { customer, insurer } from '../records/customers';
import { inspection, type Inspection } from '../records/inspections';
import { workLog } from '../records/labour';
import { amountsOf, review } from '../records/order-view';
import { order, type Order } from '../records/orders';
import { userCar } from '../records/vehicles';
import { vendor } from '../records/vendors';
import { reminder } from '../reminders';
import { sum } from '../money';
import { table, type Asked, type Maker } from './table';

const customerOf = ({ call }: Asked, id = 0) => call.store.get(customer, id);
const plateOf = ({ call }: Asked, id = 0) => call.store.get(userCar, id)?.reg_number;
const hasStatus = ({ request }: Asked, { order_status = '' }: Order) => {
  const wanted: readonly string[] = request.statuses ?? [];
  return !wanted.length || wanted.includes(order_status);
};
const orderRow = (asked: Asked, one: Order) => {
  const { paid_amount, due_amount } = amountsOf(one, asked.call);
  return [asked.day(one.created_at), ...asked.about(one), one.order_status, round(paid_amount + due_amount), paid_amount, due_amount];
};
const ORDER = 'Date, Order, Customer, Vehicle, Status, Total, Paid, Due';
const ORDER_SUMS = 'Total, Paid, Due';

const openOrders: Maker = (asked) => {
  const found = asked.all(order).filter((one) => one.created_at! <= asked.until() && hasStatus(asked, one));
  return table(
    ORDER,
    found.map((one) => orderRow(asked, one)),
    ORDER_SUMS,
  );
};
const cancelledOrders: Maker = (asked) =>
  table(
    'Date, Order, Customer, Vehicle, Cancelled, Reason, By',
    asked
      .all(order)
      .filter(({ order_status, updated_at }) => order_status === 'CANCELLED' && asked.inPeriod(updated_at))
      .map((one) => [asked.day(one.created_at), ...asked.about(one), asked.day(one.updated_at), one.cancel_reason, one.updated_by_name]),
  );
const taggedOrders: Maker = (asked) => {
  const { tag_ids = [] } = asked.request;
  const found = asked
    .made(order)
    .filter((one) => hasStatus(asked, one) && (!tag_ids.length || one.tag_ids?.some((id) => tag_ids.includes(id))));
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
  const rows = asked
    .all(customer)
    .filter(({ tag_id }) => tag_id && (!names.length || names.includes(nameOf(tag_id))))
    .map(({ user_id, display_name, mobile_number, tag_id }) => {
      const orders = asked.call.store.all(order, { customer_id: user_id }).filter(({ created_at }) => asked.inPeriod(created_at));
      return [display_name, mobile_number, asked.call.store.get(tag, tag_id!)?.tag_name, orders.length];
    });
  return table('Customer, Mobile number, Tag, Orders', rows, 'Orders');
};

/** How long the technicians worked at what. */
const technicians: Maker = (asked) => {
  const { user_ids = [] } = asked.request;
  const rows = asked
    .all(workLog)
    .filter(
      ({ start_time, end_time, user_id = 0 }) => end_time && asked.inPeriod(start_time) && (!user_ids.length || user_ids.includes(user_id)),
    )
    .map(({ user_name, order_id, type, start_time, end_time }) => {
      const hours = round((Date.parse(end_time!) - Date.parse(start_time!)) / 3_600_000);
      return [asked.day(start_time), user_name, asked.call.store.get(order, order_id ?? 0)?.external_order_id, type, hours];
    });
  return table('Date, Technician, Order, Work, Hours', rows, 'Hours');
};

/** One row for each, or for each checkpoint. */
const inspections: Maker = (asked) => {
  const heads = 'Date, Number, Customer, Vehicle, Status, Order';
  const found = asked.made(inspection);
  const about = ({ created_at, inspection_number, customer_id, vehicle_id, status, order_id }: Inspection) => [
    ...[asked.day(created_at), inspection_number, customerOf(asked, customer_id)?.display_name, plateOf(asked, vehicle_id), status],
    asked.call.store.get(order, order_id ?? 0)?.external_order_id,
  ];
  if (asked.request.inspection_wise) return table(heads, found.map(about));
  const checked = found.flatMap((one) =>
    inspectionView(one, asked.call).inspection_groups.flatMap(({ group_name, inspection_tasks }) =>
      inspection_tasks.map(({ task_desc, value, garage_note }) => [...about(one), group_name, task_desc, value, garage_note]),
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
    .map(({ scheduled_date, created_at, customer_id, vehicle_id, appointment_status, assign_to_name, comment }) => [
      ...[asked.day(scheduled_date), asked.day(created_at), customerOf(asked, customer_id)?.display_name],
      ...[customerOf(asked, customer_id)?.mobile_number, plateOf(asked, vehicle_id), appointment_status, assign_to_name, comment],
    ]);
  return table('Date, Booked, Customer, Mobile number, Vehicle, Status, Assigned to, Comment', rows);
};
const feedback: Maker = (asked) =>
  table(
    'Date, Order, Customer, Vehicle, Asked, Rating, Comment',
    asked.made(feedbackRequest).flatMap(({ order_id, created_at, feedback_status }) => {
      const one = asked.call.store.get(order, order_id ?? 0);
      const [answer] = asked.call.store.all(review, { order_id });
      return one ? [[asked.day(created_at), ...asked.about(one), feedback_status, answer?.rating, answer?.comments]] : [];
    }),
  );
const reminders: Maker = (asked) =>
  table(
    'Date, Customer, Mobile number, Vehicle, Kind, Done',
    asked
      .all(reminder)
      .filter(({ next_schedule = '' }) => asked.inPeriod(localToUtc(next_schedule, zoneOf(asked.call))))
      .map(({ next_schedule, customer_id, vehicle_id, type, service_availed }) => [
        ...[next_schedule?.slice(0, 10), customerOf(asked, customer_id)?.display_name, customerOf(asked, customer_id)?.mobile_number],
        ...[plateOf(asked, vehicle_id), type, service_availed ? 'Yes' : 'No'],
      ]),
  );

const contracts: Maker = (asked) =>
  table(
    'Contract, Customer, Vehicle, Sold, Ends, Price',
    asked
      .all(contract)
      .filter(({ purchase_date = '', expiry_date = '' }) => purchase_date <= asked.until() && expiry_date >= asked.until())
      .map(({ amc_package_name, customer_id, vehicle_id, purchase_date, expiry_date, total_price }) => [
        ...[amc_package_name, customerOf(asked, customer_id)?.display_name, plateOf(asked, vehicle_id)],
        ...[asked.day(purchase_date), asked.day(expiry_date), total_price],
      ]),
    'Price',
  );
const renewals: Maker = (asked) =>
  table(
    'Ends, Customer, Mobile number, Vehicle, Insurance company, Policy number',
    asked
      .all(userCar)
      .filter(({ insurance_expiry_date }) => asked.inPeriod(insurance_expiry_date))
      .map(({ insurance_expiry_date, user_id, reg_number, insurance_company, insurance_number }) => [
        ...[asked.day(insurance_expiry_date), customerOf(asked, user_id)?.display_name, customerOf(asked, user_id)?.mobile_number],
        ...[reg_number, insurance_company, insurance_number],
      ]),
  );

const customers: Maker = (asked) =>
  table(
    'Customer, Mobile number, Email, Vehicles, Orders, Paid',
    asked.all(customer).map(({ user_id, display_name, mobile_number, email }) => {
      const orders = asked.call.store.all(order, { customer_id: user_id }).filter(({ order_status }) => order_status !== 'CANCELLED');
      const cars = asked.call.store.all(userCar, { user_id }).map(({ reg_number }) => reg_number);
      return [
        display_name,
        mobile_number,
        email,
        cars.join(' '),
        orders.length,
        round(sum(orders.map((one) => amountsOf(one, asked.call).paid_amount))),
      ];
    }),
    'Orders, Paid',
  );

const masters: Record<string, Maker> = {
  CUSTOMER: customers,
  VENDOR: (asked) =>
    table(
      'Vendor, Phone, Email, Address, Tax number, Credit',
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
          ...[display_name, mobile_number, email, roles, is_active === false ? 'No' : 'Yes'],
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
  CUSTOMER_DETAIL_REPORT: customers,
  MASTER_DETAIL_REPORT: (asked) => masters[asked.request.type ?? 'CUSTOMER']!(asked),
} satisfies Record<string, Maker>;
