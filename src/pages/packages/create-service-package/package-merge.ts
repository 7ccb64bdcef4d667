import { changedMembers } from '#core/typed/changed-members';
import { conflicting } from '#core/typed/conflicts';
import { picked } from '#core/typed/edited-lists';
import { followDiscount } from '#rules/money/discount';
import { rateOf } from '#rules/money/line';
import { itemId, typedRate, withRate } from '#rules/orders/cart';
import { joinedFitment } from '#rules/vehicles/fitment';
import type { PackageFitment } from './package-fitment';
import type { Fields, PackageDraft, Row } from './package-form';

/** What was typed for a package, what it was typed over, and what others have stored since. */
type Versions<T> = readonly [typed: T, before: T, stored: T];

export const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other);

const ofEach = <T, U>([typed, before, stored]: Versions<T>, part: (one: T) => U): Versions<U> => [part(typed), part(before), part(stored)];

/**
 * The rate stands in the record of the row's item, of which the rest may have changed, too. Whoever only switched the tax in all rates has
 * typed none: `shown` still has it.
 */
function mergedRow<R extends Row>([typed, before, stored]: Versions<R>, shown: R): R {
  const isTyped = rateOf(typed) !== rateOf(shown) || rateOf(stored) === rateOf(before);
  const rate = typedRate(isTyped && rateOf(typed) !== rateOf(before) ? typed : stored);
  return followDiscount(withRate({ ...stored, ...changedMembers(typed, before) }, rate));
}

/** `shown`: the rows as they were before somebody typed here, with the rates that they had on the screen. */
function mergedRows<R extends Row>(lists: Versions<R[]>, shown: R[]): R[] {
  const [typed, , stored] = lists;
  return [...new Set([...stored, ...typed].map(itemId))].flatMap((id) => {
    const rows = ofEach(lists, (list) => list.filter((row) => itemId(row) === id));
    const [own, previous, latest] = rows;
    if (isSame(own, previous)) return latest;
    const onScreen = shown.filter((row) => itemId(row) === id);
    if (rows.every(({ length }) => length === 1))
      return [
        mergedRow(
          ofEach(rows, ([row]) => row!),
          onScreen[0]!,
        ),
      ];
    // which of several lines of an item became which, nobody can tell
    const isTyped = !isSame(own, onScreen);
    return isTyped || isSame(latest, previous) ? own : latest;
  });
}

/** Chosen brands and models stand side by side. A class or all vehicles can't be joined with them. */
function mergedFitment([typed, before, stored]: Versions<PackageFitment>, sent = before): PackageFitment | undefined {
  if (typed.scope !== 'CHOSEN' || stored.scope !== 'CHOSEN') return undefined;
  const [previous, tried] = [before, sent].map((packageFitment) =>
    packageFitment.scope === 'CHOSEN' ? packageFitment.choice : { brandIds: [], models: [] },
  );
  return { scope: 'CHOSEN', choice: joinedFitment(typed.choice, stored.choice, previous!, tried) };
}

/**
 * The fields as others have stored them, but for what was typed here. `theirs`: what takes the place of a change of theirs. `sent`: what may be
 * stored of this form itself, since no answer came.
 */
export function mergedFields(versions: Versions<Fields>, sent?: Fields): { fields: Fields; theirs: Partial<Fields> } {
  const [typed, before, stored] = versions;
  // the former value, typed again, corrects what may be stored by now
  const own = { ...changedMembers(typed, before), ...(sent && changedMembers(typed, sent)) };
  const fitment =
    own.fitment &&
    mergedFitment(
      ofEach(versions, (fields) => fields.fitment),
      sent?.fitment,
    );
  const { fitment: vehicles, ...theirs } = conflicting(picked(before, Object.keys(own) as (keyof Fields)[]), stored, typed, sent);
  return {
    fields: { ...stored, ...own, ...(fitment && { fitment }) },
    theirs: vehicles && !fitment ? { ...theirs, fitment: vehicles } : theirs,
  };
}

/**
 * The package as others have stored it, but for what was typed here. `items`: the rows of all three with their rates as they are entered here,
 * since a rate with tax and one without can be the same price.
 */
export function mergedDraft(
  [typed, before, stored]: Versions<PackageDraft>,
  items: Versions<Pick<PackageDraft, 'services' | 'parts'>>,
  fields: Fields,
): PackageDraft {
  const own = changedMembers(typed, before);
  const merged = { ...stored, ...own, fields };
  const isServiceSwitched = own.serviceTaxInclusive !== undefined;
  if (own.services || isServiceSwitched)
    merged.services = mergedRows(
      ofEach(items, ({ services }) => services),
      (isServiceSwitched ? before : items[1]).services,
    );
  const isPartSwitched = own.partTaxInclusive !== undefined;
  if (own.parts || isPartSwitched)
    merged.parts = mergedRows(
      ofEach(items, ({ parts }) => parts),
      (isPartSwitched ? before : items[1]).parts,
    );
  return merged;
}
