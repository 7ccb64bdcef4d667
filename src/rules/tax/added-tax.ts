import { text } from '#core/words/text';
import type { ItemType } from '#backend/value-types';

/** Whether the rates that the garage enters include tax. */
export type RatesIncludeTax = Readonly<Record<'services' | 'parts', boolean>>;

/**
 * Tells the user to which prices tax will be added, because otherwise the bill would be higher than the amount that the customer has
 * accepted, without an explanation.
 */
export function addedTaxNote(types: readonly ItemType[], includeTax: RatesIncludeTax): string | undefined {
  const toServices = types.includes('SERVICE') && !includeTax.services;
  const toParts = types.includes('PART') && !includeTax.parts;
  if (toServices && toParts) return text('Tax is added to the prices of services and parts.');
  if (toServices) return text('Tax is added to the prices of services.');
  return toParts ? text('Tax is added to the prices of parts.') : undefined;
}
