import type { UserCar, Vehicles } from '#backend/vehicles';

/** The vehicle as it is stored at this moment, or as it was read where that can't be had. */
export async function latestVehicle(backend: Pick<Vehicles, 'getUserVehicles'>, ownerId: number, read: UserCar): Promise<UserCar> {
  const vehicles = await backend.getUserVehicles(ownerId);
  return vehicles?.find(({ user_car_id }) => user_car_id === read.user_car_id) ?? read;
}
