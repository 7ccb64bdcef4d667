import type { Country } from '#core/session/records';
import { changedContent } from '#core/typed/changed-members';
import type { CreateCustomerRequest, CustomerData, CustomerTag, UpdateCustomerRequest } from '#backend/customers';
import { type Address, customerAddress } from '#rules/addresses/address';
import { withoutPhoneCode, withPhoneCode } from './phone-number';

/** The form of a customer. Empty fields are empty texts. */
export interface CustomerForm {
  display_name: string;
  /** As the user typed it, without the phone code. */
  mobile_number: string;
  phone_code: string;
  isBusiness: boolean;
  email: string;
  gst: string;
  group_gst_number: string;
  occupation: string;
  organisation: string;
  referrer: string;
  tag?: CustomerTag;
  address: Address;
}

/** The form with the parts of the address on the same level as the other members, so that two users can each change a different part. */
export type FlatCustomerForm = Omit<CustomerForm, 'address'> & Address;

export const flatten = ({ address, ...form }: CustomerForm): FlatCustomerForm => ({ ...form, ...address });

export function unflatten(lines: FlatCustomerForm): CustomerForm {
  const { line, street, additional_street, building_number, additional_number, neighbourhood, ...others } = lines;
  const { city, state, postal_code, country_code, geo_coordinates, map_url, ...form } = others;
  const place = { city, state, postal_code, country_code, geo_coordinates, map_url };
  return { ...form, address: { line, street, additional_street, building_number, additional_number, neighbourhood, ...place } };
}

export type SystemCountry = Pick<Country, 'country_code' | 'phone_code'>;

export const isSaudi = (country: SystemCountry | null | undefined) => country?.country_code === 'SA';

export const newCustomer = (country: SystemCountry, display_name = ''): CustomerForm => ({
  display_name,
  // all mobile numbers in Saudi Arabia start with 5
  mobile_number: isSaudi(country) ? '5' : '',
  phone_code: String(country.phone_code),
  isBusiness: false,
  email: '',
  gst: '',
  group_gst_number: '',
  occupation: '',
  organisation: '',
  referrer: '',
  address: {},
});

export function customerForm(customer: CustomerData, country: SystemCountry): CustomerForm {
  const { customer_address: address = {}, occupation = '', organisation = '', referrer = '' } = customer.customer_details ?? {};
  const { display_name, mobile_number = '', email = '', gst = '', group_gst_number = '', additional_number, tag } = customer;
  const phone_code = String(customer.country_phone_code || country.phone_code);
  return {
    display_name,
    email,
    gst,
    group_gst_number,
    occupation,
    organisation,
    referrer,
    phone_code,
    mobile_number: withoutPhoneCode(mobile_number, phone_code),
    isBusiness: customer.customer_category === 'B2B',
    tag: tag?.tag_id ? tag : undefined,
    address: { ...customerAddress.of(address), additional_number },
  };
}

/** Changes the first letter of each word to a capital. */
export const capitalizeName = (name: string) => name.replace(/(^|\s)\w/g, (start) => start.toUpperCase());

/** The line of the address, or the street if a Saudi business has no line. */
export const addressLine = ({ isBusiness, address }: CustomerForm) =>
  address.line?.trim() || (isBusiness && address.country_code === 'SA' ? address.street : address.line);

export function createRequest(form: CustomerForm, country: SystemCountry, garage_id: number): CreateCustomerRequest {
  const { display_name, mobile_number, phone_code, isBusiness, address } = form;
  const { email, gst, group_gst_number, occupation, organisation, referrer } = form;
  return {
    email,
    gst,
    group_gst_number,
    additional_number: address.additional_number,
    occupation,
    organisation,
    referrer,
    address: customerAddress.in({ ...address, line: addressLine(form) }),
    garage_id,
    display_name: display_name.trim(),
    mobile_number: withPhoneCode(mobile_number, phone_code),
    country_phone_code: phone_code === String(country.phone_code) ? null : phone_code,
    customer_category: isBusiness ? 'B2B' : 'B2C',
    tag_id: form.tag?.tag_id,
  } satisfies CreateCustomerRequest & Record<keyof CreateCustomerRequest, unknown>;
}

/** Doesn't change name, number and category. */
export function updateRequest(form: CustomerForm): UpdateCustomerRequest {
  const { gst, group_gst_number, occupation, organisation, referrer } = form;
  return {
    gst,
    group_gst_number,
    additional_number: form.address.additional_number,
    occupation,
    organisation,
    referrer,
    address: customerAddress.in({ ...form.address, line: addressLine(form) }),
    primary_email: form.email,
    tag_id: form.tag?.tag_id,
  } satisfies Record<Exclude<keyof UpdateCustomerRequest, keyof Identity | 'garage_id' | 'updated_at'>, unknown>;
}

type Identity = ReturnType<typeof identityRequest>;
/** The part of the request that changes name, number and category. */
export const identityRequest = ({ display_name, mobile_number, phone_code, isBusiness }: CustomerForm) => ({
  display_name: display_name.trim(),
  primary_phone: withPhoneCode(mobile_number, phone_code),
  country_phone_code: phone_code,
  customer_category: isBusiness ? ('B2B' as const) : ('B2C' as const),
});

/** Only the members that the user has changed, as a request. Colleagues may have changed the others. */
export function customerChanges(form: CustomerForm, stored: CustomerData, country: SystemCountry): UpdateCustomerRequest {
  const request = (values: CustomerForm): UpdateCustomerRequest => ({ ...updateRequest(values), ...identityRequest(values) });
  const { address: typed = {}, ...own } = request(form);
  const { address: existing = {}, ...previous } = request(customerForm(stored, country));
  const address = changedContent(typed, existing);
  return { ...changedContent(own, previous), ...(Object.keys(address).length > 0 && { address }) };
}

/** An existing customer, completed with typed details that aren't stored yet. Parts of two different addresses aren't mixed. */
export function completeCustomer(stored: CustomerForm, typed: CustomerForm): CustomerForm {
  const { address, isBusiness } = stored;
  const parts = Object.entries(typed.address) as [keyof Address, string | undefined][];
  const isSamePlace = parts.every(([part, value]) => !value || !address[part] || value === address[part]);
  return { ...typed, ...filled(stored), isBusiness, address: isSamePlace ? { ...typed.address, ...filled(address) } : address };
}

/** The typed details that `completeCustomer` adds to an existing customer. */
export const addedDetails = (stored: CustomerForm, typed: CustomerForm): Partial<FlatCustomerForm> =>
  changedContent(flatten(completeCustomer(stored, typed)), flatten(stored));

const filled = <T extends object>(record: T) => Object.fromEntries(Object.entries(record).filter(([, value]) => value)) as Partial<T>;
