import { add, zoneOf, type Call } from '../engine/call';
import { addHours, localToUtc, utcNow, utcToLocal } from '../engine/times';
import { Expense, payUpTo } from '../ledgers';
import { pricesIn } from './garages';
import type { Event } from './hours';
import { COSTS, type Cost } from './lists';
import { createRandom } from './random';

const DAYS = 40;

/** What the garage pays for besides parts, such as the rent. Each cost has its days of the month. */
export function costEvents(call: Call, daily: number): Event[] {
  const random = createRandom(daily);
  const zone = zoneOf(call);
  const now = utcNow();
  const spend = ({ expense_head, vendor_name, baseAmount, varies, payment_mode, daysToPay = 0 }: Cost, day: string): Event[] => {
    const amount = pricesIn(call)(Math.round((baseAmount * daily * (varies ? random.number(85, 115) : 100)) / 1000) * 10);
    const expense_date = addHours(localToUtc(`${day}T09:30:00`, zone), random.number(0, 480) / 60);
    const bill = { expense_head, vendor_name, amount, expense_date };
    const pay = () => {
      const [stored] = call.store.all(Expense, { garage_id: call.garage_ids[0], expense_head, expense_date });
      payUpTo(call, stored!, { paid_amount: amount, payment_mode });
    };
    return [
      [expense_date, () => add(call, Expense, bill)],
      [addHours(expense_date, 24 * daysToPay), pay],
    ];
  };
  const days = Array.from({ length: DAYS }, (_, index) => utcToLocal(addHours(now, 24 * (index - DAYS + 1)), zone).slice(0, 10));
  const isDue = ({ days: dates }: Cost, day: string) =>
    dates.includes(Number(day.slice(8))) || (dates.includes(-1) && addHours(`${day}T12:00:00`, 24).slice(8, 10) === '01');
  return days
    .flatMap((day) => COSTS.filter((cost) => isDue(cost, day)).flatMap((cost) => spend(cost, day)))
    .filter(([time]) => time <= now);
}
