import type { InsuranceCompany } from '../../../backend/customers';
import type { AddressForm } from '../../../domain/customers/customer-form';
import { ADDRESS_PARTS } from '../../../domain/customers/customer-rules';

// An insurer's record holds the parts of an address under names of its own.
const PARTS = [...ADDRESS_PARTS.map(({ name }) => name), 'country_code' as const];

export const addressOf = (insurer: InsuranceCompany): AddressForm =>
  Object.fromEntries(PARTS.map((part) => [part, insurer[`insurance_company_${part}`]]));

export const withAddress = (insurer: InsuranceCompany, address: AddressForm): InsuranceCompany => ({
  ...insurer,
  ...Object.fromEntries(PARTS.map((part) => [`insurance_company_${part}`, address[part]])),
});
