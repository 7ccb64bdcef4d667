import type { Forms } from './edited-lists';

interface Row<T> {
  row: T;
  /** What anybody can change in it. */
  facts: string;
}
type Rows<T> = ReadonlyMap<string, Row<T>>;

/** The rows of a list by what they are about, which may stand in it twice. */
export function rowsBy<T>(rows: readonly T[], keyOf: (row: T) => unknown, factsOf: (row: T, index: number) => unknown): Rows<T> {
  const known = new Map<string, Row<T>>();
  for (const [index, row] of rows.entries()) {
    let key = String(keyOf(row));
    while (known.has(key)) key += ' again';
    known.set(key, { row, facts: JSON.stringify(factsOf(row, index)) });
  }
  return known;
}

/**
 * A list that two people have changed: as it is here, as it was before, and as it is stored now. Of the rows that both have changed, what is
 * stored counts, unless one's own shall stay.
 */
export function joinedRows<T>([own, former, stored]: [Rows<T>, Rows<T>, Rows<T>], keepsOwn = false): { rows: T[]; contested: T[] } {
  const contested: T[] = [];
  const rows = [...new Set([...stored.keys(), ...own.keys(), ...former.keys()])].flatMap((key) => {
    const [here, was, is] = [own.get(key), former.get(key), stored.get(key)];
    if (is?.facts === was?.facts) return here ? [here.row] : [];
    const isContested = here?.facts !== was?.facts && here?.facts !== is?.facts;
    if (isContested) contested.push((is ?? here ?? was)!.row);
    const left = isContested && keepsOwn ? here : is;
    return left ? [left.row] : [];
  });
  return { rows, contested };
}

/** What stood there before: what one of `tries` has stored is nobody else's change. */
export function knownRows<T>(was: Rows<T>, is: Rows<T>, tries: readonly Rows<T>[]): Rows<T> {
  return new Map(
    [...new Set([...was.keys(), ...is.keys()])].flatMap((key) => {
      const isOwn = tries.some((tried) => tried.get(key)?.facts === is.get(key)?.facts);
      const row = (isOwn ? is : was).get(key);
      return row ? [[key, row] as const] : [];
    }),
  );
}

/** A list in a form that two people change: as it goes on here, what that takes the place of, and as it is if the others' changes stay. */
export function joinedList<F, T>({ typed, before, stored, sent = before }: Forms<F>, rowsOf: (form: F) => Rows<T>) {
  const [own, was, is] = [rowsOf({ ...before, ...typed }), rowsOf(before), rowsOf(stored)];
  const known = knownRows(was, is, [rowsOf(sent)]);
  const { rows, contested } = joinedRows([own, known, is], true);
  return { rows, contested, replaced: joinedRows([known, own, is], true).rows, theirs: joinedRows([own, known, is]).rows };
}
