import { plain } from './engine/records';
import type { Store } from './engine/store';
import { BIKES, CARS } from './makes-list';
import { Brand, Model } from './records/vehicles';
import { vehicleClasses } from './vehicles';

interface ListedModel {
  vehicle_type: string;
  brand_name: string;
  model_name: string;
  fuel_type: string;
  vehicle_class_id?: number;
}

/** Reads the models in a line of the list: "Creta PETROL DIESEL, Venue PETROL" contains three. */
export const readModels = (line: string): Pick<ListedModel, 'model_name' | 'fuel_type'>[] =>
  line.split(', ').flatMap((entry) => {
    const [, model_name = '', fuels = ''] = /^(.+?)((?: (?:PETROL|DIESEL|HYBRID|ELECTRIC))+)$/.exec(entry)!;
    return fuels.split(' ').flatMap((fuel_type) => (fuel_type ? { model_name, fuel_type } : []));
  });

const lists: Record<string, Record<string, Record<string, string>>> = { CAR: CARS, BIKE: BIKES };
export const listedModels: readonly ListedModel[] = Object.entries(lists).flatMap(([vehicle_type, makes]) => {
  const classes = vehicleClasses(vehicle_type);
  const classOf = (name: string) => classes.find(({ car_class_category }) => car_class_category === name)?.car_class_id;
  return Object.entries(makes).flatMap(([brand_name, lines]) =>
    Object.entries(lines).flatMap(([name, line]) =>
      readModels(line).map((model) => ({ ...model, vehicle_type, brand_name, vehicle_class_id: classOf(name) })),
    ),
  );
});

const key = (...names: unknown[]) => names.map((name) => plain(name)).join('|');

/** Adds missing makes and models, which all garages share. */
export function addMakes(store: Store, models = listedModels): void {
  const makes = new Map(store.all(Brand).map(({ vehicle_type, brand_name, brand_id }) => [key(vehicle_type, brand_name), brand_id]));
  const shared = store.all(Model).filter(({ garage_id }) => !garage_id);
  const existing = new Set(shared.map(({ brand_id, model_name, fuel_type }) => key(brand_id, model_name, fuel_type)));
  for (const { brand_name, ...model } of models) {
    const { vehicle_type, model_name, fuel_type } = model;
    const make = key(vehicle_type, brand_name);
    const brand_id = makes.get(make) ?? store.add(Brand, { brand_name, vehicle_type }).brand_id;
    makes.set(make, brand_id);
    if (!existing.has(key(brand_id, model_name, fuel_type))) store.add(Model, { ...model, brand_id });
  }
}
