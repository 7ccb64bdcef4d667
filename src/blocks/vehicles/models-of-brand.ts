import { inject } from '@angular/core';
import { GaragePropertyService } from '#backend/garage-property.service';
import { type VehicleModel, VehicleService } from '#backend/vehicles';

/**
 * Returns a function that loads the models of a brand, with names in the format that the garage has chosen. Must be called in an injection
 * context.
 */
export function modelsOfBrand(): (brandId: number) => Promise<VehicleModel[]> {
  const vehicles = inject(VehicleService);
  const properties = inject(GaragePropertyService);
  return async (brandId) => {
    // these settings only affect the names, so the models can be loaded without them
    const { hide_brand, hide_fuel } = await properties.getGarageProperties().catch(() => ({ hide_brand: false, hide_fuel: false }));
    return vehicles.getModelForBrand(brandId, hide_brand, hide_fuel);
  };
}
