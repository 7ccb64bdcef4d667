import { expect, it } from 'vitest';
import { printedLine } from './printed-lines';

const gst = {
  tax_category_id: 1,
  tax_name: 'GST',
  total_value: 18,
  tax_component_list: [
    { tax_component_name: 'CGST', value: 9 },
    { tax_component_name: 'SGST', value: 9 },
  ],
};

it('prints the tax that a line adds after its discount', () => {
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
  expect(printedLine(service)).toEqual({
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
  });
});

it('prints a part with its unit, and with nothing but its quantity while it has no price', () => {
  const washer = { part_id: 1, part_name: 'Washer', unit: 'PCS', quantity: 250, unit_price: 0.125, price: 31.25 };
  expect(printedLine(washer)).toMatchObject({ quantity: '250.00 PCS', rate: '0.125', amount: '31.25' });
  expect(printedLine({ ...washer, unit_price: 100 / 1.18 })).toMatchObject({ rate: '84.75' });
  expect(printedLine({ ...washer, unit_price: undefined as never })).toMatchObject({ rate: '0.00', amount: '0.00' });
});
