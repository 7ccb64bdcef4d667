import { changedMembers } from '#core/typed/changed-members';
import { conflicting } from '#core/typed/conflicts';
import { pick } from '#core/typed/edited-lists';
import { followDiscount } from '#rules/money/discount';
import { rateOf } from '#rules/money/line';
import { itemId, typedRate, withRate } from '#rules/orders/cart';
import { mergeFitments } from '#rules/vehicles/fitment';
import type { PackageFitment } from './package-fitment';
import type { Fields, PackageDraft, Row } from './package-form';

/** What the user has typed, the version that it is based on, and what is stored now. */
type Versions<T> = readonly [typed: T, before: T, stored: T];

export const isSame = (value: unknown, other: unknown) => JSON.stringify(value) === JSON.stringify(other);

const mapVersions = <T, U>([typed, before, stored]: Versions<T>, part: (version: T) => U): Versions<U> => [
  part(typed),
  part(before),
  part(stored),
];

/**
 * Merges a row. The rate is a member of the row's item, whose other members may have changed, too. If the user has only changed the tax
 * setting, the rate is the same as in `shown` and doesn't count as typed.
 */
function mergeRow<R extends Row>([typed, before, stored]: Versions<R>, shown: R): R {
  const isTyped = rateOf(typed) !== rateOf(shown) || rateOf(stored) === rateOf(before);
  const rate = typedRate(isTyped && rateOf(typed) !== rateOf(before) ? typed : stored);
  return followDiscount(withRate({ ...stored, ...changedMembers(typed, before) }, rate));
}

/** `shown` are the rows before the user's changes, with the rates that were on the screen. */
function mergeRows<R extends Row>(lists: Versions<R[]>, shown: R[]): R[] {
  const [typed, , stored] = lists;
  return [...new Set([...stored, ...typed].map(itemId))].flatMap((id) => {
    const rows = mapVersions(lists, (list) => list.filter((row) => itemId(row) === id));
    const [mine, previous, latest] = rows;
    if (isSame(mine, previous)) return latest;
    const onScreen = shown.filter((row) => itemId(row) === id);
    if (rows.every(({ length }) => length === 1))
      return [
        mergeRow(
          mapVersions(rows, ([row]) => row!),
          onScreen[0]!,
        ),
      ];
    // with several lines of one item, it is unclear which line became which, so one version is taken as a whole
    const isTyped = !isSame(mine, onScreen);
    return isTyped || isSame(latest, previous) ? mine : latest;
  });
}

/** Merges the chosen brands and models. Returns undefined if a user has chosen a class or all vehicles, because these can't be merged. */
function mergeFitment([typed, before, stored]: Versions<PackageFitment>, sent = before): PackageFitment | undefined {
  if (typed.scope !== 'CHOSEN' || stored.scope !== 'CHOSEN') return undefined;
  const [previous, sentChoice] = [before, sent].map((packageFitment) =>
    packageFitment.scope === 'CHOSEN' ? packageFitment.choice : { brandIds: [], models: [] },
  );
  return { scope: 'CHOSEN', choice: mergeFitments(typed.choice, stored.choice, previous!, sentChoice) };
}

/**
 * Returns the stored fields with the user's changes. `theirs` are values of colleagues that the user's changes would overwrite. `sent` are
 * fields of a request that got no response. They may be stored, so they are no conflict.
 */
export function mergeFields(versions: Versions<Fields>, sent?: Fields): { fields: Fields; theirs: Partial<Fields> } {
  const [typed, before, stored] = versions;
  // a field that the user has changed back is sent, too, because the changed value may be stored
  const changes = { ...changedMembers(typed, before), ...(sent && changedMembers(typed, sent)) };
  const fitment =
    changes.fitment &&
    mergeFitment(
      mapVersions(versions, (fields) => fields.fitment),
      sent?.fitment,
    );
  const { fitment: vehicles, ...theirs } = conflicting(pick(before, Object.keys(changes) as (keyof Fields)[]), stored, typed, sent);
  return {
    fields: { ...stored, ...changes, ...(fitment && { fitment }) },
    theirs: vehicles && !fitment ? { ...theirs, fitment: vehicles } : theirs,
  };
}

/**
 * Returns the stored package with the user's changes. `items` are the rows of all three versions with rates in the same tax setting,
 * because a rate with tax and a rate without can be the same price.
 */
export function mergeDraft(
  [typed, before, stored]: Versions<PackageDraft>,
  items: Versions<Pick<PackageDraft, 'services' | 'parts'>>,
  fields: Fields,
): PackageDraft {
  const changes = changedMembers(typed, before);
  const merged = { ...stored, ...changes, fields };
  const isServiceSwitched = changes.serviceTaxInclusive !== undefined;
  if (changes.services || isServiceSwitched)
    merged.services = mergeRows(
      mapVersions(items, ({ services }) => services),
      (isServiceSwitched ? before : items[1]).services,
    );
  const isPartSwitched = changes.partTaxInclusive !== undefined;
  if (changes.parts || isPartSwitched)
    merged.parts = mergeRows(
      mapVersions(items, ({ parts }) => parts),
      (isPartSwitched ? before : items[1]).parts,
    );
  return merged;
}
