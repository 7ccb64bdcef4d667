import { plateKey } from '#rules/vehicles/vehicle-rules';
import { list, byId, page, unavailable, type Requests } from './engine/answers';
import { add, change, find, idList, type Call } from './engine/call';
import { Refusal, UntranslatedRefusal } from './engine/errors';
import { among, containsPlate, isPlate, lookingAt, matchPlate, matchText, type Filter } from './engine/filters';
import { findBy, search } from './engine/search';
import { defineRecord, numbers, plain, read, text } from './engine/records';
import { languageOf } from './language';
import { qrBatches } from './qr-batches';
import { Appointment } from './records/appointments';
import { Part, Service } from './records/catalogue';
import { Contract } from './records/contracts';
import { Customer, customerView } from './records/customers';
import { Inspection } from './records/inspections';
import { Order } from './records/orders';
import { Brand, Model, UserCar } from './records/vehicles';
import { Reminder } from './reminders';

interface Fitment {
  brand_id?: number;
  model_id?: number;
}
/** Finds items that fit all vehicles, or the requested makes or models. An item with a make but no model fits all its models. */
export function forVehicle<T extends { vehicles?: Fitment[] }>(key: 'brand_id' | 'model_id', isForAll: (item: T) => boolean): Filter<T> {
  return (ids, { store }) => {
    const requested = idList(ids);
    const makes = key === 'brand_id' ? requested : requested.map((id) => store.get(Model, id)?.brand_id);
    // items for a class of vehicles contain only models, not their makes
    const makeOf = ({ brand_id, model_id = 0 }: Fitment) => brand_id ?? store.get(Model, model_id)?.brand_id;
    const matches = (fitment: Fitment) =>
      fitment.model_id && key === 'model_id' ? requested.includes(fitment.model_id) : makes.includes(makeOf(fitment));
    return (item) => isForAll(item) || !!item.vehicles?.some(matches);
  };
}

const CLASSES: Record<string, string[]> = {
  CAR: ['Hatchback', 'Sedan', 'SUV', 'Van', 'Luxury'],
  BIKE: ['Scooter', 'Commuter', 'Sports', 'Cruiser'],
};
export const vehicleClasses = (vehicle_type = '') =>
  Object.entries(CLASSES).flatMap(([type, names], group) =>
    type === vehicle_type ? names.map((car_class_category, index) => ({ car_class_id: group * 10 + index + 1, car_class_category })) : [],
  );
const classes = ({ query }: Call) => vehicleClasses(query['vehicleType']);

/** The make for all vehicles that aren't in the list. */
const OTHER = 'Other';
const inTitleCase = (word = '') => word.charAt(0) + word.slice(1).toLowerCase();

/** Adds the `display_name`, which vehicles are called by, also on documents. */
function modelView(model: Model, call: Call) {
  const { store, query } = call;
  const { brand_name = '' } = store.get(Brand, model.brand_id!) ?? {};
  const parts = [
    query['hide_brand'] !== 'true' && brand_name !== OTHER && brand_name,
    model.model_name,
    query['hide_fuel'] !== 'true' && languageOf(call).t(inTitleCase(model.fuel_type)),
  ];
  return { ...model, brand_name, car_class_id: model.vehicle_class_id, display_name: parts.filter(Boolean).join(' ') };
}

const byName = <T>(name: (row: T) => string | undefined, rows: T[]) => rows.sort((a, b) => (name(a) ?? '').localeCompare(name(b) ?? ''));
const isOther = ({ brand_name }: Brand) => Number(brand_name === OTHER);
/** The makes by name, with "Other" at the end. */
const brands = (vehicle_type: string) => (call: Call) =>
  byName((item) => item.brand_name, call.store.all(Brand, { vehicle_type })).sort((a, b) => isOther(a) - isOther(b));

const areAlike = (model: Model, other: Model) =>
  model.brand_id === other.brand_id && model.fuel_type === other.fuel_type && plain(model.model_name) === plain(other.model_name);

/**
 * The shared models and the garage's own. If the garage had created a model before it was added to the shared list, only its own is
 * included.
 */
function models(call: Call, match: Partial<Model>): Model[] {
  const found = call.store.all(Model, match).filter(({ garage_id }) => !garage_id || call.garage_ids.includes(garage_id));
  const own = found.filter(({ garage_id }) => garage_id);
  const hasOwn = (model: Model) => own.some((mine) => mine.model_id < model.model_id && areAlike(mine, model));
  return byName(
    ({ model_name, fuel_type }) => [model_name, fuel_type].join(' '),
    found.filter((item) => item.garage_id || !hasOwn(item)),
  );
}

/** Makes all parts and services that fit the source model fit the new one, too. */
function copyFitment(call: Call, source_id: number, { brand_id, model_id }: Model): void {
  const matches = ({ vehicles }: { vehicles?: Fitment[] }) => vehicles?.some((vehicle) => vehicle.model_id === source_id);
  for (const part of search(Part)(call).filter(matches))
    change(call, Part, part, { vehicles: [...part.vehicles!, { brand_id, model_id }] });
  for (const service of search(Service)(call).filter(matches))
    change(call, Service, service, { vehicles: [...service.vehicles!, { brand_id, model_id }] });
}

function createModel(call: Call) {
  const { brand_id } = find(call, Brand, call.params['brand_id']);
  const created = add(call, Model, { ...Model.read(call.body), brand_id });
  const { copy_from_model_id } = read(numbers('copy_from_model_id'), call.body);
  if (copy_from_model_id) copyFitment(call, copy_from_model_id, created);
  return [created, ...models(call, { brand_id }).filter(({ model_id }) => model_id !== created.model_id)].map((item) =>
    modelView(item, call),
  );
}

function searchEntry({ user_car_id, reg_number, display_name, user_id }: UserCar, { store }: Call) {
  const owner = store.get(Customer, user_id!);
  return {
    user_car_id,
    reg_number,
    vehicle_display_name: display_name,
    user_id,
    user_display_name: owner?.display_name,
    user_phone: owner?.mobile_number,
  };
}

const carsOf = (call: Call) => call.store.all(UserCar, { user_id: find(call, Customer, call.params['id']).user_id });
const byPlateOrVin = search(UserCar, { number: containsPlate('reg_number', 'vin_number'), reg_number: isPlate('reg_number') });

const searchCars = search(UserCar, {
  user_id: among('user_id'),
  search_param: lookingAt(['reg_number', 'vin_number', 'display_name'], (input) => {
    const [plateScoreOf, nameScoreOf] = [matchPlate(input), matchText(input)];
    return ({ reg_number, vin_number, display_name }) => Math.max(plateScoreOf(reg_number, vin_number), nameScoreOf(display_name));
  }),
  reg_number: containsPlate('reg_number'),
  vin_number: containsPlate('vin_number'),
  customer_name: lookingAt(['user_id'], (input, { store }) => {
    const scoreOf = matchText(input);
    return ({ user_id = 0 }) => scoreOf(store.indexEntry(Customer, user_id)?.display_name);
  }),
});

const findByVin = findBy(UserCar, 'vin_number');
function byVin(call: Call) {
  const vin = plateKey(call.params['vin']);
  const found = findByVin(call, ({ vin_number }) => plateKey(vin_number) === vin);
  const user_vehicle_list = found.map((car) => {
    const owner = call.store.get(Customer, car.user_id!);
    return { ...car, maker_name: call.store.get(Brand, car.maker_id!)?.brand_name, customer: owner && customerView(owner, call) };
  });
  return { user_vehicle_list };
}

/** Transfers a vehicle to another customer with its orders and their dues, appointments, inspections, reminders, contracts and stickers. */
function changeOwner(call: Call) {
  const car = find(call, UserCar, call.params['id']);
  const { user_id } = find(call, Customer, call.query['to_customer_id']);
  const [vehicle_id, customer_id] = [car.user_car_id, user_id];
  for (const order of call.store.all(Order, { user_car_id: vehicle_id })) change(call, Order, order, { customer_id });
  for (const reminder of call.store.all(Reminder, { vehicle_id })) change(call, Reminder, reminder, { customer_id });
  for (const contract of call.store.all(Contract, { vehicle_id })) change(call, Contract, contract, { customer_id });
  // because orders that are created from them belong to the new owner, too
  for (const appointment of call.store.all(Appointment, { vehicle_id })) change(call, Appointment, appointment, { customer_id });
  for (const inspection of call.store.all(Inspection, { vehicle_id })) change(call, Inspection, inspection, { customer_id });
  for (const qrCode of call.store.all(QrCode, { vehicle_id })) change(call, QrCode, qrCode, { customer_id });
  change(call, UserCar, car, { user_id });
}

const QrCode = defineRecord('QR code', 'qr_code_id', { code: text, ...numbers('customer_id vehicle_id') });

/** Attaches a QR code to a vehicle. It can't be moved to another vehicle. */
function attachCode(call: Call) {
  const { code, customer_id, vehicle_id } = QrCode.read(call.query);
  const { user_car_id } = find(call, UserCar, vehicle_id);
  const [existing] = call.store.all(QrCode, { code, garage_id: call.garage_ids[0] });
  if (existing && existing.vehicle_id !== user_car_id) throw new Refusal('This code belongs to another vehicle');
  if (!existing) add(call, QrCode, { code, vehicle_id: user_car_id, customer_id: find(call, Customer, customer_id).user_id });
}

/** The owner of the vehicle with this QR code. That vehicle comes first in the list. */
function customerOfCode(call: Call) {
  const [existing] = search(QrCode, { code: among('code') })(call);
  const car = existing && call.store.get(UserCar, existing.vehicle_id!);
  const owner = car && call.store.get(Customer, car.user_id!);
  if (!owner) return {};
  const view = customerView(owner, call);
  const { user_cars, ...details } = view.customer_details;
  return {
    ...view,
    customer_details: { ...details, user_cars: [car, ...user_cars.filter(({ user_car_id }) => user_car_id !== car.user_car_id)] },
  };
}

export const vehicles: Requests = {
  'GET customer/customer/:id/user_car': list(carsOf),
  'GET customer/customer/:id/user_car/v2': page('content', carsOf),
  'POST customer/customer/:id/user_car': (call) =>
    add(call, UserCar, { ...UserCar.read(call.body), user_id: find(call, Customer, call.params['id']).user_id }),
  'PUT customer/customer/user_car/:id': (call) => change(call, UserCar, find(call, UserCar, call.params['id']), UserCar.read(call.body)),
  'PUT customer/customer/user_car/:id/owner': changeOwner,
  'GET customer/customer/user_car/v3': page('user_vehicle_list', byPlateOrVin),
  'GET customer/customer/user_car/v2': page('user_vehicle_list', byPlateOrVin),
  'GET customer/customer/user_car': list(byPlateOrVin),
  'GET customer/customer/user_car/search': page('vehicle_response', searchCars, searchEntry),
  'GET customer/customer/vehicle/search': page('vehicle_response', searchCars, searchEntry),
  'GET user/vehicle/vin/:vin': byVin,

  'GET user/vehicle/brand/car/all': list(brands('CAR')),
  'GET user/vehicle/brand/bike/all': list(brands('BIKE')),
  'GET user/vehicle/brand/:id': byId(Brand),
  'GET user/vehicle/brand/:id/model': list((call) => models(call, { brand_id: Number(call.params['id']) }), modelView),
  'GET user/vehicle/brand/model': list(
    (call) => idList(call.query['brand_ids']).flatMap((brand_id) => models(call, { brand_id })),
    modelView,
  ),
  'GET user/vehicle/model/car/all': list((call) => models(call, { vehicle_type: 'CAR' }), modelView),
  'GET user/vehicle/model/bike/all': list((call) => models(call, { vehicle_type: 'BIKE' }), modelView),
  'GET user/vehicle/class/all': classes,
  'GET user/vehicle/class/model': list(
    (call) => classes(call),
    ({ car_class_id, ...rest }, call) => ({
      car_class_id,
      ...rest,
      model_ids: models(call, { vehicle_class_id: car_class_id }).map(({ model_id }) => model_id),
    }),
  ),
  'POST admin/vehicle/model/:brand_id': createModel,
  'PUT admin/vehicle/model/:id': (call) => {
    const model = find(call, Model, call.params['id']);
    if (!model.garage_id) throw new UntranslatedRefusal('Only models of your own garage can be changed');
    return modelView(change(call, Model, model, Model.read(call.body)), call);
  },
  'POST oms/service/map_model': unavailable,

  'GET customer/qr_code': page('qr_codes', search(QrCode, { customer_id: among('customer_id') })),
  'POST customer/qr_code': attachCode,
  'GET customer/qr_code/customer': customerOfCode,
  ...qrBatches,
};
