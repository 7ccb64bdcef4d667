/*
 * Looks up vehicles by plate in the backend and keeps those whose plate has the same letters and
 * digits, whatever their case or spacing.
 */
import type { Vehicles } from '#backend/vehicles';
import { isSamePlate } from './vehicle-rules';

/** The garage's vehicles that bear the plate already. */
export async function vehiclesWithPlate(backend: Pick<Vehicles, 'getVehiclesByRegNoV3'>, plate: string, garageId: number) {
  const { user_vehicle_list } = await backend.getVehiclesByRegNoV3(plate, garageId);
  return user_vehicle_list.filter(({ reg_number }) => isSamePlate(reg_number, plate));
}
