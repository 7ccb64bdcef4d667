import { joinedRows, rowsBy } from '#core/typed/joined-rows';
import { text } from '#core/words/text';
import { nameOf } from '#rules/purchasing/purchase-line';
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

export interface Merged {
  typed: Partial<PurchaseFields>;
  /** What both people changed. Of a line, what is stored now counts. */
  contested: string[];
}

interface Forms {
  typed: Partial<PurchaseFields>;
  before: PurchaseFields;
  stored: PurchaseFields;
  /** What this form sent without an answer. */
  sent?: PurchaseFields;
}

/** What was typed here, around what others stored meanwhile. */
export function merged({ typed, before, stored, sent = before }: Forms, knowsTaxes: boolean): Merged {
  const contested: string[] = [];
  const result = { ...typed };
  // what this form sent without an answer is nobody else's change where it is what is stored now
  const knownOf = <T>(valueOf: (fields: PurchaseFields) => T) => valueOf(valueOf(sent) === valueOf(stored) ? stored : before);

  const vendorOf = ({ vendor }: Partial<PurchaseFields>) => vendor?.garage_vendor_id;
  const [mine, now] = [vendorOf(typed), vendorOf(stored)];
  if (mine && now !== knownOf(vendorOf) && now !== mine) {
    contested.push(text('Vendor'));
    delete result.vendor;
  }
  if (typed.comment !== undefined && stored.comment !== knownOf(({ comment }) => comment) && stored.comment !== typed.comment) {
    contested.push(text('Comment'));
    result.comment = [stored.comment, typed.comment].filter(Boolean).join('\n');
  }
  if (!typed.lines) return { typed: result, contested };

  const rowsOf = (fields: PurchaseFields) => byPart(fields, knowsTaxes);
  const [was, tried, is] = [rowsOf(before), rowsOf(sent), rowsOf(stored)];
  const known = new Map(
    [...new Set([...was.keys(), ...is.keys()])].flatMap((key) => {
      const row = (tried.get(key)?.facts === is.get(key)?.facts ? is : was).get(key);
      return row ? [[key, row] as const] : [];
    }),
  );
  const lines = joinedRows([rowsOf({ ...before, ...typed }), known, is]);
  result.lines = lines.rows;
  contested.push(...lines.contested.map(nameOf));
  return { typed: result, contested };
}
