import { computed, inject, type Signal, signal } from '@angular/core';
import { StorageService } from '#core/session/session';
import { GaragePropertyService } from '#backend/garage-property.service';
import { text } from '#core/words/text';
import type { RatesIncludeTax } from '#rules/tax/added-tax';

/**
 * Whether the garage's rates include tax. Undefined if the garage charges no tax, and until its settings are loaded. Must be called in an
 * injection context.
 */
export function ratesIncludeTax(): Signal<RatesIncludeTax | undefined> {
  const properties = inject(GaragePropertyService);
  if (!inject(StorageService).get('GARAGE_INFO')?.is_tax_applicable) return signal(undefined);
  const latest = signal(properties.latest);
  properties.getGarageProperties(true).then(
    (loaded) => latest.set(loaded),
    () => undefined,
  );
  return computed(() => {
    const settings = latest();
    return settings && { services: settings.service_tax_inclusive, parts: settings.part_tax_inclusive };
  });
}

/** The label for the selling price of a part, which says whether tax is included. Must be called in an injection context. */
export function sellingPriceLabel(): Signal<string> {
  const includeTax = ratesIncludeTax();
  return computed(() => {
    const rates = includeTax();
    if (!rates) return text('Selling price');
    return rates.parts ? text('Selling price (with tax)') : text('Selling price (without tax)');
  });
}

/** The label for the price of a service, which says whether tax is included. Must be called in an injection context. */
export function servicePriceLabel(): Signal<string> {
  const includeTax = ratesIncludeTax();
  return computed(() => {
    const rates = includeTax();
    if (!rates) return text('Price');
    return rates.services ? text('Price (with tax)') : text('Price (without tax)');
  });
}
