import { expect, it } from 'vitest';
import type { PartBreakupItem, ServiceBreakupItem } from '#backend/orders';
import { discountByValue, followDiscount } from '#rules/money/discount';
import { lineAmounts, rowAmounts, type RateTerms } from '#rules/money/line';
import { totalsOf } from '#rules/money/totals';
import { cartFromOrder, orderFromCart, type OrderCart, type PartLineItem, type ServiceLineItem, withDefaultTax } from './cart';

const tax = (total_value: number) => ({ tax_category_id: total_value, tax_name: 'GST', total_value, tax_component_list: [] });
const partLine = (line: Partial<PartBreakupItem>): PartBreakupItem => ({
  part_id: 1,
  part_name: 'Filter',
  quantity: 1,
  unit_price: 0,
  price: 0,
  ...line,
});
const serviceLine = (line: Partial<ServiceBreakupItem>): ServiceBreakupItem => ({
  service_id: 1,
  service_name: 'Wash',
  quantity: 1,
  unit_price: 0,
  price: 0,
  ...line,
});
const termsOf = ({ service_inclusive, part_inclusive }: OrderCart): RateTerms => ({
  isGstActive: true,
  serviceTaxInclusive: service_inclusive,
  partTaxInclusive: part_inclusive,
});

const inclusive = { tax_inclusive: true, tax_category: tax(18) };
const exclusive = { tax_inclusive: false, tax_category: tax(18) };
const priced = (unit_price: number, basis: Partial<PartBreakupItem>) => partLine({ unit_price, ...basis });

it.each([
  ['entered with tax', [priced(100, inclusive), priced(84.745, inclusive)], true, true, [118, 99.9991]],
  ['stored with four decimals', [priced(516.9492, inclusive)], true, true, [610]],
  ['entered without tax', [priced(100, exclusive)], true, false, [100]],
  ['of a garage without tax', [priced(100, inclusive)], false, false, [100]],
  [
    'with or without tax, like the last line with a price',
    [priced(100, exclusive), priced(50, inclusive), priced(0, exclusive)],
    true,
    true,
    [118, 59, 0],
  ],
  ['all with or all without tax', [priced(100, inclusive), priced(50, exclusive)], true, false, [100, 50]],
])('converts stored rates to entered ones: %s', (_, parts_break_up, isGstActive, isInclusive, rates) => {
  const cart = cartFromOrder({ parts_break_up }, isGstActive);
  expect(cart.selected_parts.map(({ part }) => part.mrp)).toEqual(rates);
  expect(cart.part_inclusive).toBe(isInclusive);
});

it.each([
  ["the item's own", 5, undefined, [18, 5], 5],
  ["the garage's only one", undefined, undefined, [18], 18],
  ['none of several', undefined, undefined, [18, 5], undefined],
  ["the row's, though the item has another", 18, 5, [18, 5], 5],
  ["the row's, though the garage has only another", undefined, 5, [18], 5],
])('chooses the tax of a row: %s', (_, tax_category_id, chosen, taxes, expected) => {
  const part = { part_id: 1, part_display_name: 'Filter', tax_category_id };
  const row = withDefaultTax({ part, quantity: 1, discount: 0, tax_category: chosen ? tax(chosen) : undefined }, taxes.map(tax));
  expect(row.tax_category?.total_value).toBe(expected);
});

it('takes the price of a service without a unit price', () => {
  const { selected_services } = cartFromOrder({ services_break_up: [serviceLine({ price: 250 })] }, true);
  expect(selected_services[0]!.service.price).toBe(250);
});

it('sends all members of a stored line', () => {
  const order = {
    services_break_up: [
      serviceLine({
        service_number: 'S1',
        sac: '9987',
        hours: 1.5,
        quantity: 2,
        unit_price: 50,
        price: 118,
        discount: 6.666666666666667,
        description: 'By hand',
        done: true,
        insurance_percentage: 40,
        ...inclusive,
      }),
    ],
    parts_break_up: [
      partLine({
        part_number: 'P1',
        hsn: '8421',
        unit: 'PCS',
        quantity: 250,
        unit_price: 0.125,
        price: 31.25,
        discount: 0,
        part_stock_status: 'ISSUED',
        insurance_percentage: 0,
        ...exclusive,
      }),
    ],
  };
  const cart = cartFromOrder(order, true);
  expect(JSON.parse(JSON.stringify(orderFromCart(cart.selected_services, cart.selected_parts, termsOf(cart))))).toEqual({
    ...order,
    labour_estimate: 93.33,
    parts_estimate: 31.25,
    total_invoice_amount: 147.01,
  });
});

it('sends the amounts that the rows show, and shows exactly the same when the order is opened again', () => {
  const rows = [1, 3, 12, 250, 0.5].flatMap((quantity) => [0.125, 99.99, 349, 1234.5678].map((rate) => ({ quantity, rate })));
  const parts = rows.map(({ quantity, rate }, index): PartLineItem => {
    const row = {
      part: { part_id: index, part_display_name: 'Part', mrp: String(rate) },
      quantity: String(quantity),
      discount: index % 3 ? 12.5 : '',
      tax_category: tax(index % 2 ? 18 : 5),
    };
    return index % 4 ? followDiscount(row) : discountByValue(row, rate * quantity > 20 ? 7.77 : '');
  });
  const services = parts.map(({ part, ...row }): ServiceLineItem => ({
    ...row,
    service: { service_id: part.part_id, service_display_name: 'Service', price: part.mrp },
  }));
  for (const terms of [true, false].map((basis) => ({ isGstActive: true, serviceTaxInclusive: basis, partTaxInclusive: !basis }))) {
    const shown = totalsOf(
      services.map((row) => rowAmounts(row, terms)),
      parts.map((row) => rowAmounts(row, terms)),
    );
    const sent = orderFromCart(services, parts, terms);
    expect(sent.total_invoice_amount).toBe(shown.order.total);
    expect(totalsOf(sent.services_break_up.map(lineAmounts), sent.parts_break_up.map(lineAmounts))).toEqual(shown);
    const reopened = cartFromOrder(sent, true);
    expect(orderFromCart(reopened.selected_services, reopened.selected_parts, termsOf(reopened))).toEqual(sent);
  }
});
