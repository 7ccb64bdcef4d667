import { readFileSync } from 'node:fs';
import { weekdayOf, WEEKDAYS, WORKING_DAYS, writeWorkingDays } from '#rules/appointments/working-days';
import { TimeSlot } from '../appointments';
import { add, change, find, zoneOf, type Call } from '../engine/call';
import { at, addHours, localToUtc, utcNow, utcToLocal } from '../engine/times';
import { keepFile } from '../files';
import { setProperty } from '../garage-properties';
import { checklistView, createInspection, inspectionView } from '../inspections';
import { Appointment } from '../records/appointments';
import { Checklist, Inspection } from '../records/inspections';
import { BILLED, Order } from '../records/orders';
import type { UserCar } from '../records/vehicles';
import { earlier, type WorkingHours } from './hours';
import { JOBS } from './jobs';
import { FINDINGS, type Finding } from './lists';
import type { Choice, Masters } from './masters';
import { findItems } from './find-items';
import { createRandom, type Random } from './random';

const OPEN_DAYS = WEEKDAYS.filter((day) => day !== 'SUNDAY');
const MORNING = [9, 10, 11, 12];
const AFTERNOON = [14, 15, 16, 17];
const NO_FINDING: Finding = {};
const clock = (hour: number) => `${String(hour).padStart(2, '0')}:00:00`;

/** With time slots, the garage no longer takes bookings by the hour. */
export function addSlots(call: Call): void {
  setProperty(call, { property_name: WORKING_DAYS, property_value: writeWorkingDays(OPEN_DAYS) });
  for (const day_of_week of OPEN_DAYS)
    for (const hour of day_of_week === 'SATURDAY' ? MORNING : [...MORNING, ...AFTERNOON])
      add(call, TimeSlot, { day_of_week, start_time: clock(hour), end_time: clock(hour + 1), slot_count: 3, is_active: true });
}

/**
 * Some of the last orders began as appointments. The other appointments are in the next two weeks. The first of them are today, unless the
 * garage is closed.
 */
export function addAppointments(call: Call, { services, parts, vehicles }: Choice): void {
  // separate generators: how many values are used here depends on the day, but the data that follows must always be the same
  const random = createRandom(vehicles.length);
  const daysBefore = createRandom(vehicles.length);
  const zone = zoneOf(call);
  const [garage_id] = call.garage_ids;
  const slots = call.store.all(TimeSlot, { garage_id });
  const book = (day: string, hour: number | undefined, values: Partial<Appointment>) => {
    const open = slots.filter(({ day_of_week }) => day_of_week === weekdayOf(day));
    if (slots.length && !open.length) return undefined;
    const slot = open.find(({ start_time }) => hour && start_time === clock(hour)) ?? (open.length ? random.pick(open) : undefined);
    const scheduled_date = localToUtc(`${day}T${slot?.start_time ?? clock(hour ?? random.pick(AFTERNOON))}`, zone);
    const visit = { scheduled_date, time_slot_id: slot?.time_slot_id, booked_by_customer: random.percent(25), ...values };
    const bookedBefore = earlier(scheduled_date, utcNow());
    return at(addHours(bookedBefore, -24 * daysBefore.number(1, 4)), () => add(call, Appointment, visit));
  };

  const orders = call.store.all(Order, { garage_id, order_type: 'REPAIR_ORDER' });
  for (const order of orders
    .slice(0, 90)
    .filter(({ order_status }) => BILLED.includes(order_status!))
    .filter(() => random.percent(30))) {
    const { order_id, customer_id, user_car_id: vehicle_id, comments: comment } = order;
    const came = utcToLocal(order.created_at!, zone);
    const booked = book(came.slice(0, 10), Number(came.slice(11, 13)), {
      order_id,
      customer_id,
      vehicle_id,
      comment,
      appointment_status: 'CONVERTED',
    });
    if (booked) change(call, Order, order, { appointment_id: booked.appointment_id });
  }

  const today = utcToLocal(utcNow(), zone);
  vehicles.forEach(({ user_id: customer_id, user_car_id: vehicle_id }, index) => {
    const daysAhead = index < 3 ? 0 : random.number(0, 14);
    const job = random.pick(JOBS);
    const [work, partItems] = [
      findItems(job.services, (name) => services.find((service) => service.service_name === name)),
      findItems(job.parts, (name) => parts.find((part) => part.part_name === name)),
    ];
    book(addHours(today, 24 * daysAhead).slice(0, 10), undefined, {
      customer_id,
      vehicle_id,
      appointment_status: random.pick(['SCHEDULED', 'CONFIRMED', 'CONFIRMED', 'CONFIRMED', 'CANCELLED']),
      comment: job.request,
      pick_up_and_drop_provided: random.percent(20),
      other_service_ids: work.flatMap(({ master }) => master?.service_id ?? []),
      other_parts_json: random.percent(50)
        ? partItems.flatMap(({ master, quantity }) => (master ? { id: master.part_id, quantity } : []))
        : [],
    });
  });
}

const itemsOf = ({ services_break_up = [], parts_break_up = [] }: Order) =>
  new Set([...services_break_up.map(({ service_id }) => service_id), ...parts_break_up.map(({ part_id }) => part_id)]);

/** The services and parts that the garage proposes for a finding. */
const proposalsOf = ({ work }: Finding, { services, parts }: Masters) =>
  work?.split(', ').map((item_name) => {
    const [service, part] = [
      services.find((candidate) => candidate.service_name === item_name),
      parts.find((candidate) => candidate.part_name === item_name),
    ];
    const item = service
      ? { item_type: 'SERVICE', item_id: service.service_id, estimated_cost: service.price }
      : { item_type: 'PART', item_id: part!.part_id, estimated_cost: part!.mrp };
    return { ...item, item_name, quantity: 1 };
  });

/** Whether the order contains work that the garage proposes for this finding. */
const isOrdered = (finding: Finding, masters: Masters, order?: Order) =>
  !!order && proposalsOf(finding, masters)?.some(({ item_id }) => itemsOf(order).has(item_id));

/**
 * The findings of an inspection with the proposed work. If an `order` was created from the inspection, the customer approved what the order
 * contains.
 */
function findingsOf(call: Call, random: Random, masters: Masters, isDecided: boolean, order?: Order) {
  const ordered = order && itemsOf(order);
  const keepPicture = (name: string) =>
    keepFile(call, `${name}.jpg`, 'image/jpeg', readFileSync(new URL(`pictures/${name}.jpg`, import.meta.url)));

  const [sheet] = call.store.all(Checklist, { garage_id: call.garage_ids[0], check_list_type_enum: 'INSPECTION' });
  return checklistView(sheet!, call).check_list_group_list.map(({ id, group_name, check_list_task_list }) => ({
    group_name,
    inspection_group_id: id,
    inspection_task_requests: check_list_task_list.map(({ task_desc = '', data_type, options }) => {
      const listed = FINDINGS[task_desc] ?? NO_FINDING;
      const isLucky = random.percent(60);
      const finding = isLucky || isOrdered(listed, masters, order) ? listed : NO_FINDING;
      const { value, note, picture } = finding;
      return {
        task_desc,
        data_type,
        options,
        value: value ?? (data_type === 'color' ? 'green' : undefined),
        garage_note: note,
        image_url: picture && keepPicture(picture),
        inspection_task_item_map: proposalsOf(finding, masters)?.map((item) => {
          // takes a random value whatever the order contains, so that the data that follows is always the same
          const isApproved = isDecided && isLucky && random.percent(70);
          return { ...item, ...(isDecided && { is_approved: ordered?.has(item.item_id) ?? isApproved }) };
        }),
      };
    }),
  }));
}

/** Adds inspections in every status, and for some orders in progress the inspection that they were created from. */
export function addInspections(call: Call, random: Random, hours: WorkingHours, choice: Choice): void {
  const inspect = (vehicle: Partial<UserCar>, status: string, after: Partial<Inspection>, time = hours.ago(random.number(10, 180) / 100)) =>
    at(time, () => {
      const { user_id: customer_id, user_car_id: vehicle_id, odometer: odometer_reading } = vehicle;
      const inspection_groups = findingsOf(call, random, choice, !!after.status, call.store.get(Order, after.order_id ?? 0));
      const body = { customer_id, vehicle_id, odometer_reading, fuel_tank_value: random.number(1, 8) * 10, status, inspection_groups };
      const { inspection_id } = createInspection({ ...call, body });
      return change(call, Inspection, find(call, Inspection, inspection_id), after);
    });
  const [first, second, third, fourth, fifth, sixth] = random.some(choice.vehicles, 6);
  inspect(sixth!, 'CREATED', { status: 'CANCELLED', cancel_reason: 'Customer changed the plan' });
  for (const vehicle of [fourth!, fifth!]) inspect(vehicle, 'CREATED', { status: 'APPROVED', approved_on: utcNow() });
  for (const vehicle of [second!, third!]) inspect(vehicle, 'CREATED', {});
  inspect(first!, 'DRAFT', {});
  const inWork = call.store.all(Order, { garage_id: call.garage_ids[0], order_status: 'IN_PROGRESS' });
  const proposed = inWork.filter((item) => Object.values(FINDINGS).some((finding) => isOrdered(finding, choice, item)));
  for (const item of proposed.slice(0, 2)) {
    const { order_id, customer_id: user_id, user_car_id, created_at } = item;
    const before = addHours(created_at!, -random.number(10, 20) / 60);
    const inspected = inspect({ user_id, user_car_id }, 'CREATED', { status: 'CONVERTED', order_id }, before);
    const { inspection_id } = inspected;
    const inspected_items = inspectionView(inspected, call)
      .inspection_groups.flatMap(({ inspection_tasks }) => inspection_tasks)
      .flatMap(({ inspection_task_item_maps }) => inspection_task_item_maps.filter(({ approved }) => approved))
      .map(({ item_type, item_id, quantity, estimated_cost }) => ({ inspection_id, item_type, item_id, quantity, estimated_cost }));
    change(call, Order, item, { inspection_id, inspected_items });
  }
}
