import { inject } from '@angular/core';
import { StorageService } from '#core/session/session';
import { CatalogueLookupService } from '#backend/catalogue';
import { CustomerService } from '#backend/customer.service';
import type { DiscountCode } from '#backend/discounts';
import type { ItemType } from '#backend/value-types';
import type { CodeNames } from './code-form';

const loadIfAny = <T, R>(keys: readonly T[], load: (keys: readonly T[]) => Promise<R[]>) =>
  keys.length ? load(keys) : Promise.resolve([]);

/** Returns a function that finds the names of everything that a stored code refers to. Call this in an injection context. */
export function codeNames(): (code: DiscountCode) => Promise<CodeNames> {
  const catalogue = inject(CatalogueLookupService);
  const customers = inject(CustomerService);
  const { garage_id } = inject(StorageService).garage;
  return async ({ services_list, parts_list, customer_ids, promotion_rule: rule }) => {
    const sides = rule
      ? [
          { type: rule.buy_type, number: rule.buy_item_number },
          { type: rule.get_type, number: rule.get_item_number },
        ]
      : [];
    const numbers = (itemType: ItemType) =>
      sides.filter(({ type, number }) => type === itemType && number !== '0').map(({ number }) => number);
    const [services, parts, ruleServices, ruleParts, people] = await Promise.all([
      loadIfAny(services_list ?? [], (ids) => catalogue.getServicesByIds(ids)),
      loadIfAny(parts_list ?? [], (ids) => catalogue.getPartsByIds(ids)),
      loadIfAny(numbers('SERVICE'), (all) => catalogue.getServiceByServiceNumber(all, garage_id)),
      loadIfAny(numbers('PART'), (all) => catalogue.getPartsByPartNumber(all, garage_id)),
      loadIfAny(customer_ids ?? [], (ids) => customers.getCustomerByCustomerIds(ids)),
    ]);
    const itemNames = new Map<string, string>([
      ...ruleServices.map((ruleService) => [`SERVICE ${ruleService.service_number}`, ruleService.service_display_name] as const),
      ...ruleParts.map((rulePart) => [`PART ${rulePart.part_number}`, rulePart.part_display_name] as const),
    ]);
    const [buy = '', get = ''] = sides.map(({ type, number }) => itemNames.get(`${type} ${number}`) ?? number);
    return {
      buy,
      get,
      customers: people.map(({ user_id, display_name }) => ({ id: user_id, name: display_name })),
      // includes the items of a rule, in case the user changes the code to a fixed discount on them
      services: [...services, ...ruleServices].map(({ service_id, service_name }) => ({ id: service_id, name: service_name })),
      parts: [...parts, ...ruleParts].map(({ part_id, part_name }) => ({ id: part_id, name: part_name })),
    };
  };
}
