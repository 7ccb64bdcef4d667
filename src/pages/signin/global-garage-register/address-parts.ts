import type { Country } from '../../../app/core/records';
import { text } from '../../../app/core/translation';
import type { GarageProfileRequest } from '../../../backend/garages';

interface AddressPart {
  name: 'street' | 'additional_street' | 'building_number' | 'additional_number' | 'city' | 'pin' | 'state' | 'neighbourhood';
  label: string;
  /** Saudi invoices need it. */
  required?: true;
  digits?: true;
}

export const ADDRESS_PARTS: AddressPart[] = [
  { name: 'street', label: text('Street'), required: true },
  { name: 'additional_street', label: text('Additional Street') },
  { name: 'building_number', label: text('Building Number'), required: true },
  { name: 'additional_number', label: text('Additional Number'), required: true, digits: true },
  { name: 'city', label: text('City'), required: true },
  { name: 'pin', label: text('Postal Code'), required: true, digits: true },
  { name: 'state', label: text('Province/State'), required: true },
  { name: 'neighbourhood', label: text('District/Neighborhood'), required: true },
];

export const isSaudiArabia = (country?: Country | null) => country?.country_code === 'SA' && country.country_name === 'Saudi Arabia';

export const lacksAddressPart = (profile: GarageProfileRequest) =>
  ADDRESS_PARTS.some(({ name, required }) => required && !profile[name]?.trim());
