import { inject, Injectable } from '@angular/core';
import type { Entry } from '#core/messages/util';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { hasCommaDecimals, readings, readNumber } from '#rules/money/read-number';
import { formatExact } from '#rules/money/rounding';
import { percentRefusal } from '#rules/tax/tax-rules';

/** What a field for a number takes. */
export interface NumberKind {
  /** 0 unless said. */
  least?: number;
  most?: number;
  isWhole?: boolean;
  isPercent?: boolean;
  isOdometer?: boolean;
  /** What stands behind the point is dropped, not refused. */
  dropsFraction?: boolean;
  /** What is said of a number outside of these limits, in place of the common sentence. */
  limitText?: string;
  /** Why the page doesn't take a number that is within them. */
  refuse?: (value: number) => string | undefined;
}

export const PERCENT: NumberKind = { most: 100, isPercent: true, limitText: text('A percentage lies between 0 and 100') };
/** What comes on top of a purchase price, or below it. */
export const MARGIN: NumberKind = { least: -99, most: 99, isPercent: true, limitText: text('Margin cannot have more than 2 digits') };
/** A rate of tax: each bill is computed with it. */
export const TAX: NumberKind = { isPercent: true, refuse: percentRefusal };
export const WHOLE: NumberKind = { isWhole: true };
/** How many there are of a part. Longer numbers are the codes of its box, scanned into the field. */
export const PIECES: NumberKind = { most: 999_999_999 };
/** What stands behind its point is dropped. */
export const ODOMETER: NumberKind = { isOdometer: true };

/** A dear car in rupiahs is less. What is more is a barcode that was scanned into the field. */
const MAX_NUMBER = 99_999_999_999.99;

/** The number that somebody typed, or why the field doesn't take it. Neither where nothing stands. */
export function takeNumber(typed: string, kind: NumberKind, hasCommas: boolean): { number?: number; error?: string } {
  const { least = 0, most = MAX_NUMBER, isWhole, isPercent, isOdometer, dropsFraction = isOdometer, limitText, refuse } = kind;
  const read = readNumber(typed, { hasCommas, isPercent, isOdometer });
  if (read === null) return {};
  if (read === 'NOT_A_NUMBER') return { error: t('This is not a number') };
  if (read === 'UNCLEAR_NUMBER') return { error: t('Please write {{whole}} or {{fraction}}', { ...readings(typed) }) };
  const number = dropsFraction ? Math.trunc(read) : read;
  if (limitText && (number < least || number > (kind.most ?? Infinity))) return { error: t(limitText) };
  if (number > most) return { error: t('At most {{most}}', { most: formatExact(most) }) };
  if (number < least) return { error: t('At least {{least}}', { least: formatExact(least) }) };
  if (isWhole && !Number.isInteger(number)) return { error: t('Please enter a whole number') };
  const refusal = refuse?.(number);
  return refusal ? { error: t(refusal) } : { number };
}

/** Reads numbers as the garage's country writes them. */
@Injectable({ providedIn: 'root' })
export class NumberReader {
  private readonly storage = inject(StorageService);

  take(typed: string, kind: NumberKind = {}): ReturnType<typeof takeNumber> {
    return takeNumber(typed, kind, hasCommaDecimals(this.storage.get('GARAGE_INFO')?.country_code));
  }

  /** A number among the lines of a question. `take` reads the answer. */
  line(entry: Entry, kind: NumberKind = {}): Entry {
    return { ...entry, attributes: { inputmode: 'decimal', ...entry.attributes }, check: (typed) => this.take(typed, kind).error };
  }
}
