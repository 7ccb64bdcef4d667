import type { ServicePackage } from '#backend/packages';
import { discountByPercent } from '#rules/money/discount';
import { rateOf, rowAmounts, type RateTerms } from '#rules/money/line';
import { round, toNumber, type Amount } from '#rules/money/rounding';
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
export function orderRowsOfPackage(known: PackageLines & Pick<ServicePackage, 'mrp'>, terms: RateTerms) {
  const { services, parts } = rowsOfPackage(known, terms);
  const sum = [...services, ...parts].reduce((total, row) => total + rowAmounts(row, terms).total, 0);
  const price = known.mrp ?? sum;
  const left = sum - price < HALF_A_CENT ? 1 : Math.max(0, price) / sum;
  const ordered = <R extends Row>(row: R): R => {
    const lowered = left < 1 ? discountByPercent(row, 100 - (100 - toNumber(row.discount)) * left) : row;
    return { ...lowered, by_package: toNumber(lowered.discount) };
  };
  return { services: services.map(ordered), parts: parts.map(ordered) };
}

const quantityOf = (row: Row) => toNumber(row.quantity);
/** Whether two rows are taxed alike. A row from the catalogue gets its tax category only once the garage's ones are known. */
const isSameTax = ({ tax_category: one }: Row, { tax_category: other }: Row) => !one || !other || taxRateOf(one) === taxRateOf(other);
const isSamePrice = (one: Row, other: Row) => rateOf(one) === rateOf(other) && isSameTax(one, other);

/** The row with so many more or fewer pieces, which bring or take the discounts of another row. */
function withPieces<R extends Row>(row: R, pieces: number, other: Row): R {
  const quantity = round(quantityOf(row) + pieces, 6);
  const joined = (own: Amount, others: Amount) => {
    const percent = (quantityOf(row) * toNumber(own) + pieces * toNumber(others)) / quantity;
    return Math.min(100, Math.max(0, round(percent, 10)));
  };
  return {
    ...discountByPercent({ ...row, quantity }, joined(row.discount, other.discount)),
    by_package: joined(row.by_package, other.by_package),
  };
}

/** A package's row with what was taken off all rows of its kind since, as the row that holds its pieces has it. */
function discountedAs<R extends Row>(row: R, { discount, by_package }: Row): R {
  const [costs, packed] = [100 - toNumber(discount), 100 - toNumber(by_package)];
  return by_package === undefined || !packed ? row : discountByPercent(row, 100 - ((100 - toNumber(row.discount)) * costs) / packed);
}

function put<R extends Row>(cart: readonly R[], added: readonly R[], isAlike: (one: Row, other: Row) => boolean): R[] {
  const rows = [...cart];
  for (const row of added) {
    const at = rows.findIndex((one) => itemId(one) === itemId(row) && isAlike(one, row));
    const there = rows[at];
    if (!there) rows.push(row);
    else {
      const tax_category = there.tax_category ?? row.tax_category;
      rows[at] = withPieces({ ...there, tax_category }, quantityOf(row), row);
    }
  }
  return rows;
}

/** Puts a package's rows into a cart: an item that is there at the same price already gets more pieces, and the sum stays the same. */
export const putIntoCart = <R extends Row>(cart: readonly R[], added: readonly R[]): R[] => put(cart, added, isSamePrice);

/** One row for each item, at the price that it has first. */
export const oneRowEach = <R extends Row>(rows: readonly R[]): R[] => put([], rows, () => true);

/** Takes a package's pieces out again. A row that was priced anew meanwhile keeps its price for what is left of it. */
export function takeFromCart<R extends Row>(cart: readonly R[], taken: readonly R[]): R[] {
  let rows = [...cart];
  for (const row of taken) {
    let pieces = quantityOf(row);
    const holders = rows.filter((one) => itemId(one) === itemId(row));
    for (const holder of holders.sort((one, other) => Number(isSamePrice(other, row)) - Number(isSamePrice(one, row)))) {
      if (!pieces) break;
      const out = Math.min(pieces, quantityOf(holder));
      pieces -= out;
      const left =
        out < quantityOf(holder) ? [withPieces(holder, -out, isSamePrice(holder, row) ? discountedAs(row, holder) : holder)] : [];
      rows = rows.flatMap((one) => (one === holder ? left : [one]));
    }
  }
  return rows;
}
