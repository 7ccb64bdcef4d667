import { keyRows } from '#core/typed/merge-rows';
import type { OrderRequest } from '#backend/orders';
import {
  type OrderConflict,
  itemOf,
  type Merged,
  mergeByKeys,
  mergeValue,
  type Line,
  linesIn,
  DETAIL_FIELDS,
  type EditableOrder,
  pricingOf,
  type Progress,
  type Rows,
  TERM_NAMES,
  TERMS,
  type Versions,
  type MergeableField,
} from './order-fields';

/** Merges each of `fields` and returns the members that differ from the user's own version, and the conflicts. */
export function mergeAll<R>(fields: readonly MergeableField<unknown, R>[], versions: Versions<R>, sent: readonly R[], keepsMine = false) {
  const conflicts: OrderConflict[] = [];
  const changes = {};
  for (const { of, as, contentOf, merge } of fields) {
    const [mine, before, stored] = versions.map(of);
    const merged = merge([mine, before, stored], sent.map(of), keepsMine);
    conflicts.push(...merged.conflicts);
    if (contentOf(merged.value) !== contentOf(mine)) Object.assign(changes, as(merged.value));
  }
  return { changes: changes as Partial<R>, conflicts };
}

type Shown = Progress & { description?: string };
/**
 * Merges the services or the parts of an order. Descriptions are merged separately, and the progress is always taken from the stored line.
 */
export function mergeLines<R extends Shown>(
  versions: Versions<readonly R[]>,
  rows: Rows<R> & { nameOf: (row: R) => string },
  sent: readonly (readonly R[])[] = [],
  keepsMine = false,
): Merged<R[]> {
  const conflictOf = (row: R) => ({ name: rows.nameOf(row), isTyped: true });
  const { ownRows, previousRows, storedRows, attempts, ...merged } = mergeByKeys(versions, rows, sent, keepsMine);
  const conflicts: OrderConflict[] = merged.conflicts.map(conflictOf);
  const value = [...merged.rows].map(([key, row]) => {
    const latest = storedRows.get(key)?.row;
    if (!latest) return row;
    const descriptions = [ownRows, previousRows, storedRows].map((version) => version.get(key)?.row.description || '') as [
      string,
      string,
      string,
    ];
    const attemptedDescriptions = attempts.map((attempt) => attempt.get(key)?.row.description || '');
    const { value: description, hasConflict } = mergeValue(descriptions, String, attemptedDescriptions, keepsMine);
    if (hasConflict) conflicts.push({ ...conflictOf(row), now: latest.description });
    return { ...row, description: description || undefined, done: latest.done, part_stock_status: latest.part_stock_status };
  });
  return { value, conflicts };
}

const nameOf = ({ service_name, part_name }: Line) => service_name ?? part_name ?? '';

/** The names of the lines and terms whose price a colleague has changed. */
function repricedIn(before: EditableOrder, stored: EditableOrder): OrderConflict[] {
  const asText = (line: Line) => JSON.stringify([itemOf(line), ...pricingOf(line)]);
  const [previous, latest] = [linesIn(before), linesIn(stored)];
  const textsOf = (lines: Line[]) => new Set(lines.map(asText));
  const [previousTexts, latestTexts] = [textsOf(previous), textsOf(latest)];
  const changed = [
    ...latest.filter((line) => !previousTexts.has(asText(line))),
    ...previous.filter((line) => !latestTexts.has(asText(line))),
  ];
  const lines = [...new Set(changed.map(nameOf))].map((name) => ({ name, isTyped: true }));
  const terms = (Object.keys(TERMS) as (keyof typeof TERMS)[]).filter((item) => TERMS[item](before) !== TERMS[item](stored));
  return [...lines, ...terms.map((term) => ({ name: TERM_NAMES[term] }))];
}

/** Pairs each line with its previous version. */
export function withPrevious<R extends Line>(lines: readonly R[], before: readonly R[]): { line: R; previous?: R }[] {
  const previous = keyRows(before, itemOf, pricingOf);
  return [...keyRows(lines, itemOf, pricingOf, previous)].map(([key, { row }]) => ({ line: row, previous: previous.get(key)?.row }));
}

/** The current lines with their previous descriptions. */
const withTexts = <R extends Line>(lines: readonly R[], before: readonly R[]): R[] =>
  withPrevious(lines, before).map(({ line, previous }) => ({ ...line, description: previous?.description }));

/**
 * Merges an order that the user has confirmed on a preview with what colleagues have stored since. Their notes and progress are taken over;
 * the confirmed prices stay. `both` names the colleagues' changes that are lost.
 */
export function mergeOrder(
  versions: Versions<OrderRequest>,
  sent: readonly OrderRequest[],
): { order: OrderRequest; conflicts: OrderConflict[] } {
  const [order, before, stored] = versions;
  // compares with the version that the colleague started from, which is the one with the fewest differences
  const [repriced = []] = [before, ...sent].map((orderRequest) => repricedIn(orderRequest, stored)).sort((a, b) => a.length - b.length);
  const notes = mergeAll<EditableOrder>(DETAIL_FIELDS, versions, sent, true);
  const lines = <R extends Line>(linesOf: (orderRequest: OrderRequest) => readonly R[]) => {
    const [mine, previousLines, storedLines] = [order, before, stored].map(linesOf) as [R[], R[], R[]];
    const rows = { keyOf: itemOf, contentOf: pricingOf, nameOf };
    // price changes are already in `repriced`, so only descriptions can conflict here
    const base = repriced.length ? withTexts(storedLines, previousLines) : previousLines;
    return mergeLines([mine, base, storedLines], rows, sent.map(linesOf), true);
  };
  const services = lines((orderRequest) => orderRequest.services_break_up);
  const parts = lines((orderRequest) => orderRequest.parts_break_up);
  return {
    order: { ...order, ...(notes.changes as Partial<OrderRequest>), services_break_up: services.value, parts_break_up: parts.value },
    conflicts: [...repriced, ...notes.conflicts, ...services.conflicts, ...parts.conflicts],
  };
}
