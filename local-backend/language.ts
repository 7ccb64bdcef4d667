import { readFileSync } from 'node:fs';
import { monthNames } from '#core/words/dates';
import { garageOf, once, zoneOf, type Call } from './engine/call';
import { utcToLocal } from './engine/times';

/** What a garage's papers and messages are written in. What people typed stays as it is. */
export interface Language {
  t: (english: string, params?: Record<string, string | number | undefined>) => string;
  /** The day of a time in UTC, by the garage's clock: "05 Mar 2024". */
  day: (time: string) => string;
  /** The same of a time that is the garage's already. */
  localDay: (time: string) => string;
  isFromRight: boolean;
  isEnglish: boolean;
}

/** By the codes of the languages, as browsers call them. */
const LOCALES: Record<string, string> = { en: 'en', ar: 'ar', sp: 'es' };
const tables = new Map<string, Record<string, string>>();

/** The texts of the app, which its users know. */
function tableOf(code: string): Record<string, string> {
  if (!(code in LOCALES)) return {};
  const existing = tables.get(code);
  if (existing) return existing;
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
