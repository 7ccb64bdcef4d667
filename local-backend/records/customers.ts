import type * as app from '#backend/customers';
import type { Call } from '../engine/call';
import { digits, defineRecord, numbers, record, texts, type RecordOf, type StoresAll } from '../engine/records';
import { Tag } from '../lists';
import { insurerDetails } from '../reference-data';
import { UserCar } from './vehicles';

const address = {
  ...texts('address_line1 street additional_street building_number additional_number neighbourhood city state pincode'),
  ...texts('country_code geo_coordinates map_url'),
};

export const Customer = defineRecord(
  'customer',
  'user_id',
  {
    ...texts('display_name first_name country_phone_code email additional_number customer_category gst group_gst_number'),
    ...texts('occupation organisation referrer'),
    ...numbers('tag_id'),
    mobile_number: digits,
    address: record(address),
  },
  {},
  ['display_name', 'mobile_number'],
) satisfies StoresAll<app.CreateCustomerRequest>;
export type Customer = RecordOf<typeof Customer>;

export const Credit = defineRecord(
  'credit',
  'customer_credit_id',
  {
    ...numbers('customer_id credit_limit duration part_discount service_discount'),
    enabled: (value) => value === true || value === 'true',
  },
  {},
  ['customer_id'],
) satisfies StoresAll<app.CustomerCredit>;
export type Credit = RecordOf<typeof Credit>;

export const Insurer = defineRecord('insurer', 'id', { ...texts('insurance_company_name phone_number email'), ...insurerDetails }, {}, [
  'insurance_company_name',
]) satisfies StoresAll<app.InsuranceCompany>;

export function customerView({ address, occupation, organisation, referrer, tag_id, ...customer }: Customer, { store }: Call) {
  const { user_id } = customer;
  const user_cars = store.all(UserCar, { user_id });
  return {
    ...customer,
    reg_number: user_cars.at(-1)?.reg_number,
    tag: tag_id ? store.get(Tag, tag_id) : undefined,
    customer_details: { user_id, customer_address: address, user_cars, occupation, organisation, referrer },
  };
}

export const hasCredit = ({ store }: Call, customer_id: number) => !!store.all(Credit, { customer_id })[0]?.enabled;
