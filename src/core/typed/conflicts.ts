/**
 * The members that both the user and a colleague have changed, with the colleague's values. `replaced` are the values before the user
 * changed them. `own` are forms that the user has sent without getting a response, so that their values may be stored.
 */
export function conflicting<F extends object>(replaced: Partial<F>, stored: F, ...own: (Partial<F> | undefined)[]): Partial<F> {
  const isOwn = (name: keyof F) => own.some((item) => item && name in item && asStored(item[name]) === asStored(stored[name]));
  const isChanged = (name: keyof F) => asText(replaced[name]) !== asText(stored[name]);
  const names = (Object.keys(replaced) as (keyof F)[]).filter((name) => isChanged(name) && !isOwn(name));
  return Object.fromEntries(names.map((name) => [name, stored[name]])) as Partial<F>;
}

/** Missing values count as empty texts. */
const asText = (value: unknown) => JSON.stringify(value ?? '');

/** The backend trims texts, and may store a number as text. */
function asStored(value: unknown): string {
  const text = value && typeof value === 'object' ? asText(value) : String((value as string | number | null) ?? '').trim();
  return text && Number.isFinite(Number(text)) ? String(Number(text)) : text;
}
