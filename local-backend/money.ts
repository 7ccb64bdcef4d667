export interface Line {
  quantity?: number;
  /** Without tax. */
  unit_price?: number;
  /** Percent. */
  discount?: number;
  tax_category?: { total_value?: number };
}

export const round = (amount: number) => Math.round(amount * 100 + Number.EPSILON) / 100;
export const sum = (amounts: (number | undefined)[]) => amounts.reduce<number>((total, amount) => total + (amount ?? 0), 0);

/** Net amount, tax on it and the discount before tax. */
function lineAmounts({ quantity = 1, unit_price = 0, discount = 0, tax_category }: Line) {
  const gross = quantity * unit_price;
  const off = (gross * discount) / 100;
  return { net: gross - off, tax: ((gross - off) * (tax_category?.total_value ?? 0)) / 100, off };
}

export function totals(lines: Line[]) {
  const amounts = lines.map(lineAmounts);
  return { net: sum(amounts.map(({ net }) => net)), tax: sum(amounts.map(({ tax }) => tax)), off: sum(amounts.map(({ off }) => off)) };
}

/**
 * What an order's total still has to lose: some pages send the total before the line discounts,
 * others after them.
 */
export function discountOf(total: number, lines: Line[]): number {
  const { net, tax, off } = totals(lines);
  return Math.abs(total - (net + tax + off)) <= 0.01 ? round(off) : 0;
}
