import { text } from '#core/words/text';
import type { ItemType } from '#backend/words';

/** Whether the garage enters its rates with tax. */
export type RatesHoldTax = Readonly<Record<'services' | 'parts', boolean>>;

/** Says to which of these prices tax is added: the bill would be higher than what somebody said yes to, and nobody would know why. */
export function addedTaxNote(types: readonly ItemType[], holdTax: RatesHoldTax): string | undefined {
  const toServices = types.includes('SERVICE') && !holdTax.services;
  const toParts = types.includes('PART') && !holdTax.parts;
  if (toServices && toParts) return text('Tax is added to the prices of services and parts.');
  if (toServices) return text('Tax is added to the prices of services.');
  return toParts ? text('Tax is added to the prices of parts.') : undefined;
}
