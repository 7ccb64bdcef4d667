import { refundableOfSide } from '#rules/money/due';
import { round } from '#rules/money/rounding';
import { appointmentLabel } from '#rules/appointments/status';
import type { AppointmentStatus } from '#backend/value-types';
import { findingText } from '#rules/inspections/checkpoint-options';
import { readReview } from '#rules/orders/review';
import { GarageUser } from '../engine/accounts';
import { zoneOf } from '../engine/call';
import { plain } from '../engine/records';
import { hoursBetween, localToUtc, utcNow } from '../engine/times';
import { awaitsOrder, endOf } from '../contracts';
import { inspectionView } from '../inspections';
import { Tag } from '../lists';
import { Appointment } from '../records/appointments';
import { Contract } from '../records/contracts';
import { Customer, Insurer } from '../records/customers';
import { Inspection } from '../records/inspections';
import { WorkLog } from '../records/labour';
import { FeedbackRequest } from '../records/messages';
import { amountsOf, paymentsOf, Review } from '../records/order-view';
import { cancellationOf, Order } from '../records/orders';
import { UserCar } from '../records/vehicles';
import { Vendor } from '../records/vendors';
import { Reminder } from '../reminders';
import { sum } from '../money';
import { billsOf, inStatus } from './bills';
import { table, type ReportQuery, type TableBuilder } from './table';
import { statusName } from '../printed';

const customerOf = ({ call }: ReportQuery, id = 0) => call.store.get(Customer, id);
const plateOf = ({ call }: ReportQuery, id = 0) => call.store.get(UserCar, id)?.reg_number;
const orderRow = (reportQuery: ReportQuery, order: Order) => {
  const { paid_amount, due_amount } = amountsOf(order, reportQuery.call);
  return [
    reportQuery.day(order.created_at),
    ...reportQuery.orderCells(order),
    reportQuery.t(statusName(order.order_status)),
    round(paid_amount + due_amount),
    paid_amount,
    due_amount,
  ];
};
const compareBy =
  <T>(time: keyof T) =>
  (a: T, b: T) =>
    String(a[time] ?? '').localeCompare(String(b[time] ?? ''));
const ORDER = 'Date, Order, Customer, Vehicle, Status, Total, Paid, Due';
const ORDER_SUMS = 'Total, Paid, Due';

const openOrders: TableBuilder = (reportQuery) => {
  const found = reportQuery.all(Order).filter((order) => order.created_at! <= reportQuery.to && inStatus(reportQuery, order.order_status));
  return table(
    ORDER,
    found.map((item) => orderRow(reportQuery, item)),
    ORDER_SUMS,
  );
};
/** By the day of the cancellation. Later changes, such as a new tag, don't count. */
const cancelledOrders: TableBuilder = (reportQuery) =>
  table(
    'Date, Order, Customer, Vehicle, Cancelled, Reason, By',
    reportQuery.all(Order).flatMap((order) => {
      if (order.order_status !== 'CANCELLED') return [];
      const end = cancellationOf(reportQuery.call, order) ?? order;
      const details = [reportQuery.day(order.created_at), ...reportQuery.orderCells(order)];
      return reportQuery.inPeriod(end.created_at)
        ? [[...details, reportQuery.day(end.created_at), order.cancel_reason, end.created_by_name]]
        : [];
    }),
  );
const taggedOrders: TableBuilder = (reportQuery) => {
  const { tag_ids = [] } = reportQuery.request;
  const found = reportQuery
    .findInPeriod(Order)
    .filter((order) => inStatus(reportQuery, order.order_status) && (!tag_ids.length || order.tag_ids?.some((id) => tag_ids.includes(id))));
  const tags = (order: Order) => (order.tag_ids ?? []).map((id) => reportQuery.call.store.get(Tag, id)?.tag_name).join(' ');
  return table(
    `${ORDER}, Tags`,
    found.map((item) => [...orderRow(reportQuery, item), tags(item)]),
    ORDER_SUMS,
  );
};

const taggedCustomers: TableBuilder = (reportQuery) => {
  const { tag_ids = [], customer_tag_ids = tag_ids } = reportQuery.request;
  // each branch has its own id for the same tag
  const nameOf = (id: number) => plain(reportQuery.call.store.get(Tag, id)?.tag_name);
  const names = customer_tag_ids.map(nameOf);
  const billed = new Map(billsOf(reportQuery).map(({ sold }) => [sold.order_id, sold.customer_id]));
  const orders = new Map<number | undefined, number>();
  for (const id of billed.values()) orders.set(id, (orders.get(id) ?? 0) + 1);
  const rows = reportQuery
    .all(Customer)
    .filter(({ tag_id }) => tag_id && (!names.length || names.includes(nameOf(tag_id))))
    .map(({ user_id, display_name, mobile_number, tag_id }) => [
      display_name,
      mobile_number,
      reportQuery.call.store.get(Tag, tag_id!)?.tag_name,
      orders.get(user_id) ?? 0,
    ]);
  return table('Customer, Mobile number, Tag, Orders', rows, 'Orders');
};

/** When the technicians clocked in and out, and what they worked on. */
const technicians: TableBuilder = (reportQuery) => {
  const { user_ids = [] } = reportQuery.request;
  const rows = reportQuery
    .all(WorkLog)
    .filter(({ start_time, user_id = 0 }) => reportQuery.inPeriod(start_time) && (!user_ids.length || user_ids.includes(user_id)))
    .sort(compareBy('start_time'))
    .map(({ user_name, order_id, type, start_time, end_time }) => {
      // unfinished work counts until now
      const hours = round(hoursBetween(start_time!, end_time ?? utcNow()));
      return [
        reportQuery.day(start_time),
        user_name,
        reportQuery.call.store.get(Order, order_id ?? 0)?.external_order_id,
        type,
        reportQuery.hour(start_time),
        reportQuery.hour(end_time),
        hours,
      ];
    });
  return table('Date, Technician, Order, Work, Clock in, Clock out, Hours', rows, 'Hours');
};

/** A row for each inspection, or for each of its checkpoints. */
const inspections: TableBuilder = (reportQuery) => {
  const heads = 'Date, Number, Customer, Vehicle, Status, Order';
  const found = reportQuery.findInPeriod(Inspection);
  const inspectionCells = ({ created_at, inspection_number, customer_id, vehicle_id, status, order_id }: Inspection) => [
    reportQuery.day(created_at),
    inspection_number,
    customerOf(reportQuery, customer_id)?.display_name,
    plateOf(reportQuery, vehicle_id),
    status,
    reportQuery.call.store.get(Order, order_id ?? 0)?.external_order_id,
  ];
  if (reportQuery.request.inspection_wise) return table(heads, found.map(inspectionCells));
  const checked = found.flatMap((item) =>
    inspectionView(item, reportQuery.call).inspection_groups.flatMap(({ group_name, inspection_tasks }) =>
      inspection_tasks.map(({ task_desc, value, garage_note }) => [
        ...inspectionCells(item),
        group_name,
        task_desc,
        value && findingText(value, reportQuery.t),
        garage_note,
      ]),
    ),
  );
  return table(`${heads}, Group, Checkpoint, Result, Note`, checked);
};
const appointments: TableBuilder = (reportQuery) => {
  const { appointment_statuses = [], by_created_date } = reportQuery.request;
  const statuses: readonly string[] = appointment_statuses;
  const rows = reportQuery
    .all(Appointment)
    .filter(({ created_at, scheduled_date }) => reportQuery.inPeriod(by_created_date ? created_at : scheduled_date))
    .filter(({ appointment_status = '' }) => !statuses.length || statuses.includes(appointment_status))
    .sort(compareBy('scheduled_date'))
    .map(({ scheduled_date, created_at, customer_id, vehicle_id, appointment_status, assign_to_name, comment }) => [
      reportQuery.day(scheduled_date),
      reportQuery.hour(scheduled_date),
      reportQuery.day(created_at),
      customerOf(reportQuery, customer_id)?.display_name,
      customerOf(reportQuery, customer_id)?.mobile_number,
      plateOf(reportQuery, vehicle_id),
      appointment_status && reportQuery.t(appointmentLabel(appointment_status as AppointmentStatus)),
      assign_to_name,
      comment,
    ]);
  return table('Date, Time, Booked, Customer, Mobile number, Vehicle, Status, Assigned to, Comment', rows);
};
/** The reviews of the period, and the requests for a review that customers haven't answered yet. */
const feedback: TableBuilder = (reportQuery) => {
  const { store } = reportQuery.call;
  const answers = reportQuery
    .findInPeriod(Review)
    .map(({ created_at, order_id, rating, comments }) => ({ created_at, order_id, rating, comments }));
  const open = reportQuery
    .findInPeriod(FeedbackRequest)
    .filter(({ order_id }) => !store.all(Review, { order_id }).length)
    .map(({ created_at, order_id }) => ({ created_at, order_id, rating: undefined, comments: undefined }));
  return table(
    'Date, Order, Customer, Vehicle, Status, Rating, Comment, Reason',
    [...answers, ...open].sort(compareBy('created_at')).flatMap(({ order_id, created_at, rating, comments }) => {
      const order = store.get(Order, order_id ?? 0);
      const { review, reason } = readReview(comments);
      return order
        ? [
            [
              reportQuery.day(created_at),
              ...reportQuery.orderCells(order),
              reportQuery.t(rating ? 'Done' : 'Pending'),
              rating,
              review,
              reason,
            ],
          ]
        : [];
    }),
  );
};
const reminders: TableBuilder = (reportQuery) =>
  table(
    'Date, Customer, Mobile number, Vehicle, Kind, Done',
    reportQuery
      .all(Reminder)
      .filter(({ next_schedule }) => next_schedule && reportQuery.inPeriod(localToUtc(next_schedule, zoneOf(reportQuery.call))))
      .map(({ next_schedule, customer_id, vehicle_id, type, service_availed }) => [
        next_schedule?.slice(0, 10),
        customerOf(reportQuery, customer_id)?.display_name,
        customerOf(reportQuery, customer_id)?.mobile_number,
        plateOf(reportQuery, vehicle_id),
        type,
        reportQuery.t(service_availed ? 'Yes' : 'No'),
      ]),
  );

/** The contracts that are valid at the end of the requested day, or now if that day isn't over. */
const contracts: TableBuilder = (reportQuery) => {
  const now = utcNow();
  const time = reportQuery.to < now ? reportQuery.to : now;
  return table(
    'Contract, Customer, Vehicle, Sold, Ends, Price',
    reportQuery
      .all(Contract)
      .filter((contract) => !awaitsOrder(reportQuery.call, contract))
      .map((contract) => ({ ...contract, ends: endOf(reportQuery.call, contract) }))
      .filter(({ purchase_date = '', ends }) => purchase_date <= time && ends > time)
      .map(({ amc_package_name, customer_id, vehicle_id, purchase_date, ends, total_price }) => [
        amc_package_name,
        customerOf(reportQuery, customer_id)?.display_name,
        plateOf(reportQuery, vehicle_id),
        reportQuery.day(purchase_date),
        reportQuery.day(ends),
        total_price,
      ]),
    'Price',
  );
};
const renewals: TableBuilder = (reportQuery) =>
  table(
    'Ends, Customer, Mobile number, Vehicle, Insurance company, Policy number',
    reportQuery
      .all(UserCar)
      .filter(({ insurance_expiry_date }) => reportQuery.inPeriod(insurance_expiry_date))
      .map(({ insurance_expiry_date, user_id, reg_number, insurance_company, insurance_number }) => [
        reportQuery.day(insurance_expiry_date),
        customerOf(reportQuery, user_id)?.display_name,
        customerOf(reportQuery, user_id)?.mobile_number,
        reg_number,
        insurance_company,
        insurance_number,
      ]),
  );

/** By default, all customers of the garage. */
const customers = (reportQuery: ReportQuery, all = reportQuery.all(Customer)) =>
  table(
    'Customer, Mobile number, Email, Vehicles, Orders, Paid',
    all.map(({ user_id, display_name, mobile_number, email }) => {
      const orders = reportQuery.call.store.all(Order, { customer_id: user_id }).filter(({ order_status }) => order_status !== 'CANCELLED');
      const cars = reportQuery.call.store.all(UserCar, { user_id }).map(({ reg_number }) => reg_number);
      return [
        display_name,
        mobile_number,
        email,
        cars.join(' '),
        orders.length,
        // the same amount as on the customer's page
        round(sum(orders.map((order) => refundableOfSide(order, paymentsOf(reportQuery.call, order), 'CUSTOMER').money))),
      ];
    }),
    'Orders, Paid',
  );

const masters: Record<string, TableBuilder> = {
  CUSTOMER: (reportQuery) => customers(reportQuery),
  VENDOR: (reportQuery) =>
    table(
      'Vendor, Phone, Email, Address, Tax number, Credit (vendor)',
      reportQuery
        .all(Vendor)
        .map((vendor) => [vendor.vendor_name, vendor.phone, vendor.email, vendor.address, vendor.tax_number, vendor.credit_amount]),
    ),
  INSURANCE: (reportQuery) =>
    table(
      'Insurance company, Phone, Email',
      reportQuery.all(Insurer).map(({ insurance_company_name, phone_number, email }) => [insurance_company_name, phone_number, email]),
    ),
  GARAGE_USER: (reportQuery) =>
    table(
      'Name, Mobile number, Email, Roles, Active',
      reportQuery.call.store
        .all(GarageUser)
        .filter(({ garages = [] }) => garages.some((id) => reportQuery.call.garage_ids.includes(id)))
        .map(({ display_name, mobile_number, email, roles, is_active }) => [
          display_name,
          mobile_number,
          email,
          roles,
          reportQuery.t(is_active === false ? 'No' : 'Yes'),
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
  CUSTOMER_DETAIL_REPORT: (reportQuery) => customers(reportQuery, reportQuery.findInPeriod(Customer)),
  MASTER_DETAIL_REPORT: (reportQuery) => masters[reportQuery.request.type ?? 'CUSTOMER']!(reportQuery),
} satisfies Record<string, TableBuilder>;
