import type { Forms } from './edited-lists';

interface Row<T> {
  row: T;
  /** What anybody can change in it. */
  facts: string;
}
export type Rows<T> = ReadonlyMap<string, Row<T>>;

/**
 * The rows of a list by what they are about, which may stand in it twice. Those of a later version are paired with the `previous` ones: with
 * one of the same facts if there is any, else with the next that is free.
 */
export function rowsBy<T>(
  rows: readonly T[],
  keyOf: (row: T) => unknown,
  factsOf: (row: T, index: number) => unknown,
  previous: Rows<T> = new Map(),
): Rows<T> {
  const all = rows.map((row, index) => ({ row, facts: JSON.stringify(factsOf(row, index)), about: String(keyOf(row)) }));
  const taken = new Set<string>();
  const keyFor = (details: string, fits: (key: string) => boolean) => {
    let key = details;
    while (taken.has(key) || (previous.has(key) && !fits(key))) key += ' again';
    return key;
  };
  const take = (key: string) => (taken.add(key), key);
  const same = all.map(({ about, facts }) => {
    const key = keyFor(about, (value) => previous.get(value)!.facts === facts);
    return previous.has(key) ? take(key) : undefined;
  });
  return new Map(all.map(({ row, facts, about }, index) => [same[index] ?? take(keyFor(about, () => true)), { row, facts }]));
}

/** One's own rows about one thing follow each other as they do here: whoever has to correct one finds it where it was typed. */
function asTheyStand(keys: readonly string[], own: Rows<unknown>): string[] {
  const aboutOf = (key: string) => key.replace(/( again)+$/, '');
  const alike = new Map<string, string[]>();
  for (const key of own.keys()) alike.set(aboutOf(key), [...(alike.get(aboutOf(key)) ?? []), key]);
  return keys.map((key) => (own.has(key) ? alike.get(aboutOf(key))!.shift()! : key));
}

/**
 * A list that two people have changed: as it is here, as it was before, and as it is stored now. Of the rows that both have changed, what is
 * stored counts, unless one's own shall stay.
 */
export function mergedRows<T>(
  [own, previous, stored]: [Rows<T>, Rows<T>, Rows<T>],
  keepsOwn = false,
): { rows: Map<string, T>; conflicts: T[] } {
  const conflicts: T[] = [];
  const rows = new Map<string, T>();
  const keys = [...new Set([...stored.keys(), ...own.keys(), ...previous.keys()])];
  for (const key of asTheyStand(keys, own)) {
    const [here, was, is] = [own.get(key), previous.get(key), stored.get(key)];
    const isTheirs = is?.facts !== was?.facts;
    const hasConflict = isTheirs && here?.facts !== was?.facts && here?.facts !== is?.facts;
    if (hasConflict) conflicts.push((is ?? here ?? was)!.row);
    const left = isTheirs && !(hasConflict && keepsOwn) ? is : here;
    if (left) rows.set(key, left.row);
  }
  return { rows, conflicts };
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
export function mergedList<F, T>({ typed, before, stored, sent = before }: Forms<F>, rowsOf: (form: F, previous?: Rows<T>) => Rows<T>) {
  const was = rowsOf(before);
  const [own, is, tried] = [{ ...before, ...typed }, stored, sent].map((form) => rowsOf(form, was)) as [Rows<T>, Rows<T>, Rows<T>];
  const existing = knownRows(was, is, [tried]);
  const { rows, conflicts } = mergedRows([own, existing, is], true);
  const [replaced, theirs] = [mergedRows([existing, own, is], true), mergedRows([own, existing, is])];
  return { rows: [...rows.values()], conflicts: conflicts, replaced: [...replaced.rows.values()], theirs: [...theirs.rows.values()] };
}
