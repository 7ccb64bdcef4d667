import { inject, Injectable } from '@angular/core';
import type { PromptField } from '#core/messages/util';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { hasCommaDecimals, readings, readNumber } from '#rules/money/read-number';
import { formatExact } from '#rules/money/rounding';
import { percentRefusal } from '#rules/tax/tax-rules';

/** The rules of a field for a number. */
export interface NumberKind {
  /** 0 by default. */
  min?: number;
  max?: number;
  isWhole?: boolean;
  isPercent?: boolean;
  isOdometer?: boolean;
  /** Decimals are cut off, not refused. */
  dropsFraction?: boolean;
  /** The message for numbers outside the limits, in place of the general one. */
  limitText?: string;
  /** Returns why the page refuses a number that is within the limits. */
  refuse?: (value: number) => string | undefined;
}

export const PERCENT: NumberKind = { max: 100, isPercent: true, limitText: text('A percentage must be between 0 and 100') };
/** The margin on a purchase price. It can be negative. */
export const MARGIN: NumberKind = { min: -99, max: 99, isPercent: true, limitText: text('Margin cannot have more than 2 digits') };
/** A tax rate. It has its own check, because every bill is calculated with it. */
export const TAX: NumberKind = { isPercent: true, refuse: percentRefusal };
export const WHOLE: NumberKind = { isWhole: true };
/** The quantity of a part. Longer numbers are barcodes that were scanned into the field. */
export const PIECES: NumberKind = { max: 999_999_999 };
/** Decimals are cut off. */
export const ODOMETER: NumberKind = { isOdometer: true };

/** More than the price of an expensive car in rupiahs. Larger numbers are barcodes that were scanned into the field. */
const MAX_NUMBER = 99_999_999_999.99;

/** Returns the number that the user has typed, or why the field refuses it. Returns neither if the text is empty. */
export function parseNumber(typed: string, kind: NumberKind, hasCommas: boolean): { number?: number; error?: string } {
  const { min = 0, max = MAX_NUMBER, isWhole, isPercent, isOdometer, dropsFraction = isOdometer, limitText, refuse } = kind;
  const read = readNumber(typed, { hasCommas, isPercent, isOdometer });
  if (read === null) return {};
  if (read === 'NOT_A_NUMBER') return { error: t('This is not a number') };
  if (read === 'UNCLEAR_NUMBER') return { error: t('Please write {{whole}} or {{fraction}}', { ...readings(typed) }) };
  const number = dropsFraction ? Math.trunc(read) : read;
  if (limitText && (number < min || number > (kind.max ?? Infinity))) return { error: t(limitText) };
  if (number > max) return { error: t('At most {{max}}', { max: formatExact(max) }) };
  if (number < min) return { error: t('At least {{min}}', { min: formatExact(min) }) };
  if (isWhole && !Number.isInteger(number)) return { error: t('Please enter a whole number') };
  const refusal = refuse?.(number);
  return refusal ? { error: t(refusal) } : { number };
}

/** Reads numbers in the format of the garage's country. */
@Injectable({ providedIn: 'root' })
export class NumberReader {
  private readonly storage = inject(StorageService);

  parse(typed: string, kind: NumberKind = {}): ReturnType<typeof parseNumber> {
    return parseNumber(typed, kind, hasCommaDecimals(this.storage.get('GARAGE_INFO')?.country_code));
  }

  /** Makes an input of a dialog accept only numbers. The dialog returns a text, which `parse` converts. */
  promptField(entry: PromptField, kind: NumberKind = {}): PromptField {
    return { ...entry, attributes: { inputmode: 'decimal', ...entry.attributes }, check: (typed) => this.parse(typed, kind).error };
  }
}
