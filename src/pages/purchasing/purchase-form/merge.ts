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

/** What was typed here, around what others stored meanwhile. What was corrected after a lost answer isn't held against somebody else. */
export function merged({ sent, ...forms }: Forms, knowsTaxes: boolean): Merged {
  const result = join(forms, knowsTaxes);
  if (!sent || !result.contested.length) return result;
  const ownFirst = join({ ...forms, before: sent }, knowsTaxes);
  return ownFirst.contested.length < result.contested.length ? ownFirst : result;
}

function join({ typed, before, stored }: Forms, knowsTaxes: boolean): Merged {
  const contested: string[] = [];
  const result = { ...typed };

  const [mine, known, now] = [typed.vendor, before.vendor, stored.vendor].map((vendor) => vendor?.garage_vendor_id);
  if (mine && now !== known && now !== mine) {
    contested.push(text('Vendor'));
    delete result.vendor;
  }
  if (typed.comment !== undefined && stored.comment !== before.comment && stored.comment !== typed.comment) {
    contested.push(text('Comment'));
    result.comment = [stored.comment, typed.comment].filter(Boolean).join('\n');
  }
  if (!typed.lines) return { typed: result, contested };

  const lines = joinedRows([byPart({ ...before, ...typed }, knowsTaxes), byPart(before, knowsTaxes), byPart(stored, knowsTaxes)]);
  result.lines = lines.rows;
  contested.push(...lines.contested.map(nameOf));
  return { typed: result, contested };
}
