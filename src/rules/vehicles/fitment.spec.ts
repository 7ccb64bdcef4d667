import { expect, it } from 'vitest';
import { chosenFitment, joinedFitment, onSelectedBrandsChange, selectApplicableModels } from './fitment';

it('stores chosen models, and alone the brands without one', () => {
  const models = [
    { brand_id: 1, model_id: 11, model_name: 'Corolla' },
    { brand_id: 1, model_id: 12, model_name: 'Yaris' },
  ];
  const stored = selectApplicableModels([1, 2], models);
  expect(stored).toEqual([{ brand_id: 1, model_id: 11 }, { brand_id: 1, model_id: 12 }, { brand_id: 2 }]);

  const { brandIds, models: chosen } = chosenFitment(stored);
  expect(brandIds).toEqual([1, 2]);
  expect(selectApplicableModels(brandIds, chosen)).toEqual(stored);
  expect(selectApplicableModels([2], onSelectedBrandsChange(chosen, [2]))).toEqual([{ brand_id: 2 }]);
});

const chosen = (vehicles: string) =>
  chosenFitment(
    vehicles.split(' ').map((value) => {
      const [brand_id, model_id] = value.split('/').map(Number);
      return { brand_id: brand_id!, model_id };
    }),
  );
it.each([
  ['another brand each', '1', '1 2', '1 3', '1 3 2'],
  ['another model each of a brand', '1/11', '1/11 1/12', '1/11 1/13', '1/11 1/13 1/12'],
  ['a model, and all of its brand', '1/11', '1/11 1/12', '1', '1'],
  ['a brand less, and a model more', '1 2/21', '2/21', '1 2/21 2/22', '2/21 2/22'],
])('joins what two people chose: %s', (_, previous, own, stored, merged) =>
  expect(joinedFitment(chosen(own), chosen(stored), chosen(previous))).toEqual(chosen(merged)),
);
