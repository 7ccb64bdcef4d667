import { writtenTime } from '#core/words/dates';
import { t } from '#core/words/translation';

/** How the screen calls the members of a form. */
export interface FormNames<F> {
  /** What people write there can be read in a question. */
  written: Partial<Record<keyof F, string>>;
  /** What they choose is stored as an id or a code, or is more than a word: only its name is told. */
  chosen?: Partial<Record<keyof F, string>>;
}

/** Something that two people have changed. */
export interface Conflict {
  name: string;
  /** What is stored of it, if that can be read. */
  now?: string;
}

/** What is stored, as people write it. Of a time the day, with the time of day in the form that is asked for. */
export function readable(value: string | number | null | undefined, timeForm?: string): string {
  const text = String(value ?? '');
  return /^\d{4}-\d\d-\d\d([T ]|$)/.test(text) ? writtenTime(text, timeForm) : text;
}

export function told<F>({ written, chosen }: FormNames<F>, stored: Partial<F>): Conflict[] {
  return (Object.keys(stored) as (keyof F)[]).flatMap((member) => {
    const [name, choice] = [written[member], chosen?.[member]];
    return name ? [{ name: t(name), now: readable(stored[member] as string) }] : choice ? [{ name: t(choice) }] : [];
  });
}

/** What two people have changed, for the question whose change stays. */
export function describeConflicts(conflicts: readonly Conflict[]): string {
  const isRead = ({ now }: Conflict) => /\S/.test(now ?? '');
  const texts = conflicts.filter(isRead).map(({ name, now }) => `${now} (${name})`);
  const names = conflicts.filter((item) => !isRead(item)).map(({ name }) => name);
  const told = [
    texts.length && t('Stored now: {{texts}}', { texts: texts.join(', ') }),
    names.length && t('You have both changed: {{names}}', { names: [...new Set(names)].join(', ') }),
  ];
  return told.filter(Boolean).join('. ');
}
