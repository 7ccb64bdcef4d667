import type { Conflict } from '#core/typed/both-changed';
import type { Forms } from '#core/typed/edited-lists';
import type { Merged } from '#core/typed/edited-record';
import { mergedList, rowsBy } from '#core/typed/joined-rows';
import { toNumber } from '#rules/money/rounding';
import { nameOf, type PurchaseLine } from '#rules/purchasing/purchase-line';
import { itemsOf, type PurchaseFields } from './form';

function byPart(fields: PurchaseFields, knowsTaxes: boolean) {
  const items = itemsOf(fields, knowsTaxes);
  return rowsBy(
    fields.lines,
    ({ part }) => part.part_id,
    (_, index) => {
      const { quantity, purchase_price, purchase_tax_category_id, image_link } = items[index]!;
      return [quantity, purchase_price, purchase_tax_category_id, image_link].map((value) => value || null);
    },
  );
}

/** A line that both changed, with the quantity that is stored of it if that is another one. */
function lineConflict(line: PurchaseLine, own: readonly PurchaseLine[]): Conflict {
  const quantity = toNumber(line.quantity);
  const isOwn = own.some(({ part, quantity: typed }) => part.part_id === line.part.part_id && toNumber(typed) === quantity);
  return { name: nameOf(line), now: isOwn ? undefined : String(quantity) };
}

/** The lines that were typed here, among those that others stored meanwhile. */
export function mergedLines(forms: Forms<PurchaseFields>, knowsTaxes: boolean): Merged<PurchaseFields> | undefined {
  if (!forms.typed.lines) return undefined;
  const { rows: lines, conflicts, replaced, theirs } = mergedList(forms, (fields) => byPart(fields, knowsTaxes));
  return {
    typed: { lines },
    replaced: { lines: replaced },
    conflicts: conflicts.map((line) => lineConflict(line, lines)),
    theirs: { lines: theirs },
  };
}
