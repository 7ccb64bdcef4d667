import { appointment } from '../appointments';
import { bay } from '../bays';
import { partView, serviceView } from '../catalogue';
import { discountCode } from '../discount-codes';
import { answerFeedback } from '../engagement';
import { add, type Call } from '../engine/call';
import { at, later, utcNow } from '../engine/times';
import { createExpense } from '../ledgers';
import { order } from '../order-record';
import { packageType, servicePackage } from '../packages';
import { reminder } from '../reminders';
import type { UserCar } from '../vehicles';
import { vendor } from '../vendors';
import { FEEDBACK, REQUESTS, VENDORS } from './lists';
import type { Masters } from './masters';
import type { Chance } from './random';

/** What goes on around the orders of a garage. */
export function addTheRest(call: Call, luck: Chance, choice: Masters & { vehicles: UserCar[] }): void {
  const vehicles = luck.some(choice.vehicles, Math.ceil(choice.vehicles.length / 6));
  addPackages(call, choice);
  addAppointments(call, luck, vehicles);
  addReminders(call, luck, vehicles);
  addReviews(call, luck);
  addExpenses(call, luck);
  for (const name of ['Bay 1', 'Bay 2', 'Two-post lift', 'Wheel alignment']) add(call, bay, { name, status: true, busy: false });
  const code = { type: 'COUPON', status: true, unlimited: true, discount_type: 'PERCENTAGE', valid_from: later(utcNow(), -24 * 30) };
  add(call, discountCode, { ...code, discount_code: 'WELCOME10', description: '10 % off the first visit', discount_value: 10 });
  add(call, discountCode, { ...code, discount_code: 'FESTIVE500', discount_type: 'AMOUNT', discount_value: 500, minimum_order_amount: 5000 });
}
