import { locale } from './translation';

const UNITS = { year: 365 * 86400, month: 30 * 86400, day: 86400, hour: 3600, minute: 60, second: 1 } as const;
type Unit = keyof typeof UNITS;

/**
 * The time since `time`, which is in UTC, in the largest unit that fits, rounded down. 0 seconds if the time is in the future, because the
 * device's clock may be slow.
 */
export function elapsed(time: string, now = Date.now()): [count: number, unit: Unit] {
  const seconds = Math.max(0, (now - Date.parse(`${time.slice(0, 19)}Z`)) / 1000);
  const unit = (Object.keys(UNITS) as Unit[]).find((item) => seconds >= UNITS[item]) ?? 'second';
  return [Math.floor(seconds / UNITS[unit]), unit];
}

const perLanguage = <T>(create: (language: string) => T) => {
  const formats = new Map<string, T>();
  return () => {
    const language = locale();
    return formats.get(language) ?? formats.set(language, create(language)).get(language)!;
  };
};
const ago = perLanguage((language) => new Intl.RelativeTimeFormat(language));
const spans = perLanguage((language) => (unit: Unit) => new Intl.NumberFormat(language, { style: 'unit', unit, unitDisplay: 'long' }));

/** "3 days ago" in the app's language. */
export function timeAgo(time: string): string {
  const [count, unit] = elapsed(time);
  return ago().format(-count, unit);
}

/** "3 days" or "1 month" in the app's language. */
export const timeSpan = (count: number, unit: Unit) => spans()(unit).format(count);

/** The time since then: "3 days". */
export const timeSince = (time: string) => timeSpan(...elapsed(time));
