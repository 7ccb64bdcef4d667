import { text } from '#core/words/text';
import { nameOf, type PurchaseLine } from '#rules/purchasing/purchase-line';
import { itemsOf, type PurchaseFields } from './form';

// Two people may change one order. Each thing has three forms: as it is here, as it was before, and as it is stored now.

interface Ordered {
  line: PurchaseLine;
  /** What anybody can change in it. */
  facts: string;
}

/** The lines by their part, which may stand in an order twice. */
function byPart(fields: PurchaseFields, knowsTaxes: boolean): Map<string, Ordered> {
  const lines = new Map<string, Ordered>();
  for (const [index, item] of itemsOf(fields, knowsTaxes).entries()) {
    let key = String(item.part_id);
    while (lines.has(key)) key += ' again';
    const { quantity, purchase_price, purchase_tax_category_id, image_link } = item;
    const facts = [quantity, purchase_price, purchase_tax_category_id, image_link].map((value) => value || null);
    lines.set(key, { line: fields.lines[index]!, facts: JSON.stringify(facts) });
  }
  return lines;
}

export interface Merged {
  typed: Partial<PurchaseFields>;
  /** What both people changed. Of a line, what is stored now counts. */
  contested: string[];
}

/** What was typed here, around what others stored meanwhile. */
export function merged(typed: Partial<PurchaseFields>, before: PurchaseFields, stored: PurchaseFields, knowsTaxes: boolean): Merged {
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

  const [own, former, others] = [{ ...before, ...typed }, before, stored].map((fields) => byPart(fields, knowsTaxes)) as [
    Map<string, Ordered>,
    Map<string, Ordered>,
    Map<string, Ordered>,
  ];
  result.lines = [...new Set([...others.keys(), ...own.keys(), ...former.keys()])].flatMap((key) => {
    const [here, was, is] = [own.get(key), former.get(key), others.get(key)];
    if (is?.facts === was?.facts) return here?.line ?? [];
    if (here?.facts !== was?.facts && here?.facts !== is?.facts) contested.push(nameOf((is ?? here ?? was)!.line));
    return is?.line ?? [];
  });
  return { typed: result, contested };
}
