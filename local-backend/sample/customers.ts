import type { Garage } from '../engine/accounts';
import { add, type Call } from '../engine/call';
import { addHours, utcNow } from '../engine/times';
import { Tag } from '../lists';
import { Credit, Customer, Insurer } from '../records/customers';
import { Brand, Model, UserCar } from '../records/vehicles';
import { COLOURS, COMPANIES, INSURERS, NAMES, STREETS } from './lists';
import type { Random } from './random';

const HOME = {
  IN: {
    phone: '91',
    mobile: '98########',
    plates: ['KA01??####', 'KA03??####', 'KA05??####', 'KA51??####', 'KA53??####'],
    city: 'Bengaluru',
  },
  SA: { phone: '966', mobile: '55#######', plates: ['####???'], city: 'Riyadh' },
};

/** Adds customers with one or more vehicles. Returns the vehicles. */
export function addCustomers(call: Call, random: Random, { country_code }: Garage, count: number): UserCar[] {
  const country = country_code === 'SA' ? 'SA' : 'IN';
  const { phone, mobile, plates, city } = HOME[country];
  const models = call.store.all(Model, { vehicle_type: 'CAR' });
  const insurers = INSURERS[country].map((insurance_company_name) => add(call, Insurer, { insurance_company_name }));
  const regular = call.store.all(Tag, { garage_id: call.garage_ids[0], tag_type: 'CUSTOMER' })[0]?.tag_id;

  return Array.from({ length: count }).flatMap((_, index) => {
    const { first, last } = random.pick(NAMES[country]);
    const company = index < COMPANIES.length && country === 'IN' ? COMPANIES[index] : undefined;
    const { user_id } = add(call, Customer, {
      display_name: company ?? `${random.pick(first)} ${random.pick(last)}`,
      mobile_number: phone + random.code(mobile),
      country_phone_code: phone,
      customer_category: company ? 'B2B' : 'B2C',
      gst: company && random.code('29?????####?1Z#'),
      tag_id: random.percent(25) ? regular : undefined,
      address: { address_line1: `${random.number(1, 250)}, ${random.pick(STREETS[country])}, ${city}` },
    });
    if (company)
      add(call, Credit, {
        customer_id: user_id,
        enabled: true,
        credit_limit: 150000,
        duration: 30,
        part_discount: 5,
        service_discount: 10,
      });
    return Array.from({ length: company ? 3 : random.percent(35) ? 2 : 1 }, () => {
      const { model_id, brand_id, model_name } = random.pick(models);
      const { id: insurance_company_id, insurance_company_name } = random.pick(insurers);
      const insurance = {
        insurance_company_id,
        insurance_company: insurance_company_name,
        insurance_number: random.code('POL-########'),
        insurance_expiry_date: addHours(utcNow(), 24 * random.number(30, 390)),
      };
      return add(call, UserCar, {
        user_id,
        reg_number: random.code(random.pick(plates)),
        display_name: `${call.store.get(Brand, brand_id!)?.brand_name} ${model_name}`,
        maker_id: brand_id,
        model_id,
        vehicle_color: random.pick(COLOURS),
        manufacture_year: Number(utcNow().slice(0, 4)) - random.number(1, 11),
        vin_number: random.code('MA3??????########'),
        odometer: random.number(4_000, 140_000),
        ...(random.percent(60) && insurance),
      });
    });
  });
}
