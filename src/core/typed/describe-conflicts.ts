import { formatTime } from '#core/words/dates';
import { t } from '#core/words/translation';

/** The labels of a form's fields, for questions about conflicts. */
export interface FieldLabels<F> {
  /** Fields whose stored value is shown in the question, because it is readable. */
  withValue: Partial<Record<keyof F, string>>;
  /** Fields whose value is an id, a code or a list. Only their label is shown. */
  withoutValue?: Partial<Record<keyof F, string>>;
}

/** A field that two users have changed. */
export interface Conflict {
  name: string;
  /** The stored value, if it is readable. */
  now?: string;
}

/** Formats a stored value for the user. Times are shown as a day, with the time of day if there is a `timeForm`. */
export function displayValue(value: string | number | null | undefined, timeForm?: string): string {
  const text = String(value ?? '');
  return /^\d{4}-\d\d-\d\d([T ]|$)/.test(text) ? formatTime(text, timeForm) : text;
}

export function toConflicts<F>({ withValue, withoutValue }: FieldLabels<F>, stored: Partial<F>): Conflict[] {
  return (Object.keys(stored) as (keyof F)[]).flatMap((member) => {
    const [name, labelOnly] = [withValue[member], withoutValue?.[member]];
    return name ? [{ name: t(name), now: displayValue(stored[member] as string) }] : labelOnly ? [{ name: t(labelOnly) }] : [];
  });
}

/** The message for the question whose change to keep. */
export function describeConflicts(conflicts: readonly Conflict[]): string {
  const isReadable = ({ now }: Conflict) => /\S/.test(now ?? '');
  const texts = conflicts.filter(isReadable).map(({ name, now }) => `${now} (${name})`);
  const names = conflicts.filter((item) => !isReadable(item)).map(({ name }) => name);
  const sentences = [
    texts.length && t('Saved now: {{texts}}', { texts: texts.join(', ') }),
    names.length && t('You have both changed: {{names}}', { names: [...new Set(names)].join(', ') }),
  ];
  return sentences.filter(Boolean).join('. ');
}
