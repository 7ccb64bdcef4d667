import type { Country, Garage } from '../../app/core/records';
import type { CustomerData } from '../../backend/customers';
import type { UserCar } from '../../backend/vehicles';
import type { CustomerForm } from '../customers/customer-form';
import type { VehicleForm } from '../vehicles/vehicle-form';

/** A customer with one vehicle, as they are taken down. Plain data: it outlives a reload. */
export interface Registration {
  customer: CustomerForm;
  vehicle: VehicleForm;
  /** As the backend has them; missing while they are new. */
  storedCustomer?: CustomerData;
  storedVehicle?: UserCar;
  /** Sent, but the answer never came: it may be stored nevertheless. */
  sentCustomer?: boolean;
  sentPlate?: string;
}

export interface Place {
  country: Country;
  garage: Garage;
}
