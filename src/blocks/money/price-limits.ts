import { inject, Injectable } from '@angular/core';
import { succeeds } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { CatalogueLookupService } from '#backend/catalogue';
import type { ItemType } from '#backend/value-types';
import { type LoweredItem, type Offer, percentOffAll, priceRights, refusedOffer } from '#rules/money/price-limits';
import { formatAmount, round, toNumber, type Amount } from '#rules/money/rounding';
import { type NumberKind, PERCENT } from './parse-number';

interface Item {
  id: number;
  type: ItemType;
}
const keyOf = ({ id, type }: Item) => `${type} ${id}`;

/** What the signed-in user may do with prices and discounts for customers. Every page that sets one has to check it here. */
@Injectable({ providedIn: 'root' })
export class PriceLimits {
  private readonly storage = inject(StorageService);
  private readonly catalogue = inject(CatalogueLookupService);
  private readonly listed = new Map<string, Amount>();
  private readonly queue: Item[] = [];
  private pendingRequest?: Promise<unknown>;

  get rights() {
    return priceRights(this.storage.get('GARAGE_USER_INFO'));
  }

  /**
   * The message that explains why the user can't make this offer, if so. `granted` is the offer before the user changed it, `listed` the
   * catalogue price.
   */
  objection(offer: Offer, granted: Offer, listed: Amount): string | undefined {
    const { rights } = this;
    const refused = refusedOffer(rights, offer, granted, listed);
    const limit = rights.maxDiscount ?? 100;
    if (refused === 'percent') return t('Discount % cannot be greater than max discount of {{limit}} %', { limit });
    const price = formatAmount(listed);
    return refused && t('This is more than {{limit}} % below the catalogue price of {{price}}', { limit, price });
  }

  /** The rules of a field for a discount in percent. */
  percent(granted?: Amount): NumberKind {
    return { ...PERCENT, refuse: (discount) => this.objection({ price: 0, discount }, { price: 0, discount: granted }, 0) };
  }

  /** The rules of a field for a price that may differ from the catalogue price. */
  price(listed: Amount, granted: Amount): NumberKind {
    return { refuse: (price) => this.objection({ price }, { price: granted }, listed) };
  }

  /** The rules of a field for a discount on several items, as an amount. Discounts that the items already have are added to it. */
  amountOff(items: () => readonly LoweredItem[], granted: () => Amount): NumberKind {
    const refuse = (amount: number) => {
      if (amount <= toNumber(granted())) return undefined;
      const total = items().reduce((sum, item) => sum + item.total, 0);
      const refusal = (percent: number) => this.percent().refuse!(round(percent));
      const limit = this.rights.maxDiscount ?? 100;
      return (
        refusal((amount / (total || 1)) * 100) ??
        (refusal(percentOffAll(total - amount, items())) &&
          t('Together with the discounts on the items, this exceeds your maximum discount of {{limit}} %', { limit }))
      );
    };
    return { refuse };
  }

  /** The catalogue price of an item. Undefined until `lookUp` has loaded it. */
  listedPrice(item: Item): Amount {
    return this.listed.get(keyOf(item));
  }

  /** Loads the catalogue price of an item if the user's limit depends on it. Items that appear together are loaded in one request. */
  async lookUp(item: Item): Promise<Amount> {
    const { mayChangePrices, maxDiscount } = this.rights;
    if (!mayChangePrices || maxDiscount === undefined) return undefined;
    this.queue.push(item);
    this.pendingRequest ??= Promise.resolve().then(() => {
      this.pendingRequest = undefined;
      return succeeds(this.loadPrices(this.queue.splice(0)));
    });
    await this.pendingRequest;
    return this.listedPrice(item);
  }

  private async loadPrices(items: readonly Item[]): Promise<void> {
    const idsOf = (type: ItemType) => [...new Set(items.filter((item) => item.type === type).map(({ id }) => id))];
    const [partIds, serviceIds] = [idsOf('PART'), idsOf('SERVICE')];
    const [parts, services] = await Promise.all([
      partIds.length ? this.catalogue.getPartsByIds(partIds) : [],
      serviceIds.length ? this.catalogue.getServicesByIds(serviceIds) : [],
    ]);
    for (const { part_id: id, mrp } of parts) this.listed.set(keyOf({ id, type: 'PART' }), mrp);
    for (const { service_id: id, price } of services) this.listed.set(keyOf({ id, type: 'SERVICE' }), price);
  }
}
