import { bay } from '../bays';
import { discountCode } from '../discount-codes';
import { add, type Call } from '../engine/call';
import { at, later, utcNow } from '../engine/times';
import { expense, payUpTo } from '../ledgers';
import { sum } from '../money';
import { packageType, servicePackage } from '../packages';
import { appointment } from '../records/appointments';
import { review } from '../records/order-view';
import { order } from '../records/orders';
import type { UserCar } from '../records/vehicles';
import { vendor } from '../records/vendors';
import { reminder } from '../reminders';
import { COMMENTS, PACKAGES, REQUESTS, VENDORS } from './lists';
import type { Masters } from './masters';
import type { Chance } from './random';

const daysFromNow = (days: number) => later(utcNow(), 24 * days);

function addPackages(call: Call, luck: Chance, { services, parts, taxes }: Masters): void {
  const [type] = call.store.all(packageType, { garage_id: call.garage_ids[0] });
  const known = { package_type: String(type?.category_code), active: true, generic: true, publish: true };
  const line = (price: number) => ({ quantity: 1, unit_price: price, price, tax_category: taxes.at(-1) });
  for (const [service_package_name, discount] of Object.entries(PACKAGES)) {
    const services_json = luck
      .some(services, 3)
      .map(({ service_id, service_name, price = 0 }) => ({ service_id, service_name, ...line(price) }));
    const parts_json = luck.some(parts, 2).map(({ part_id, part_name, mrp = 0 }) => ({ part_id, part_name, ...line(mrp) }));
    const mrp = Math.round(sum([...services_json, ...parts_json].map(({ price }) => price)) * (1 - discount / 100));
    add(call, servicePackage, servicePackage.read({ ...known, service_package_name, services_json, parts_json, discount, mrp }));
  }
}

function addAppointments(call: Call, luck: Chance, vehicles: UserCar[]): void {
  for (const { user_id: customer_id, user_car_id: vehicle_id } of vehicles) {
    const day = daysFromNow(luck.number(-10, 20));
    const appointment_status = luck.pick(day > utcNow() ? ['SCHEDULED', 'CONFIRMED', 'CONFIRMED'] : ['CONFIRMED', 'CANCELLED']);
    // working hours in India and in Arabia
    const scheduled_date = `${day.slice(0, 10)}T0${luck.number(5, 9)}:30:00`;
    add(call, appointment, { customer_id, vehicle_id, scheduled_date, appointment_status, comment: luck.pick(REQUESTS) });
  }
}

function addReminders(call: Call, luck: Chance, vehicles: UserCar[]): void {
  for (const { user_id: customer_id, user_car_id: vehicle_id, odometer = 0 } of vehicles) {
    const next_schedule = `${daysFromNow(luck.number(-30, 150)).slice(0, 10)}T11:00:00`;
    const known = { type: 'REMINDER', channels: ['EMAIL', 'SMS'], service_availed: luck.percent(20) };
    add(call, reminder, { ...known, customer_id, vehicle_id, odometer_reading: odometer + 10000, next_schedule });
  }
}

function addReviews(call: Call, luck: Chance): void {
  const completed = call.store.all(order, { garage_id: call.garage_ids[0], order_status: 'COMPLETED' });
  for (const { order_id, customer_id, completed_at: created_at } of luck.some(completed, Math.ceil(completed.length / 4)))
    add(call, review, { order_id, customer_id, rating: luck.pick([5, 5, 5, 4, 4, 3, 2]), comments: luck.pick(COMMENTS), created_at });
}

/** What the garage bought in the last weeks, some of it still to be paid. */
function addExpenses(call: Call, luck: Chance): void {
  const vendors = VENDORS.map((vendor_name) => add(call, vendor, { vendor_name, phone: luck.code('98########') }));
  for (let day = -60; day < 0; day += 4)
    at(daysFromNow(day), () => {
      const { garage_vendor_id, vendor_name } = luck.pick(vendors);
      const amount = luck.number(5, 90) * 100;
      const expense_head = luck.pick(['PART PURCHASE', 'RENT', 'ELECTRICITY', 'TEA AND SNACKS']);
      const bought = add(call, expense, { expense_head, amount, garage_vendor_id, vendor_name, expense_date: utcNow() });
      payUpTo(call, bought, {
        paid_amount: luck.pick([0, amount / 2, amount, amount]),
        payment_mode: luck.pick(['CASH', 'BANK_TRANSFER']),
      });
    });
}

function addCodes(call: Call): void {
  const known = { type: 'COUPON', status: true, unlimited: true, valid_from: daysFromNow(-30) };
  add(call, discountCode, { ...known, discount_code: 'WELCOME10', discount_type: 'PERCENTAGE', discount_value: 10 });
  add(call, discountCode, {
    ...known,
    discount_code: 'FESTIVE500',
    discount_type: 'AMOUNT',
    discount_value: 500,
    minimum_order_amount: 5000,
  });
}

/** What goes on around the orders of a garage. */
export function addTheRest(call: Call, luck: Chance, choice: Masters & { vehicles: UserCar[] }): void {
  const some = () => luck.some(choice.vehicles, Math.ceil(choice.vehicles.length / 5));
  addPackages(call, luck, choice);
  addAppointments(call, luck, some());
  addReminders(call, luck, some());
  addReviews(call, luck);
  addExpenses(call, luck);
  addCodes(call);
  for (const name of ['Bay 1', 'Bay 2', 'Two-post lift', 'Wheel alignment']) add(call, bay, { name, status: true, busy: false });
}
