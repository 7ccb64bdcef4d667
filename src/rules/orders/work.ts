import type { OrderRequest } from '#backend/orders';
import type { Amount } from '#rules/money/rounding';
import { taxRateOf, type TaxRates } from '#rules/money/tax';

interface Line {
  service_id?: number;
  part_id?: number;
  quantity?: Amount;
  unit_price?: Amount;
  discount?: Amount;
  tax_category?: TaxRates | null;
  insurance_percentage?: Amount;
}

/** What is written down beside the lines. Whoever stores the whole order stores these too. */
export const NOTES = ['comments', 'garage_recommendation', 'odometer_reading', 'pre_service_images', 'post_service_images'] as const;
export type Notes = Pick<OrderRequest, (typeof NOTES)[number]>;

export const noteOf = (order: Notes, name: keyof Notes) => (String(order[name] ?? '') && order[name]) || null;
export const notesIn = (order: Notes) => NOTES.map((name) => noteOf(order, name));

const lineWork = ({ service_id, part_id, quantity, unit_price, discount, tax_category, insurance_percentage }: Line) => [
  service_id ?? part_id,
  quantity,
  unit_price,
  discount || 0,
  taxRateOf(tax_category),
  insurance_percentage,
];

/**
 * What people write into an order, as one text to compare, without what the backend adds. Not the total: some pages send it before the
 * discounts, others after them.
 */
export const workOf = ({
  services_break_up = [],
  parts_break_up = [],
  ...order
}: Notes & { services_break_up?: readonly Line[]; parts_break_up?: readonly Line[] }) =>
  JSON.stringify([services_break_up.map(lineWork), parts_break_up.map(lineWork), notesIn(order)]);
