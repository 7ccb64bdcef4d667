import { plateKey } from '#rules/vehicles/vehicle-rules';
import { list, one, page, unavailable, type Requests } from './engine/answers';
import { add, change, find, idList, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, holdsPlate, isPlate, lookingAt, plateFit, textFit, type Filter } from './engine/filters';
import { choose, search } from './engine/search';
import { kind, numbers, plain, read, text } from './engine/records';
import { languageOf } from './language';
import { qrBatches } from './qr-batches';
import { appointment } from './records/appointments';
import { part, service } from './records/catalogue';
import { contract } from './records/contracts';
import { customer, customerView } from './records/customers';
import { inspection } from './records/inspections';
import { order } from './records/orders';
import { brand, model, userCar, type Brand, type Model, type UserCar } from './records/vehicles';
import { reminder } from './reminders';

interface Fitment {
  brand_id?: number;
  model_id?: number;
}
/** Finds what is for all vehicles, or for a make or model asked for. A make alone stands for all its models. */
export function forVehicle<T extends { vehicles?: Fitment[] }>(key: 'brand_id' | 'model_id', isForAll: (one: T) => boolean): Filter<T> {
  return (ids, { store }) => {
    const asked = idList(ids);
    const makes = key === 'brand_id' ? asked : asked.map((id) => store.get(model, id)?.brand_id);
    // an item for a class of vehicles names its models alone, without their makes
    const makeOf = ({ brand_id, model_id = 0 }: Fitment) => brand_id ?? store.get(model, model_id)?.brand_id;
    const fits = (one: Fitment) => (one.model_id && key === 'model_id' ? asked.includes(one.model_id) : makes.includes(makeOf(one)));
    return (one) => isForAll(one) || !!one.vehicles?.some(fits);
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

/** The make that stands for all that no list has. */
const OTHER = 'Other';
const inTitleCase = (word = '') => word.charAt(0) + word.slice(1).toLowerCase();

/** Vehicles are called by their model's `display_name`, on papers too. */
function modelView(one: Model, call: Call) {
  const { store, query } = call;
  const { brand_name = '' } = store.get(brand, one.brand_id!) ?? {};
  const parts = [
    query['hide_brand'] !== 'true' && brand_name !== OTHER && brand_name,
    one.model_name,
    query['hide_fuel'] !== 'true' && languageOf(call).t(inTitleCase(one.fuel_type)),
  ];
  return { ...one, brand_name, car_class_id: one.vehicle_class_id, display_name: parts.filter(Boolean).join(' ') };
}

const byName = <T>(name: (one: T) => string | undefined, rows: T[]) => rows.sort((a, b) => (name(a) ?? '').localeCompare(name(b) ?? ''));
const isOther = ({ brand_name }: Brand) => Number(brand_name === OTHER);
/** The other makes stand behind those that people look for. */
const brands = (vehicle_type: string) => (call: Call) =>
  byName((one) => one.brand_name, call.store.all(brand, { vehicle_type })).sort((a, b) => isOther(a) - isOther(b));

const areAlike = (one: Model, other: Model) =>
  one.brand_id === other.brand_id && one.fuel_type === other.fuel_type && plain(one.model_name) === plain(other.model_name);

/** The models that everybody shares and the garage's own. One that it had made before everybody got it stands there once. */
function models(call: Call, match: Partial<Model>): Model[] {
  const found = call.store.all(model, match).filter(({ garage_id }) => !garage_id || call.garage_ids.includes(garage_id));
  const own = found.filter(({ garage_id }) => garage_id);
  const hasOwn = (one: Model) => own.some((mine) => mine.model_id < one.model_id && areAlike(mine, one));
  return byName(
    ({ model_name, fuel_type }) => [model_name, fuel_type].join(' '),
    found.filter((one) => one.garage_id || !hasOwn(one)),
  );
}

/** What fits one model fits the other too. */
function fitAlike(call: Call, source_id: number, { brand_id, model_id }: Model): void {
  const fits = ({ vehicles }: { vehicles?: Fitment[] }) => vehicles?.some((one) => one.model_id === source_id);
  for (const one of search(part)(call).filter(fits)) change(call, part, one, { vehicles: [...one.vehicles!, { brand_id, model_id }] });
  for (const one of search(service)(call).filter(fits))
    change(call, service, one, { vehicles: [...one.vehicles!, { brand_id, model_id }] });
}

function createModel(call: Call) {
  const { brand_id } = find(call, brand, call.params['brand_id']);
  const created = add(call, model, { ...model.read(call.body), brand_id });
  const { copy_from_model_id } = read(numbers('copy_from_model_id'), call.body);
  if (copy_from_model_id) fitAlike(call, copy_from_model_id, created);
  return [created, ...models(call, { brand_id }).filter(({ model_id }) => model_id !== created.model_id)].map((one) =>
    modelView(one, call),
  );
}

function searchEntry({ user_car_id, reg_number, display_name, user_id }: UserCar, { store }: Call) {
  const owner = store.get(customer, user_id!);
  return {
    user_car_id,
    reg_number,
    vehicle_display_name: display_name,
    user_id,
    user_display_name: owner?.display_name,
    user_phone: owner?.mobile_number,
  };
}

const carsOf = (call: Call) => call.store.all(userCar, { user_id: find(call, customer, call.params['id']).user_id });
const byPlateOrVin = search(userCar, { number: holdsPlate('reg_number', 'vin_number'), reg_number: isPlate('reg_number') });

const searchCars = search(userCar, {
  user_id: among('user_id'),
  search_param: lookingAt(['reg_number', 'vin_number', 'display_name'], (given) => {
    const [fitOf, nameFit] = [plateFit(given), textFit(given)];
    return ({ reg_number, vin_number, display_name }) => Math.max(fitOf(reg_number, vin_number), nameFit(display_name));
  }),
  reg_number: holdsPlate('reg_number'),
  vin_number: holdsPlate('vin_number'),
  customer_name: lookingAt(['user_id'], (given, { store }) => {
    const fitOf = textFit(given);
    return ({ user_id = 0 }) => fitOf(store.brief(customer, user_id)?.display_name);
  }),
});

const byNumbers = choose(userCar, 'vin_number');
function byVin(call: Call) {
  const vin = plateKey(call.params['vin']);
  const found = byNumbers(call, ({ vin_number }) => plateKey(vin_number) === vin);
  const user_vehicle_list = found.map((car) => {
    const owner = call.store.get(customer, car.user_id!);
    return { ...car, maker_name: call.store.get(brand, car.maker_id!)?.brand_name, customer: owner && customerView(owner, call) };
  });
  return { user_vehicle_list };
}

/** The new owner also takes over what belongs to the vehicle: its orders with what is due, visits, reminders, contracts and stickers. */
function changeOwner(call: Call) {
  const car = find(call, userCar, call.params['id']);
  const { user_id } = find(call, customer, call.query['to_customer_id']);
  const [vehicle_id, customer_id] = [car.user_car_id, user_id];
  for (const one of call.store.all(order, { user_car_id: vehicle_id })) change(call, order, one, { customer_id });
  for (const one of call.store.all(reminder, { vehicle_id })) change(call, reminder, one, { customer_id });
  for (const one of call.store.all(contract, { vehicle_id })) change(call, contract, one, { customer_id });
  // an order that is made of one of these is the new owner's, too
  for (const one of call.store.all(appointment, { vehicle_id })) change(call, appointment, one, { customer_id });
  for (const one of call.store.all(inspection, { vehicle_id })) change(call, inspection, one, { customer_id });
  for (const one of call.store.all(qrCode, { vehicle_id })) change(call, qrCode, one, { customer_id });
  change(call, userCar, car, { user_id });
}

const qrCode = kind('QR code', 'qr_code_id', { code: text, ...numbers('customer_id vehicle_id') });

/** Stickers stay on their vehicle for good. */
function attachCode(call: Call) {
  const { code, customer_id, vehicle_id } = qrCode.read(call.query);
  const { user_car_id } = find(call, userCar, vehicle_id);
  const [known] = call.store.all(qrCode, { code, garage_id: call.garage_ids[0] });
  if (known && known.vehicle_id !== user_car_id) throw new Refusal('This code belongs to another vehicle');
  if (!known) add(call, qrCode, { code, vehicle_id: user_car_id, customer_id: find(call, customer, customer_id).user_id });
}

/** The owner of the vehicle that bears the code, with this vehicle first. */
function customerOfCode(call: Call) {
  const [known] = search(qrCode, { code: among('code') })(call);
  const car = known && call.store.get(userCar, known.vehicle_id!);
  const owner = car && call.store.get(customer, car.user_id!);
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
    add(call, userCar, { ...userCar.read(call.body), user_id: find(call, customer, call.params['id']).user_id }),
  'PUT customer/customer/user_car/:id': (call) => change(call, userCar, find(call, userCar, call.params['id']), userCar.read(call.body)),
  'PUT customer/customer/user_car/:id/owner': changeOwner,
  'GET customer/customer/user_car/v3': page('user_vehicle_list', byPlateOrVin),
  'GET customer/customer/user_car/v2': page('user_vehicle_list', byPlateOrVin),
  'GET customer/customer/user_car': list(byPlateOrVin),
  'GET customer/customer/user_car/search': page('vehicle_response', searchCars, searchEntry),
  'GET customer/customer/vehicle/search': page('vehicle_response', searchCars, searchEntry),
  'GET user/vehicle/vin/:vin': byVin,

  'GET user/vehicle/brand/car/all': list(brands('CAR')),
  'GET user/vehicle/brand/bike/all': list(brands('BIKE')),
  'GET user/vehicle/brand/:id': one(brand),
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
    const own = find(call, model, call.params['id']);
    if (!own.garage_id) throw new Refusal('Only models of your own garage can be changed');
    return modelView(change(call, model, own, model.read(call.body)), call);
  },
  'POST oms/service/map_model': unavailable,

  'GET customer/qr_code': page('qr_codes', search(qrCode, { customer_id: among('customer_id') })),
  'POST customer/qr_code': attachCode,
  'GET customer/qr_code/customer': customerOfCode,
  ...qrBatches,
};
