import { beforeEach, expect, it, vi } from 'vitest';
import type { CustomerData, UpdateCustomerRequest } from '#backend/customers';
import type { UserCar } from '#backend/vehicles';
import { customerForm, newCustomer } from '#rules/customers/customer-form';
import { newVehicle, vehicleForm } from '#rules/vehicles/vehicle-form';
import type { Place, Registration } from './registration';
import { saveRegistration, type Saving } from './save-registration';

const place: Place = {
  country: { country_code: 'IN', country_name: 'India', phone_code: '91' },
  garage: { garage_id: 3, garage_name: 'Ours', time_zone: 'Asia/Kolkata' },
};
const lost = new Error('The answer got lost');

/** A backend that stores what it is sent and may lose its answer. */
function backend() {
  const customers: CustomerData[] = [];
  const vehicles: UserCar[] = [];
  const losing = new Set<string>();
  const answer = <T>(name: string, value: T) => (losing.delete(name) ? Promise.reject(lost) : Promise.resolve(value));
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
        return answer('createCustomer', customers.at(-1)!);
      },
    ),
    updateCustomerDetail: vi.fn(({ primary_email, primary_phone, display_name }: UpdateCustomerRequest, user_id: number) => {
      const one = customers.find((customer) => customer.user_id === user_id)!;
      const changes = { email: primary_email, mobile_number: primary_phone, display_name };
      const input = Object.entries(changes).filter(([, value]) => value !== undefined);
      return answer('updateCustomerDetail', Object.assign(one, Object.fromEntries(input)));
    }),
    getCusstomerVehicle: vi.fn((user_id: number) =>
      Promise.resolve({ content: vehicles.filter((vehicle) => vehicle.user_id === user_id) }),
    ),
    createCustomerVehicle: vi.fn((user_id: number, vehicle: object) => {
      vehicles.push({ ...vehicle, user_id, user_car_id: 90 + vehicles.length });
      return answer('createCustomerVehicle', vehicles.at(-1)!);
    }),
    updateUserVehicle: vi.fn((user_car_id: number, vehicle: object) =>
      answer(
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
let taken: Registration;
const link = vi.fn<Saving['link']>();
const mayAdd = vi.fn(() => Promise.resolve(true));
const edit = (changes: Partial<Registration>) => (taken = { ...taken, ...changes });
const requests = () => Object.values(service.calls).reduce((count, { mock }) => count + mock.calls.length, 0);
const save = () =>
  saveRegistration({ backend: service.calls as unknown as Saving['backend'], place, link, mayAdd, registration: () => taken, keep: edit });

beforeEach(() => {
  service = backend();
  link.mockReset();
  mayAdd.mockClear();
  const customer = { ...newCustomer(place.country, 'Ravi Kumar '), mobile_number: '09876543210' };
  taken = { customer, vehicle: newVehicle('KA01AB1234') };
});

it('stores a new customer with the vehicle, and nothing more at the next press', async () => {
  expect(await save()).toBe(true);
  expect(service.customers).toMatchObject([{ display_name: 'Ravi Kumar', mobile_number: '919876543210' }]);
  expect(service.vehicles).toMatchObject([{ reg_number: 'KA01AB1234', user_id: 70, garage_id: 3 }]);
  expect(mayAdd).toHaveBeenCalledTimes(1);
  const requested = requests();
  expect(await save()).toBe(true);
  expect(requests()).toBe(requested);
});

it('finds what was stored though its answer got lost, and adds what was edited since', async () => {
  service.losing.add('createCustomer').add('createCustomerVehicle');
  await expect(save()).rejects.toBe(lost);
  edit({ customer: { ...taken.customer, email: 'ravi@example.in' } });
  await expect(save()).rejects.toBe(lost);
  edit({ vehicle: { ...taken.vehicle, reg_number: 'KA01AB1235' } });
  expect(await save()).toBe(true);
  expect(service.customers).toMatchObject([{ display_name: 'Ravi Kumar', email: 'ravi@example.in' }]);
  expect(service.vehicles).toMatchObject([{ reg_number: 'KA01AB1235' }]);
  expect(link).not.toHaveBeenCalled();
});

it.each([
  [
    'name',
    { display_name: 'Ravi Corrected', email: 'r@x.in' },
    { display_name: 'Ravi Corrected', mobile_number: '919876543210', email: 'r@x.in' },
  ],
  ['number', { mobile_number: '9876543299' }, { display_name: 'Ravi Kumar', mobile_number: '919876543299' }],
])('puts the %s of a customer right whose answer got lost, also when the next one does', async (_what, typed, stored) => {
  service.losing.add('createCustomer').add('updateCustomerDetail');
  await expect(save()).rejects.toBe(lost);
  edit({ customer: { ...taken.customer, ...typed } });
  await expect(save()).rejects.toBe(lost);
  expect(await save()).toBe(true);
  expect(service.customers).toEqual([expect.objectContaining(stored)]);
  expect(link).not.toHaveBeenCalled();
});

it('takes somebody else for no correction of whose answer got lost', async () => {
  service.losing.add('createCustomer');
  await expect(save()).rejects.toBe(lost);
  edit({ customer: { ...taken.customer, display_name: 'Usha', mobile_number: '9876543299' } });
  expect(await save()).toBe(true);
  expect(service.customers).toMatchObject([{ display_name: 'Ravi Kumar' }, { display_name: 'Usha' }]);

  // the corrected number may be a known customer's, even of the same name
  service.losing.add('createCustomer');
  edit({ storedCustomer: undefined, customer: { ...newCustomer(place.country, 'Usha'), mobile_number: '9876543288' } });
  await expect(save()).rejects.toBe(lost);
  edit({ customer: { ...taken.customer, mobile_number: '9876543299' } });
  expect(await save()).toBe(false);
  expect(link.mock.lastCall).toEqual([[service.customers[1]]]);
});

it('asks whose number it is, and hangs the vehicle on that customer as stored', async () => {
  service.customers.push({ user_id: 5, display_name: 'Asha', mobile_number: '919876543210', email: 'asha@example.in' });
  expect(await save()).toBe(false);
  expect(service.vehicles).toEqual([]);
  link.mockResolvedValue(service.customers[0]);
  expect(await save()).toBe(true);
  expect(service.customers).toEqual([{ user_id: 5, display_name: 'Asha', mobile_number: '919876543210', email: 'asha@example.in' }]);
  expect(service.vehicles).toMatchObject([{ user_id: 5 }]);
  expect(taken.customer.display_name).toBe('Asha');
});

it('adds somebody new only when that is wanted, also with a number that another country has too', async () => {
  service.customers.push({ user_id: 5, display_name: 'Asha', mobile_number: '659876543210' });
  mayAdd.mockResolvedValueOnce(false);
  expect(await save()).toBe(false);
  expect(service.customers).toHaveLength(1);
  expect(await save()).toBe(true);
  expect(service.customers).toHaveLength(2);
  expect(link).not.toHaveBeenCalled();
});

it('asks once whether a linked customer comes with another vehicle of a known plate', async () => {
  service.customers.push({ user_id: 5, display_name: 'Asha', mobile_number: '919876543210' });
  link.mockResolvedValue(service.customers[0]);
  mayAdd.mockResolvedValueOnce(false);
  expect(await save()).toBe(false);
  expect(service.vehicles).toEqual([]);
  expect(await save()).toBe(true);
  expect([service.vehicles.length, mayAdd.mock.calls.length]).toEqual([1, 2]);
});

it('takes the vehicle that the linked customer has under this plate, with all that is known of it', async () => {
  const car = { user_car_id: 90, user_id: 5, reg_number: 'KA 01 AB 1234', vin_number: 'MA3GZPYVW82237113', rc_images: '/files/1.png' };
  service.vehicles.push(car);
  link.mockResolvedValue({ user_id: 5, display_name: 'Asha', mobile_number: '919876543210', customer_details: { user_cars: [car] } });
  service.customers.push({ user_id: 5, display_name: 'Asha', mobile_number: '919876543210' });
  edit({ vehicle: { ...taken.vehicle, vehicle_color: 'Red', rc_images: '' } });
  expect(await save()).toBe(true);
  expect(service.vehicles).toEqual([{ ...car, reg_number: 'KA01AB1234', vehicle_color: 'Red' }]);
});

it('sends of a known customer and vehicle only what was typed', async () => {
  const car = { user_car_id: 90, user_id: 5, reg_number: 'KA1', purchase_date: '2024-03-04T18:30:00', rc_images: 'a.png' };
  service.vehicles.push(car);
  const customer = { user_id: 5, display_name: 'Asha', mobile_number: '919876543210', gst: '29ABCDE1234F1Z5' };
  service.customers.push(customer);
  const forms = { customer: customerForm(customer, place.country), vehicle: vehicleForm(car, 'Asia/Kolkata') };
  taken = { ...forms, storedCustomer: customer, storedVehicle: car };
  await save();
  expect(service.calls.updateUserVehicle).not.toHaveBeenCalled();
  edit({ customer: { ...taken.customer, email: 'a@b.in' }, vehicle: { ...taken.vehicle, vehicle_color: 'Red', insurance_images: '' } });
  await save();
  expect(service.calls.updateCustomerDetail.mock.lastCall).toStrictEqual([{ primary_email: 'a@b.in', garage_id: 3 }, 5]);
  expect(service.calls.updateUserVehicle.mock.lastCall).toStrictEqual([90, { vehicle_color: 'Red' }]);
});
