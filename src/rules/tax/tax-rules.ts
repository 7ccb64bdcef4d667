import { text } from '#core/words/text';
import type { TaxCategory } from '#backend/lists';

/** Why this can't be a tax component, if so. */
export function componentRefusal({ name, value }: { name: string; value: string }): string | undefined {
  if (!name.trim() || !value.trim()) return text('Name and value should not be empty');
  return percentRefusal(Number(value));
}

/** Why this can't be a tax rate, if so. Checked strictly, because every bill is calculated with it. */
export function percentRefusal(percent: number): string | undefined {
  if (percent < 0) return text('Tax cannot be negative');
  return percent <= 100 ? undefined : text('Tax should be a number from 0 to 100');
}

/** Whether an active category has no component. It would add no tax to bills. */
export const lacksComponent = (categories: TaxCategory[]) =>
  categories.some(({ active, tax_component_list }) => active && tax_component_list?.length === 0);
