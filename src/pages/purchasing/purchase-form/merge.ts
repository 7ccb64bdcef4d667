import type { Conflict } from '#core/typed/describe-conflicts';
import type { FormVersions } from '#core/typed/edited-lists';
import type { Merged } from '#core/typed/edited-record';
import { mergeList, keyRows } from '#core/typed/merge-rows';
import { toNumber } from '#rules/money/rounding';
import { nameOf, type PurchaseLine } from '#rules/purchasing/purchase-line';
import { itemsOf, type PurchaseFields } from './form';

function byPart(fields: PurchaseFields, supportsTaxes: boolean) {
  const items = itemsOf(fields, supportsTaxes);
  return keyRows(
    fields.lines,
    ({ part }) => part.part_id,
    (_, index) => {
      const { quantity, purchase_price, purchase_tax_category_id, image_link } = items[index]!;
      return [quantity, purchase_price, purchase_tax_category_id, image_link].map((value) => value || null);
    },
  );
}

/** The conflict for a line that both have changed. `now` is the stored quantity, if it differs from the user's. */
function lineConflict(line: PurchaseLine, own: readonly PurchaseLine[]): Conflict {
  const quantity = toNumber(line.quantity);
  const isOwn = own.some(({ part, quantity: typed }) => part.part_id === line.part.part_id && toNumber(typed) === quantity);
  return { name: nameOf(line), now: isOwn ? undefined : String(quantity) };
}

/** Merges the lines that the user has edited with those that colleagues have saved meanwhile. */
export function mergedLines(forms: FormVersions<PurchaseFields>, supportsTaxes: boolean): Merged<PurchaseFields> | undefined {
  if (!forms.typed.lines) return undefined;
  const { rows: lines, conflicts, replaced, theirs } = mergeList(forms, (fields) => byPart(fields, supportsTaxes));
  return {
    typed: { lines },
    replaced: { lines: replaced },
    conflicts: conflicts.map((line) => lineConflict(line, lines)),
    theirs: { lines: theirs },
  };
}
