import { rowsBy } from '#core/typed/joined-rows';
import type { OrderRequest } from '#backend/orders';
import {
  type BothChanged,
  itemOf,
  type Joined,
  joinedByKey,
  joinedValue,
  type Line,
  linesIn,
  NOTES,
  type OrderText,
  pricedAs,
  type Progress,
  type Rows,
  TERM_NAMES,
  TERMS,
  type Versions,
  type Written,
} from './written';

/** What others have changed of all these things, beside what was written here. */
export function joinAll<R>(places: readonly Written<unknown, R>[], versions: Versions<R>, sent: readonly R[], keepsMine = false) {
  const both: BothChanged[] = [];
  const changes = {};
  for (const { of, as, factsOf, join } of places) {
    const [mine, before, stored] = versions.map(of);
    const joined = join([mine, before, stored], sent.map(of), keepsMine);
    both.push(...joined.both);
    if (factsOf(joined.value) !== factsOf(mine)) Object.assign(changes, as(joined.value));
  }
  return { changes: changes as Partial<R>, both };
}

type Shown = Progress & { description?: string };
/**
 * The lines of an order, or rows that show them, of one kind. What is said about each is joined by itself, and how far it is comes from the
 * stored one.
 */
export function joinedLines<R extends Shown>(
  versions: Versions<readonly R[]>,
  rows: Rows<R> & { nameOf: (row: R) => string },
  sent: readonly (readonly R[])[] = [],
  keepsMine = false,
): Joined<R[]> {
  const told = (row: R) => ({ name: rows.nameOf(row), isTyped: true });
  const { own, was, is, tries, ...joined } = joinedByKey(versions, rows, sent, keepsMine);
  const both: BothChanged[] = joined.contested.map(told);
  const value = [...joined.rows].map(([key, row]) => {
    const latest = is.get(key)?.row;
    if (!latest) return row;
    const said = [own, was, is].map((some) => some.get(key)?.row.description || '') as [string, string, string];
    const tried = tries.map((some) => some.get(key)?.row.description || '');
    const { value: description, isBoth } = joinedValue(said, String, tried, keepsMine);
    if (isBoth) both.push({ ...told(row), now: latest.description });
    return { ...row, description: description || undefined, done: latest.done, part_stock_status: latest.part_stock_status };
  });
  return { value, both };
}

const nameOf = ({ service_name, part_name }: Line) => service_name ?? part_name ?? '';

/** What somebody else has changed of what an order costs, as people call it. */
function repricedIn(before: OrderText, stored: OrderText): BothChanged[] {
  const asText = (line: Line) => JSON.stringify([itemOf(line), ...pricedAs(line)]);
  const [former, latest] = [linesIn(before), linesIn(stored)];
  const among = (lines: Line[]) => new Set(lines.map(asText));
  const [was, is] = [among(former), among(latest)];
  const changed = [...latest.filter((line) => !was.has(asText(line))), ...former.filter((line) => !is.has(asText(line)))];
  const lines = [...new Set(changed.map(nameOf))].map((name) => ({ name, isTyped: true }));
  const terms = (Object.keys(TERMS) as (keyof typeof TERMS)[]).filter((one) => TERMS[one](before) !== TERMS[one](stored));
  return [...lines, ...terms.map((one) => ({ name: TERM_NAMES[one] }))];
}

/** Each line with the former one that it comes from. */
export function withFormer<R extends Line>(lines: readonly R[], before: readonly R[]): { line: R; former?: R }[] {
  const former = rowsBy(before, itemOf, pricedAs);
  return [...rowsBy(lines, itemOf, pricedAs, former)].map(([key, { row }]) => ({ line: row, former: former.get(key)?.row }));
}

/** The lines as they cost now, with what was said about them before. */
const withTexts = <R extends Line>(lines: readonly R[], before: readonly R[]): R[] =>
  withFormer(lines, before).map(({ line, former }) => ({ ...line, description: former?.description }));

/**
 * An order that was shown as it will be, and may be stored though others have worked on it since: with what they have written and done. What
 * it costs stays as it was shown, and so does what both have changed. `both` names what is lost so.
 */
export function joinedOrder(versions: Versions<OrderRequest>, sent: readonly OrderRequest[]): { order: OrderRequest; both: BothChanged[] } {
  const [order, before, stored] = versions;
  // whoever was faster has worked on the one that differs least
  const [repriced = []] = [before, ...sent].map((one) => repricedIn(one, stored)).sort((a, b) => a.length - b.length);
  const notes = joinAll<OrderText>(NOTES, versions, sent, true);
  const lines = <R extends Line>(linesOf: (one: OrderRequest) => readonly R[]) => {
    const [mine, was, is] = [order, before, stored].map(linesOf) as [R[], R[], R[]];
    const rows = { keyOf: itemOf, factsOf: pricedAs, nameOf };
    // what others have made of the prices is asked about as a whole
    const former = repriced.length ? withTexts(is, was) : was;
    return joinedLines([mine, former, is], rows, sent.map(linesOf), true);
  };
  const services = lines((one) => one.services_break_up);
  const parts = lines((one) => one.parts_break_up);
  return {
    order: { ...order, ...(notes.changes as Partial<OrderRequest>), services_break_up: services.value, parts_break_up: parts.value },
    both: [...repriced, ...notes.both, ...services.both, ...parts.both],
  };
}
