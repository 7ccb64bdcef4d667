import { round } from '#rules/money/rounding';
import type { Garage } from '../engine/accounts';
import { garageOf, type Call } from '../engine/call';

export type Branch = 'indiranagar' | 'whitefield' | 'riyadh' | 'koramangala';

// the branches of one owner refer to the first of them as their group
const india = {
  group: 'indiranagar' as const,
  type: 'CAR',
  owner_name: 'Rajesh Kulkarni',
  mobile_number: '9845011223',
  email: 'service@shreeganeshmotors.example',
  city: 'Bengaluru',
  state: 'Karnataka',
  country_code: 'IN',
  currency_code: 'INR',
  language_code: 'en',
  time_zone: 'Asia/Kolkata',
  is_tax_applicable: true,
  tax_number: '29ABCDE1234F1Z5',
  estimate_terms: 'Estimates are valid for 7 days.',
  invoice_terms: 'Replaced parts are handed over on request.',
};

export const garages: Record<Branch, Partial<Garage> & { group?: Branch }> = {
  indiranagar: {
    ...india,
    garage_name: 'Shree Ganesh Motors',
    address: '12, 100 Feet Road, Indiranagar',
    street: '100 Feet Road',
    neighbourhood: 'Indiranagar',
    pin: '560038',
    geo_coordinates: '12.9784,77.6408',
    head_office: true,
  },
  /** The parts desk of this branch hands out each part. In other branches, parts leave the stock with the order. */
  whitefield: {
    ...india,
    garage_name: 'Shree Ganesh Motors Whitefield',
    address: '7, ITPL Main Road, Whitefield',
    street: 'ITPL Main Road',
    neighbourhood: 'Whitefield',
    pin: '560066',
    geo_coordinates: '12.9698,77.7500',
    part_issuance_enabled: true,
  },
  riyadh: {
    garage_name: 'Al Noor Auto Workshop',
    type: 'CAR',
    owner_name: 'Abdullah Al-Harbi',
    mobile_number: '501234567',
    email: 'service@alnoor.example',
    address: 'King Fahd Road',
    street: 'King Fahd Road',
    building_number: '2914',
    additional_number: '6718',
    neighbourhood: 'Al Olaya',
    city: 'Riyadh',
    state: 'Riyadh',
    pin: '12211',
    geo_coordinates: '24.7136,46.6753',
    country_code: 'SA',
    currency_code: 'SAR',
    language_code: 'ar',
    time_zone: 'Asia/Riyadh',
    is_tax_applicable: true,
    tax_number: '300123456700003',
  },
  koramangala: {
    ...india,
    garage_name: 'Shree Ganesh Motors Koramangala',
    address: '41, 80 Feet Road, Koramangala',
    street: '80 Feet Road',
    neighbourhood: 'Koramangala',
    pin: '560034',
    geo_coordinates: '12.9352,77.6245',
  },
};

/** Returns a function that converts the prices in lists.ts, which are in rupees, to the garage's currency. */
export function pricesIn(call: Call): (rupees: number) => number {
  const isInRupees = garageOf(call).currency_code === 'INR';
  return (rupees) => (isInRupees ? rupees : round(rupees / 10));
}
