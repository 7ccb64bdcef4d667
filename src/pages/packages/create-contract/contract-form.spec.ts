import { expect, it } from 'vitest';
import type { AmcPackage } from '#backend/contracts';
import type { TaxCategory } from '#backend/lists';
import {
  contractError,
  contractTotal,
  differsFrom,
  itemsFrom,
  newContract,
  servicesToPick,
  withStartingTax,
  type ContractForm,
} from './contract-form';

const gst: TaxCategory = { tax_category_id: 1, tax_name: 'GST', total_value: 18, tax_component_list: [] };
const none: TaxCategory = { ...gst, tax_category_id: 2, total_value: 0 };
const wash = { id: 5, item_name: 'Wash', quantity: 2, discount: 100 };
const gold = {
  id: 9,
  name: 'Gold',
  total_price: 1000,
  validity_in_months: 12,
  discount_on_services: 10,
  discount_on_parts: 0,
  services: [wash],
  parts: [],
  service: { service_id: 7, tax_category_id: 1 },
} as unknown as AmcPackage;
const filled: ContractForm = { ...newContract(gold), price: 1000, tax: gst };

it.each([
  ['the garage’s only tax is added to the price of a new contract', undefined, [gst], 1000, 1180],
  ['a new contract has no tax until the user chooses one of several', undefined, [gst, none], 1000, 1000],
  ['a contract based on a package costs the same', gold, [gst, none], 1000, 1000],
  ['a contract based on a package costs the same, even if its tax no longer exists', gold, [none], 1000, 1000],
  ['a price that was typed before the taxes were loaded stays', gold, [gst], '900', 1062],
])('%s', (_case, basePackage, taxes, price, total) =>
  expect(contractTotal(withStartingTax({ ...newContract(basePackage), price }, taxes, basePackage))).toBe(total),
);

it('a contract can only be sold if nothing is missing', () => {
  const errors = [
    { name: ' ' },
    { price: '0' },
    { months: undefined },
    { tax: none },
    { services: [] },
    { parts: [{ ...wash, quantity: '' }] },
    {},
  ].map((changes) => contractError({ ...filled, ...changes }, true)?.field);
  expect(errors).toEqual(['name', 'price', 'months', 'tax', 'services', 'parts', undefined]);
  expect(contractError({ ...filled, tax: undefined }, false)).toBeUndefined();
});

it('new items of a contract are free, existing items keep their discount', () => {
  const half = { ...wash, discount: '50' };
  const polish = { service: { service_id: 6, service_display_name: 'S6 Polish', service_name: 'Polish' }, quantity: 1, discount: 0 };
  expect(itemsFrom([...servicesToPick([half]), polish], [half])).toEqual([
    half,
    { id: 6, item_name: 'Polish', quantity: 1, discount: 100 },
  ]);
});

it('a contract differs from its package if more than the description was changed', () => {
  const same = withStartingTax(newContract(gold), [gst], gold);
  const others: Partial<ContractForm>[] = [{ months: 6 }, { services: [{ ...wash, quantity: '3' }] }, { tax: none }, { price: '847' }];
  expect([same, { ...same, description: 'As agreed' }].map((form) => differsFrom(form, gold, true))).toEqual([false, false]);
  expect(others.map((changes) => differsFrom({ ...same, ...changes }, gold, true))).toEqual([true, true, true, true]);
});
