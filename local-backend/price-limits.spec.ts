import { expect, test } from 'vitest';
import type { AmcPackage, CustomerAmcPackage } from '#backend/contracts';
import type { ServicePackage } from '#backend/packages';
import { round } from '#rules/money/rounding';
import { startForTest } from './engine/testing';

const { ask, signIn } = startForTest();
const owner = (await signIn('anita')).headers;
const get = async <T>(address: string) => (await ask<T>(`GET ${address}`, undefined, owner)).body;

const { user_id, headers: adviser } = await signIn('imran');
const { customer_list } = await get<{ customer_list: { user_id: number; reg_number?: string }[] }>(
  'customer/customer/search/v2?garage_id=1',
);
const customer_id = customer_list[0]!.user_id;
const { service_response_list } = await get<{ service_response_list: { service_id: number; price: number }[] }>(
  'oms/service/v2/lucene?garage_id=1',
);
const [first, other] = service_response_list.filter((serviceResponse) => serviceResponse.price > 100);
const { service_id, price } = first!;
const [sold] = await get<ServicePackage[]>('oms/service_package?garage_id=1');
const { content: contracts } = await get<{ content: AmcPackage[] }>('oms/amc_package?garage_id=1');
const { id: amc_package_id, name: amc_package_name, services, parts, discount_on_services, discount_on_parts, total_price } = contracts[0]!;

type ReportQuery = readonly [address: string, body: unknown];
const agree = (of: number, amount: number): ReportQuery => [
  'POST oms/service_customer_price',
  [{ garage_id: 1, customer_id, service_id: of, price: amount }],
];
const credit = (service_discount: number): ReportQuery => [
  'POST oms/credit',
  { garage_id: 1, customer_id, credit_limit: 100, duration: 9, part_discount: 0, service_discount, enabled: true },
];
const line = { service_id, quantity: 1, unit_price: price, price };
const withTaxInside = { unit_price: round(price / 1.18, 4), tax_inclusive: true, tax_category: { total_value: 18 } };
const pack = (of: object, mrp: number): ReportQuery => [
  'POST oms/service_package',
  { garage_id: 1, service_package_name: 'New', active: true, services_json: [{ ...line, ...of }], parts_json: [], mrp },
];
const resell = (changes: Partial<ServicePackage>): ReportQuery => [
  `PUT oms/service_package/${sold!.service_package_id}`,
  { ...sold, updated_at: undefined, ...changes },
];
const yearly = { garage_id: 1, customer_id, amc_package_id, amc_package_name, services, parts, discount_on_services, discount_on_parts };
const contract = (changes: Partial<CustomerAmcPackage>): ReportQuery => [
  'POST oms/customer_amc_package',
  { ...yearly, total_price, purchase_date: '2026-01-31T10:00:00', expiry_date: '2027-01-31T10:00:00', ...changes },
];
const sale = { garage_id: 1, customer_id, order_type: 'REPAIR_ORDER', services_break_up: [line] };
const { order_id } = (await ask<{ order_id: number }>('POST oms/order/order', sale, owner)).body;
// the owner grants more than the adviser may
for (const [address, body] of [agree(other!.service_id, 50), credit(40)]) await ask(address, body, owner);

/** Requests by Imran, first without the right to change prices, then with a limit of 10 %. */
test.each<[string, withLimit: boolean, restricted: boolean, ReportQuery]>([
  ["a customer's price like in the catalogue", true, true, agree(service_id, price)],
  ["a customer's price 10 % below the catalogue", true, false, agree(service_id, price * 0.9)],
  ["a customer's price 11 % below the catalogue", false, false, agree(service_id, price * 0.89)],
  ["a customer's price that the owner has granted", true, true, agree(other!.service_id, 50)],
  ["a customer's price below what the owner has granted", false, false, agree(other!.service_id, 49)],
  ['credit terms with the discount that the owner has granted', true, true, credit(40)],
  ['credit terms with a higher discount', false, false, credit(41)],
  ["a package at the catalogue's prices", true, true, pack({}, price)],
  ['a package that costs 10 % less than its lines', true, false, pack({}, price * 0.9)],
  ['a package that costs half', false, false, pack({}, price / 2)],
  ['a package with 5 % off prices that are 5 % lower', true, false, pack({ unit_price: price * 0.95 }, price * 0.95 * 0.95)],
  ['a package with 10 % off prices that are 10 % lower', false, false, pack({ unit_price: price * 0.9 }, price * 0.9 * 0.9)],
  ['a package with 10 % off lines that have 10 % discount', false, false, pack({ discount: 10 }, price * 0.9 * 0.9)],
  ['a package with a line that has 11 % discount', false, false, pack({ discount: 11 }, price * 0.89)],
  ['a package with a line at another price than in the catalogue', false, false, pack({ unit_price: 1 }, 1)],
  ['a package with a line whose price suddenly includes tax', false, false, pack(withTaxInside, price)],
  ["the owner's package with the same prices", true, true, resell({ description: 'Now with a smile' })],
  ["the owner's package for less", false, false, resell({ mrp: 1 })],
  ["the garage's contract package unchanged", true, true, contract({})],
  ['a contract with a longer validity', false, false, contract({ expiry_date: '2029-01-31T10:00:00' })],
  ['a contract with a higher discount', false, false, contract({ discount_on_parts: 100 })],
  ['a contract with more of a service', false, false, contract({ services: services.map((service) => ({ ...service, quantity: 99 })) })],
  ['a contract with a lower price', false, false, contract({ total_price: 1 })],
  ['a contract without a package', false, false, contract({ amc_package_id: undefined })],
  [
    "a bill with half the order's price as discount",
    false,
    false,
    ['POST oms/invoice', { order_id, total: price / 2, discount: price / 2 }],
  ],
  ['a new package for contracts', false, false, ['POST oms/amc_package', { garage_id: 1, name: 'Own', total_price: 5 }]],
])(
  '%s: allowed with a discount limit of 10 %%: %s, without the right to change prices: %s',
  async (_what, withLimit, restricted, [address, body]) => {
    const answers: boolean[] = [];
    const roles = 'CREATE_ORDER,EDIT_ORDER,CUSTOMER_MANAGEMENT';
    for (const rights of [
      { roles: `${roles},PRICE_EDIT_RESTRICTED`, max_discount: null },
      { roles, max_discount: 10 },
    ]) {
      await ask('PUT customer/garage/user/update', { user_id, ...rights }, owner);
      answers.push((await ask(address, body, adviser)).status === 200);
    }
    expect(answers).toEqual([restricted, withLimit]);
  },
);
