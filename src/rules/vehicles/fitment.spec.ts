import { expect, it } from 'vitest';
import { chosenFitment, onSelectedBrandsChange, selectApplicableModels } from './fitment';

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
