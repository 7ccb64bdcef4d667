import { locale } from './translation';

const UNITS = { year: 365 * 86400, month: 30 * 86400, day: 86400, hour: 3600, minute: 60, second: 1 } as const;
type Unit = keyof typeof UNITS;

/** Whole units since a time in UTC, in the largest that fits. A clock that runs behind makes nothing negative. */
export function elapsed(time: string, now = Date.now()): [count: number, unit: Unit] {
  const seconds = Math.max(0, (now - Date.parse(`${time.slice(0, 19)}Z`)) / 1000);
  const unit = (Object.keys(UNITS) as Unit[]).find((item) => seconds >= UNITS[item]) ?? 'second';
  return [Math.floor(seconds / UNITS[unit]), unit];
}

const perLanguage = <T>(make: (language: string) => T) => {
  const made = new Map<string, T>();
  return () => {
    const language = locale();
    return made.get(language) ?? made.set(language, make(language)).get(language)!;
  };
};
const ago = perLanguage((language) => new Intl.RelativeTimeFormat(language));
const spans = perLanguage((language) => (unit: Unit) => new Intl.NumberFormat(language, { style: 'unit', unit, unitDisplay: 'long' }));

/** "3 days ago", in the language of the page. */
export function timeAgo(time: string): string {
  const [count, unit] = elapsed(time);
  return ago().format(-count, unit);
}

/** "3 days", "1 month", in the language of the page. */
export const timeSpan = (count: number, unit: Unit) => spans()(unit).format(count);

/** How long ago it was: "3 days". */
export const timeSince = (time: string) => timeSpan(...elapsed(time));
