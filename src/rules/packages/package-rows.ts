import type { ServicePackage } from '#backend/packages';
import { discountByPercent, followDiscount } from '#rules/money/discount';
import { rateOf, rowAmounts, type RateTerms } from '#rules/money/line';
import { round, toNumber } from '#rules/money/rounding';
import { taxRateOf } from '#rules/money/tax';
import { itemId, type PartLineItem, rowsFromLines, type ServiceLineItem } from '#rules/orders/cart';

type Row = ServiceLineItem | PartLineItem;
/** What a package holds; a package from elsewhere may lack either kind. */
export type PackageLines = Partial<Pick<ServicePackage, 'services_json' | 'parts_json'>>;

/** The package's lines as rows, with the discounts that stand at the lines themselves. */
export const rowsOfPackage = ({ services_json, parts_json }: PackageLines, terms: RateTerms) =>
  rowsFromLines({ services_break_up: services_json, parts_break_up: parts_json }, terms);

/** Above this two amounts differ by a cent. */
const HALF_A_CENT = 0.005;

/**
 * The rows that a package brings into an order with these terms.
 * What its price is below the sum of its lines comes off each of them alike, so that they cost together what its card says.
 */
export function orderRowsOfPackage(existing: PackageLines & Pick<ServicePackage, 'mrp'>, terms: RateTerms) {
  const { services, parts } = rowsOfPackage(existing, terms);
  const sum = [...services, ...parts].reduce((total, row) => total + rowAmounts(row, terms).total, 0);
  const price = existing.mrp ?? sum;
  const left = sum - price < HALF_A_CENT ? 1 : Math.max(0, price) / sum;
  const ordered = <R extends Row>(row: R): R => {
    const lowered = left < 1 ? discountByPercent(row, round(100 - (100 - toNumber(row.discount)) * left, 8)) : row;
    return { ...lowered, by_package: toNumber(lowered.discount) };
  };
  return { services: services.map(ordered), parts: parts.map(ordered) };
}

const quantityOf = (row: Row) => toNumber(row.quantity);
/** Whether two rows are taxed alike. A row from the catalogue gets its tax category only once the garage's ones are known. */
const isSameTax = ({ tax_category: one }: Row, { tax_category: other }: Row) => !one || !other || taxRateOf(one) === taxRateOf(other);
const isSamePrice = (row: Row, other: Row) => rateOf(row) === rateOf(other) && isSameTax(row, other);
const isSameDiscount = (row: Row, other: Row) =>
  toNumber(row.discount) === toNumber(other.discount) && toNumber(row.by_package) === toNumber(other.by_package);

const isPacked = ({ by_package }: Row) => by_package !== undefined;

const withPieces = <R extends Row>(row: R, pieces: number): R => followDiscount({ ...row, quantity: round(quantityOf(row) + pieces, 6) });

/**
 * Puts rows into a cart. Pieces join a row of their item only if they cost the same, so that they can be taken out again, and never one
 * whose work is done: technicians wouldn't see that there is more to do.
 */
export function putIntoCart<R extends Row>(cart: readonly R[], added: readonly R[]): R[] {
  const rows = [...cart];
  for (const row of added) {
    const at = rows.findIndex((item) => itemId(item) === itemId(row) && isSamePrice(item, row) && isSameDiscount(item, row) && !item.done);
    const there = rows[at];
    if (!there) rows.push(row);
    else {
      const { tax_category = row.tax_category, by_package = row.by_package } = there;
      rows[at] = withPieces({ ...there, tax_category, by_package }, quantityOf(row));
    }
  }
  return rows;
}

interface Staying<R extends Row> {
  /** Rows that keep their pieces all the same. */
  stays?: (row: R) => boolean;
  /** What the packages that stay have brought. */
  kept?: readonly R[];
}

/**
 * Takes rows out of a cart again: a package takes those that it brought, also where a user has changed their price since. Where a user has
 * removed them already, the same item of the customer's own choice stays, and so does that of another package.
 */
export function takeFromCart<R extends Row>(
  cart: readonly R[],
  taken: readonly R[],
  { stays = () => false, kept = [] }: Staying<R> = {},
): R[] {
  let rows = [...cart];
  // older orders don't tell which rows came with a package
  const isUntold = !cart.some(isPacked);
  const isOfOther = (one: R) => kept.some((row) => itemId(row) === itemId(one) && row.by_package === one.by_package);
  const mayHold = (one: R, row: R) => {
    if (itemId(one) !== itemId(row)) return false;
    if (isPacked(row) && !isPacked(one)) return isUntold && !!one.is_sold;
    return one.by_package === row.by_package || !isOfOther(one);
  };
  for (const row of taken) {
    let pieces = quantityOf(row);
    const likeness = (one: Row) =>
      4 * Number(isPacked(one) === isPacked(row)) + 2 * Number(one.by_package === row.by_package) + Number(isSamePrice(one, row));
    // where nothing tells them apart, the one that came last goes first
    const holders = rows.filter((item) => mayHold(item, row)).reverse();
    for (const holder of holders.sort((item, other) => likeness(other) - likeness(item))) {
      const out = Math.min(pieces, quantityOf(holder));
      pieces -= out;
      const left = out < quantityOf(holder) ? [withPieces(holder, -out)] : [];
      if (out && !stays(holder)) rows = rows.flatMap((item) => (item === holder ? left : [item]));
    }
  }
  return rows;
}
