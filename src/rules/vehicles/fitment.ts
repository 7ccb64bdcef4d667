import type { Fitment } from '#backend/catalogue';

export type ChosenModel = Required<Fitment>;
/** The vehicles that an item fits, as they are chosen: brands, and of some brands only these models. */
export interface FitmentChoice {
  brandIds: readonly number[];
  models: readonly ChosenModel[];
}

/** The list that is stored: a chosen brand stands alone only when none of its models was chosen. */
export function selectApplicableModels(brandIds: readonly number[], models: readonly ChosenModel[]): Fitment[] {
  const narrowed = new Set(models.map(({ brand_id }) => brand_id));
  return [
    ...models.map(({ brand_id, model_id }) => ({ brand_id, model_id })),
    ...brandIds.filter((id) => !narrowed.has(id)).map((brand_id) => ({ brand_id })),
  ];
}

/** The choices behind a stored list. */
export function chosenFitment(stored: readonly Fitment[]): FitmentChoice {
  return {
    brandIds: [...new Set(stored.map(({ brand_id }) => brand_id))],
    models: stored.flatMap(({ brand_id, model_id }) => (model_id ? { brand_id, model_id } : [])),
  };
}

/** A model goes with its brand. */
export const onSelectedBrandsChange = <T extends { brand_id: number }>(models: readonly T[], brandIds: readonly number[]) =>
  models.filter(({ brand_id }) => brandIds.includes(brand_id));
