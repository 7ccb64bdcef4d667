import type * as app from '#backend/appointments';
import { ORDER_EDITORS } from '#core/session/roles';
import { type AppointmentAction, mayDo } from '#rules/appointments/allowed';
import { isClosed } from '#rules/appointments/status';
import { checkBookedCode } from './discount-codes';
import { notify } from './engagement';
import { hasRole } from './engine/accounts';
import { changesAll, createsAll, list, page, type Requests } from './engine/answers';
import { add, change, checkSeen, find, zoneOf, type Call } from './engine/call';
import { ACCESS_DENIED, Refusal, UntranslatedRefusal } from './engine/errors';
import { among, lookingAt, since, until } from './engine/filters';
import { findBy, oldestFirst, refineRows, search } from './engine/search';
import { type Audited, flag, defineRecord, number, read, texts, type StoresAll } from './engine/records';
import { localToUtc, utcNow, utcToLocal, weekday } from './engine/times';
import { storedProperty } from './garage-properties';
import { composeMessage } from './messages';
import { packageView, ServicePackage } from './packages';
import { Appointment } from './records/appointments';
import { Part, partView, Service, serviceView } from './records/catalogue';
import { Customer, customerView } from './records/customers';
import { UserCar } from './records/vehicles';

export const TimeSlot = defineRecord('time slot', 'time_slot_id', {
  ...texts('day_of_week start_time end_time'),
  slot_count: number,
  is_active: flag,
}) satisfies StoresAll<Omit<app.TimeSlot, 'booked_slot_count'>>;

function appointmentView(appointment: Appointment, call: Call) {
  const { store } = call;
  const owner = store.get(Customer, appointment.customer_id!);
  const { package_ids = [], other_service_ids = [], other_parts_json = [], booked_by_customer, ...rest } = appointment;
  return {
    ...rest,
    ...(booked_by_customer && { created_by: 'anonymousUser', created_by_name: undefined }),
    customer: owner && customerView(owner, call),
    user_vehicle: store.get(UserCar, appointment.vehicle_id ?? 0),
    service_packages: package_ids.flatMap((id) => store.get(ServicePackage, id) ?? []).map(packageView),
    other_services: other_service_ids.flatMap((id) => store.get(Service, id) ?? []).map(serviceView),
    other_parts_json,
    other_parts: other_parts_json.flatMap(({ id }) => store.get(Part, id!) ?? []).map((part) => partView(part, call)),
  };
}

const findAppointments = search(Appointment, {
  appointment_id: among('appointment_id'),
  order_id: among('order_id'),
  customer_id: among('customer_id'),
  vehicle_id: among('vehicle_id'),
  user_id: among('assign_to'),
  // appointments that are requested by their own id or the id of their order are returned in any status
  statuses: lookingAt(['appointment_status'], (input, call) =>
    call.query['appointment_id'] || call.query['order_id']
      ? () => true
      : (appointment) => input.split(',').includes(appointment.appointment_status ?? ''),
  ),
  from: since('scheduled_date'),
  to: until('scheduled_date'),
});

const OPEN = ['SCHEDULED', 'CONFIRMED'];
/** Sorts a list of open appointments: from today on by date, followed by missed ones, the latest first. */
const sortedAppointments = refineRows(findAppointments, (all, call) => {
  if (!call.query['statuses']?.split(',').every((status) => OPEN.includes(status))) return all;
  const today = localToUtc(`${utcToLocal(utcNow(), zoneOf(call)).slice(0, 10)}T00:00:00`, zoneOf(call));
  const timeOf = ({ scheduled_date = '' }: Appointment) => scheduled_date;
  const [upcoming, missed] = [all.filter((item) => timeOf(item) >= today), all.filter((item) => timeOf(item) < today)];
  return [...upcoming.sort((a, b) => timeOf(a).localeCompare(timeOf(b))), ...missed.sort((a, b) => timeOf(b).localeCompare(timeOf(a)))];
});

/** Refuses days on which the garage is closed. Garages that haven't chosen working days are open every day. */
function checkDay(call: Call, { scheduled_date }: Partial<Appointment>): void {
  const days = storedProperty(call, 'workingDays')?.property_value;
  if (scheduled_date && days && !days.includes(weekday(scheduled_date, zoneOf(call))))
    throw new Refusal('Garage is not working on this day, please select another day');
}

function tellCustomer(call: Call, { appointment_id, customer_id, appointment_status = '' }: Appointment): void {
  const name = appointment_status === 'SCHEDULED' ? 'REQUESTED' : appointment_status;
  notify(call, customer_id, name, () => composeMessage(call, name, { appointment_id, customer_id }));
}

function createAppointment(call: Call) {
  const input = Appointment.read(call.body);
  checkDay(call, input);
  checkBookedCode(call, input);
  const { user_id: customer_id } = find(call, Customer, input.customer_id);
  const created = add(call, Appointment, { ...input, customer_id, appointment_status: 'SCHEDULED' });
  tellCustomer(call, created);
  return appointmentView(created, call);
}

/** Refuses changes to a cancelled or converted appointment, because lists that were loaded earlier still offer them. */
function checkOpen({ appointment_status }: Appointment): void {
  if (isClosed(appointment_status)) throw new Refusal('This appointment was already cancelled or converted');
}

function checkPermission({ user }: Call, action: AppointmentAction): void {
  if (!mayDo(action, user)) throw new Refusal(ACCESS_DENIED);
}

/**
 * A new date removes the time slot, which belongs to the previous day, unless the request contains a new one. Only creating an order can
 * convert an appointment.
 */
function updateAppointment(call: Call) {
  const stored = find(call, Appointment, call.params['id']);
  // a colleague may have arranged something else with the customer in the meantime
  checkSeen(stored, call.body as Audited, call);
  const input = Appointment.read(call.body);
  const { appointment_status } = read(texts('appointment_status'), call.body);
  if (appointment_status === 'CONVERTED' && stored.appointment_status !== 'CONVERTED')
    throw new UntranslatedRefusal('Only an order converts an appointment');
  if (appointment_status !== stored.appointment_status) checkOpen(stored);
  if (changesAgreement(input, stored) && !hasRole(call.user, ...ORDER_EDITORS)) throw new Refusal(ACCESS_DENIED);
  checkDay(call, input);
  const isRescheduled = input.scheduled_date && input.scheduled_date !== stored.scheduled_date;
  const hasOtherSlot = input.time_slot_id && input.time_slot_id !== stored.time_slot_id;
  if (isRescheduled || hasOtherSlot) checkPermission(call, 'reschedule');
  else if (appointment_status && appointment_status !== stored.appointment_status)
    checkPermission(call, appointment_status === 'CONFIRMED' ? 'confirm' : 'cancel');
  const changed = change(call, Appointment, stored, {
    ...(isRescheduled && { time_slot_id: undefined }),
    ...input,
    appointment_status: appointment_status ?? stored.appointment_status,
  });
  // customers aren't notified about tags or the assigned employee
  const affectsCustomer = changed.appointment_status !== stored.appointment_status || changed.scheduled_date !== stored.scheduled_date;
  if (affectsCustomer) tellCustomer(call, changed);
  return appointmentView(changed, call);
}

/** Members for the garage's own use, which aren't agreed with the customer. Users who can only view orders may change them, too. */
const INTERNAL_MEMBERS = ['assign_to', 'assign_to_name', 'tag_ids'];
const changesAgreement = (input: Partial<Appointment>, stored: Appointment) =>
  Object.entries(input).some(
    ([name, value]) => !INTERNAL_MEMBERS.includes(name) && JSON.stringify(value) !== JSON.stringify(stored[name as keyof Appointment]),
  );

const findByDate = findBy(Appointment, 'scheduled_date', 'appointment_status');

/** The garage's time slots on a day, with the number of appointments in each. */
function slotsOfDay(call: Call) {
  const day = (call.query['date'] ?? utcToLocal(utcNow(), zoneOf(call))).slice(0, 10);
  const [start, end] = ['00:00:00', '23:59:59'].map((time) => localToUtc(`${day}T${time}`, zoneOf(call))) as [string, string];
  const onDay = findByDate(
    { ...call, garage_ids: call.garage_ids.slice(0, 1) },
    ({ scheduled_date = '', appointment_status }) => scheduled_date >= start && scheduled_date <= end && appointment_status !== 'CANCELLED',
  );
  return oldestFirst(search(TimeSlot))(call)
    .filter(({ is_active, day_of_week }) => is_active && day_of_week === weekday(`${day}T00:00:00`, 'UTC'))
    .map((slot) => ({ ...slot, booked_slot_count: onDay.filter(({ time_slot_id }) => time_slot_id === slot.time_slot_id).length }));
}

function checkIn(call: Call): void {
  const stored = find(call, Appointment, call.params['id']);
  checkOpen(stored);
  change(call, Appointment, stored, { checked_in_time: utcNow() });
}

export const appointments: Requests = {
  'POST oms/appointment': createAppointment,
  'GET oms/appointment': page('appointments', sortedAppointments, appointmentView),
  'GET oms/appointment/count': (call) => findAppointments.find(call).length,
  'PUT oms/appointment/:id': updateAppointment,
  'PUT oms/appointment/:id/check_in': checkIn,
  'GET oms/time_slot/booking': slotsOfDay,
  'GET oms/time_slot': list(oldestFirst(search(TimeSlot))),
  'POST oms/time_slot/v1': createsAll(TimeSlot),
  'PUT oms/time_slot/v1': changesAll(TimeSlot),
};
