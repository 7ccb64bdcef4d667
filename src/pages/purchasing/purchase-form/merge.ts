import type { Contested } from '#core/typed/both-changed';
import type { Forms, Merged } from '#core/typed/edited-record';
import { joinedRows, rowsBy } from '#core/typed/joined-rows';
import { toNumber } from '#rules/money/rounding';
import { nameOf, type PurchaseLine } from '#rules/purchasing/purchase-line';
import { itemsOf, type PurchaseFields } from './form';

// Two people may change one order. Each thing has three forms: as it is here, as it was before, and as it is stored now.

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
function contestedLine(line: PurchaseLine, own: readonly PurchaseLine[]): Contested {
  const quantity = toNumber(line.quantity);
  const isOwn = own.some(({ part, quantity: typed }) => part.part_id === line.part.part_id && toNumber(typed) === quantity);
  return { name: nameOf(line), now: isOwn ? undefined : String(quantity) };
}

/** The lines that were typed here, among those that others stored meanwhile. */
export function mergedLines(forms: Forms<PurchaseFields>, knowsTaxes: boolean): Merged<PurchaseFields> | undefined {
  const { typed, before, stored, sent = before } = forms;
  if (!typed.lines) return undefined;
  const rowsOf = (fields: PurchaseFields) => byPart(fields, knowsTaxes);
  const [own, was, tried, is] = [rowsOf({ ...before, ...typed }), rowsOf(before), rowsOf(sent), rowsOf(stored)];
  // what this form sent without an answer is nobody else's change where it is what is stored now
  const known = new Map(
    [...new Set([...was.keys(), ...is.keys()])].flatMap((key) => {
      const row = (tried.get(key)?.facts === is.get(key)?.facts ? is : was).get(key);
      return row ? [[key, row] as const] : [];
    }),
  );
  const { rows: lines, contested } = joinedRows([own, known, is], true);
  return {
    typed: { lines },
    replaced: { lines: joinedRows([known, own, is], true).rows },
    contested: contested.map((line) => contestedLine(line, lines)),
    theirs: { lines: joinedRows([own, known, is]).rows },
  };
}
