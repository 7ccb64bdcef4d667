import { expect, it, vi } from 'vitest';
import { ReportedError } from '#core/backend/busy';
import type { Appointment } from '#backend/appointments';
import type { ServicePackage } from '#backend/packages';
import { toGarageProperties } from '#backend/garage-properties';
import type { PartLineItem, ServiceLineItem } from '#rules/orders/cart';
import { newRegistration, type GarageContext, storedRegistration } from '#rules/registration/registration';
import {
  appointmentRequest,
  type Booking,
  bookingFor,
  newBooking,
  saveAppointment,
  followSearch,
  searchedPlate,
  searchedRegistration,
} from './booking';
import { bookingError } from './booking-errors';

const garage = { garage_id: 3, garage_name: 'Ours', time_zone: 'Asia/Kolkata' };
const india: GarageContext = { garage, country: { country_code: 'IN', country_name: 'India', phone_code: '91' } };
const saudi: GarageContext = { garage, country: { country_code: 'SA', country_name: 'Saudi Arabia', phone_code: '966' } };

const wash: ServiceLineItem = { service: { service_id: 4, service_display_name: 'Wash' }, quantity: 1, discount: 0 };
const filter: PartLineItem = { part: { part_id: 8, part_display_name: 'Filter' }, quantity: 3, discount: 0 };
const yearly = { service_package_id: 6 } as ServicePackage;
const moment = { scheduled_date: '2024-05-10T10:30:00', time_slot_id: 7 };
const asha = storedRegistration({ user_car_id: 9, user_id: 5, reg_number: 'KA1' }, { user_id: 5, display_name: 'Asha' }, india);

it('sends the ids of a stored customer, and leaves out what isn’t chosen', () => {
  expect(appointmentRequest(newBooking(asha), moment, undefined, 3)).toEqual({
    garage_id: 3,
    customer_id: 5,
    vehicle_id: 9,
    ...moment,
    package_ids: [],
    other_parts_json: [],
    tag_ids: [],
    pick_up_and_drop_provided: false,
  });
  const chosen: Partial<Booking> = {
    services: [wash],
    parts: [filter],
    packages: [yearly],
    comment: 'Noise',
    pickup: true,
    assignee: { user_id: 2, display_name: 'Imran' },
    tags: [{ tag_id: 1, tag_name: 'VIP', tag_color: 'red' }],
  };
  const code = { discount_code_id: 11, discount_code: 'WASH10' };
  expect(appointmentRequest({ ...newBooking(asha), ...chosen }, moment, code, 3)).toMatchObject({
    package_ids: [6],
    other_service_ids: [4],
    other_parts_json: [{ id: 8, quantity: 1 }],
    tag_ids: [1],
    ...code,
    assign_to: 2,
    assign_to_name: 'Imran',
    comment: 'Noise',
    pick_up_and_drop_provided: true,
  });
});

it('keeps the booking when the vehicle changes, except for services and packages', () => {
  const previous = { ...newBooking(asha), services: [wash], packages: [yearly], parts: [filter], comment: 'Noise', sentFor: 'then' };
  const next = bookingFor(newRegistration({ plate: 'KA2' }, india), previous);
  expect(next).toMatchObject({ services: [], packages: [], parts: [filter], comment: 'Noise' });
  expect([next.storedCustomer, next.storedVehicle, next.sentFor]).toEqual([undefined, undefined, undefined]);
});

it.each([
  ['ka 01', 'KA01', true],
  ['ka-03–EJ-9661', 'KA03EJ9661', true],
  ['KA01AB123456789', 'KA01AB123456789', true],
  ['KA01AB1234567890', 'KA01AB12345678', false],
])('reads "%s" as the plate %s and searches for it: %s', (typed, plate, isSearched) => {
  expect(searchedPlate(typed)).toEqual({ plate, isSearched });
});

const EMPTY = 'Fields marked mandatory (*) cannot be empty';
const MOBILE = 'Please enter a valid 9 digit mobile number (e.g., 5xxxxxxxx)';
const PHONE = 'Please enter a valid mobile number';
const PLATE = 'Please enter a valid plate number (e.g., AAA1111)';

it.each<[string, string | undefined, GarageContext, string, (booking: Booking) => Partial<Booking>]>([
  ['nothing missing', undefined, india, '', () => ({})],
  ['no name', EMPTY, india, '', ({ customer }) => ({ customer: { ...customer, display_name: ' ' } })],
  ['no model', EMPTY, india, '', ({ vehicle }) => ({ vehicle: { ...vehicle, display_name: null } })],
  ['no day', EMPTY, india, '', () => ({ time: { date: '', hour: '12' } })],
  ['a past day', 'This day is in the past', india, '', () => ({ time: { date: '2024-05-08', hour: '12' } })],
  ['only the 5 that Saudi numbers begin with', EMPTY, saudi, '', ({ customer }) => ({ customer: { ...customer, mobile_number: '5' } })],
  [
    'a business with a short number',
    MOBILE,
    saudi,
    '',
    ({ customer }) => ({ customer: { ...customer, mobile_number: '51', isBusiness: true } }),
  ],
  ['a person with a short number', undefined, saudi, '', ({ customer }) => ({ customer: { ...customer, mobile_number: '51' } })],
  [
    'an invalid plate, if the garage validates plates',
    PLATE,
    saudi,
    'isValidateRegistrationNumber',
    ({ vehicle }) => ({ vehicle: { ...vehicle, reg_number: 'AB1234' } }),
  ],
  [
    'an invalid plate, if the garage doesn’t validate plates',
    undefined,
    saudi,
    '',
    ({ vehicle }) => ({ vehicle: { ...vehicle, reg_number: 'AB1234' } }),
  ],
  ['a letter in the number', PHONE, india, '', ({ customer }) => ({ customer: { ...customer, mobile_number: '987a6' } })],
  [
    'an incomplete email address',
    'Please enter a valid email',
    india,
    '',
    ({ customer }) => ({ customer: { ...customer, email: 'ravi@' } }),
  ],
  ['no email address, if the garage requires one', 'Enter email', india, 'customerEmailRequired', () => ({ services: [] })],
  ['only parts', 'Please select at least one service/package', india, '', () => ({ services: [], parts: [filter] })],
  ['only a package', undefined, india, '', () => ({ services: [], packages: [yearly] })],
])('checks the booking of a new customer with %s', (_, message, place, requiredSetting, change) => {
  const { customer, vehicle } = newRegistration({ plate: 'ABC1234' }, place);
  const booking: Booking = {
    ...newBooking({
      customer: { ...customer, display_name: 'Noor', mobile_number: '512345678' },
      vehicle: { ...vehicle, maker_id: 1, display_name: 'Camry' },
    }),
    services: [wash],
    time: { date: '2024-05-10', hour: '09' },
  };
  const switches = toGarageProperties(requiredSetting ? [{ garage_id: 3, property_name: requiredSetting, property_value: 'true' }] : []);
  expect(bookingError({ ...booking, ...change(booking) }, { place, today: '2024-05-09', switches, moment })?.message).toBe(message);
});

it('checks the slot last, also for a stored customer', () => {
  const booking = { ...newBooking(asha), time: { date: '2024-05-10', hour: '12' } };
  const context = { place: india, today: '2024-05-10', switches: toGarageProperties([]), moment: undefined };
  expect(bookingError(booking, context)?.message).toBe('Please select at least one service/package');
  const filled = { ...booking, services: [wash] };
  expect(bookingError(filled, context)).toMatchObject({ message: 'Please select time slot', field: 'time' });
  expect(bookingError(filled, { ...context, moment, isOver: true })?.message).toBe('This time is in the past');
  expect(bookingError(filled, { ...context, moment, codeRefusal: 'weekday' })).toMatchObject({
    message: 'This code does not apply on this day',
    step: 'visit',
    field: 'code',
  });
});

it('updates the new customer when the search text is corrected, but keeps what the user has edited', () => {
  const plate = { by: 'reg_number', text: 'KA 01' } as const;
  const first = searchedRegistration(plate, india);
  const typed = {
    customer: { ...first.customer, display_name: 'Ravi', mobile_number: '98' },
    vehicle: { ...first.vehicle, maker_id: 1 },
  };
  const corrected = { ...typed, ...followSearch(typed, plate, { by: 'reg_number', text: 'KA 02' }, india) };
  expect(corrected).toEqual({ ...typed, vehicle: { ...typed.vehicle, reg_number: 'KA02' } });

  const names = { by: 'customer_name', text: '' } as const;
  const byName = { ...first, ...followSearch(first, plate, names, india) };
  const withName = { ...byName, ...followSearch(byName, names, { ...names, text: 'noor' }, india) };
  expect([withName.customer.display_name, withName.vehicle.reg_number]).toEqual(['Noor', 'KA01']);
  expect(followSearch(withName, { ...names, text: 'noor' }, { ...names, text: '98450 11223' }, india).customer).toMatchObject({
    display_name: '',
    mobile_number: '9845011223',
  });
});

it.each([
  ['a lost response, and updates the appointment that was stored', new Error('The response got lost'), [1, 1]],
  ['a refusal, and doesn’t change an existing appointment at the same time', new ReportedError('Closed', 400), [2, 0]],
])('tries again after %s', async (_, failure, [created, updated]) => {
  const existing: Appointment = {
    ...appointmentRequest(newBooking(asha), moment, undefined, 3),
    scheduled_date: '2024-05-10T05:00:00',
    appointment_id: 20,
    appointment_status: 'SCHEDULED',
  };
  const backend = {
    getAppointments: () => Promise.resolve({ appointments: [existing], number: 0, last: true, total_pages: 1, total_elements: 1 }),
    createAppointment: vi.fn(() => Promise.resolve(existing)).mockRejectedValueOnce(failure),
    updateAppointment: vi.fn(() => Promise.resolve(existing)),
  };
  let booking = newBooking(asha);
  const save = (comment: string) =>
    saveAppointment({
      backend,
      zone: garage.time_zone,
      booking,
      keep: (changes) => (booking = { ...booking, ...changes }),
      request: appointmentRequest({ ...booking, comment }, moment, undefined, 3),
    });
  await expect(save('Noise')).rejects.toBe(failure);
  await save('');
  expect([backend.createAppointment.mock.calls.length, backend.updateAppointment.mock.calls.length]).toEqual([created, updated]);
  if (updated) expect(backend.updateAppointment).toHaveBeenCalledWith({ comment: '' }, 20, true);
});
