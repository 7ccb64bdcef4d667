import { type Conflict, readable } from '#core/typed/both-changed';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { formatAmount, formatExact, printedRate, round, toNumber } from '#rules/money/rounding';
import type { ExpenseRow } from '#rules/stock-in/expenses';
import { netPrice, type PurchaseTerms, unitCost } from '#rules/stock-in/pricing';
import type { PurchasedPart } from '#rules/stock-in/purchased-part';
import type { PurchaseDraft, PurchaseForm } from './purchase';

/** Something that people change as a whole, in a purchase or in one of its rows. */
interface Trait<T, M extends keyof T = keyof T> {
  name: string;
  members: readonly M[];
  /** What tells two values apart. */
  by: (one: T) => unknown;
  /** The value, as the user reads it. */
  told: (one: T) => string;
}

/**
 * The traits of T, which have all its members but those `Left`: these follow from others, or are joined by themselves. A new member doesn't
 * compile until it is named in one of the two, since one person's change of it would undo another's.
 */
const traitsOf =
  <T, Left extends keyof T>() =>
  <M extends Exclude<keyof T, Left>>(
    traits: readonly Trait<T, M>[],
    ..._unnamed: [Exclude<keyof T, Left | M>] extends [never] ? [] : [member: Exclude<keyof T, Left | M>]
  ): readonly Trait<T>[] =>
    traits;

const OF_PURCHASE = traitsOf<PurchaseForm, 'order' | 'isPaid' | 'paymentMode' | 'expenses' | 'pictures' | 'corrects'>()([
  {
    name: text('Vendor'),
    members: ['vendor'],
    by: ({ vendor }) => vendor?.garage_vendor_id,
    told: ({ vendor }) => vendor?.vendor_name ?? '',
  },
  {
    name: text('Vendor invoice number'),
    members: ['invoiceNumber'],
    by: (form) => form.invoiceNumber.trim(),
    told: (form) => form.invoiceNumber,
  },
  {
    name: text('Stock-in date & time'),
    members: ['date'],
    by: ({ date }) => date?.slice(0, 16),
    told: ({ date }) => readable(date, 'hh:mm A'),
  },
  { name: text('Comments'), members: ['comments'], by: ({ comments }) => comments.trim(), told: ({ comments }) => comments },
  {
    name: text('Currency'),
    members: ['currency', 'conversionRate'],
    by: ({ currency, conversionRate }) => [currency?.currency_symbol, conversionRate],
    told: ({ currency, conversionRate }) => `${currency?.currency_symbol ?? ''} ${conversionRate ?? ''}`.trim(),
  },
  // of two people who turn a switch, both turn it to the same side
  ...(['isTaxed', 'hasMargins', 'isForeign', 'sendEmail', 'discounts'] as const).map((member) => ({
    name: '',
    members: [member],
    by: (form: PurchaseForm) => form[member],
    told: () => '',
  })),
]);

type LeftInLine = 'part' | 'rack_id' | 'stock' | 'stock_purchase_id' | 'before' | 'soldBefore';
const traitsOfLine = (terms: PurchaseTerms) =>
  traitsOf<PurchasedPart, LeftInLine>()([
    {
      name: text('Qty'),
      members: ['quantity', 'ordered'],
      by: ({ quantity }) => toNumber(quantity),
      told: ({ quantity }) => formatExact(toNumber(quantity)),
    },
    {
      name: text('Purchase price'),
      members: ['price', 'basis', 'foreign', 'purchaseTax', 'priceBefore', 'discount', 'vendor_specific'],
      by: (line) => [unitCost(line, terms), line.purchaseTax?.tax_category_id],
      told: (line) => {
        const tax = terms.isTaxed && line.purchaseTax ? ` + ${formatExact(line.purchaseTax.total_value)}%` : '';
        return printedRate(netPrice(line, terms)) + tax;
      },
    },
    {
      name: text('Selling price'),
      members: ['sellingPrice', 'sellingTax', 'margin', 'isPricedSince'],
      by: ({ sellingPrice, sellingTax, margin }) => [toNumber(sellingPrice), sellingTax?.tax_category_id, toNumber(margin)],
      told: ({ sellingPrice }) => formatAmount(toNumber(sellingPrice)),
    },
  ]);

const OF_EXPENSE = traitsOf<ExpenseRow, 'key' | 'stored'>()([
  {
    name: text('Amount'),
    members: ['amount', 'tax'],
    by: ({ amount, tax }) => [round(toNumber(amount)), tax?.tax_category_id],
    told: ({ amount }) => formatAmount(amount),
  },
  { name: text('Expense head'), members: ['head'], by: ({ head }) => head, told: ({ head }) => head },
  { name: text('Expense note'), members: ['comment'], by: ({ comment }) => comment.trim(), told: ({ comment }) => comment },
]);

/** The same thing as it is here, as it was read, as it is stored now, and as it was sent from here without an answer. */
type Versions<T> = readonly [own: T, read: T, stored: T, sent: T | undefined];
interface Merged<T> {
  value: T;
  conflicts: Conflict[];
}

const differ = <T>(one: T | undefined, other: T | undefined, { by }: Trait<T>) =>
  JSON.stringify(one && [by(one)]) !== JSON.stringify(other && [by(other)]);

/** These traits alone, with their members. */
const pick = <T extends object>(from: T, traits: readonly Trait<T>[]) =>
  Object.fromEntries(traits.flatMap(({ members }) => members.map((member) => [member, from[member]]))) as Partial<T>;

/** As it is stored, with what only this side has changed. Of what both have changed `keepsOwn` says whose stays. */
function mergedTraits<T extends object>(
  traits: readonly Trait<T>[],
  versions: Versions<T | undefined>,
  keepsOwn: boolean,
  of = '',
): Merged<T> {
  const [own, read, stored, sent = read] = versions as Versions<T>;
  const typed = traits.filter((trait) => [read, sent].some((item) => differ(own, item, trait)));
  // what was sent from here is nobody else's change
  const both = typed.filter((trait) => [own, read, sent].every((item) => differ(stored, item, trait)));
  const kept = typed.filter((trait) => keepsOwn || !both.includes(trait));
  return {
    value: { ...stored, ...pick(own, kept) },
    conflicts: both.map(({ name, told }) => ({ name: [of, t(name)].filter(Boolean).join(': '), now: told(stored) })),
  };
}

interface List<T> {
  /** The first one tells a row that was taken out here. */
  traits: readonly Trait<T>[];
  /** By which a row is known once it is stored. */
  idOf: (row: T) => number | undefined;
  /** What the row is about: two who add the same mean one row. */
  aboutOf: (row: T) => unknown;
  nameOf: (row: T) => string;
  /** The row for another one in its place, once its own is stored no more. */
  anew: (row: T) => T;
}

function mergedRowTraits<T extends object>(list: List<T>, versions: Versions<readonly T[]>, keepsOwn: boolean): Merged<T[]> {
  const { traits, idOf, aboutOf, nameOf, anew } = list;
  const [own, read, stored, sent = []] = versions;
  const added = stored.filter((row) => !read.some((item) => idOf(item) === idOf(row)));
  const byId = (rows: readonly T[]) => {
    const existing = new Map<unknown, T>();
    for (const row of rows) {
      const same = idOf(row) ? row : added.find((item) => aboutOf(item) === aboutOf(row) && !existing.has(idOf(item)));
      existing.set(same ? idOf(same) : row, row);
    }
    return existing;
  };
  const [here, was, is, tried] = [byId(own), byId(read), byId(stored), byId(sent)];
  const conflicting: Conflict[] = [];
  const value = [...new Set([...is.keys(), ...here.keys()])].flatMap((key) => {
    const [mine, previous, theirs] = [here.get(key), was.get(key), is.get(key)];
    if (mine && theirs) {
      const row = mergedTraits(traits, [mine, previous, theirs, tried.get(key)], keepsOwn, nameOf(theirs));
      conflicting.push(...row.conflicts);
      return [row.value];
    }
    const left = (mine ?? theirs)!;
    if (!previous) return [left];
    // one of the two has taken it out
    if (!traits.some((trait) => differ(left, previous, trait))) return [];
    conflicting.push({ name: nameOf(left), now: theirs && traits[0]!.told(theirs) });
    return keepsOwn === !!mine ? [mine ? anew(mine) : left] : [];
  });
  return { value, conflicts: conflicting };
}

/** A purchase that two people correct, but for its pictures. */
export function mergedPurchase(own: PurchaseDraft, stored: PurchaseDraft, keepsOwn: boolean): Merged<PurchaseDraft> {
  const { read, sent } = own.corrects!;
  const form = mergedTraits<PurchaseForm>(OF_PURCHASE, [own, read, stored, sent], keepsOwn);
  const lines = mergedRowTraits<PurchasedPart>(
    {
      traits: traitsOfLine(read),
      idOf: ({ stock_purchase_id }) => stock_purchase_id,
      aboutOf: ({ part }) => part.part_id,
      nameOf: ({ part }) => part.part_name ?? '',
      anew: (line) => ({ ...line, stock_purchase_id: undefined }),
    },
    [own.lines, read.lines, stored.lines, sent?.lines],
    keepsOwn,
  );
  const expenses = mergedRowTraits<ExpenseRow>(
    {
      traits: OF_EXPENSE,
      idOf: (row) => row.stored?.expense_id,
      aboutOf: ({ head }) => head,
      nameOf: ({ head }) => head,
      anew: (row) => ({ ...row, stored: undefined }),
    },
    [own.expenses, read.expenses, stored.expenses, sent?.expenses],
    keepsOwn,
  );
  return {
    value: { ...stored, ...form.value, lines: lines.value, expenses: expenses.value.map((row, index) => ({ ...row, key: index + 1 })) },
    conflicts: [...form.conflicts, ...lines.conflicts, ...expenses.conflicts],
  };
}
