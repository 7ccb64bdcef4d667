/** A list in which several users can change different rows. */
interface EditedList<F, L> {
  /** Returns undefined if the changes exclude each other. The user is then asked whose change to keep. */
  merge: (own: L, stored: L, previous: L, sent?: L) => L | undefined;
  /** The member that enables the list. With another value of it, the list has no effect. */
  enabledBy?: keyof F;
}
export type EditedLists<F> = { [M in keyof F]?: EditedList<F, F[M]> };

const namesOf = <F extends object>(members: Partial<F>) => Object.keys(members) as (keyof F)[];

export const pick = <F extends object>(from: Partial<F>, names: readonly (keyof F)[]) =>
  Object.fromEntries(names.map((name) => [name, from[name]])) as Partial<F>;

/** Adds the members that enable the typed lists to the typed members. */
export const withSwitches = <F extends object>(lists: EditedLists<F>, typed: Partial<F>, form: F): Partial<F> => ({
  ...pick(
    form,
    namesOf(typed).flatMap((name) => lists[name]?.enabledBy ?? []),
  ),
  ...typed,
});

/** The lists that a typed member enables or disables, although the user hasn't changed them. */
export const switchedOff = <F extends object>(lists: EditedLists<F>, typed: Partial<F>): (keyof F)[] =>
  (Object.keys(lists) as (keyof F)[]).filter((name) => !(name in typed) && lists[name]!.enabledBy! in typed);

/** The versions of a form that is being merged. */
export interface FormVersions<F> {
  typed: Partial<F>;
  /** The values before the user changed them. */
  before: F;
  stored: F;
  /** The form as it was sent without getting a response, so that it may be stored. */
  sent?: F;
}

/** Merges the typed lists with the stored ones. Lists that can't be merged are left out. */
export function mergeLists<F extends object>(lists: EditedLists<F>, { typed, before, stored, sent }: FormVersions<F>): Partial<F> {
  const merged = (Object.entries(typed) as [keyof F, F[keyof F]][]).flatMap(([name, own]) => {
    const { merge, enabledBy } = lists[name] ?? {};
    const isEnabled = !enabledBy || typed[enabledBy] === stored[enabledBy];
    const rows = isEnabled && merge?.(own, stored[name], before[name], sent?.[name]);
    return rows ? [[name, rows]] : [];
  });
  return Object.fromEntries(merged) as Partial<F>;
}
