import { inject } from '@angular/core';
import { StorageService } from '../../../app/core/session';
import { CatalogueLookupService } from '../../../backend/catalogue';
import { atAgreedPrice, itemId } from '../../../domain/orders/cart';
import type { Row } from './cart';
import type { OrderForm } from './order-form';

/** Gives a draft that was begun for somebody else the prices of its new customer. Must be called where the page is built. */
export function customerPrices(form: OrderForm): () => Promise<void> {
  const catalogue = inject(CatalogueLookupService);
  const { garage_id } = inject(StorageService).get('GARAGE_INFO')!;
  const customer_id = form.customer?.user_id;

  async function rateFor(row: Row) {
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
    if (form.pricedFor === customer_id) return;
    const { parts, services } = form.cart;
    const offered = [...parts.entries(), ...services.entries()].filter(({ isAsOffered }) => isAsOffered);
    await Promise.all(
      offered.map(async (entry) => {
        const rate = await rateFor(entry.given());
        if (rate !== undefined) entry.offer(rate);
      }),
    );
    form.pricedFor = customer_id;
  };
}
