import { round } from '#rules/money/rounding';
import { orderFromCart, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';
import { add, type Call } from '../engine/call';
import { packageType, servicePackage } from '../packages';
import { partView, serviceView } from '../records/catalogue';
import { model } from '../records/vehicles';
import { vehicleClasses } from '../vehicles';
import { PACKAGES } from './lists';
import type { Masters } from './masters';

const TERMS = { isGstActive: true, serviceTaxInclusive: false, partTaxInclusive: true };

/** "Coolant 3" is three of them, "Engine oil 5W-30" one. */
function named<T extends { tax_category_id?: number }>(text: string, masters: T[], nameOf: (one: T) => string | undefined) {
  return text.split(', ').map((entry) => {
    const whole = masters.find((one) => nameOf(one) === entry);
    const [, name, quantity] = whole ? ['', entry, 1] : (/^(.*) (\d+)$/.exec(entry) ?? []);
    return { master: whole ?? masters.find((one) => nameOf(one) === name)!, quantity: Number(quantity) };
  });
}

/** What the garage sells as a whole. */
export function addPackages(call: Call, { parts, services, taxes }: Masters): void {
  const types = call.store.all(packageType, { garage_id: call.garage_ids[0] });
  const type = types.find(({ category_name }) => category_name === 'Periodic service');
  const taxOf = ({ tax_category_id }: { tax_category_id?: number }) => taxes.find((tax) => tax.tax_category_id === tax_category_id);
  const row = (master: { tax_category_id?: number }, quantity: number) => ({ quantity, discount: 0, tax_category: taxOf(master) });
  for (const { services: serviceNames, parts: partNames, discount, vehicle_class, ...texts } of PACKAGES) {
    const worked = named(serviceNames, services, (one) => one.service_name);
    const fitted = named(partNames, parts, (one) => one.part_name);
    const order = orderFromCart(
      worked.map(({ master, quantity }) => ({ service: serviceView(master), ...row(master, quantity) }) as ServiceLineItem),
      fitted.map(({ master, quantity }) => ({ part: partView(master, call), ...row(master, quantity) }) as PartLineItem),
      TERMS,
    );
    const chosen = vehicleClasses('CAR').find(({ car_class_category }) => car_class_category === vehicle_class);
    const models = chosen ? call.store.all(model, { vehicle_class_id: chosen.car_class_id }) : [];
    add(call, servicePackage, {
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
