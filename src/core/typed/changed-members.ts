/** The members of a form that the user has changed. */
export function changedMembers<F extends object>(form: F, stored: F): Partial<F> {
  const isChanged = ([name, value]: [string, unknown]) => JSON.stringify(value) !== JSON.stringify(stored[name as keyof F]);
  return Object.fromEntries(Object.entries(form).filter(isChanged)) as Partial<F>;
}

/** The same for records in which all empty values mean the same. If the user has only opened an empty field, it isn't a change. */
export function changedContent<F extends object>(form: F, stored: F): Partial<F> {
  const isFilled = ([name, value]: [string, unknown]) => value || stored[name as keyof F];
  return Object.fromEntries(Object.entries(changedMembers(form, stored)).filter(isFilled)) as Partial<F>;
}
