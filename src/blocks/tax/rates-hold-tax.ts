import { computed, inject, type Signal, signal } from '@angular/core';
import { StorageService } from '#core/session/session';
import { GaragePropertyService } from '#backend/garage-property.service';
import { text } from '#core/words/text';
import type { RatesHoldTax } from '#rules/tax/added-tax';

/** Undefined where the garage charges no tax, and until its settings are known. Must be called where the page is built. */
export function ratesHoldTax(): Signal<RatesHoldTax | undefined> {
  const properties = inject(GaragePropertyService);
  if (!inject(StorageService).get('GARAGE_INFO')?.is_tax_applicable) return signal(undefined);
  const latest = signal(properties.latest);
  properties.getGarageProperties(true).then(
    (read) => latest.set(read),
    () => undefined,
  );
  return computed(() => {
    const read = latest();
    return read && { services: read.service_tax_inclusive, parts: read.part_tax_inclusive };
  });
}

/** What a part is sold for, and whether that holds its tax. Must be called where the page is built. */
export function sellingPriceName(): Signal<string> {
  const holdTax = ratesHoldTax();
  return computed(() => {
    const rates = holdTax();
    if (!rates) return text('Selling price');
    return rates.parts ? text('Selling price (with tax)') : text('Selling price (without tax)');
  });
}

/** What a service costs, and whether that holds its tax. Must be called where the page is built. */
export function servicePriceName(): Signal<string> {
  const holdTax = ratesHoldTax();
  return computed(() => {
    const rates = holdTax();
    if (!rates) return text('Price');
    return rates.services ? text('Price (with tax)') : text('Price (without tax)');
  });
}
