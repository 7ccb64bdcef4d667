import type { UserCar, Vehicles } from '#backend/vehicles';

/** Loads the latest version of the vehicle. Returns `vehicle` if it can't be found. */
export async function latestVehicle(backend: Pick<Vehicles, 'getUserVehicles'>, ownerId: number, vehicle: UserCar): Promise<UserCar> {
  const vehicles = await backend.getUserVehicles(ownerId);
  return vehicles?.find(({ user_car_id }) => user_car_id === vehicle.user_car_id) ?? vehicle;
}
