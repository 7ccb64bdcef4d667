import type { Garage } from '#core/session/records';
import { text } from '#core/words/text';
import type { CustomerAddress, InsuranceCompany } from '#backend/customers';
import type { CreateVendorRequest } from '#backend/vendors';

/** A postal address in the form that users see and type, the same for all kinds of records. */
export interface Address {
  /** The complete address in one line. */
  line?: string;
  street?: string;
  additional_street?: string;
  building_number?: string;
  additional_number?: string;
  neighbourhood?: string;
  city?: string;
  state?: string;
  postal_code?: string;
  country_code?: string | null;
  /** Latitude and longitude, separated by ",". */
  geo_coordinates?: string;
  map_url?: string;
}
export type AddressPart = Exclude<keyof Address, 'line' | 'country_code' | 'geo_coordinates' | 'map_url'>;

/** The parts of a national address, which Saudi invoices show. */
export const ADDRESS_PARTS: { name: AddressPart; label: string }[] = [
  { name: 'street', label: text('Street') },
  { name: 'additional_street', label: text('Additional street') },
  { name: 'building_number', label: text('Building number') },
  { name: 'additional_number', label: text('Additional number') },
  { name: 'city', label: text('City') },
  { name: 'postal_code', label: text('Postal code') },
  { name: 'state', label: text('Province/state') },
  { name: 'neighbourhood', label: text('District/neighborhood') },
];

/** The first mandatory part that is empty. */
export const missingPart = (address: Address, optional: AddressPart | null = 'additional_number') =>
  ADDRESS_PARTS.find(({ name }) => name !== optional && !address[name]?.trim())?.name;

/** The labels of the parts that users type. */
export const ADDRESS_NAMES = Object.fromEntries([
  ['line', text('Address')],
  ...ADDRESS_PARTS.map(({ name, label }) => [name, label]),
]) as Record<AddressPart | 'line', string>;

/** Converts addresses from and to records, which have different names for the parts. */
function addressConverter<R extends object>(names: Partial<Record<keyof Address, keyof R & string>>) {
  const parts = Object.entries(names) as [keyof Address, keyof R][];
  const written = parts.filter(([part]) => part in ADDRESS_NAMES) as [AddressPart, keyof R][];
  return {
    names: Object.fromEntries(written.map(([part, name]) => [name, ADDRESS_NAMES[part]])) as Partial<Record<keyof R, string>>,
    of: (record: Partial<Record<keyof R, unknown>>): Address => Object.fromEntries(parts.map(([part, name]) => [part, record[name]])),
    in: (address: Address) => Object.fromEntries(parts.map(([part, name]) => [name, address[part]])) as Partial<R>,
  };
}

/** The parts that have the same names in most records. */
const commonNames = {
  street: 'street',
  additional_street: 'additional_street',
  building_number: 'building_number',
  neighbourhood: 'neighbourhood',
  city: 'city',
  state: 'state',
} as const;
const vendorAndGarageNames = { ...commonNames, additional_number: 'additional_number', line: 'address', postal_code: 'pin' } as const;

/** The additional number isn't in the address, but directly in the customer's record. */
export const customerAddress = addressConverter<CustomerAddress>({
  ...commonNames,
  line: 'address_line1',
  postal_code: 'pincode',
  country_code: 'country_code',
  geo_coordinates: 'geo_coordinates',
  map_url: 'map_url',
});
export const vendorAddress = addressConverter<CreateVendorRequest>({ ...vendorAndGarageNames, country_code: 'country_code' });
/** The garage's country also has other uses, so it isn't edited as a part of the address. */
export const garageAddress = addressConverter<Garage>(vendorAndGarageNames);
export const insurerAddress = addressConverter<InsuranceCompany>({
  line: 'insurance_company_address',
  street: 'insurance_company_street',
  additional_street: 'insurance_company_additional_street',
  building_number: 'insurance_company_building_number',
  additional_number: 'insurance_company_additional_number',
  neighbourhood: 'insurance_company_neighbourhood',
  city: 'insurance_company_city',
  state: 'insurance_company_state',
  postal_code: 'insurance_company_pincode',
  country_code: 'insurance_company_country_code',
});

/** Countries that write the postal code before the city. Most of them also write the house number after the street. */
const CODE_FIRST = 'AD BE CH DE DK ES FR IT KW MA MX MY NL NO PH PL PT SE TR'.split(' ');

type Part = string | null | undefined;
const join = (separator: string, parts: Part[]) => parts.flatMap((part) => part?.trim() || []).join(separator);
/** Whether an address already contains this part. "12, MG Road" contains "MG Road", but not "1". */
function containsPart(line: Part, part: Part): boolean {
  const words = (text: Part) => ` ${join(' ', (text ?? '').toLowerCase().split(/[^\p{L}\p{M}\p{N}]+/u))} `;
  return words(line).includes(words(part));
}

/**
 * The lines of a printed address: first the street, then the city. Users often type the complete address in one line, so parts that it
 * contains aren't repeated.
 */
export function addressLines({ line, street, city, postal_code, ...address }: Address, garageCountry = ''): string[] {
  const { building_number, additional_street, neighbourhood, state, additional_number, country_code } = address;
  const isCodeFirst = CODE_FIRST.includes(country_code || garageCountry);
  const house = join(' ', isCodeFirst ? [street, building_number] : [building_number, street]);
  const typed = containsPart(house, line) ? '' : line;
  const isNew = (part: Part) => !!part && !containsPart(typed, part);
  // the invisible character keeps the two numbers in the right order in Arabic text
  const code = postal_code && additional_number ? `\u200e${postal_code}-${additional_number}` : postal_code;
  const region = state === city ? '' : state;
  const place = isCodeFirst ? join(', ', [join(' ', [code, city]), region]) : join(' ', [join(', ', [city, region]), code]);
  return [
    join(', ', [typed, isNew(street) || isNew(building_number) ? house : '', ...[additional_street, neighbourhood].filter(isNew)]),
    isNew(city) || isNew(postal_code) ? place : '',
  ].filter(Boolean);
}
