import { signal } from '@angular/core';
import { limitTo3Seconds } from '#core/session/timeout';
import type { Language } from '#core/session/records';
import { setDateLanguage } from './dates';
import { FIRST_TEXTS } from './first-texts';

type Texts = Record<string, string>;

const table = signal<Texts>(FIRST_TEXTS);
const language = signal('en');
setDateLanguage(language);
let latest = '';

/** Translates a text. The keys are the English texts. Templates that call this are updated when the language changes. */
export const t = (key: string, params?: Record<string, string | number>) =>
  (table()[key] ?? key).replace(/\{\{\s*(\w+)\s*\}\}/g, (whole, name: string) => String(params?.[name] ?? whole));

/**
 * Loads the texts of a language and sets the page's direction. Without a connection, the previous texts stay. If loading takes longer than
 * three seconds, the texts are replaced later.
 */
export async function applyLanguage(code: Language['language_code']): Promise<void> {
  latest = code;
  await limitTo3Seconds(show(code));
}

async function show(code: Language['language_code']): Promise<void> {
  const texts = await load(code);
  if (!texts || latest !== code) return;
  table.set(code === 'en' ? { ...FIRST_TEXTS, ...texts } : texts);
  language.set(code === 'sp' ? 'es' : code);
  document.documentElement.lang = language();
  document.documentElement.dir = code === 'ar' ? 'rtl' : 'ltr';
}

async function load(code: string): Promise<Texts | undefined> {
  const response = await fetch(`assets/language/${code}.json`).catch(() => undefined);
  return response?.ok ? ((await response.json()) as Texts) : undefined;
}

/** The locale for formatting dates and numbers. All languages use the digits "0" to "9". */
export function locale(): string {
  return `${language() === 'en' ? 'en-GB' : language()}-u-nu-latn`;
}
