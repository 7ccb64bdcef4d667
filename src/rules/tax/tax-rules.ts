import { text } from '#core/words/text';
import type { TaxCategory } from '#backend/lists';

/** Why this can't be a tax component; undefined when it can. */
export function componentRefusal({ name, value }: { name: string; value: string }): string | undefined {
  if (!name.trim() || !value.trim()) return text('Name and value should not be empty');
  return percentRefusal(Number(value));
}

/** Each bill is computed with it, so that only a real percentage passes. */
export function percentRefusal(percent: number): string | undefined {
  if (percent < 0) return text('Tax cannot be negative');
  return percent <= 100 ? undefined : text('Tax should be a number from 0 to 100');
}

/** An active category without a component would bill no tax. */
export const lacksComponent = (categories: TaxCategory[]) =>
  categories.some(({ active, tax_component_list }) => active && tax_component_list?.length === 0);
