import { mergeByKey } from '#core/typed/merge-choices';
import type { Fitment } from '#backend/catalogue';

export type ChosenModel = Required<Fitment>;
/** The vehicles that an item fits: brands, and for some brands only certain models. */
export interface FitmentChoice {
  brandIds: readonly number[];
  models: readonly ChosenModel[];
}

/** Converts the selection to the list that is stored. A brand gets an entry of its own only if none of its models is selected. */
export function selectApplicableModels(brandIds: readonly number[], models: readonly ChosenModel[]): Fitment[] {
  const narrowed = new Set(models.map(({ brand_id }) => brand_id));
  return [
    ...models.map(({ brand_id, model_id }) => ({ brand_id, model_id })),
    ...brandIds.filter((id) => !narrowed.has(id)).map((brand_id) => ({ brand_id })),
  ];
}

/** Converts a stored list back to the selection. */
export function chosenFitment(stored: readonly Fitment[]): FitmentChoice {
  return {
    brandIds: [...new Set(stored.map(({ brand_id }) => brand_id))],
    models: stored.flatMap(({ brand_id, model_id }) => (model_id ? { brand_id, model_id } : [])),
  };
}

/** Removes the models whose brand is no longer selected. */
export const onSelectedBrandsChange = <T extends { brand_id: number }>(models: readonly T[], brandIds: readonly number[]) =>
  models.filter(({ brand_id }) => brandIds.includes(brand_id));

const mergedVehicles = mergeByKey(({ brand_id, model_id }: Fitment) => `${brand_id} ${model_id}`);

/**
 * Merges the selections of two users. `own` is the user's selection, `stored` is the colleague's, and `previous` is the one that both
 * started from.
 */
export function mergeFitments(own: FitmentChoice, stored: FitmentChoice, previous: FitmentChoice, sent = previous): FitmentChoice {
  const [mine, theirs, before, attempt] = [own, stored, previous, sent].map(({ brandIds, models }) =>
    selectApplicableModels(brandIds, models),
  );
  const vehicles = mergedVehicles(mine!, theirs!, before!, attempt);
  // if one user has selected all models of a brand, single models selected by the other are dropped
  const completeBrands = new Set(vehicles.filter(({ model_id }) => !model_id).map(({ brand_id }) => brand_id));
  return chosenFitment(vehicles.filter(({ brand_id, model_id }) => !model_id || !completeBrands.has(brand_id)));
}
