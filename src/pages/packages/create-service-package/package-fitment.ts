import type { ServicePackage, ServicePackageRequest } from '#backend/packages';
import type { VehicleClass } from '#backend/vehicles';
import { chosenFitment, type FitmentChoice, selectApplicableModels } from '#rules/vehicles/fitment';

type Vehicles = ServicePackage['vehicles'];

/** The vehicles that a package is for: all, those of a class, or chosen brands and models. */
export type PackageFitment =
  | { scope: 'ALL' }
  /** `vehicles` are the models that the class had when the user chose it. */
  | { scope: 'CLASS'; vehicle_class_id?: number; vehicles: Vehicles }
  | { scope: 'CHOSEN'; choice: FitmentChoice };
export type Scope = PackageFitment['scope'];

/** An empty choice in this scope. A choice in another scope is lost. */
export function fitmentOfScope(scope: Scope): PackageFitment {
  if (scope === 'CLASS') return { scope, vehicles: [] };
  return scope === 'CHOSEN' ? { scope, choice: { brandIds: [], models: [] } } : { scope };
}

export const fitmentOfClass = ({ car_class_id: vehicle_class_id, model_ids = [] }: VehicleClass): PackageFitment => ({
  scope: 'CLASS',
  vehicle_class_id,
  vehicles: model_ids.map((model_id) => ({ model_id })),
});

export function fitmentOfPackage({ generic, vehicle_class_id, vehicles = [] }: Partial<ServicePackage>): PackageFitment {
  if (generic) return { scope: 'ALL' };
  if (vehicle_class_id) return { scope: 'CLASS', vehicle_class_id, vehicles };
  const withBrand = vehicles.flatMap((vehicle) => ('brand_id' in vehicle ? vehicle : []));
  return withBrand.length ? { scope: 'CHOSEN', choice: chosenFitment(withBrand) } : { scope: 'ALL' };
}

export function storedFitment(fitment: PackageFitment): Pick<ServicePackageRequest, 'generic' | 'vehicle_class_id' | 'vehicles'> {
  if (fitment.scope === 'ALL') return { generic: true, vehicle_class_id: null, vehicles: [] };
  if (fitment.scope === 'CLASS') return { generic: false, vehicle_class_id: fitment.vehicle_class_id ?? null, vehicles: fitment.vehicles };
  const { brandIds, models } = fitment.choice;
  return { generic: false, vehicle_class_id: null, vehicles: selectApplicableModels(brandIds, models) };
}

/** Whether the user still has to choose a class or a brand. */
export const lacksVehicles = (fitment: PackageFitment) =>
  fitment.scope === 'CLASS' ? !fitment.vehicle_class_id : fitment.scope === 'CHOSEN' && !fitment.choice.brandIds.length;
