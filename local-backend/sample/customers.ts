import type { Garage } from '../engine/accounts';
import { add, type Call } from '../engine/call';
import { later, utcNow } from '../engine/times';
import { tag } from '../lists';
import { credit, customer, insurer } from '../records/customers';
import { brand, model, userCar, type UserCar } from '../records/vehicles';
import { COLOURS, COMPANIES, INSURERS, NAMES, STREETS } from './lists';
import type { Chance } from './random';

const HOME = {
  IN: {
    phone: '91',
    mobile: '98########',
    plates: ['KA01??####', 'KA03??####', 'KA05??####', 'KA51??####', 'KA53??####'],
    city: 'Bengaluru',
  },
  SA: { phone: '966', mobile: '55#######', plates: ['####???'], city: 'Riyadh' },
};

/** Customers with one vehicle each, some with two; answers the vehicles. */
export function addCustomers(call: Call, luck: Chance, { country_code }: Garage, count: number): UserCar[] {
  const country = country_code === 'SA' ? 'SA' : 'IN';
  const { phone, mobile, plates, city } = HOME[country];
  const models = call.store.all(model, { vehicle_type: 'CAR' });
  const insurers = INSURERS[country].map((insurance_company_name) => add(call, insurer, { insurance_company_name }));
  const regular = call.store.all(tag, { garage_id: call.garage_ids[0], tag_type: 'CUSTOMER' })[0]?.tag_id;

  return Array.from({ length: count }).flatMap((_, index) => {
    const { first, last } = luck.pick(NAMES[country]);
    const company = index < COMPANIES.length && country === 'IN' ? COMPANIES[index] : undefined;
    const { user_id } = add(call, customer, {
      display_name: company ?? `${luck.pick(first)} ${luck.pick(last)}`,
      mobile_number: phone + luck.code(mobile),
      country_phone_code: phone,
      customer_category: company ? 'B2B' : 'B2C',
      gst: company && luck.code('29?????####?1Z#'),
      tag_id: luck.percent(25) ? regular : undefined,
      address: { address_line1: `${luck.number(1, 250)}, ${luck.pick(STREETS[country])}, ${city}` },
    });
    if (company)
      add(call, credit, {
        customer_id: user_id,
        enabled: true,
        credit_limit: 150000,
        duration: 30,
        part_discount: 5,
        service_discount: 10,
      });
    return Array.from({ length: company ? 3 : luck.percent(35) ? 2 : 1 }, () => {
      const { model_id, brand_id, model_name } = luck.pick(models);
      const { id: insurance_company_id, insurance_company_name } = luck.pick(insurers);
      const insurance = {
        insurance_company_id,
        insurance_company: insurance_company_name,
        insurance_number: luck.code('POL-########'),
        insurance_expiry_date: later(utcNow(), 24 * luck.number(30, 390)),
      };
      return add(call, userCar, {
        user_id,
        reg_number: luck.code(luck.pick(plates)),
        display_name: `${call.store.get(brand, brand_id!)?.brand_name} ${model_name}`,
        maker_id: brand_id,
        model_id,
        vehicle_color: luck.pick(COLOURS),
        manufacture_year: Number(utcNow().slice(0, 4)) - luck.number(1, 11),
        vin_number: luck.code('MA3??????########'),
        odometer: luck.number(4_000, 140_000),
        ...(luck.percent(60) && insurance),
      });
    });
  });
}
