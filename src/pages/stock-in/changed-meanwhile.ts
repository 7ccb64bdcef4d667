import { changedMembers } from '#core/typed/changed-members';
import type { PurchaseDraft } from './purchase';

/** Rows that are known by an id once they are stored. */
function rowsWithTyped<T extends object>(latest: readonly T[], typed: readonly T[], read: readonly T[], idOf: (row: T) => unknown): T[] {
  const [typedBy, readBy] = [typed, read].map((rows) => new Map(rows.map((row) => [idOf(row), row]))) as [Map<unknown, T>, Map<unknown, T>];
  const stored = latest.flatMap((row) => {
    const [mine, former] = [typedBy.get(idOf(row)), readBy.get(idOf(row))];
    if (!former) return [row];
    return mine ? [{ ...row, ...changedMembers(mine, former) }] : [];
  });
  return [...stored, ...typed.filter((row) => idOf(row) === undefined)];
}

/** A purchase that somebody else has corrected since it was read: as it is stored now, but for what was typed here. */
export function withTyped(latest: PurchaseDraft, { corrects, ...typed }: PurchaseDraft): PurchaseDraft {
  const { read } = corrects!;
  const expenses = rowsWithTyped(latest.expenses, typed.expenses, read.expenses, ({ stored }) => stored?.expense_id);
  return {
    ...latest,
    ...changedMembers(typed, read),
    lines: rowsWithTyped(latest.lines, typed.lines, read.lines, ({ stock_purchase_id }) => stock_purchase_id),
    expenses: expenses.map((row, index) => ({ ...row, key: index + 1 })),
  };
}

/** Whether two pictures of a stored purchase differ at most in what is paid, and in what was sold since. */
export function isSamePurchase(one: PurchaseDraft, other: PurchaseDraft): boolean {
  const [facts, others] = [one, other].map(({ vendor, lines, expenses, paymentMode: _paid, corrects: _read, ...form }) =>
    JSON.stringify([
      [vendor?.garage_vendor_id, form],
      lines.map(({ part, stock: _sold, ...line }) => [part.part_id, line]),
      expenses.map(({ stored, ...row }) => [stored?.expense_id, row]),
    ]),
  );
  return facts === others;
}
