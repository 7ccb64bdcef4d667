import { inject, Injectable } from '@angular/core';
import { succeeds } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { CatalogueLookupService } from '#backend/catalogue';
import type { ItemType } from '#backend/words';
import { type LoweredItem, type Offer, percentOffAll, priceRights, refusedOffer } from '#rules/money/price-limits';
import { formatAmount, round, toNumber, type Amount } from '#rules/money/rounding';
import { type NumberKind, PERCENT } from './take-number';

interface Item {
  id: number;
  type: ItemType;
}
const keyOf = ({ id, type }: Item) => `${type} ${id}`;

/** What the signed-in person may do to the prices and discounts of customers. Every page that sets one asks here. */
@Injectable({ providedIn: 'root' })
export class PriceLimits {
  private readonly storage = inject(StorageService);
  private readonly catalogue = inject(CatalogueLookupService);
  private readonly listed = new Map<string, Amount>();
  private readonly awaited: Item[] = [];
  private asking?: Promise<unknown>;

  get rights() {
    return priceRights(this.storage.get('GARAGE_USER_INFO'));
  }

  /** Why an offer can't be made, in words. */
  objection(offer: Offer, granted: Offer, listed: Amount): string | undefined {
    const { rights } = this;
    const refused = refusedOffer(rights, offer, granted, listed);
    const limit = rights.most ?? 100;
    if (refused === 'percent') return t('Discount % cannot be greater than max discount of {{limit}} %', { limit });
    const price = formatAmount(listed);
    return refused && t('This is more than {{limit}} % below the catalogue price of {{price}}', { limit, price });
  }

  /** A percent off. */
  percent(granted?: Amount): NumberKind {
    return { ...PERCENT, refuse: (discount) => this.objection({ price: 0, discount }, { price: 0, discount: granted }, 0) };
  }

  /** A price beside that of the catalogue. */
  price(listed: Amount, granted: Amount): NumberKind {
    return { refuse: (price) => this.objection({ price }, { price: granted }, listed) };
  }

  /** An amount that comes off what items cost together. What they were lowered by counts, too. */
  amountOff(items: () => readonly LoweredItem[], granted: () => Amount): NumberKind {
    const refuse = (amount: number) => {
      if (amount <= toNumber(granted())) return undefined;
      const total = items().reduce((sum, item) => sum + item.total, 0);
      const refusal = (percent: number) => this.percent().refuse!(round(percent));
      const limit = this.rights.most ?? 100;
      return (
        refusal((amount / (total || 1)) * 100) ??
        (refusal(percentOffAll(total - amount, items())) &&
          t('With the discounts that items have already, this is more than your max discount of {{limit}} %', { limit }))
      );
    };
    return { refuse };
  }

  /** What the catalogue asks for an item, as far as it was looked up. */
  listedPrice(item: Item): Amount {
    return this.listed.get(keyOf(item));
  }

  /** Looks up what the catalogue asks for an item, for those who need it. Items that appear together are asked for at once. */
  async lookUp(item: Item): Promise<Amount> {
    const { mayPrice, most } = this.rights;
    if (!mayPrice || most === undefined) return undefined;
    this.awaited.push(item);
    this.asking ??= Promise.resolve().then(() => {
      this.asking = undefined;
      return succeeds(this.ask(this.awaited.splice(0)));
    });
    await this.asking;
    return this.listedPrice(item);
  }

  private async ask(items: readonly Item[]): Promise<void> {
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
