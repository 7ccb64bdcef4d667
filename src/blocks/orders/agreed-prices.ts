import { inject } from '@angular/core';
import { succeeds } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { CatalogueLookupService } from '#backend/catalogue';
import { atAgreedPrice, itemId, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';
import type { ItemRow } from './item-row';

/** Remembers for which customer the catalogue prices were loaded. */
interface Priced {
  pricedFor?: number;
}

/**
 * Returns a function that loads the prices of the current customer for rows that contain those of another one, and returns whether that
 * worked for all. Must be called in an injection context.
 */
export function agreedPrices(
  priced: Priced,
  current: () => { customer_id: number | undefined; rows: readonly ItemRow[] },
): () => Promise<boolean> {
  const catalogue = inject(CatalogueLookupService);
  const { garage_id } = inject(StorageService).garage;

  async function rateFor(row: ServiceLineItem | PartLineItem, customer_id: number | undefined) {
    if ('part' in row) {
      const part_name = row.part.part_number || row.part.part_display_name;
      const { part_response_list } = await catalogue.getGaragePartsV2(garage_id, { part_name, customer_id });
      const part = part_response_list.find(({ part_id }) => part_id === itemId(row));
      return part && (atAgreedPrice(part).mrp ?? 0);
    }
    const service_name = row.service.service_number || row.service.service_display_name;
    const { service_response_list } = await catalogue.getGarageServicesV2(garage_id, { service_name, customer_id });
    const service = service_response_list.find(({ service_id }) => service_id === itemId(row));
    return service && (service.price ?? 0);
  }

  return async () => {
    const { customer_id, rows } = current();
    const isDone = () => priced.pricedFor === customer_id;
    if (isDone()) return true;
    const offer = async (row: ItemRow) => {
      const rate = await rateFor(row.entered(), customer_id);
      if (rate !== undefined && current().customer_id === customer_id) row.offer(rate);
    };
    const hasPrices = await succeeds(Promise.all(rows.filter(({ isAsOffered }) => isAsOffered).map(offer)));
    if (hasPrices && current().customer_id === customer_id) priced.pricedFor = customer_id;
    return isDone();
  };
}
