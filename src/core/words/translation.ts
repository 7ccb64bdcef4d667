import { signal } from '@angular/core';
import { atMost3s } from '#core/session/timeout';
import type { Language } from '#core/session/records';
import { writeDaysIn } from './dates';
import { FIRST_TEXTS } from './first-texts';

type Texts = Record<string, string>;

const table = signal<Texts>(FIRST_TEXTS);
const language = signal('en');
writeDaysIn(language);
let latest = '';

/** The text in the applied language; the keys are the English texts. Templates that call it follow a change at once. */
export const t = (key: string, params?: Record<string, string | number>) =>
  (table()[key] ?? key).replace(/\{\{\s*(\w+)\s*\}\}/g, (whole, name: string) => String(params?.[name] ?? whole));

/**
 * Loads the language's texts and turns the page to its direction. Without a connection the former texts stay; texts that take long are
 * shown once they come.
 */
export async function applyLanguage(code: Language['language_code']): Promise<void> {
  latest = code;
  await atMost3s(show(code));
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
  const answer = await fetch(`assets/language/${code}.json`).catch(() => undefined);
  return answer?.ok ? ((await answer.json()) as Texts) : undefined;
}

/** For dates and numbers in words; their digits are the same in every language. */
export function locale(): string {
  return `${language() === 'en' ? 'en-GB' : language()}-u-nu-latn`;
}
