import { changedMembers } from '#core/typed/changed-members';
import { followDiscount } from '#rules/money/discount';
import { rateOf } from '#rules/money/line';
import { itemId, typedRate, withRate } from '#rules/orders/cart';
import type { PackageDraft, Row } from './package-form';

/** What was typed for a package, what it was typed over, and what others have stored since. */
type Versions<T> = readonly [typed: T, before: T, stored: T];

export const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

const ofEach = <T, U>([typed, before, stored]: Versions<T>, part: (one: T) => U): Versions<U> => [part(typed), part(before), part(stored)];

/** The rate stands in the record of the row's item, of which the rest may have changed, too. */
function mergedRow<R extends Row>([typed, before, stored]: Versions<R>): R {
  const rate = typedRate(rateOf(typed) === rateOf(before) ? stored : typed);
  return followDiscount(withRate({ ...stored, ...changedMembers(typed, before) }, rate));
}

function mergedRows<R extends Row>(lists: Versions<R[]>): R[] {
  const [typed, , stored] = lists;
  return [...new Set([...stored, ...typed].map(itemId))].flatMap((id) => {
    const rows = ofEach(lists, (list) => list.filter((row) => itemId(row) === id));
    const [own, former, latest] = rows;
    if (isSame(own, former)) return latest;
    // which of several lines of an item became which, nobody can tell
    return rows.every(({ length }) => length === 1) ? [mergedRow(ofEach(rows, ([row]) => row!))] : own;
  });
}

/** The package as others have stored it, but for what was typed here. */
export function mergedDraft(...drafts: Versions<PackageDraft>): PackageDraft {
  const [typed, before, stored] = drafts;
  const own = changedMembers(typed, before);
  const merged = { ...stored, ...own, fields: { ...stored.fields, ...changedMembers(typed.fields, before.fields) } };
  // rates with tax and rates without can't stand side by side
  if (own.services && typed.serviceTaxInclusive === stored.serviceTaxInclusive)
    merged.services = mergedRows(ofEach(drafts, ({ services }) => services));
  else if (own.services) merged.serviceTaxInclusive = typed.serviceTaxInclusive;
  if (own.parts && typed.partTaxInclusive === stored.partTaxInclusive) merged.parts = mergedRows(ofEach(drafts, ({ parts }) => parts));
  else if (own.parts) merged.partTaxInclusive = typed.partTaxInclusive;
  return merged;
}
