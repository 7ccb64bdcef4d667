import { readFileSync } from 'node:fs';
import { monthNames } from '#core/words/dates';
import { garageOf, once, zoneOf, type Call } from './engine/call';
import { utcToLocal } from './engine/times';

/** The language of a garage's documents and messages. Texts typed by users aren't translated. */
export interface Language {
  t: (english: string, params?: Record<string, string | number | undefined>) => string;
  /** The date of a UTC time in the garage's time zone: "05 Mar 2024". */
  day: (time: string) => string;
  /** Like `day`, for a time that is already in the garage's time zone. */
  localDay: (time: string) => string;
  isFromRight: boolean;
  isEnglish: boolean;
}

/** The browser's language codes by those of the app. */
const LOCALES: Record<string, string> = { en: 'en', ar: 'ar', sp: 'es' };
const tables = new Map<string, Record<string, string>>();

/** The app's translations, so that documents use the terms that users know. */
function tableOf(code: string): Record<string, string> {
  if (!(code in LOCALES)) return {};
  const cached = tables.get(code);
  if (cached) return cached;
  const file = new URL(`../src/assets/language/${code}.json`, import.meta.url);
  const table = JSON.parse(readFileSync(file, 'utf8')) as Record<string, string>;
  tables.set(code, table);
  return table;
}

export const languageOf = (call: Call): Language =>
  once(call, `language ${call.garage_ids[0]}`, () => {
    const { language_code = 'en' } = garageOf(call);
    const [table, months] = [tableOf(language_code), monthNames(LOCALES[language_code] ?? 'en')];
    const localDay = (local: string) => `${local.slice(8, 10)} ${months[Number(local.slice(5, 7)) - 1]} ${local.slice(0, 4)}`;
    return {
      t: (english, params) =>
        (table[english] ?? english).replace(/\{\{\s*(\w+)\s*\}\}/g, (_, name: string) => String(params?.[name] ?? '')),
      day: (time) => localDay(utcToLocal(time, zoneOf(call))),
      localDay,
      isFromRight: language_code === 'ar',
      isEnglish: language_code === 'en',
    };
  });
