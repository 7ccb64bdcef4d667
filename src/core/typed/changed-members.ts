/** The members of a form that somebody changed. */
export function changedMembers<F extends object>(form: F, stored: F): Partial<F> {
  const isChanged = ([name, value]: [string, unknown]) => JSON.stringify(value) !== JSON.stringify(stored[name as keyof F]);
  return Object.fromEntries(Object.entries(form).filter(isChanged)) as Partial<F>;
}
