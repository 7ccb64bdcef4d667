import { beforeEach, expect, it, vi } from 'vitest';
import type { AmcPackage } from '#backend/contracts';
import { newContract, type ContractForm } from './contract-form';
import { sellContract, type ContractContext, type ContractSale, type Selling } from './sell-contract';

const wash = { id: 5, item_name: 'Wash', quantity: 2, discount: 100 };
const form: ContractForm = { ...newContract(), name: 'Gold ', price: '1000', months: 1, services: [wash] };
const gold = {
  id: 9,
  name: 'Gold',
  total_price: 1000,
  validity_in_months: 1,
  services: [wash],
  parts: [],
  service: { service_id: 7 },
};
const basePackage = gold as unknown as AmcPackage;

let sale: ContractSale;
const responses = {
  createGarageService: { service_id: 70 },
  createAmcPackage: { id: 90, service: { service_id: 71 } },
  attachCustomerAmcPackage: { customer_package_id: 80 },
  createOrder: { order_id: 60 },
};
type Step = keyof typeof responses;
let sent: [Step, object][];
let failing: Step | undefined;
const backend = Object.fromEntries(
  Object.entries(responses).map(([step, response]) => [
    step,
    (request: object) => {
      sent.push([step as Step, request]);
      if (failing !== step) return Promise.resolve(response);
      failing = undefined;
      return Promise.reject(new Error(step));
    },
  ]),
);
const sell = (changes: Partial<ContractContext> = {}) =>
  sellContract({
    backend: { contracts: backend, catalogue: backend, orders: backend } as unknown as Selling['backend'],
    context: { garage: { garage_id: 1 }, customer_id: 2, user_car_id: 3, ...changes },
    sale: () => sale,
    keep: (step) => (sale = { ...sale, ...step }),
    tell: vi.fn(),
  });

beforeEach(() => {
  sent = [];
  sale = { form, date: '2024-01-31T10:00:00', uuid: 'mark' };
});

it.each<Step>(['createGarageService', 'attachCustomerAmcPackage', 'createOrder'])('continues with %s after it has failed', async (step) => {
  failing = step;
  await expect(sell()).rejects.toThrow(step);
  // as after a reload of the page
  sale = JSON.parse(JSON.stringify(sale)) as ContractSale;
  await sell();
  const steps: Step[] = ['createGarageService', 'attachCustomerAmcPackage', 'createOrder'];
  expect(sent.map(([name]) => name)).toEqual(steps.flatMap((name) => (name === step ? [name, name] : name)));
  const [first, again] = sent.filter(([name]) => name === step);
  expect(again).toEqual(first);
  expect(sent.at(-1)).toMatchObject([
    'createOrder',
    {
      uuid: 'mark',
      customer_amc_package_id: 80,
      total_invoice_amount: 1000,
      services_break_up: [{ service_id: 70, service_name: 'Gold' }],
    },
  ]);
});

it.each([
  ['a new service', undefined, {}, 'createGarageService', { service_id: 70 }],
  ['the service of a new package', undefined, { isPackage: true }, 'createAmcPackage', { service_id: 71, amc_package_id: 90 }],
  [
    'the service of its package, even if the contract was changed',
    basePackage,
    { months: 2 },
    undefined,
    { service_id: 7, amc_package_id: 9 },
  ],
  [
    'the service of its package, which isn’t stored again',
    basePackage,
    { isPackage: true },
    undefined,
    { service_id: 7, amc_package_id: 9 },
  ],
  [
    'the service of a new package with the changes',
    basePackage,
    { isPackage: true, months: 2 },
    'createAmcPackage',
    { service_id: 71, amc_package_id: 90 },
  ],
])('represents the contract on orders by %s', async (_case, chosen, changes, stored, backing) => {
  sale.form = { ...(chosen ? newContract(chosen) : form), ...changes };
  await sell({ basePackage: chosen });
  expect(sent.map(([name]) => name)).toEqual([...(stored ? [stored] : []), 'attachCustomerAmcPackage', 'createOrder']);
  const contract = sent.find(([name]) => name === 'attachCustomerAmcPackage')![1];
  const expiry_date = sale.form.months === 2 ? '2024-03-31T10:00:00' : '2024-02-29T10:00:00';
  expect(contract).toMatchObject({ ...backing, purchase_date: '2024-01-31T10:00:00', expiry_date, customer_id: 2, vehicle_id: 3 });
});
