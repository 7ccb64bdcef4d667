import type { ServicePackage } from '#backend/packages';
import { discountByPercent, followDiscount } from '#rules/money/discount';
import { rateOf, rowAmounts, type RateTerms } from '#rules/money/line';
import { round, toNumber } from '#rules/money/rounding';
import { taxRateOf } from '#rules/money/tax';
import { itemId, type PartLineItem, rowsFromLines, type ServiceLineItem } from '#rules/orders/cart';

type Row = ServiceLineItem | PartLineItem;
/** The content of a package. Packages from other sources may lack services or parts. */
export type PackageLines = Partial<Pick<ServicePackage, 'services_json' | 'parts_json'>>;

/** The lines of a package as rows, with the discounts of the individual lines. */
export const rowsOfPackage = ({ services_json, parts_json }: PackageLines, terms: RateTerms) =>
  rowsFromLines({ services_break_up: services_json, parts_break_up: parts_json }, terms);

/** From this difference on, two amounts differ by a cent. */
const HALF_A_CENT = 0.005;

/**
 * The rows that a package adds to an order with these terms. If the package costs less than the sum of its lines, each line gets the same
 * discount on top, so that the total is the price of the package.
 */
export function orderRowsOfPackage(servicePackage: PackageLines & Pick<ServicePackage, 'mrp'>, terms: RateTerms) {
  const { services, parts } = rowsOfPackage(servicePackage, terms);
  const sum = [...services, ...parts].reduce((total, row) => total + rowAmounts(row, terms).total, 0);
  const price = servicePackage.mrp ?? sum;
  const priceFactor = sum - price < HALF_A_CENT ? 1 : Math.max(0, price) / sum;
  const toOrderRow = <R extends Row>(row: R): R => {
    const lowered = priceFactor < 1 ? discountByPercent(row, round(100 - (100 - toNumber(row.discount)) * priceFactor, 8)) : row;
    return { ...lowered, by_package: toNumber(lowered.discount) };
  };
  return { services: services.map(toOrderRow), parts: parts.map(toOrderRow) };
}

const quantityOf = (row: Row) => toNumber(row.quantity);
/**
 * Whether two rows have the same tax rate. Rows from the catalogue have no tax category until the garage's categories are loaded, so a
 * missing one counts as the same.
 */
const isSameTax = ({ tax_category: tax }: Row, { tax_category: other }: Row) => !tax || !other || taxRateOf(tax) === taxRateOf(other);
const isSamePrice = (row: Row, other: Row) => rateOf(row) === rateOf(other) && isSameTax(row, other);
const isSameDiscount = (row: Row, other: Row) =>
  toNumber(row.discount) === toNumber(other.discount) && toNumber(row.by_package) === toNumber(other.by_package);

const isPacked = ({ by_package }: Row) => by_package !== undefined;

const withPieces = <R extends Row>(row: R, pieces: number): R => followDiscount({ ...row, quantity: round(quantityOf(row) + pieces, 6) });

/**
 * Adds rows to a cart. They are merged with existing rows of the same item only if they cost the same, so that they can be removed again.
 * Rows whose work is done aren't changed, because technicians wouldn't notice that there is more to do.
 */
export function putIntoCart<R extends Row>(cart: readonly R[], added: readonly R[]): R[] {
  const rows = [...cart];
  for (const row of added) {
    const at = rows.findIndex((item) => itemId(item) === itemId(row) && isSamePrice(item, row) && isSameDiscount(item, row) && !item.done);
    const existing = rows[at];
    if (!existing) rows.push(row);
    else {
      const { tax_category = row.tax_category, by_package = row.by_package } = existing;
      rows[at] = withPieces({ ...existing, tax_category, by_package }, quantityOf(row));
    }
  }
  return rows;
}

interface Staying<R extends Row> {
  /** Rows that keep their quantity nevertheless. */
  stays?: (row: R) => boolean;
  /** The rows of the packages that stay in the cart. */
  kept?: readonly R[];
}

/**
 * Removes rows from a cart, for example those of a package, even if the user has changed their price since. If the user has already removed
 * them, the same item stays if the customer has chosen it separately or if it belongs to another package.
 */
export function takeFromCart<R extends Row>(
  cart: readonly R[],
  removed: readonly R[],
  { stays = () => false, kept = [] }: Staying<R> = {},
): R[] {
  let rows = [...cart];
  // older orders don't contain which rows belong to a package
  const isUnknown = !cart.some(isPacked);
  const isInKeptPackage = (cartRow: R) => kept.some((row) => itemId(row) === itemId(cartRow) && row.by_package === cartRow.by_package);
  const mayContain = (cartRow: R, row: R) => {
    if (itemId(cartRow) !== itemId(row)) return false;
    if (isPacked(row) && !isPacked(cartRow)) return isUnknown && !!cartRow.is_sold;
    return cartRow.by_package === row.by_package || !isInKeptPackage(cartRow);
  };
  for (const row of removed) {
    let pieces = quantityOf(row);
    const similarity = (cartRow: Row) =>
      4 * Number(isPacked(cartRow) === isPacked(row)) +
      2 * Number(cartRow.by_package === row.by_package) +
      Number(isSamePrice(cartRow, row));
    // among rows that can't be distinguished, the last one is removed first
    const candidates = rows.filter((item) => mayContain(item, row)).reverse();
    for (const candidate of candidates.sort((item, other) => similarity(other) - similarity(item))) {
      const removedPieces = Math.min(pieces, quantityOf(candidate));
      pieces -= removedPieces;
      const rest = removedPieces < quantityOf(candidate) ? [withPieces(candidate, -removedPieces)] : [];
      if (removedPieces && !stays(candidate)) rows = rows.flatMap((item) => (item === candidate ? rest : [item]));
    }
  }
  return rows;
}
