/*
 * Turns the compact text tables of the sample data into records that orders can choose from. The
 * makes and models are added once for the whole store, then addMasters runs for each garage and
 * reads them back to create parts, stock and services. The tax categories must be in the store
 * before that, or parts and services get no tax. Tables are numbered from top to bottom but stored
 * from bottom to top.
 */
import { round } from '#rules/money/rounding';
import { Category } from '../catalogue';
import { add, type Call } from '../engine/call';
import type { Store } from '../engine/store';
import { TaxCategory, taxView } from '../lists';
import { addMakes, listedModels, readModels } from '../makes';
import { Manufacturer, Part, Service } from '../records/catalogue';
import { Brand, Model, type UserCar } from '../records/vehicles';
import { move, StockEntry } from '../stock-entries';
import { pricesIn } from './garages';
import { JOBS } from './jobs';
import { FITTED_PARTS, FITTED_SERVICES, MAKES, MANUFACTURERS, PARTS, SERVICES } from './lists';
import { findItems } from './find-items';
import type { Random } from './random';
import type { Size } from './sizes';

export interface Masters {
  parts: Part[];
  services: Service[];
  /**
   * Views of the tax categories, not the stored records.
   */
  taxes: ReturnType<typeof taxView>[];
}

/** What new orders and appointments choose from. */
export interface Choice extends Masters {
  vehicles: UserCar[];
}

/** Adds the makes and models of the sample vehicles. Those that the sample garages don't need are added at the end. */
export function addSampleMakes(store: Store): void {
  // All four values are compared, since none is enough alone: Honda makes cars and bikes, and the
  // Creta comes with diesel and petrol. A model in MAKES without an equal in listedModels would
  // come out as undefined, so both lists must agree.
  const listed = (type: string, make: string, { model_name, fuel_type }: ReturnType<typeof readModels>[number]) =>
    listedModels.find(
      (listedModel) =>
        listedModel.vehicle_type === type &&
        listedModel.brand_name === make &&
        listedModel.model_name === model_name &&
        listedModel.fuel_type === fuel_type,
    )!;
  const sampleModels = Object.entries(MAKES).flatMap(([type, makes]) =>
    Object.entries(makes).flatMap(([make, models]) => readModels(models).map((model) => listed(type, make, model))),
  );
  addMakes(store, sampleModels);
}

/** Returns a function that finds the category of a path such as "Brakes > Small parts". Missing categories are added. */
function createCategoryFinder(call: Call, type: 'PART' | 'SERVICE') {
  const ids = new Map<string, number>();
  // Opens the parent first, so that its id is known when the category itself is added. The empty
  // path ends the recursion and leaves a top category without a parent.
  const open = (path: string[]): number | undefined => {
    if (!path.length) return undefined;
    const parent_id = open(path.slice(0, -1));
    // The key is the whole path, so categories of the same name under different parents stay
    // apart.
    const key = path.join();
    const existing = ids.get(key);
    if (existing) return existing;
    const { component_category_id } = add(call, Category, { component_category_name: path.at(-1), parent_id, type, active: true });
    ids.set(key, component_category_id);
    return component_category_id;
  };
  // Returns the name of the last category, not its id, because parts and services refer to their
  // category by name: "Brakes > Small parts" gives "Small parts".
  return (path: string) => {
    open(path.split(' > '));
    return path.split(' > ').at(-1)!;
  };
}

interface Entry {
  path: string;
  name: string;
  /**
   * The unit of a part, or the hours of a service.
   */
  measure: string;
  price: number;
}
const entriesOf = (table: Record<string, string>): Entry[] =>
  Object.entries(table).flatMap(([path, entries]) =>
    entries.split(', ').map((entry) => {
      // The last two words are the measure and the price, and everything before them is the name:
      // "Tyre 185/65 R15 Piece 5200" gives "Tyre 185/65 R15", "Piece" and 5200. An entry of
      // another form throws here. Names can't contain a comma and a space, which separate the
      // entries.
      const [, name = '', measure = '', price] = /^(.*) (\S+) (\d+)$/.exec(entry)!;
      return { path, name, measure, price: Number(price) };
    }),
  );

/** Some parts fit every vehicle, the others fit one model. Everyday parts are added last, because lists begin with the newest. */
function addParts(call: Call, random: Random, models: Model[]): Part[] {
  const taxes = call.store.all(TaxCategory, { garage_id: call.garage_ids[0] }).reverse();
  const price = pricesIn(call);
  const manufacturers = Object.entries(MANUFACTURERS).map(([manufacturer_name, makes]) => {
    const { manufacturer_id } = add(call, Manufacturer, { manufacturer_name, active: true });
    return { manufacturer_id, makes };
  });
  const categoryOf = createCategoryFinder(call, 'PART');
  // Numbers run on from the everyday parts to the fitted ones, so no two parts share one. They
  // follow the order of the tables: the first engine oil is EN-1001 and the brake pads are
  // BR-1008.
  const entries = [
    ...entriesOf(PARTS).map((entry) => ({ ...entry, model: undefined })),
    ...models.flatMap((model) => entriesOf(FITTED_PARTS).map((entry) => ({ ...entry, model }))),
  ].map((entry, index) => ({
    ...entry,
    part_number: `${entry.path.slice(0, 2).toUpperCase()}-${1001 + index}`,
    category: categoryOf(entry.path),
  }));
  return entries.toReversed().map(({ path, part_number, category, name, measure, price: rupees, model }) => {
    // The price of a fitted part varies by model and is rounded to 5 rupees before it is
    // converted: 245 at 120 percent is 294, which becomes 295.
    const mrp = price(model ? Math.round((rupees * random.number(85, 160)) / 500) * 5 : rupees);
    const tax_category_id = (random.percent(80) ? taxes[0] : random.pick(taxes))?.tax_category_id;
    // A manufacturer qualifies if the path contains one of its categories, in the same case:
    // "Filters" doesn't match "Engine and filters > Oils and fluids". Each path needs at least one
    // match.
    return add(call, Part, {
      type: 'PART',
      part_name: model ? `${name} ${model.model_name}` : name,
      part_number,
      unit: measure,
      component_category: category,
      manufacturer_id: random.pick(manufacturers.filter(({ makes }) => makes.some((make) => path.includes(make)))).manufacturer_id,
      mrp,
      purchase_price: round(mrp * 0.7),
      tax_category_id,
      purchase_tax_category_id: tax_category_id,
      is_generic: !model,
      vehicles: model && [{ brand_id: model.brand_id, model_id: model.model_id }],
      active: true,
    });
  });
}

/** The quantity of each everyday part that this number of orders needs, by the part's id. */
function countNeeded(orders: number, parts: Part[]): Map<number, number> {
  const needed = new Map<number, number>();
  const everyday = (name: string) => parts.find((part) => part.is_generic && part.part_name === name);
  for (const { share, parts: names } of JOBS)
    for (const { master, quantity } of findItems(names, everyday))
      if (master) needed.set(master.part_id, (needed.get(master.part_id) ?? 0) + (quantity * share * orders) / 100);
  return needed;
}

/** Everyday parts for a month, and a few of the others. Most expensive parts aren't kept in stock, and some parts are sold out. */
function fillShelves(call: Call, random: Random, parts: Part[], daily: number): void {
  const needed = countNeeded(26 * daily, parts);
  // Converted like the prices of the parts, so that the limit means the same in each currency.
  const highPrice = pricesIn(call)(1000);
  for (const { part_id, is_generic, unit, mrp = 0 } of parts) {
    const isFluid = unit === 'Litre';
    const isExpensive = mrp >= highPrice;
    const minimum = isExpensive ? 10 : 30;
    // Everyday parts get the need rounded up to tens, but not less than the minimum: 208 becomes
    // 210, and 12 becomes 30, or 20 if the part is expensive.
    const capacity = is_generic ? Math.max(minimum, 10 * Math.ceil((needed.get(part_id) ?? 0) / 10)) : isExpensive ? 1 : 4;
    const isAvailable = isFluid || !random.percent(12);
    // Fluids start full. Only fitted parts can be sold out, since an everyday part that misses the
    // draw gets its full capacity instead of 0.
    const running_stock = isFluid
      ? capacity
      : isAvailable
        ? random.number(is_generic ? capacity / 2 : 1, capacity)
        : is_generic
          ? capacity
          : 0;
    const alert_threshold = is_generic ? capacity / 5 : 0;
    const entry = { part_id, rack_id: random.code('?-##'), capacity, alert_threshold, running_stock: 0, active: true };
    const hasStockEntry = isFluid || random.percent(isExpensive ? 30 : 92) || is_generic;
    if (!hasStockEntry) continue;
    // The entry starts at zero, and the quantity comes in through `move` as a manual change.
    add(call, StockEntry, entry);
    move(call, part_id, running_stock, { modified_by_type: 'MANUAL' });
  }
}

/** Some services are for every vehicle, the others for one make. Everyday services are added last here, too. */
function addServices(call: Call, makes: Brand[]): Service[] {
  const [tax] = call.store.all(TaxCategory, { garage_id: call.garage_ids[0] }).reverse();
  const categoryOf = createCategoryFinder(call, 'SERVICE');
  // Numbered in the order of the tables, as parts are: "Oil change" is S-101, and the fitted
  // services begin at S-119.
  const entries = [
    ...entriesOf(SERVICES).map((entry) => ({ ...entry, make: undefined })),
    ...makes.flatMap((make) => entriesOf(FITTED_SERVICES).map((entry) => ({ ...entry, make }))),
  ].map((entry, index) => ({ ...entry, service_number: `S-${101 + index}`, category: categoryOf(entry.path) }));
  return entries.toReversed().map(({ service_number, category, name, measure, price, make }) =>
    add(call, Service, {
      service_name: make ? `${name} ${make.brand_name}` : name,
      service_number,
      component_category: category,
      hours: Number(measure),
      price: pricesIn(call)(price),
      tax_category_id: tax?.tax_category_id,
      is_generic: !make,
      vehicles: make && [{ brand_id: make.brand_id }],
      active: true,
    }),
  );
}

export function addMasters(call: Call, random: Random, { makes: makeCount, daily }: Size): Masters {
  // Bikes are left out, so parts and services are fitted to cars only. If there are fewer brands
  // than the size asks for, all of them are taken.
  const makes = call.store.all(Brand, { vehicle_type: 'CAR' }).reverse().slice(0, makeCount);
  const parts = addParts(
    call,
    random,
    makes.flatMap(({ brand_id }) => call.store.all(Model, { brand_id })),
  );
  // Needs the stored parts, because stock entries refer to their ids.
  fillShelves(call, random, parts, daily);
  const taxes = call.store.all(TaxCategory, { garage_id: call.garage_ids[0] }).map((tax) => taxView(tax, call));
  return { parts, services: addServices(call, makes), taxes };
}
