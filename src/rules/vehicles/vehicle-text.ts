import type { UserCar } from '#backend/vehicles';

/** The vehicle as one line of text, such as "Hyundai i20 (KA53ZZ0001)". Without a name, only the plate. */
export function vehicleText({ display_name, reg_number }: Partial<Pick<UserCar, 'display_name' | 'reg_number'>>): string {
  return display_name && reg_number ? `${display_name} (${reg_number})` : display_name || reg_number || '';
}
