import { ContractPackage } from '../contracts';
import { DiscountCode } from '../discount-codes';
import { askForFeedback } from '../engagement';
import { add, change, type Call } from '../engine/call';
import { at, addHours, utcNow } from '../engine/times';
import { book, Expense, Ledger } from '../ledgers';
import { Contract, OutsourcedWork } from '../records/contracts';
import { Review } from '../records/order-view';
import { Order } from '../records/orders';
import { UserCar } from '../records/vehicles';
import { Reminder } from '../reminders';
import { LostSale } from '../stock';
import { movePoints } from '../wallets';
import { pricesIn } from './garages';
import type { WorkingHours } from './hours';
import { ASKING_CUSTOMERS, COMMENTS, OUTSOURCED } from './lists';
import type { Choice, Masters } from './masters';
import { addPackages } from './packages';
import type { Random } from './random';
import { addAppointments, addInspections } from './visits';
import { beginAudit } from './audit';
import { addWorkshop } from './workshop';

const daysFromNow = (days: number) => addHours(utcNow(), 24 * days);

function addReminders(call: Call, random: Random, vehicles: Iterable<UserCar>): void {
  for (const [index, { user_id: customer_id, user_car_id: vehicle_id, odometer = 0 }] of [...vehicles].entries()) {
    const days = index % 4 ? random.number(1, 60) : -random.number(1, 20);
    const next_schedule = `${daysFromNow(days).slice(0, 10)}T11:00:00`;
    const common = { type: 'REMINDER', channels: ['EMAIL', 'SMS'], service_availed: random.percent(20) };
    add(call, Reminder, { ...common, customer_id, vehicle_id, odometer_reading: odometer + 10000, next_schedule });
  }
}

/** Adds reviews of some orders, and requests for a review of some others. Returns the reviewed orders. */
function addReviews(call: Call, random: Random): Order[] {
  const match = { garage_id: call.garage_ids[0], order_type: 'REPAIR_ORDER', order_status: 'COMPLETED' };
  const completed = random.some(call.store.all(Order, match), 40);
  const reviewed = completed.splice(0, Math.ceil(completed.length / 2));
  for (const { order_id, customer_id, completed_at } of reviewed) {
    const rating = random.pick([5, 5, 5, 5, 4, 4, 4, 3, 2]);
    const created_at = addHours(completed_at!, 24 * random.number(0, 1) + random.number(10, 240) / 60);
    add(call, Review, { order_id, customer_id, rating, comments: random.pick(COMMENTS[rating]!), created_at });
  }
  for (const item of completed.slice(0, 5)) at(item.completed_at!, () => askForFeedback(call, item));
  return reviewed;
}

/** Contracts for a year, which include some free work. */
function addContracts(call: Call, { services, parts }: Masters, sales: Order[]): void {
  const [wash, oil] = [
    services.find((service) => service.service_name === 'Vehicle wash')!,
    parts.find((part) => part.part_name === 'Oil filter')!,
  ];
  const offer = change(call, ContractPackage, call.store.all(ContractPackage, { garage_id: call.garage_ids[0] })[0]!, {
    services: [{ id: wash.service_id, item_name: wash.service_name, quantity: 2, discount: 100 }],
    parts: [{ id: oil.part_id, item_name: oil.part_name, quantity: 1, discount: 100 }],
  });
  const {
    id: amc_package_id,
    name: amc_package_name,
    service_id,
    description,
    total_price,
    discount_on_services,
    discount_on_parts,
  } = offer;
  const terms = { description, total_price, discount_on_services, discount_on_parts, services: offer.services, parts: offer.parts };
  for (const { customer_id, user_car_id: vehicle_id, completed_at: purchase_date } of sales) {
    const expiry_date = addHours(purchase_date!, 365 * 24);
    add(call, Contract, { ...terms, amc_package_id, amc_package_name, service_id, customer_id, vehicle_id, purchase_date, expiry_date });
  }
}

function addOutsourcedWork(call: Call, random: Random, { user_car_id }: Order): void {
  const { reg_number } = call.store.get(UserCar, user_car_id!)!;
  OUTSOURCED.forEach((work, index) => {
    const service_date = daysFromNow(-90 * (index + 1)).slice(0, 10);
    add(call, OutsourcedWork, {
      ...work,
      total: pricesIn(call)(work.total),
      reg_number,
      service_date,
      invoice_number: random.code('INV-####'),
    });
  });
}

/** The rent was entered twice, and one of the two expenses was cancelled. */
function addCancelledExpense(call: Call): void {
  const [rent] = call.store.all(Expense, { garage_id: call.garage_ids[0], expense_head: 'RENT' });
  const { amount, vendor_name, expense_date } = rent!;
  add(call, Expense, { expense_head: 'RENT', amount, vendor_name, expense_date, is_deleted: true, updated_at: addHours(expense_date!, 1) });
}

/** Adds opening balances that are large enough for everything that the garage has paid since. */
function addOpeningBalances(call: Call): void {
  for (const ledger_type of ['CASH', 'BANK']) {
    const [existing] = call.store.all(Ledger, { garage_id: call.garage_ids[0], ledger_type });
    const missing = Math.max(0, -(existing?.available_credits ?? 0));
    const details = { comment: 'Opening balance', transaction_date: daysFromNow(-365) };
    book(call, ledger_type, 25_000 + Math.ceil(missing / 5000) * 5000, details);
  }
}

function addLostSales(call: Call, random: Random, hours: WorkingHours, { parts }: Masters): void {
  for (const [index, { part_id, part_name }] of random.some(parts, 4).entries()) {
    const details = { part_id, part_name, customer_name: random.pick(ASKING_CUSTOMERS), mobile_number: random.code('98########') };
    at(hours.ago(5 * index + random.number(110, 190) / 100), () =>
      add(call, LostSale, { ...details, reason: random.pick(['Not Available', 'High Price']) }),
    );
  }
}

/** A code of each type, and an expired one. */
function addCodes(call: Call, { services, parts }: Masters): void {
  const [wash, oil] = [
    services.find((service) => service.service_name === 'Vehicle wash')!,
    parts.find((part) => part.part_name === 'Oil filter')!,
  ];
  const common = { status: true, unlimited: true, life_time: true, valid_from: daysFromNow(-30) };
  const promotion = { ...common, type: 'PROMOTION' };
  const price = pricesIn(call);
  const codes = [
    { ...common, type: 'COUPON', discount_code: 'WELCOME10', discount_type: 'PERCENTAGE', discount_value: 10 },
    {
      ...common,
      type: 'COUPON',
      discount_code: `FESTIVE${price(500)}`,
      discount_type: 'AMOUNT',
      discount_value: price(500),
      minimum_order_amount: price(5000),
    },
    {
      ...common,
      type: 'COUPON',
      discount_code: `WASH${price(100)}`,
      description: 'For a vehicle wash',
      discount_type: 'AMOUNT',
      discount_value: price(100),
      applicable_for: 'SERVICE',
      services_list: [wash.service_id],
    },
    {
      ...promotion,
      discount_code: 'SUMMER15',
      promotion_name: 'Summer',
      description: `At most ${price(300)} off`,
      discount_type: 'PERCENTAGE',
      discount_value: 15,
      max_discount: price(300),
    },
    {
      ...promotion,
      discount_code: 'CLEANOIL',
      promotion_name: 'Clean oil',
      description: 'Two washes and an oil filter free',
      promotion_rule: {
        buy_type: 'SERVICE',
        buy_item_number: wash.service_number,
        buy_quantity: 2,
        get_type: 'PART',
        get_item_number: oil.part_number,
        get_quantity: 1,
        discount: 100,
      },
    },
    {
      ...common,
      type: 'LOYALTY',
      discount_code: 'THANKS5',
      promotion_name: 'Thank you',
      is_discount_in_loyalty: true,
      loyalty_discount_type: 'PERCENTAGE',
      loyalty_discount_value: 5,
      loyalty_validity: 90,
      max_cashback: price(200),
    },
    {
      ...promotion,
      life_time: false,
      valid_till: daysFromNow(-1),
      discount_code: 'MONSOON20',
      discount_type: 'PERCENTAGE',
      discount_value: 20,
    },
  ];
  for (const code of codes) add(call, DiscountCode, code);
}

/** Adds what doesn't belong to the daily work on orders, such as reminders, contracts and discount codes. */
export function addTheRest(call: Call, random: Random, hours: WorkingHours, choice: Choice): void {
  const some = () => random.some(choice.vehicles, Math.ceil(choice.vehicles.length / 5));
  addPackages(call, choice);
  addAppointments(call, { ...choice, vehicles: some() });
  addInspections(call, random, hours, choice);
  // a few regular customers have points, contracts, outsourced work and reminders
  const regular = addReviews(call, random).slice(0, 5);
  for (const item of regular) movePoints(call, item, random.number(5, 40) * 10);
  addContracts(call, choice, regular.slice(0, 3));
  for (const item of regular) addOutsourcedWork(call, random, item);
  const regularVehicles = new Set(regular.map(({ user_car_id }) => user_car_id));
  addReminders(call, random, new Set([...choice.vehicles.filter(({ user_car_id }) => regularVehicles.has(user_car_id)), ...some()]));
  addCancelledExpense(call);
  addOpeningBalances(call);
  addLostSales(call, random, hours, choice);
  addCodes(call, choice);
  addWorkshop(call, random, hours);
  beginAudit(call, random);
}
