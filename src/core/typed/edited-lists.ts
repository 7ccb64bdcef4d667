/** A list of which each person may change other rows. */
interface EditedList<F, L> {
  /** Undefined where one change makes the other impossible: then the user says whose stays. */
  join: (own: L, stored: L, previous: L, sent?: L) => L | undefined;
  /** What says whether the list counts at all: with another value of it, its rows would be stored in vain. */
  under?: keyof F;
}
export type EditedLists<F> = { [M in keyof F]?: EditedList<F, F[M]> };

const namesOf = <F extends object>(members: Partial<F>) => Object.keys(members) as (keyof F)[];

export const picked = <F extends object>(from: Partial<F>, names: readonly (keyof F)[]) =>
  Object.fromEntries(names.map((name) => [name, from[name]])) as Partial<F>;

/** The typed members, and what says whether a list among them counts. */
export const withSwitches = <F extends object>(lists: EditedLists<F>, typed: Partial<F>, form: F): Partial<F> => ({
  ...picked(
    form,
    namesOf(typed).flatMap((name) => lists[name]?.under ?? []),
  ),
  ...typed,
});

/** The lists that count only with another value of a typed switch, though nobody has typed in them. */
export const switchedOff = <F extends object>(lists: EditedLists<F>, typed: Partial<F>): (keyof F)[] =>
  (Object.keys(lists) as (keyof F)[]).filter((name) => !(name in typed) && lists[name]!.under! in typed);

/** A record that two people change. */
export interface Forms<F> {
  typed: Partial<F>;
  /** What the typed members took the place of. */
  before: F;
  stored: F;
  /** What may be stored of this form itself, since no answer came. */
  sent?: F;
}

/** The typed lists around what others have stored. One that can't be joined stays as it was typed. */
export function mergedLists<F extends object>(lists: EditedLists<F>, { typed, before, stored, sent }: Forms<F>): Partial<F> {
  const merged = (Object.entries(typed) as [keyof F, F[keyof F]][]).flatMap(([name, own]) => {
    const { join, under } = lists[name] ?? {};
    const isCounted = !under || typed[under] === stored[under];
    const rows = isCounted && join?.(own, stored[name], before[name], sent?.[name]);
    return rows ? [[name, rows]] : [];
  });
  return Object.fromEntries(merged) as Partial<F>;
}
