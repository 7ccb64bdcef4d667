import { changedContent } from '#core/typed/changed-members';
import type { CustomerService } from '#backend/customer.service';
import type { CustomerData } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import { createRequest, customerChanges, customerForm } from '#rules/customers/customer-form';
import { nationalNumber } from '#rules/customers/phone-number';
import type { Place, Registration } from './registration';
import { vehicleForm } from '#rules/vehicles/vehicle-form';
import { isSamePlate } from '#rules/vehicles/vehicle-rules';

type Backend = Pick<
  CustomerService,
  'getVehicleByNumber' | 'createCustomer' | 'updateCustomerDetail' | 'getCusstomerVehicle' | 'createCustomerVehicle' | 'updateUserVehicle'
>;

export interface Saving {
  backend: Backend;
  place: Place;
  registration: () => Registration;
  /** Takes over each step as soon as it is done, so that another try goes on behind it. */
  keep: (changes: Partial<Registration>) => void;
  /** Asks which of the customers with this number it is. */
  link: (customers: CustomerData[]) => Promise<CustomerData | undefined>;
  /** Asked once before somebody new, or another vehicle, is stored. */
  mayAdd?: () => Promise<boolean>;
}

/** A customer without a vehicle is stored in the same way. */
export type CustomerSaving = Omit<Saving, 'registration' | 'keep'> & {
  registration: () => Pick<Registration, 'customer' | 'storedCustomer' | 'sentCustomer'>;
  keep: (changes: Pick<Partial<Registration>, 'customer' | 'storedCustomer' | 'sentCustomer'>) => void;
};

/** Stores what is new or was changed. False when the user wants to look at it again. */
export async function saveRegistration(saving: Saving): Promise<boolean> {
  let asked: Promise<boolean> | undefined;
  const mayAdd = () => (asked ??= saving.mayAdd?.() ?? Promise.resolve(true));
  return (await saveCustomer({ ...saving, mayAdd })) && saveVehicle({ ...saving, mayAdd });
}

export async function saveCustomer(saving: CustomerSaving): Promise<boolean> {
  const { backend, keep } = saving;
  const { country, garage } = saving.place;
  const { customer, storedCustomer, sentCustomer } = saving.registration();
  const take = (stored: CustomerData) => keep({ storedCustomer: stored, customer: customerForm(stored, country), sentCustomer: undefined });

  if (storedCustomer) {
    const changes = customerChanges(customer, storedCustomer, country);
    const { garage_id } = garage;
    if (Object.keys(changes).length) take(await backend.updateCustomerDetail({ ...changes, garage_id }, storedCustomer.user_id));
    return true;
  }

  const number = nationalNumber(customer.mobile_number, customer.phone_code);
  const { customer_list } = await backend.getVehicleByNumber(garage.garage_id, number);
  // the same number of another country is somebody else's
  const known = customer_list.filter(({ mobile_number }) => mobile_number === number || mobile_number === customer.phone_code + number);
  const ours = sentCustomer && known.find(({ display_name }) => display_name === customer.display_name.trim());
  if (ours) {
    keep({ storedCustomer: ours, sentCustomer: undefined });
    return saveCustomer(saving); // the customer may have been edited since
  }
  if (known.length) {
    const linked = await saving.link(known);
    if (linked) take(linked);
    return !!linked;
  }
  if (saving.mayAdd && !(await saving.mayAdd())) return false;
  keep({ sentCustomer: true });
  take(await backend.createCustomer(createRequest(customer, country, garage.garage_id)));
  return true;
}

async function saveVehicle(saving: Saving & Required<Pick<Saving, 'mayAdd'>>): Promise<boolean> {
  const { backend, keep } = saving;
  const { garage_id, time_zone } = saving.place.garage;
  const { vehicle, storedVehicle, sentPlate, storedCustomer } = saving.registration();
  const { user_id } = storedCustomer!;
  const take = (stored: UserCar) => keep({ storedVehicle: stored, vehicle: vehicleForm(stored, time_zone), sentPlate: undefined });

  if (storedVehicle) {
    // the rest may be a colleague's by now
    const changes = changedContent(vehicle, vehicleForm(storedVehicle, time_zone));
    if (Object.keys(changes).length) take(await backend.updateUserVehicle(storedVehicle.user_car_id, changes));
    return true;
  }

  const reg_number = vehicle.reg_number!.trim();
  const theirs = sentPlate ? (await backend.getCusstomerVehicle(user_id, 0)).content : (storedCustomer!.customer_details?.user_cars ?? []);
  const known = theirs.find((car) => isSamePlate(car.reg_number, sentPlate ?? reg_number));
  if (known) {
    // what was typed is added to it, what was left empty stays
    const typed = Object.fromEntries(Object.entries(vehicle).filter(([, value]) => value));
    keep({ storedVehicle: known, vehicle: { ...vehicleForm(known, time_zone), ...typed }, sentPlate: undefined });
    return saveVehicle(saving);
  }
  if (sentPlate !== reg_number && !(await saving.mayAdd())) return false;
  keep({ sentPlate: reg_number });
  take(await backend.createCustomerVehicle(user_id, { ...vehicle, reg_number, garage_id }));
  return true;
}
