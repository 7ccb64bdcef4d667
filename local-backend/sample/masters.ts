import { category, part, service, type Part, type Service } from '../catalogue';
import { add, type Call } from '../engine/call';
import type { Store } from '../engine/store';
import { taxCategory } from '../lists';
import { brand, model } from '../vehicles';
import { MAKES, PARTS, SERVICES } from './lists';

export interface Masters {
  parts: Part[];
  services: Service[];
}

/** Makes and models, shared by all garages. */
export function addMakes(store: Store): void {
  for (const [vehicle_type, makes] of Object.entries(MAKES))
    for (const [brand_name, models] of Object.entries(makes)) {
      const { brand_id } = store.add(brand, { brand_name, vehicle_type });
      for (const entry of models.split(', ')) {
        const [, model_name, fuel_type] = /^(.*) ([A-Z]+)$/.exec(entry)!;
        store.add(model, { model_name, fuel_type, vehicle_type, brand_id });
      }
    }
}

/** The garage's parts and services, each filed under its category. */
export function addMasters(call: Call): Masters {
  const tax_category_id = call.store.all(taxCategory, { garage_id: call.garage_ids[0] }).at(-1)?.tax_category_id;
  const known = { tax_category_id, is_generic: true, active: true };
  const parts = Object.entries(PARTS).flatMap(([component_category, entries]) => {
    add(call, category, { component_category_name: component_category, type: 'PART', active: true });
    return entries.split(', ').map((entry, index) => {
      const [, part_name, unit, price] = /^(.*) (\S+) (\d+)$/.exec(entry)!;
      const part_number = `${component_category.slice(0, 2).toUpperCase()}-${101 + index}`;
      const prices = { mrp: Number(price), purchase_price: Math.round(Number(price) * 0.7) };
      return add(call, part, { ...known, ...prices, type: 'PART', part_name, part_number, unit, component_category });
    });
  });
  const services = Object.entries(SERVICES).flatMap(([component_category, entries]) => {
    add(call, category, { component_category_name: component_category, type: 'SERVICE', active: true });
    return entries.split(', ').map((entry) => {
      const [, service_name, hours, price] = /^(.*) (\d+) (\d+)$/.exec(entry)!;
      return add(call, service, { ...known, service_name, hours: Number(hours), price: Number(price), component_category });
    });
  });
  return { parts, services };
}
