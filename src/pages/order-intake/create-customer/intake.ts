import type { PageParams } from '#core/pages/page-table';
import type { CustomerData } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import { newRegistration, type Place, type Registration, storedRegistration } from '#rules/registration/registration';

/** What an appointment brings along for the order. */
export type Booked = Omit<PageParams['CreateCustomer'], 'customer_data' | 'vehicle_data'>;

/** What an order begins with: who comes with which vehicle, and how far it has been driven. */
export interface Intake extends Registration {
  /** As typed; empty when it wasn't read. */
  odometer: string;
  fuel: number;
  /** What the garage wants to know of each order, by name. Missing until it is asked for. */
  customFields?: Record<string, string>;
  booked: Booked;
  /** Holds something typed that no order has yet. */
  touched?: boolean;
}

/** The odometer is read anew at each visit. */
const newReadings = (booked: Booked) => ({ odometer: '', fuel: 0, booked });

export const newIntake = (query: Parameters<typeof newRegistration>[0], booked: Booked, place: Place): Intake => ({
  ...newRegistration(query, place),
  ...newReadings(booked),
});

export const intakeOf = (vehicle: UserCar, customer: CustomerData, booked: Booked, place: Place): Intake => ({
  ...storedRegistration(vehicle, customer, place),
  ...newReadings(booked),
});

/** What the next page goes on with, once both are stored. */
export function handOn({ storedCustomer, storedVehicle, odometer, fuel, customFields, booked }: Intake) {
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
