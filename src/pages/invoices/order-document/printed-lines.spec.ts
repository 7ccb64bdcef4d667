import { expect, it } from 'vitest';
import { printedLines } from './printed-lines';
import { printedSums } from './printed-sums';

const gst = {
  tax_category_id: 1,
  tax_name: 'GST',
  total_value: 18,
  tax_component_list: [
    { tax_component_name: 'CGST', value: 9 },
    { tax_component_name: 'SGST', value: 9 },
  ],
};

it('prints the tax of a line after its discount', () => {
  const service = {
    service_id: 1,
    service_name: 'Polish',
    sac: '9987',
    quantity: 2,
    unit_price: 50,
    price: 100,
    discount: 10,
    tax_category: gst,
  };
  expect(printedLines([service], 90)).toEqual([
    {
      name: 'Polish',
      code: '9987',
      taxes: [
        { tax: 'CGST', rate: '(8.10@9)' },
        { tax: 'SGST', rate: '(8.10@9)' },
      ],
      quantity: '2.00',
      rate: '50.00',
      discount: '10.00%',
      amount: '90.00',
    },
  ]);
});

it('prints the unit of a part, and an amount of 0 if it has no price', () => {
  const washer = { part_id: 1, part_name: 'Washer', unit: 'PCS', quantity: 250, unit_price: 0.125, price: 31.25 };
  expect(printedLines([washer], 31.25)).toMatchObject([{ quantity: '250.00 PCS', rate: '0.125', amount: '31.25' }]);
  expect(printedLines([{ ...washer, unit_price: 100 / 1.18 }], 0)).toMatchObject([{ rate: '84.75' }]);
  expect(printedLines([{ ...washer, unit_price: undefined as never }], 0)).toMatchObject([{ rate: '0.00', amount: '0.00' }]);
});

it('prints shares of a split bill that add up to the printed sum', () => {
  const line = { quantity: 1, price: 0, tax_category: gst };
  const services = [33.33, 66.67, 12.5].map((insurance_percentage, index) => ({
    ...line,
    service_id: index,
    service_name: 'Polish',
    unit_price: 333.35 + index,
    insurance_percentage,
  }));
  const parts = [{ ...line, part_id: 1, part_name: 'Cloth', unit_price: 254.21, insurance_percentage: 12.5 }];
  for (const side of ['CUSTOMER', 'INSURANCE'] as const) {
    const sums = printedSums({ services_break_up: services, parts_break_up: parts }, side);
    const amounts = (items: typeof services | typeof parts, cost: number) =>
      printedLines(items, cost, side).reduce((sum, { amount }) => sum + Number(amount), 0);
    expect(amounts(services, sums.services.sums.cost)).toBeCloseTo(sums.services.sums.cost, 5);
    expect(amounts(parts, sums.parts.sums.cost)).toBeCloseTo(sums.parts.sums.cost, 5);
  }
});
