import { expect, test } from 'vitest';
import { byTaxRate, type Taxed } from './tax-rates';

test.each<[string, Taxed[], Taxed, Taxed[]]>([
  [
    'the odd cent is added to one of the tax rates',
    [
      { rate: 18, cost: 10.005, tax: 1.8009 },
      { rate: 5, cost: 20.004, tax: 1.0002 },
    ],
    { cost: 30.01, tax: 2.8 },
    [
      { rate: 5, cost: 20, tax: 1 },
      { rate: 18, cost: 10.01, tax: 1.8 },
    ],
  ],
  ['a bill of 0 has the tax rate 0', [], { cost: 0, tax: 0 }, [{ rate: 0, cost: 0, tax: 0 }]],
  [
    'the tax rate is unknown if the lines come to something else than the bill',
    [{ rate: 18, cost: 100, tax: 18 }],
    { cost: 50, tax: 9 },
    [{ cost: 50, tax: 9 }],
  ],
])('%s', (_, lines, whole, expected) => expect(byTaxRate(lines, whole)).toEqual(expected));
