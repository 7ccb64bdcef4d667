import { expect, it } from 'vitest';
import type { ServiceBreakupItem } from '#backend/orders';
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
const line = { quantity: 1, price: 0, tax_category: gst, insurance_percentage: 50 };
const service: ServiceBreakupItem = { ...line, service_id: 1, service_name: 'Polish', unit_price: 100.05 };
const part = { ...line, part_id: 1, part_name: 'Cloth', unit_price: 33.39 };

it('prints taxes that add up to the total tax, with a rounding difference if needed', () => {
  // CGST and SGST are 9.0045 each for the service, 3.0051 for the part and 12.0096 together
  expect(printedSums({ services_break_up: [service], parts_break_up: [part] })).toMatchObject({
    services: { sums: { cost: 100.05, tax: 18.01, total: 118.06 }, taxes: taxes(9, 0.01) },
    parts: { sums: { cost: 33.39, tax: 6.01, total: 39.4 }, taxes: taxes(3.01, -0.01) },
    order: { sums: { cost: 133.44, tax: 24.02, total: 157.46 }, taxes: taxes(12.01) },
  });
});

it("lists the tax components of each side's share", () => {
  const igst = { ...gst, tax_component_list: [{ tax_component_name: 'IGST', value: 18 }] };
  const services = [{ ...service, insurance_percentage: 30 }];
  const parts = [{ ...part, tax_category: igst, insurance_percentage: 80 }];
  const sums = (side: 'CUSTOMER' | 'INSURANCE') => printedSums({ services_break_up: services, parts_break_up: parts }, side).order;
  // 9 % of 70.035 and 18 % of 6.678
  expect(sums('CUSTOMER')).toMatchObject({ sums: { tax: 13.81 }, taxes: [...taxes(6.3), { name: 'IGST', amount: 1.2 }, rounding(0.01)] });
  expect(sums('INSURANCE')).toMatchObject({ sums: { tax: 10.21 }, taxes: [...taxes(2.7), { name: 'IGST', amount: 4.81 }] });
  parts[0]!.insurance_percentage = 100;
  expect(sums('CUSTOMER').taxes).toEqual([...taxes(6.3), rounding(0.01)]);
});

it('adds up a tax component that has several rates', () => {
  const reduced = {
    ...gst,
    total_value: 5,
    tax_component_list: ['CGST', 'SGST'].map((tax_component_name) => ({ tax_component_name, value: 2.5 })),
  };
  const services = [{ ...service, unit_price: 100 }];
  const parts = [{ ...part, unit_price: 100, tax_category: reduced }];
  expect(printedSums({ services_break_up: services, parts_break_up: parts }).order.taxes).toEqual(taxes(11.5));
});

it('shows a discount above the sum before tax', () => {
  const { order, discounts } = printedSums({ services_break_up: [{ ...service, unit_price: 1000, discount: 10 }], parts_break_up: [part] });
  expect(discounts).toEqual([
    { name: 'Before discount', amount: 1033.39 },
    { name: 'Discount (before tax)', amount: -100 },
  ]);
  expect(order.sums.cost).toBe(933.39);
});

const rounding = (amount: number) => ({ name: 'Rounding', amount });
const taxes = (each: number, cents?: number) => [
  { name: 'CGST', amount: each },
  { name: 'SGST', amount: each },
  ...(cents ? [rounding(cents)] : []),
];
