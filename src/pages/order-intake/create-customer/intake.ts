import type { PageParams } from '#core/pages/page-table';
import type { CustomerData } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import { newRegistration, type GarageContext, type Registration, storedRegistration } from '#rules/registration/registration';

/** What an appointment contains for the order. */
export type Booked = Omit<PageParams['CreateCustomer'], 'customer_data' | 'vehicle_data'>;

/** What an order starts with: customer, vehicle and odometer reading. */
export interface Intake extends Registration {
  /** As typed; empty if it wasn't read. */
  odometer: string;
  fuel: number;
  /** The values of the garage's custom fields, by name. Missing until the user opens them. */
  customFields?: Record<string, string>;
  booked: Booked;
  /** The user has typed something that no order contains yet. */
  touched?: boolean;
}

/** The odometer is read at each visit, so the stored reading isn't used. */
const newReadings = (booked: Booked) => ({ odometer: '', fuel: 0, booked });

export const newIntake = (query: Parameters<typeof newRegistration>[0], booked: Booked, place: GarageContext): Intake => ({
  ...newRegistration(query, place),
  ...newReadings(booked),
});

export const intakeOf = (vehicle: UserCar, customer: CustomerData, booked: Booked, place: GarageContext): Intake => ({
  ...storedRegistration(vehicle, customer, place),
  ...newReadings(booked),
});

/** The parameters of the next page, once customer and vehicle are stored. */
export function nextPageParams({ storedCustomer, storedVehicle, odometer, fuel, customFields, booked }: Intake) {
  const { packages, appointment_id, comment, extra_services, other_parts, other_parts_json } = booked;
  return {
    userInfo: storedCustomer!,
    vehicleInfo: storedVehicle!,
    fuelLevel: fuel,
    customFields,
    odometer: odometer ? Number(odometer) : undefined,
    package: packages,
    appointment_id,
    comment,
    extra_services,
    other_parts,
    other_parts_json,
  };
}
