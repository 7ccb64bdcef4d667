import { expect, it } from 'vitest';
import type { PartRecord } from '#backend/catalogue';
import { copyFor } from './copy-for';

const tax = (tax_category_id: number, total_value: number) => ({ tax_category_id, tax_name: 'GST', total_value, tax_component_list: [] });
const horn = { part_id: 9, part_name: 'Horn', part_display_name: 'Horn', garage_id: 2, tax_category_id: 21 } as PartRecord;

it.each([
  ["the garage's own of the same rate", 5, 12],
  ['none where no rate is the same', 28, undefined],
  ['what the part has where its rate is unknown', undefined, 21],
])('gives the copy a tax category: %s', (_, selling_tax, expected) => {
  const copy = copyFor(1, { ...horn, selling_tax }, [tax(11, 18), tax(12, 5)]);
  expect(copy).toMatchObject({ part_name: 'Horn', garage_id: 1 });
  expect(copy.tax_category_id).toBe(expected);
});
