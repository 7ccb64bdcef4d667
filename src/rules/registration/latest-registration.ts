import type { CustomerService } from '#backend/customer.service';
import { vehicleNow } from '#rules/vehicles/vehicles-by-plate';
import { type GarageContext, refreshed, type Registration, storedRegistration } from './registration';

type Backend = Pick<CustomerService, 'getCustomerById' | 'getVehiclesByRegNoV3'>;

/**
 * Loads the latest version of customer and vehicle, and keeps what the user has typed. If the vehicle was sold meanwhile, the new owner is
 * the customer, and what was typed for the previous owner is dropped. Undefined if customer or vehicle are new or can't be found any more.
 */
export async function latestRegistration(
  backend: Backend,
  previous: Registration,
  place: GarageContext,
): Promise<{ registration: Registration; isSold: boolean } | undefined> {
  const { storedCustomer, storedVehicle } = previous;
  if (!storedCustomer || !storedVehicle) return undefined;
  const customer = await backend.getCustomerById(storedCustomer.user_id);
  const vehicle = customer.customer_details?.user_cars?.find((car) => car.user_car_id === storedVehicle.user_car_id);
  if (vehicle) return { registration: refreshed(previous, vehicle, customer, place), isSold: false };

  const sold = await vehicleNow(backend, storedVehicle, place.garage.garage_id);
  if (!sold?.user_id) return undefined;
  const owner = await backend.getCustomerById(sold.user_id);
  return { registration: storedRegistration(sold, owner, place), isSold: true };
}
