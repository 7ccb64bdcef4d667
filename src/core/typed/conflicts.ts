/**
 * What somebody else has stored of members that were typed here, too. `replaced`: what stood there when they were typed. `own`: what may be
 * stored of this form itself, since no answer came.
 */
export function conflicting<F extends object>(replaced: Partial<F>, stored: F, ...own: (Partial<F> | undefined)[]): Partial<F> {
  const isOwn = (name: keyof F) => own.some((item) => item && name in item && asStored(item[name]) === asStored(stored[name]));
  const isChanged = (name: keyof F) => asText(replaced[name]) !== asText(stored[name]);
  const names = (Object.keys(replaced) as (keyof F)[]).filter((name) => isChanged(name) && !isOwn(name));
  return Object.fromEntries(names.map((name) => [name, stored[name]])) as Partial<F>;
}

/** Nothing reads like an empty text. */
const asText = (value: unknown) => JSON.stringify(value ?? '');

/** What is typed loses the spaces around it, and a number may be kept as text. */
function asStored(value: unknown): string {
  const text = value && typeof value === 'object' ? asText(value) : String((value as string | number | null) ?? '').trim();
  return text && Number.isFinite(Number(text)) ? String(Number(text)) : text;
}
