import { type Conflict, displayValue } from '#core/typed/describe-conflicts';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { formatAmount, formatExact, printedRate, round, toNumber } from '#rules/money/rounding';
import type { ExpenseRow } from '#rules/stock-in/expenses';
import { netPrice, type PurchaseTerms, unitCost } from '#rules/stock-in/pricing';
import type { PurchasedPart } from '#rules/stock-in/purchased-part';
import type { PurchaseDraft, PurchaseForm } from './purchase';

/** Members that users change together, in a purchase or in one of its rows. If two users change the same trait, that is a conflict. */
interface Trait<T, M extends keyof T = keyof T> {
  name: string;
  members: readonly M[];
  /** Returns what is compared to find out whether the value has changed. */
  comparedBy: (value: T) => unknown;
  /** Returns the value as text for the user. */
  toText: (value: T) => string;
}

/**
 * Lets the compiler check that the traits contain all members of T except `Excluded`, which are calculated or merged separately. Otherwise one
 * user's change of a new member could undo a colleague's.
 */
const traitsOf =
  <T, Excluded extends keyof T>() =>
  <M extends Exclude<keyof T, Excluded>>(
    traits: readonly Trait<T, M>[],
    ..._unnamed: [Exclude<keyof T, Excluded | M>] extends [never] ? [] : [member: Exclude<keyof T, Excluded | M>]
  ): readonly Trait<T>[] =>
    traits;

const PURCHASE_TRAITS = traitsOf<PurchaseForm, 'order' | 'isPaid' | 'paymentMode' | 'expenses' | 'pictures' | 'corrects'>()([
  {
    name: text('Vendor'),
    members: ['vendor'],
    comparedBy: ({ vendor }) => vendor?.garage_vendor_id,
    toText: ({ vendor }) => vendor?.vendor_name ?? '',
  },
  {
    name: text('Vendor invoice number'),
    members: ['invoiceNumber'],
    comparedBy: (form) => form.invoiceNumber.trim(),
    toText: (form) => form.invoiceNumber,
  },
  {
    name: text('Stock-in date & time'),
    members: ['date'],
    comparedBy: ({ date }) => date?.slice(0, 16),
    toText: ({ date }) => displayValue(date, 'hh:mm A'),
  },
  { name: text('Comments'), members: ['comments'], comparedBy: ({ comments }) => comments.trim(), toText: ({ comments }) => comments },
  {
    name: text('Currency'),
    members: ['currency', 'conversionRate'],
    comparedBy: ({ currency, conversionRate }) => [currency?.currency_symbol, conversionRate],
    toText: ({ currency, conversionRate }) => `${currency?.currency_symbol ?? ''} ${conversionRate ?? ''}`.trim(),
  },
  // if two users change a switch, they change it to the same value, so these traits need no name
  ...(['isTaxed', 'hasMargins', 'isForeign', 'sendEmail', 'discounts'] as const).map((member) => ({
    name: '',
    members: [member],
    comparedBy: (form: PurchaseForm) => form[member],
    toText: () => '',
  })),
]);

type ExcludedFromLine = 'part' | 'rack_id' | 'stock' | 'stock_purchase_id' | 'before' | 'soldBefore';
const traitsOfLine = (terms: PurchaseTerms) =>
  traitsOf<PurchasedPart, ExcludedFromLine>()([
    {
      name: text('Qty'),
      members: ['quantity', 'ordered'],
      comparedBy: ({ quantity }) => toNumber(quantity),
      toText: ({ quantity }) => formatExact(toNumber(quantity)),
    },
    {
      name: text('Purchase price'),
      members: ['price', 'basis', 'foreign', 'purchaseTax', 'priceBefore', 'discount', 'vendor_specific'],
      comparedBy: (line) => [unitCost(line, terms), line.purchaseTax?.tax_category_id],
      toText: (line) => {
        const tax = terms.isTaxed && line.purchaseTax ? ` + ${formatExact(line.purchaseTax.total_value)}%` : '';
        return printedRate(netPrice(line, terms)) + tax;
      },
    },
    {
      name: text('Selling price'),
      members: ['sellingPrice', 'sellingTax', 'margin', 'isPricedSince'],
      comparedBy: ({ sellingPrice, sellingTax, margin }) => [toNumber(sellingPrice), sellingTax?.tax_category_id, toNumber(margin)],
      toText: ({ sellingPrice }) => formatAmount(toNumber(sellingPrice)),
    },
  ]);

const EXPENSE_TRAITS = traitsOf<ExpenseRow, 'key' | 'stored'>()([
  {
    name: text('Amount'),
    members: ['amount', 'tax'],
    comparedBy: ({ amount, tax }) => [round(toNumber(amount)), tax?.tax_category_id],
    toText: ({ amount }) => formatAmount(amount),
  },
  { name: text('Expense head'), members: ['head'], comparedBy: ({ head }) => head, toText: ({ head }) => head },
  { name: text('Expense note'), members: ['comment'], comparedBy: ({ comment }) => comment.trim(), toText: ({ comment }) => comment },
]);

/**
 * Four versions of a value: the user's, the one that was read first, the one that is stored now, and the one that the user sent without
 * getting a response.
 */
type Versions<T> = readonly [own: T, read: T, stored: T, sent: T | undefined];
interface Merged<T> {
  value: T;
  conflicts: Conflict[];
}

const differ = <T>(value: T | undefined, other: T | undefined, { comparedBy }: Trait<T>) =>
  JSON.stringify(value && [comparedBy(value)]) !== JSON.stringify(other && [comparedBy(other)]);

/** Returns only the members of these traits. */
const pick = <T extends object>(from: T, traits: readonly Trait<T>[]) =>
  Object.fromEntries(traits.flatMap(({ members }) => members.map((member) => [member, from[member]]))) as Partial<T>;

/** Merges the user's changes into the stored version. If both have changed a trait, `keepsOwn` decides whose value stays. */
function mergedTraits<T extends object>(
  traits: readonly Trait<T>[],
  versions: Versions<T | undefined>,
  keepsOwn: boolean,
  rowName = '',
): Merged<T> {
  const [own, read, stored, sent = read] = versions as Versions<T>;
  const typed = traits.filter((trait) => [read, sent].some((item) => differ(own, item, trait)));
  // what the user has sent isn't a colleague's change
  const conflicting = typed.filter((trait) => [own, read, sent].every((item) => differ(stored, item, trait)));
  const kept = typed.filter((trait) => keepsOwn || !conflicting.includes(trait));
  return {
    value: { ...stored, ...pick(own, kept) },
    conflicts: conflicting.map(({ name, toText }) => ({ name: [rowName, t(name)].filter(Boolean).join(': '), now: toText(stored) })),
  };
}

interface List<T> {
  /** The first one is shown in the conflict if the user has removed a row that a colleague has changed. */
  traits: readonly Trait<T>[];
  /** The id of a stored row. */
  idOf: (row: T) => number | undefined;
  /** What the row is about, such as the part. If two users add a row about the same, the rows are merged. */
  subjectOf: (row: T) => unknown;
  nameOf: (row: T) => string;
  /** Returns the row as a new one, if a colleague has deleted the stored one. */
  asNewRow: (row: T) => T;
}

function mergedRowTraits<T extends object>(list: List<T>, versions: Versions<readonly T[]>, keepsOwn: boolean): Merged<T[]> {
  const { traits, idOf, subjectOf, nameOf, asNewRow } = list;
  const [own, read, stored, sent = []] = versions;
  const added = stored.filter((row) => !read.some((item) => idOf(item) === idOf(row)));
  const byId = (rows: readonly T[]) => {
    const rowsById = new Map<unknown, T>();
    for (const row of rows) {
      const match = idOf(row) ? row : added.find((item) => subjectOf(item) === subjectOf(row) && !rowsById.has(idOf(item)));
      rowsById.set(match ? idOf(match) : row, row);
    }
    return rowsById;
  };
  const [ownRows, readRows, storedRows, sentRows] = [byId(own), byId(read), byId(stored), byId(sent)];
  const conflicts: Conflict[] = [];
  const value = [...new Set([...storedRows.keys(), ...ownRows.keys()])].flatMap((key) => {
    const [mine, previous, theirs] = [ownRows.get(key), readRows.get(key), storedRows.get(key)];
    if (mine && theirs) {
      const row = mergedTraits(traits, [mine, previous, theirs, sentRows.get(key)], keepsOwn, nameOf(theirs));
      conflicts.push(...row.conflicts);
      return [row.value];
    }
    const remaining = (mine ?? theirs)!;
    if (!previous) return [remaining];
    // one of the two users has removed the row
    if (!traits.some((trait) => differ(remaining, previous, trait))) return [];
    conflicts.push({ name: nameOf(remaining), now: theirs && traits[0]!.toText(theirs) });
    return keepsOwn === !!mine ? [mine ? asNewRow(mine) : remaining] : [];
  });
  return { value, conflicts };
}

/** Merges the corrections that two users have made to the same purchase. Pictures are merged separately. */
export function mergedPurchase(own: PurchaseDraft, stored: PurchaseDraft, keepsOwn: boolean): Merged<PurchaseDraft> {
  const { read, sent } = own.corrects!;
  const form = mergedTraits<PurchaseForm>(PURCHASE_TRAITS, [own, read, stored, sent], keepsOwn);
  const lines = mergedRowTraits<PurchasedPart>(
    {
      traits: traitsOfLine(read),
      idOf: ({ stock_purchase_id }) => stock_purchase_id,
      subjectOf: ({ part }) => part.part_id,
      nameOf: ({ part }) => part.part_name ?? '',
      asNewRow: (line) => ({ ...line, stock_purchase_id: undefined }),
    },
    [own.lines, read.lines, stored.lines, sent?.lines],
    keepsOwn,
  );
  const expenses = mergedRowTraits<ExpenseRow>(
    {
      traits: EXPENSE_TRAITS,
      idOf: (row) => row.stored?.expense_id,
      subjectOf: ({ head }) => head,
      nameOf: ({ head }) => head,
      asNewRow: (row) => ({ ...row, stored: undefined }),
    },
    [own.expenses, read.expenses, stored.expenses, sent?.expenses],
    keepsOwn,
  );
  return {
    value: { ...stored, ...form.value, lines: lines.value, expenses: expenses.value.map((row, index) => ({ ...row, key: index + 1 })) },
    conflicts: [...form.conflicts, ...lines.conflicts, ...expenses.conflicts],
  };
}
