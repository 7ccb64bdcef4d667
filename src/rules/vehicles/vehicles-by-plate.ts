import type { UserCar, Vehicles } from '#backend/vehicles';
import { isSamePlate } from './vehicle-rules';

/** The garage's vehicles with this plate. */
export async function vehiclesWithPlate(backend: Pick<Vehicles, 'getVehiclesByRegNoV3'>, plate: string, garageId: number) {
  const { user_vehicle_list } = await backend.getVehiclesByRegNoV3(plate, garageId);
  return user_vehicle_list.filter(({ reg_number }) => isSamePlate(reg_number, plate));
}

/** Loads the latest version of the vehicle, even if it has a new owner. Undefined if its plate was changed. */
export async function vehicleNow(
  backend: Pick<Vehicles, 'getVehiclesByRegNoV3'>,
  { user_car_id, reg_number }: Pick<UserCar, 'user_car_id' | 'reg_number'>,
  garageId: number,
): Promise<UserCar | undefined> {
  const { user_vehicle_list } = await backend.getVehiclesByRegNoV3(reg_number ?? '', garageId);
  return user_vehicle_list.find((userVehicle) => userVehicle.user_car_id === user_car_id);
}
