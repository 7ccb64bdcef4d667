/** The members of a form that somebody changed. */
export function changedMembers<F extends object>(form: F, stored: F): Partial<F> {
  const isChanged = ([name, value]: [string, unknown]) => JSON.stringify(value) !== JSON.stringify(stored[name as keyof F]);
  return Object.fromEntries(Object.entries(form).filter(isChanged)) as Partial<F>;
}

/** The same for a record that knows one kind of nothing: an empty field that was opened is no change. */
export function changedContent<F extends object>(form: F, stored: F): Partial<F> {
  const isThere = ([name, value]: [string, unknown]) => value || stored[name as keyof F];
  return Object.fromEntries(Object.entries(changedMembers(form, stored)).filter(isThere)) as Partial<F>;
}
