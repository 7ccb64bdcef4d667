import { inject } from '@angular/core';
import { GaragePropertyService } from '#backend/garage-property.service';
import { type VehicleModel, VehicleService } from '#backend/vehicles';

/** Asks for the models of a brand, under the names that the garage wants to read. Must be called where a page is built. */
export function modelsOfBrand(): (brandId: number) => Promise<VehicleModel[]> {
  const vehicles = inject(VehicleService);
  const properties = inject(GaragePropertyService);
  return async (brandId) => {
    // the garage's taste in names: models can be chosen without it
    const { hide_brand, hide_fuel } = await properties.getGarageProperties().catch(() => ({ hide_brand: false, hide_fuel: false }));
    return vehicles.getModelForBrand(brandId, hide_brand, hide_fuel);
  };
}
