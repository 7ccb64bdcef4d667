import { expect, it } from 'vitest';
import type { CustomerAmcPackage } from '#backend/contracts';
import { offeredRows } from '#rules/contracts/discounts';
import { orderFromCart } from '#rules/orders/cart';
import { orderRowsOfPackage } from '#rules/packages/package-rows';
import { fixedAmountDiscount, percentOfAmount } from './discount';
import { lineAmounts, rowAmounts, unitPriceOf, type PricedRow, type RateTerms } from './line';
import { round } from './rounding';
import { splitBill, type SplitLine } from './split';
import { taxComponents } from './tax-components';
import { sumAmounts, totalsOf, type Sums } from './totals';

/** A random generator with a fixed seed, so that every run tests the same carts. */
function dice(seed: number) {
  const next = () => (seed = (seed * 48271) % 2147483647) / 2147483647;
  return {
    below: (limit: number) => Math.floor(next() * limit),
    oneOf: <T>(items: readonly T[]) => items[Math.floor(next() * items.length)]!,
  };
}

interface Cart {
  services: PricedRow[];
  parts: PricedRow[];
  terms: RateTerms;
}
/** Rates have up to four decimals, quantities up to three. The percents are chosen so that half cents occur. */
function cart(seed: number): Cart {
  const { below, oneOf } = dice(seed);
  const fields = () => ({
    quantity: oneOf([1, 1, 2, 3, 12, 250, 0.5, 1.25, 3.335]),
    discount: oneOf([0, 0, 5, 10, 12.5, 33.3333, 100, 0.6667]),
    tax_category: oneOf([null, { total_value: 18 }, { total_value: 5 }, { total_value: 12.5 }, { total_value: 0 }]),
  });
  const rate = () => below(10 ** oneOf([2, 4, 6, 7])) / oneOf([1, 10, 100, 10000]);
  const rows = <R>(row: () => R) => Array.from({ length: below(50) }, row);
  return {
    services: rows(() => ({ service: { price: rate() }, ...fields() })),
    parts: rows(() => ({ part: { mrp: rate() }, ...fields() })),
    terms: { isGstActive: oneOf([true, true, false]), serviceTaxInclusive: oneOf([true, false]), partTaxInclusive: oneOf([true, false]) },
  };
}
const carts = Array.from({ length: 2000 }, (_, index) => cart(index + 1));

/** The total in cents, calculated with whole numbers only, so without rounding errors. */
function exactTotal({ services, parts, terms }: Cart): number {
  const whole = (value: unknown, decimals: number) => BigInt(Math.round(Number(value) * 10 ** decimals));
  let sum = 0n;
  for (const row of [...services, ...parts]) {
    const [rate, inclusive] = 'part' in row ? [row.part.mrp, terms.partTaxInclusive] : [row.service.price, terms.serviceTaxInclusive];
    const onTop = terms.isGstActive && !inclusive ? whole(row.tax_category?.total_value ?? 0, 2) : 0n;
    sum += whole(rate, 4) * whole(row.quantity, 3) * (1000000n - whole(row.discount, 4)) * (10000n + onTop);
  }
  const cent = 10n ** (4n + 3n + 6n + 4n - 2n);
  return Number((2n * sum + cent) / (2n * cent)) / 100;
}

it('totals every cart to the cent', () => {
  for (const item of carts) {
    const amounts = (rows: PricedRow[]) => rows.map((row) => rowAmounts(row, item.terms));
    expect(totalsOf(amounts(item.services), amounts(item.parts)).order.total).toBe(exactTotal(item));
  }
});

/** Checks the sums that a reader of the bill can add up. */
function expectToAddUp({ services, parts, order }: Record<'services' | 'parts' | 'order', Sums>): void {
  const cents = (amount: number) => Math.round(amount * 100);
  for (const { cost, tax, total } of [services, parts, order]) expect(cents(cost) + cents(tax)).toBe(cents(total));
  for (const figure of ['cost', 'tax', 'total'] as const) {
    expect(cents(services[figure]) + cents(parts[figure])).toBe(cents(order[figure]));
    expect(Math.min(services[figure], parts[figure])).toBeGreaterThanOrEqual(0);
  }
}

it('prints figures that add up', () => {
  const halves = { total_value: 18, tax_component_list: ['CGST', 'SGST'].map((tax_component_name) => ({ tax_component_name, value: 9 })) };
  for (const { services, parts, terms } of carts) {
    const lines = [services, parts].map((rows) =>
      rows.map((row) => ({ ...row, unit_price: unitPriceOf(row, terms), tax_category: row.tax_category && halves })),
    );
    const totals = totalsOf(lines[0]!.map(lineAmounts), lines[1]!.map(lineAmounts));
    expectToAddUp(totals);
    const { taxes, rounding } = taxComponents(lines.flat(), totals.order.tax);
    expect(round(taxes.reduce((sum, { amount }) => sum + amount, rounding))).toBe(totals.order.tax);
    const cost = lines.flat().reduce((sum, line) => sum + (line.tax_category ? lineAmounts(line).cost : 0), 0);
    for (const { amount } of taxes) expect(amount).toBe(round(cost * 0.09));
    // each component may be off by half a cent, and the tax by one more, since it is the difference of two rounded sums
    expect(Math.abs(rounding)).toBeLessThan(0.021);
  }
});

it('shows the same cents for a row, for its order line and for both totals', () => {
  for (const { services, parts, terms } of carts) {
    const rows = [services, parts].map((kind) => kind.map((row) => rowAmounts(row, terms)));
    const lines = [services, parts].map((kind) =>
      kind
        .map((row) => ({ ...row, unit_price: unitPriceOf(row, terms), tax_category: terms.isGstActive ? row.tax_category : undefined }))
        .map(lineAmounts),
    );
    expect(lines.flat().map(({ total }) => round(total))).toEqual(rows.flat().map(({ total }) => round(total)));
    expect(totalsOf(lines[0]!, lines[1]!)).toEqual(totalsOf(rows[0]!, rows[1]!));
  }
});

it('takes a fixed amount off any cart to the cent', () => {
  for (const { services, parts, terms } of carts) {
    const rows = [...services, ...parts];
    const { price } = sumAmounts(rows.map((row) => rowAmounts(row, terms)));
    const amount = round(price / 7);
    const percent = percentOfAmount(amount, price);
    const { discount } = sumAmounts(rows.map((row) => rowAmounts(fixedAmountDiscount(row, percent, terms), terms)));
    expect(Math.abs(discount - amount)).toBeLessThan(0.011);
  }
});

it('shares any cart between customer and insurer without losing or adding a cent', () => {
  const { below, oneOf } = dice(7);
  for (const { terms, ...cart } of carts) {
    const [services, parts] = [cart.services, cart.parts].map((rows) =>
      rows.map((row) => ({
        quantity: row.quantity,
        unit_price: unitPriceOf(row, terms),
        tax_category: terms.isGstActive ? row.tax_category : undefined,
        insurance_percentage: oneOf([0, 50, 80, 100, 33.333, below(100_000) / 1000]),
      })),
    ) as [SplitLine[], SplitLine[]];
    const { CUSTOMER, INSURANCE } = splitBill(services, parts, { salvage: below(1000) / 1000, deductibles: oneOf([0, 0.005, 12.345]) });
    const whole = totalsOf(services.map(lineAmounts), parts.map(lineAmounts));
    const both = (figure: 'cost' | 'tax' | 'total') => round(CUSTOMER.order[figure] + INSURANCE.order[figure]);
    const { cost, tax, total } = whole.order;
    expect([both('cost'), both('tax'), both('total'), round(CUSTOMER.payable + INSURANCE.payable)]).toEqual([cost, tax, total, total]);
    expectToAddUp(CUSTOMER);
    expectToAddUp(INSURANCE);
  }
});

it('charges one price for a part in the cart, in a package, under a contract and on the invoice', () => {
  const { below, oneOf } = dice(118);
  const terms = { isGstActive: true, serviceTaxInclusive: false, partTaxInclusive: true };
  for (const mrp of [118, ...Array.from({ length: 500 }, () => below(1_000_000) / 100)]) {
    const tax_category = { tax_category_id: 1, tax_name: 'GST', total_value: oneOf([18, 5, 12.5, 0]), tax_component_list: [] };
    const part = { part_id: 1, part_display_name: 'Filter', mrp };
    const { parts_break_up, total_invoice_amount } = orderFromCart([], [{ part, quantity: 1, discount: 0, tax_category }], terms);
    const contract = { services: [], parts: [{ id: 1, item_name: 'Filter', quantity: 1, discount: 100 }], parts_list: [part] };
    const rows = [
      ...orderRowsOfPackage({ parts_json: parts_break_up, mrp }, terms).parts,
      ...offeredRows(contract as unknown as CustomerAmcPackage).parts.map((row) => ({ ...row, tax_category })),
    ];
    const prices = [
      total_invoice_amount,
      ...[...parts_break_up.map(lineAmounts), ...rows.map((row) => rowAmounts(row, terms))].map(({ total }) => round(total)),
    ];
    expect(prices).toEqual([mrp, mrp, mrp, mrp]);
  }
});
