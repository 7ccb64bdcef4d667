/*
 * Stores a service package for each entry of PACKAGES. The names in an entry are looked up in the
 * master lists, and orderFromCart turns the items into the stored lines and the total, so that
 * both come from the same calculation. The package types are read from the store and must be there
 * before.
 */
import { round } from '#rules/money/rounding';
import { orderFromCart, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';
import { add, type Call } from '../engine/call';
import { PackageType, ServicePackage } from '../packages';
import { partView, serviceView } from '../records/catalogue';
import { Model } from '../records/vehicles';
import { vehicleClasses } from '../vehicles';
import { pricesIn } from './garages';
import { PACKAGES } from './lists';
import type { Masters } from './masters';
import { findItems } from './find-items';

/**
 * The same terms as for the sample orders, so packages and orders treat tax alike.
 */
const TERMS = { isGstActive: true, serviceTaxInclusive: false, partTaxInclusive: true };

export function addPackages(call: Call, { parts, services, taxes }: Masters): void {
  const types = call.store.all(PackageType, { garage_id: call.garage_ids[0] });
  const type = types.find(({ category_name }) => category_name === 'Periodic service');
  const taxOf = ({ tax_category_id }: { tax_category_id?: number }) => taxes.find((tax) => tax.tax_category_id === tax_category_id);
  // The lines carry no discount because the discount of the package is taken off the total once. A
  // total of 5000 with a discount of 500 gives an mrp of 4500.
  const row = (master: { tax_category_id?: number }, quantity: number) => ({ quantity, discount: 0, tax_category: taxOf(master) });
  for (const { services: serviceNames, parts: partNames, discount: rupees, vehicle_class, ...texts } of PACKAGES) {
    const discount = pricesIn(call)(rupees);
    const serviceItems = findItems(serviceNames, (name) => services.find((service) => service.service_name === name));
    const partItems = findItems(partNames, (name) => parts.find((part) => part.part_name === name));
    const order = orderFromCart(
      serviceItems.map(({ master, quantity }) => ({ service: serviceView(master!), ...row(master!, quantity) }) as ServiceLineItem),
      partItems.map(({ master, quantity }) => ({ part: partView(master!, call), ...row(master!, quantity) }) as PartLineItem),
      TERMS,
    );
    // If no class matches, the package is generic and lists no models.
    const chosen = vehicleClasses('CAR').find(({ car_class_category }) => car_class_category === vehicle_class);
    const models = chosen ? call.store.all(Model, { vehicle_class_id: chosen.car_class_id }) : [];
    add(call, ServicePackage, {
      active: true,
      publish: true,
      ...texts,
      discount,
      package_type: String(type?.category_code),
      generic: !chosen,
      vehicle_class_id: chosen?.car_class_id,
      vehicles: models.map(({ model_id }) => ({ model_id })),
      services_json: order.services_break_up,
      parts_json: order.parts_break_up,
      mrp: round(order.total_invoice_amount - discount),
    });
  }
}
