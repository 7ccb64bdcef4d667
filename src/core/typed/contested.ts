/**
 * What somebody else has stored of members that were typed here, too. `replaced`: what stood there when they were typed. `own`: what may be
 * stored of this form itself, since no answer came.
 */
export function contested<F extends object>(replaced: Partial<F>, stored: F, ...own: (Partial<F> | undefined)[]): Partial<F> {
  const known = [replaced, ...own.filter((one) => !!one)];
  const isTheirs = (name: keyof F) => known.every((one) => !(name in one) || asText(one[name]) !== asText(stored[name]));
  const names = (Object.keys(replaced) as (keyof F)[]).filter(isTheirs);
  return Object.fromEntries(names.map((name) => [name, stored[name]])) as Partial<F>;
}

/** Nothing reads like an empty text. */
const asText = (value: unknown) => JSON.stringify(value ?? '');
