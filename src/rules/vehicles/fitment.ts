import { mergedBy } from '#core/typed/joined-choice';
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

const mergedVehicles = mergedBy(({ brand_id, model_id }: Fitment) => `${brand_id} ${model_id}`);

/** What two people have chosen: `own` around what is `stored`, both in place of `previous`. */
export function joinedFitment(own: FitmentChoice, stored: FitmentChoice, previous: FitmentChoice, sent = previous): FitmentChoice {
  const [mine, theirs, before, tried] = [own, stored, previous, sent].map(({ brandIds, models }) =>
    selectApplicableModels(brandIds, models),
  );
  const vehicles = mergedVehicles(mine!, theirs!, before!, tried);
  // all models of a brand are more than the one that the other has chosen
  const whole = new Set(vehicles.filter(({ model_id }) => !model_id).map(({ brand_id }) => brand_id));
  return chosenFitment(vehicles.filter(({ brand_id, model_id }) => !model_id || !whole.has(brand_id)));
}
