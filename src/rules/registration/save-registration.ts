import { changedContent } from '#core/typed/changed-members';
import type { CustomerService } from '#backend/customer.service';
import type { CustomerData } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import {
  completeCustomer,
  createRequest,
  customerChanges,
  type CustomerForm,
  customerForm,
  identityRequest,
} from '#rules/customers/customer-form';
import { nationalNumber } from '#rules/customers/phone-number';
import type { GarageContext, Registration } from './registration';
import { vehicleForm } from '#rules/vehicles/vehicle-form';
import { isSamePlate } from '#rules/vehicles/vehicle-rules';

type Backend = Pick<
  CustomerService,
  'getVehicleByNumber' | 'createCustomer' | 'updateCustomerDetail' | 'getCusstomerVehicle' | 'createCustomerVehicle' | 'updateUserVehicle'
>;

export interface Saving {
  backend: Backend;
  place: GarageContext;
  registration: () => Registration;
  /** Stores the result of each step as soon as it is done, so that another attempt continues after it. */
  keep: (changes: Partial<Registration>) => void;
  /** Lets the user choose one of the existing customers with this number. */
  link: (customers: CustomerData[]) => Promise<CustomerData | undefined>;
  /** Asks the user before a new customer, or another vehicle with the same plate, is stored. Called at most once for each save. */
  confirmNew?: () => Promise<boolean>;
}

/** A customer without a vehicle is saved in the same way. */
export type CustomerSaving = Omit<Saving, 'registration' | 'keep'> & {
  registration: () => Pick<Registration, 'customer' | 'storedCustomer' | 'sentAs'>;
  keep: (changes: Pick<Partial<Registration>, 'customer' | 'storedCustomer' | 'sentAs'>) => void;
};

/** Saves what is new or changed. Returns false if the user has cancelled. */
export async function saveRegistration(saving: Saving): Promise<boolean> {
  let confirmation: Promise<boolean> | undefined;
  const confirmNew = () => (confirmation ??= saving.confirmNew?.() ?? Promise.resolve(true));
  return (await saveCustomer({ ...saving, confirmNew })) && saveVehicle({ ...saving, confirmNew });
}

export async function saveCustomer(saving: CustomerSaving): Promise<boolean> {
  const { backend, keep } = saving;
  const { country, garage } = saving.place;
  const { customer, storedCustomer, sentAs } = saving.registration();
  const keepStored = (stored: CustomerData) => keep({ storedCustomer: stored, customer: customerForm(stored, country), sentAs: undefined });

  if (storedCustomer) {
    const changes = customerChanges(customer, storedCustomer, country);
    const { garage_id } = garage;
    if (Object.keys(changes).length) keepStored(await backend.updateCustomerDetail({ ...changes, garage_id }, storedCustomer.user_id));
    return true;
  }

  const existing = await findByNumber(customer, saving);
  const sentCustomer = sentAs && (await findSentCustomer(sentAs, existing, saving));
  if (sentCustomer) {
    keep({ storedCustomer: sentCustomer, sentAs: undefined });
    return saveCustomer(saving); // the customer may have been edited since
  }
  if (existing.length) {
    const linked = await saving.link(existing);
    if (!linked) return false;
    keep({ storedCustomer: linked, customer: completeCustomer(customerForm(linked, country), customer), sentAs: undefined });
    return saveCustomer(saving);
  }
  if (saving.confirmNew && !(await saving.confirmNew())) return false;
  keep({ sentAs: customer });
  keepStored(await backend.createCustomer(createRequest(customer, country, garage.garage_id)));
  return true;
}

async function findByNumber({ mobile_number, phone_code }: CustomerForm, { backend, place }: CustomerSaving): Promise<CustomerData[]> {
  const number = nationalNumber(mobile_number, phone_code);
  const { customer_list } = await backend.getVehicleByNumber(place.garage.garage_id, number);
  // the same number with another country's phone code belongs to somebody else
  return customer_list.filter((existing) => existing.mobile_number === number || existing.mobile_number === phone_code + number);
}

/**
 * Finds the customer of an earlier request without a response, in case it was stored. The user may have corrected the name or the number
 * since, but not both.
 */
async function findSentCustomer(sent: CustomerForm, existing: CustomerData[], saving: CustomerSaving): Promise<CustomerData | undefined> {
  const { customer } = saving.registration();
  const [previous, latest] = [identityRequest(sent), identityRequest(customer)];
  const isCorrected = previous.primary_phone !== latest.primary_phone;
  if (isCorrected && (existing.length || previous.display_name !== latest.display_name)) return undefined;
  const candidates = isCorrected ? await findByNumber(sent, saving) : existing;
  return candidates.find(({ display_name }) => display_name === previous.display_name);
}

async function saveVehicle(saving: Saving & Required<Pick<Saving, 'confirmNew'>>): Promise<boolean> {
  const { backend, keep } = saving;
  const { garage_id, time_zone } = saving.place.garage;
  const { vehicle, storedVehicle, sentPlate, storedCustomer } = saving.registration();
  const { user_id } = storedCustomer!;
  const keepStored = (stored: UserCar) => keep({ storedVehicle: stored, vehicle: vehicleForm(stored, time_zone), sentPlate: undefined });

  if (storedVehicle) {
    // only changes are sent, because a colleague may have changed the other members
    const changes = changedContent(vehicle, vehicleForm(storedVehicle, time_zone));
    if (Object.keys(changes).length) keepStored(await backend.updateUserVehicle(storedVehicle.user_car_id, changes));
    return true;
  }

  const reg_number = vehicle.reg_number!.trim();
  const customerVehicles = sentPlate
    ? (await backend.getCusstomerVehicle(user_id, 0)).content
    : (storedCustomer!.customer_details?.user_cars ?? []);
  const existing = customerVehicles.find((car) => isSamePlate(car.reg_number, sentPlate ?? reg_number));
  if (existing) {
    // adds what the user has typed; empty fields keep the stored values
    const typed = Object.fromEntries(Object.entries(vehicle).filter(([, value]) => value));
    keep({ storedVehicle: existing, vehicle: { ...vehicleForm(existing, time_zone), ...typed }, sentPlate: undefined });
    return saveVehicle(saving);
  }
  if (sentPlate !== reg_number && !(await saving.confirmNew())) return false;
  keep({ sentPlate: reg_number });
  keepStored(await backend.createCustomerVehicle(user_id, { ...vehicle, reg_number, garage_id }));
  return true;
}
