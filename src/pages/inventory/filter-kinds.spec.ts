import { expect, it } from 'vitest';
import type { InventoryFilterData } from '#rules/stock/stock-filter';
import { type FilterKind, missingIn } from './filter-kinds';

const brand = { brand_id: 3, brand_name: 'Maruti', vehicle_type: 'CAR' as const };
const model = { model_id: 7, model_name: 'Swift', brand_id: 3 };

it.each<[FilterKind, InventoryFilterData, string | undefined]>([
  ['generic', {}, undefined],
  ['manufacturer', { manufacturers: [] }, 'Please select manufacturer to continue'],
  ['brand', {}, 'Please select brand to continue'],
  ['brand', { brand }, 'Please select model to continue'],
  ['brand', { brand, model }, undefined],
  ['vendor', { brand, model }, 'Please select vendor to continue'],
  ['category', {}, 'Please select category to continue'],
])('checks the filter "%s" with the values %j: %s', (kind, filter, missing) => {
  expect(missingIn(kind, filter)).toBe(missing);
});
