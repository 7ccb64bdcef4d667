import { expect, it } from 'vitest';
import type { AmcPackage } from '#backend/contracts';
import type { TaxCategory } from '#backend/lists';
import {
  contractError,
  contractTotal,
  isOtherThan,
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
  ['the garage’s only tax goes on top of a new one’s price', undefined, [gst], 1000, 1180],
  ['several taxes wait for a choice', undefined, [gst, none], 1000, 1000],
  ['one from a package costs what the package does', gold, [gst, none], 1000, 1000],
  ['without the package’s tax its price stands, too', gold, [none], 1000, 1000],
  ['a price typed before the taxes came stays', gold, [gst], '900', 1062],
])('%s', (_case, from, taxes, price, total) =>
  expect(contractTotal(withStartingTax({ ...newContract(from), price }, taxes, from))).toBe(total),
);

it('a contract is sold once it has all that it needs', () => {
  const errors = [
    { name: ' ' },
    { price: '0' },
    { months: undefined },
    { tax: none },
    { services: [] },
    { parts: [{ ...wash, quantity: '' }] },
    {},
  ].map((lacks) => contractError({ ...filled, ...lacks }, true)?.field);
  expect(errors).toEqual(['name', 'price', 'months', 'tax', 'services', 'parts', undefined]);
  expect(contractError({ ...filled, tax: undefined }, false)).toBeUndefined();
});

it('what is added to a contract is free, what was in it keeps its discount', () => {
  const half = { ...wash, discount: '50' };
  const polish = { service: { service_id: 6, service_display_name: 'S6 Polish', service_name: 'Polish' }, quantity: 1, discount: 0 };
  expect(itemsFrom([...servicesToPick([half]), polish], [half])).toEqual([
    half,
    { id: 6, item_name: 'Polish', quantity: 1, discount: 100 },
  ]);
});

it('a contract that is like its package needs no other', () => {
  const same = withStartingTax(newContract(gold), [gst], gold);
  const others: Partial<ContractForm>[] = [{ months: 6 }, { services: [{ ...wash, quantity: '3' }] }, { tax: none }, { price: '847' }];
  expect([same, { ...same, description: 'As agreed' }].map((form) => isOtherThan(form, gold, true))).toEqual([false, false]);
  expect(others.map((changes) => isOtherThan({ ...same, ...changes }, gold, true))).toEqual([true, true, true, true]);
});
