/*
 * Runs saveRegistration against a backend in memory that can store a request and still reject it,
 * like a connection that breaks before the response. The registration being entered lives in
 * `entered`: the save reads it from there and writes each finished step back, so calling `save`
 * again continues where the last attempt stopped. Tests change `entered` between attempts and then
 * check what was stored, how often the user was asked and which requests were sent. Backend,
 * registration and mocks are set up again before each test.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import type { CustomerData, UpdateCustomerRequest } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import { customerForm, newCustomer } from '#rules/customers/customer-form';
import { newVehicle, vehicleForm } from '#rules/vehicles/vehicle-form';
import type { GarageContext, Registration } from './registration';
import { saveRegistration, type Saving } from './save-registration';

const place: GarageContext = {
  country: { country_code: 'IN', country_name: 'India', phone_code: '91' },
  garage: { garage_id: 3, garage_name: 'Ours', time_zone: 'Asia/Kolkata' },
};
const lost = new Error('The response got lost');

/** A backend that stores what it gets. Its response to the requests in `losing` gets lost once. */
function backend() {
  const customers: CustomerData[] = [];
  const vehicles: UserCar[] = [];
  const losing = new Set<string>();
  // Deleting from the set returns true only if the name was in it, so a listed request fails once
  // and succeeds when repeated. The callers change the stored data before they get here, so a lost
  // response still leaves the data stored.
  const respond = <T>(name: string, value: T) => (losing.delete(name) ? Promise.reject(lost) : Promise.resolve(value));
  const calls = {
    getVehicleByNumber: vi.fn((_garage: number, number: string) =>
      Promise.resolve({ customer_list: customers.filter(({ mobile_number }) => mobile_number!.endsWith(number)) }),
    ),
    createCustomer: vi.fn(
      ({ address, country_phone_code, display_name = '', ...rest }: Parameters<Saving['backend']['createCustomer']>[0]) => {
        const code = country_phone_code ?? undefined;
        customers.push({
          ...rest,
          display_name,
          country_phone_code: code,
          user_id: 70 + customers.length,
          customer_details: { customer_address: address },
        });
        return respond('createCustomer', customers.at(-1)!);
      },
    ),
    updateCustomerDetail: vi.fn(({ primary_email, primary_phone, display_name }: UpdateCustomerRequest, user_id: number) => {
      const stored = customers.find((customer) => customer.user_id === user_id)!;
      const changes = { email: primary_email, mobile_number: primary_phone, display_name };
      // Members that were not sent must not overwrite stored values with undefined.
      const sent = Object.entries(changes).filter(([, value]) => value !== undefined);
      return respond('updateCustomerDetail', Object.assign(stored, Object.fromEntries(sent)));
    }),
    getCusstomerVehicle: vi.fn((user_id: number) =>
      Promise.resolve({ content: vehicles.filter((vehicle) => vehicle.user_id === user_id) }),
    ),
    createCustomerVehicle: vi.fn((user_id: number, vehicle: object) => {
      vehicles.push({ ...vehicle, user_id, user_car_id: 90 + vehicles.length });
      return respond('createCustomerVehicle', vehicles.at(-1)!);
    }),
    updateUserVehicle: vi.fn((user_car_id: number, vehicle: object) =>
      respond(
        'updateUserVehicle',
        Object.assign(
          vehicles.find((userCar) => userCar.user_car_id === user_car_id)!,
          vehicle,
        ),
      ),
    ),
  };
  return { customers, vehicles, losing, calls };
}

let service: ReturnType<typeof backend>;
let entered: Registration;
const link = vi.fn<Saving['link']>();
const confirmNew = vi.fn(() => Promise.resolve(true));
const edit = (changes: Partial<Registration>) => (entered = { ...entered, ...changes });
/**
 * Counts the calls of all backend methods, including those that only read.
 */
const requests = () => Object.values(service.calls).reduce((count, { mock }) => count + mock.calls.length, 0);
const save = () =>
  saveRegistration({
    backend: service.calls as unknown as Saving['backend'],
    place,
    link,
    confirmNew,
    // Has to read `entered` on each call. Saving calls itself again after `keep` and relies on
    // seeing what was just kept.
    registration: () => entered,
    keep: edit,
  });

beforeEach(() => {
  service = backend();
  // The reset leaves `link` returning undefined, which counts as cancelling. `confirmNew` is only
  // cleared, so it keeps its default of agreeing.
  link.mockReset();
  confirmNew.mockClear();
  // The space at the end and the leading zero are deliberate: the stored customer is expected as
  // 'Ravi Kumar' with 919876543210.
  const customer = { ...newCustomer(place.country, 'Ravi Kumar '), mobile_number: '09876543210' };
  entered = { customer, vehicle: newVehicle('KA01AB1234') };
});

it('stores a new customer with the vehicle, and sends nothing if the user saves again', async () => {
  expect(await save()).toBe(true);
  expect(service.customers).toMatchObject([{ display_name: 'Ravi Kumar', mobile_number: '919876543210' }]);
  expect(service.vehicles).toMatchObject([{ reg_number: 'KA01AB1234', user_id: 70, garage_id: 3 }]);
  // Both the new customer and the new vehicle need confirmation, but they share one answer.
  expect(confirmNew).toHaveBeenCalledTimes(1);
  const count = requests();
  expect(await save()).toBe(true);
  expect(requests()).toBe(count);
});

it('finds customer and vehicle if they were stored but the response got lost, and adds later changes', async () => {
  // The first save loses the customer's response. The second finds that customer by number and
  // name, sends the email, and loses the vehicle's response. The third finds the vehicle by the
  // plate that was sent, not the one typed since, and then changes its plate to KA01AB1235.
  service.losing.add('createCustomer').add('createCustomerVehicle');
  await expect(save()).rejects.toBe(lost);
  edit({ customer: { ...entered.customer, email: 'ravi@example.in' } });
  await expect(save()).rejects.toBe(lost);
  edit({ vehicle: { ...entered.vehicle, reg_number: 'KA01AB1235' } });
  expect(await save()).toBe(true);
  expect(service.customers).toMatchObject([{ display_name: 'Ravi Kumar', email: 'ravi@example.in' }]);
  expect(service.vehicles).toMatchObject([{ reg_number: 'KA01AB1235' }]);
  // The user's own earlier request must not come back as a choice between existing customers.
  expect(link).not.toHaveBeenCalled();
});

it.each([
  [
    'name',
    { display_name: 'Ravi Corrected', email: 'r@x.in' },
    { display_name: 'Ravi Corrected', mobile_number: '919876543210', email: 'r@x.in' },
  ],
  ['number', { mobile_number: '9876543299' }, { display_name: 'Ravi Kumar', mobile_number: '919876543299' }],
])('corrects the %s of a customer after two lost responses', async (_what, typed, stored) => {
  // The second save finds the customer from the first one, either by the unchanged number or, if
  // the number was corrected, by searching for the number sent before. It then loses the response
  // to the update.
  service.losing.add('createCustomer').add('updateCustomerDetail');
  await expect(save()).rejects.toBe(lost);
  edit({ customer: { ...entered.customer, ...typed } });
  await expect(save()).rejects.toBe(lost);
  expect(await save()).toBe(true);
  // The array has exactly one element, so a duplicate customer would fail here too.
  expect(service.customers).toEqual([expect.objectContaining(stored)]);
  expect(link).not.toHaveBeenCalled();
});

it('treats another name and number as another customer, not as a correction after a lost response', async () => {
  service.losing.add('createCustomer');
  await expect(save()).rejects.toBe(lost);
  edit({ customer: { ...entered.customer, display_name: 'Usha', mobile_number: '9876543299' } });
  expect(await save()).toBe(true);
  expect(service.customers).toMatchObject([{ display_name: 'Ravi Kumar' }, { display_name: 'Usha' }]);

  // the corrected number may belong to an existing customer, even one with the same name
  service.losing.add('createCustomer');
  // Starts another new customer, whose response gets lost as well. The number is then corrected to
  // 9876543299, which already belongs to the Usha stored above. As that number has an owner, the
  // matching name isn't enough to treat it as a correction, and the user has to choose.
  edit({ storedCustomer: undefined, customer: { ...newCustomer(place.country, 'Usha'), mobile_number: '9876543288' } });
  await expect(save()).rejects.toBe(lost);
  edit({ customer: { ...entered.customer, mobile_number: '9876543299' } });
  expect(await save()).toBe(false);
  expect(link.mock.lastCall).toEqual([[service.customers[1]]]);
});

it('lets the user choose an existing customer with the same number, and adds the vehicle to them', async () => {
  service.customers.push({ user_id: 5, display_name: 'Asha', mobile_number: '919876543210', email: 'asha@example.in' });
  // `link` returns undefined here, so the save stops before the vehicle is stored.
  expect(await save()).toBe(false);
  expect(service.vehicles).toEqual([]);
  link.mockResolvedValue(service.customers[0]);
  expect(await save()).toBe(true);
  expect(service.customers).toEqual([{ user_id: 5, display_name: 'Asha', mobile_number: '919876543210', email: 'asha@example.in' }]);
  expect(service.vehicles).toMatchObject([{ user_id: 5 }]);
  expect(entered.customer.display_name).toBe('Asha');
});

it('adds a new customer only after confirmation, even if the number exists in another country', async () => {
  // The backend finds this number because the end matches, but 65 is not the phone code of the
  // garage's country. Asha is therefore not offered, and the customer counts as new.
  service.customers.push({ user_id: 5, display_name: 'Asha', mobile_number: '659876543210' });
  confirmNew.mockResolvedValueOnce(false);
  expect(await save()).toBe(false);
  expect(service.customers).toHaveLength(1);
  expect(await save()).toBe(true);
  expect(service.customers).toHaveLength(2);
  expect(link).not.toHaveBeenCalled();
});

it('asks once before it adds another vehicle with an existing plate to a linked customer', async () => {
  service.customers.push({ user_id: 5, display_name: 'Asha', mobile_number: '919876543210' });
  link.mockResolvedValue(service.customers[0]);
  // Choosing an existing customer needs no confirmation, so this refusal is for the vehicle. The
  // customer stays linked, and the second save asks only about the vehicle again: two questions
  // for two saves.
  confirmNew.mockResolvedValueOnce(false);
  expect(await save()).toBe(false);
  expect(service.vehicles).toEqual([]);
  expect(await save()).toBe(true);
  expect([service.vehicles.length, confirmNew.mock.calls.length]).toEqual([1, 2]);
});

it('uses the vehicle that the linked customer already has with this plate, and keeps its stored details', async () => {
  // The plate differs from the typed one only in its spaces and has to count as the same.
  const car = { user_car_id: 90, user_id: 5, reg_number: 'KA 01 AB 1234', vin_number: 'MA3GZPYVW82237113', rc_images: '/files/1.png' };
  service.vehicles.push(car);
  link.mockResolvedValue({ user_id: 5, display_name: 'Asha', mobile_number: '919876543210', customer_details: { user_cars: [car] } });
  service.customers.push({ user_id: 5, display_name: 'Asha', mobile_number: '919876543210' });
  // The empty `rc_images` stands for a field left blank. It must not erase the stored file, just
  // as the blank VIN must not erase the stored VIN.
  edit({ vehicle: { ...entered.vehicle, vehicle_color: 'Red', rc_images: '' } });
  expect(await save()).toBe(true);
  expect(service.vehicles).toEqual([{ ...car, reg_number: 'KA01AB1234', vehicle_color: 'Red' }]);
});

it('sends only changed members of a stored customer and vehicle', async () => {
  const car = { user_car_id: 90, user_id: 5, reg_number: 'KA1', purchase_date: '2024-03-04T18:30:00', rc_images: 'a.png' };
  service.vehicles.push(car);
  const customer = { user_id: 5, display_name: 'Asha', mobile_number: '919876543210', gst: '29ABCDE1234F1Z5' };
  service.customers.push(customer);
  // Both forms are made from the stored records, so converting values such as the purchase date
  // must not look like a change by the user.
  const forms = { customer: customerForm(customer, place.country), vehicle: vehicleForm(car, 'Asia/Kolkata') };
  entered = { ...forms, storedCustomer: customer, storedVehicle: car };
  await save();
  expect(service.calls.updateUserVehicle).not.toHaveBeenCalled();
  edit({ customer: { ...entered.customer, email: 'a@b.in' }, vehicle: { ...entered.vehicle, vehicle_color: 'Red', insurance_images: '' } });
  await save();
  // The strict comparison also fails for members that are present but undefined. The empty
  // `insurance_images` is missing from the vehicle request because the car had none before.
  expect(service.calls.updateCustomerDetail.mock.lastCall).toStrictEqual([{ primary_email: 'a@b.in', garage_id: 3 }, 5]);
  expect(service.calls.updateUserVehicle.mock.lastCall).toStrictEqual([90, { vehicle_color: 'Red' }]);
});
