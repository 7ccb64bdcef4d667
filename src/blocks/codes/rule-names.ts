import { inject } from '@angular/core';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { CatalogueLookupService } from '#backend/catalogue';
import type { PromotionItemType, PromotionRule } from '#backend/discounts';

/** What the customer has to buy in a buy-and-get rule, or what they get. */
export interface RuleSide {
  type: PromotionItemType;
  number: string;
  quantity: number;
}
export const sidesOf = (rule: PromotionRule): { buy: RuleSide; get: RuleSide } => ({
  buy: { type: rule.buy_type, number: rule.buy_item_number, quantity: rule.buy_quantity },
  get: { type: rule.get_type, number: rule.get_item_number, quantity: rule.get_quantity },
});

/** Item names by type and number, such as "PART 12". */
export type ItemNames = ReadonlyMap<string, string>;

/** The name of a category is part of the rule. Of an item, the rule contains only the number, and its name has to be loaded. */
export function sideName({ type, number }: RuleSide, names: ItemNames): string | undefined {
  if (type === 'PART' && number === '0') return t('Any (part)');
  if (type === 'SERVICE' && number === '0') return t('Any (service)');
  return type === 'PART' || type === 'SERVICE' ? names.get(`${type} ${number}`) : number;
}

/** Returns a function that loads the names of the items in buy-and-get rules. Must be called in an injection context. */
export function ruleNames(): (rules: readonly PromotionRule[]) => Promise<ItemNames> {
  const catalogue = inject(CatalogueLookupService);
  const { garage_id } = inject(StorageService).garage;
  return async (rules) => {
    const sides = rules.flatMap((rule) => Object.values<RuleSide>(sidesOf(rule)));
    const numbers = (itemType: PromotionItemType) => [
      ...new Set(sides.filter(({ type, number }) => type === itemType && number && number !== '0').map(({ number }) => number)),
    ];
    const [services, parts] = [numbers('SERVICE'), numbers('PART')];
    const [foundServices, foundParts] = await Promise.all([
      services.length ? catalogue.getServiceByServiceNumber(services, garage_id) : [],
      parts.length ? catalogue.getPartsByPartNumber(parts, garage_id) : [],
    ]);
    return new Map([
      ...foundServices.map((foundService) => [`SERVICE ${foundService.service_number}`, foundService.service_display_name] as const),
      ...foundParts.map((foundPart) => [`PART ${foundPart.part_number}`, foundPart.part_display_name] as const),
    ]);
  };
}
