import type { UserCar } from '#backend/vehicles';

/** A vehicle in one line of text. One that has no name is known by its plate alone. */
export function vehicleText({ display_name, reg_number }: Partial<Pick<UserCar, 'display_name' | 'reg_number'>>): string {
  return display_name && reg_number ? `${display_name} (${reg_number})` : display_name || reg_number || '';
}
