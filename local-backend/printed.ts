import { apportion, formatAmount, formatExact, printedRate } from '#rules/money/rounding';
import { garageOf, zoneOf, type Call } from './engine/call';
import type { Column, Section } from './engine/pdf-table';
import { utcToLocal } from './engine/times';
import { sum } from './money';
import { customer } from './records/customers';
import { userCar } from './records/vehicles';

interface About {
  /** In UTC. */
  date?: string;
  customer_id?: number;
  user_car_id?: number;
}

/** With what a document begins: whose it is, of which day, for whom and on what vehicle. */
export function letterhead(call: Call, { date, customer_id, user_car_id }: About): string[] {
  const { garage_name, address, mobile_number, email, tax_number } = garageOf(call);
  const owner = customer_id && call.store.get(customer, customer_id);
  const car = user_car_id && call.store.get(userCar, user_car_id);
  return [
    garage_name,
    address,
    mobile_number && `Phone ${mobile_number}`,
    email && `E-mail ${email}`,
    tax_number && `Tax number ${tax_number}`,
    date && `Date ${utcToLocal(date, zoneOf(call)).slice(0, 16).replace('T', ' ')}`,
    owner && `Customer ${owner.display_name}`,
    // the number has a line of its own: a name that is read from the right would pull it to its left
    owner && owner.mobile_number && `Customer's phone ${owner.mobile_number}`,
    car && `Vehicle ${car.display_name}, ${car.reg_number}`,
  ].filter((line): line is string => !!line);
}

/** Texts come first, then figures. */
export const columns = (texts: string[], figures: string[]): Column[] => [
  ...texts.map((name) => ({ name, isFigure: false })),
  ...figures.map((name) => ({ name, isFigure: true })),
];

export type Sum = [name: string, amount: number | undefined];
const sumRow = ([name, amount]: Sum) => ['', name, formatAmount(amount ?? 0)];
/** Names with their amounts at the right, as they stand below a table. The total stands out. */
export const sums = (total: Sum, before: Sum[] = []): Section => ({
  columns: columns(['', ''], ['']),
  rows: before.map(sumRow),
  total: sumRow(total),
});

interface Bought {
  name?: string;
  quantity?: number;
  /** The price of one piece. */
  price?: number;
}
export const costOf = (items: Bought[]) => sum(items.map(({ quantity = 0, price = 0 }) => quantity * price));

/** Parts between the garage and a vendor. The amounts add up to what all of them cost. */
export function boughtItems(items: Bought[], cost = costOf(items)): Section {
  const amounts = apportion(
    cost,
    items.map((item) => costOf([item])),
  );
  return {
    columns: columns(['Part'], ['Qty', 'Rate', 'Amount']),
    rows: items.map(({ name = '', quantity = 0, price = 0 }, index) => [
      name,
      formatExact(quantity),
      printedRate(price),
      formatAmount(amounts[index]),
    ]),
  };
}

// codes whose own words wouldn't tell what they mean
const NAMES: Record<string, string | undefined> = { CREDIT_POINT: 'Vendor credit' };

/** "DEBIT_CARD" as "Debit card". "UPI" stays, and so does what isn't a code. */
export const inWords = (codes = '') =>
  codes
    .split(',')
    .map((code) => NAMES[code] ?? (/^[A-Z][A-Z_ ]{3,}$/.test(code) ? code[0] + code.slice(1).toLowerCase().replaceAll('_', ' ') : code))
    .join(', ');
