import { changedContent } from '#core/typed/changed-members';
import type { CustomerService } from '#backend/customer.service';
import type { CustomerData } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import {
  completed,
  createRequest,
  customerChanges,
  type CustomerForm,
  customerForm,
  identityRequest,
} from '#rules/customers/customer-form';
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
  registration: () => Pick<Registration, 'customer' | 'storedCustomer' | 'sentAs'>;
  keep: (changes: Pick<Partial<Registration>, 'customer' | 'storedCustomer' | 'sentAs'>) => void;
};

/** Stores what is new or was changed. False when the user wants to look at it again. */
export async function saveRegistration(saving: Saving): Promise<boolean> {
  let requested: Promise<boolean> | undefined;
  const mayAdd = () => (requested ??= saving.mayAdd?.() ?? Promise.resolve(true));
  return (await saveCustomer({ ...saving, mayAdd })) && saveVehicle({ ...saving, mayAdd });
}

export async function saveCustomer(saving: CustomerSaving): Promise<boolean> {
  const { backend, keep } = saving;
  const { country, garage } = saving.place;
  const { customer, storedCustomer, sentAs } = saving.registration();
  const take = (stored: CustomerData) => keep({ storedCustomer: stored, customer: customerForm(stored, country), sentAs: undefined });

  if (storedCustomer) {
    const changes = customerChanges(customer, storedCustomer, country);
    const { garage_id } = garage;
    if (Object.keys(changes).length) take(await backend.updateCustomerDetail({ ...changes, garage_id }, storedCustomer.user_id));
    return true;
  }

  const existing = await withNumber(customer, saving);
  const ours = sentAs && (await firstTry(sentAs, existing, saving));
  if (ours) {
    keep({ storedCustomer: ours, sentAs: undefined });
    return saveCustomer(saving); // the customer may have been edited since
  }
  if (existing.length) {
    const linked = await saving.link(existing);
    if (!linked) return false;
    keep({ storedCustomer: linked, customer: completed(customerForm(linked, country), customer), sentAs: undefined });
    return saveCustomer(saving);
  }
  if (saving.mayAdd && !(await saving.mayAdd())) return false;
  keep({ sentAs: customer });
  take(await backend.createCustomer(createRequest(customer, country, garage.garage_id)));
  return true;
}

async function withNumber({ mobile_number, phone_code }: CustomerForm, { backend, place }: CustomerSaving): Promise<CustomerData[]> {
  const number = nationalNumber(mobile_number, phone_code);
  const { customer_list } = await backend.getVehicleByNumber(place.garage.garage_id, number);
  // the same number of another country is somebody else's
  return customer_list.filter((existing) => existing.mobile_number === number || existing.mobile_number === phone_code + number);
}

/** Who was sent without an answer, if he is stored. His name or his number may have been put right since, but not both. */
async function firstTry(sent: CustomerForm, existing: CustomerData[], saving: CustomerSaving): Promise<CustomerData | undefined> {
  const { customer } = saving.registration();
  const [previous, latest] = [identityRequest(sent), identityRequest(customer)];
  const isCorrected = previous.primary_phone !== latest.primary_phone;
  if (isCorrected && (existing.length || previous.display_name !== latest.display_name)) return undefined;
  const candidates = isCorrected ? await withNumber(sent, saving) : existing;
  return candidates.find(({ display_name }) => display_name === previous.display_name);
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
  const existing = theirs.find((car) => isSamePlate(car.reg_number, sentPlate ?? reg_number));
  if (existing) {
    // what was typed is added to it, what was left empty stays
    const typed = Object.fromEntries(Object.entries(vehicle).filter(([, value]) => value));
    keep({ storedVehicle: existing, vehicle: { ...vehicleForm(existing, time_zone), ...typed }, sentPlate: undefined });
    return saveVehicle(saving);
  }
  if (sentPlate !== reg_number && !(await saving.mayAdd())) return false;
  keep({ sentPlate: reg_number });
  take(await backend.createCustomerVehicle(user_id, { ...vehicle, reg_number, garage_id }));
  return true;
}
