import { rowsBy } from '#core/typed/joined-rows';
import { text } from '#core/words/text';
import type { OrderRequest } from '#backend/orders';
import {
  type BothChanged,
  itemOf,
  type Joined,
  joinedOf,
  type Line,
  linesIn,
  NOTES,
  type OrderText,
  pricedAs,
  type Progress,
  type Rows,
  termsIn,
  type Versions,
  type Written,
  writtenAs,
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

/** The lines of an order, or rows that show them, of one kind. How far each is comes from the stored one. */
export function joinedLines<R extends Progress>(
  versions: Versions<readonly R[]>,
  rows: Rows<R>,
  sent?: readonly (readonly R[])[],
  keepsMine?: boolean,
): Joined<R[]> {
  const { value, both } = joinedOf(versions, rows, sent, keepsMine);
  const byKey = (some: readonly R[]) => rowsBy(some, rows.keyOf, () => '');
  const stored = byKey(versions[2]);
  const asStored = ([key, { row }]: [string, { row: R }]): R => {
    const latest = stored.get(key)?.row;
    return latest ? { ...row, done: latest.done, part_stock_status: latest.part_stock_status } : row;
  };
  return { value: [...byKey(value)].map(asStored), both };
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
  return termsIn(before) === termsIn(stored) ? lines : [...lines, { name: text('Discount') }];
}

/**
 * An order that was shown as it will be, and may be stored though others have worked on it since: with what they have written and done. What
 * it costs stays as it was shown, and so does what both have changed. `both` names what is lost so.
 */
export function joinedOrder(versions: Versions<OrderRequest>, sent: readonly OrderRequest[]): { order: OrderRequest; both: BothChanged[] } {
  const [order, before, stored] = versions;
  const isOwnPrice = sent.some((one) => !repricedIn(one, stored).length);
  const repriced = isOwnPrice ? [] : repricedIn(before, stored);
  const notes = joinAll<OrderText>(NOTES, versions, sent, true);
  const lines = <R extends Line>(linesOf: (one: OrderRequest) => readonly R[]) => {
    const [mine, was, is] = [order, before, stored].map(linesOf) as [R[], R[], R[]];
    const told = (line: R) => ({ name: nameOf(line), isTyped: true, now: line.description });
    const rows = { keyOf: itemOf, factsOf: writtenAs, told };
    return joinedLines([mine, repriced.length ? is : was, is], rows, sent.map(linesOf), true);
  };
  const services = lines((one) => one.services_break_up);
  const parts = lines((one) => one.parts_break_up);
  return {
    order: { ...order, ...(notes.changes as Partial<OrderRequest>), services_break_up: services.value, parts_break_up: parts.value },
    both: [...repriced, ...notes.both, ...services.both, ...parts.both],
  };
}
