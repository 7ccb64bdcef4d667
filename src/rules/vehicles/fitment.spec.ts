/*
 * Checks that a selection of brands and models survives being stored and loaded, and that the
 * selections of two users are merged. The merge cases use a short notation that is parsed into
 * selections.
 */
import { expect, it } from 'vitest';
import { chosenFitment, mergeFitments, onSelectedBrandsChange, selectApplicableModels } from './fitment';

it('stores the selected models, and brands without selected models', () => {
  const models = [
    { brand_id: 1, model_id: 11, model_name: 'Corolla' },
    { brand_id: 1, model_id: 12, model_name: 'Yaris' },
  ];
  const stored = selectApplicableModels([1, 2], models);
  expect(stored).toEqual([{ brand_id: 1, model_id: 11 }, { brand_id: 1, model_id: 12 }, { brand_id: 2 }]);

  const { brandIds, models: chosen } = chosenFitment(stored);
  expect(brandIds).toEqual([1, 2]);
  // Saving a loaded selection without edits must give the same list.
  expect(selectApplicableModels(brandIds, chosen)).toEqual(stored);
  expect(selectApplicableModels([2], onSelectedBrandsChange(chosen, [2]))).toEqual([{ brand_id: 2 }]);
});

/**
 * In "1 2/21", brand 1 is selected as a whole, and of brand 2 only model 21. Without a slash,
 * `model_id` is undefined.
 */
const chosen = (vehicles: string) =>
  chosenFitment(
    vehicles.split(' ').map((value) => {
      const [brand_id, model_id] = value.split('/').map(Number);
      return { brand_id: brand_id!, model_id };
    }),
  );
// The expected order counts too: in "1 3 2" the colleague's brand 3 comes before the user's own 2.
it.each([
  ['each adds another brand', '1', '1 2', '1 3', '1 3 2'],
  ['each adds another model of a brand', '1/11', '1/11 1/12', '1/11 1/13', '1/11 1/13 1/12'],
  ['one adds a model, the other all models of the brand', '1/11', '1/11 1/12', '1', '1'],
  ['one removes a brand, the other adds a model', '1 2/21', '2/21', '1 2/21 2/22', '2/21 2/22'],
])('merges the selections of two users: %s', (_, previous, own, stored, merged) =>
  expect(mergeFitments(chosen(own), chosen(stored), chosen(previous))).toEqual(chosen(merged)),
);
