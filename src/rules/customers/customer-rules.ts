import type { FieldLabels } from '#core/typed/describe-conflicts';
import { text } from '#core/words/text';
import { validateMobileNoSA } from '#core/words/validation';
import type { CustomerCredit } from '#backend/customers';
import type { GarageProperties, GaragePropertyMember } from '#backend/garage-properties';
import { ADDRESS_NAMES, ADDRESS_PARTS, missingPart } from '#rules/addresses/address';
import { refusedPercent } from '#rules/money/discount';
import type { FieldError } from '#rules/vehicles/vehicle-rules';
import { addressLine, type CustomerForm, type FlatCustomerForm, isSaudi, type SystemCountry } from './customer-form';
import { nationalNumber, phoneError } from './phone-number';

interface Field<T> {
  name: T;
  label: string;
  /** The garage setting that makes the field mandatory. */
  switch?: GaragePropertyMember;
}

export const EMAIL: Field<'email'> = { name: 'email', label: text('Email'), switch: 'customer_email_required' };
export const ADDRESS_LINE: Field<'line'> = { name: 'line', label: text('Address'), switch: 'customer_address_required' };

/** Shown below the address. */
export const DETAILS: Field<'gst' | 'group_gst_number' | 'occupation' | 'organisation' | 'referrer'>[] = [
  { name: 'gst', label: text('Tax number'), switch: 'customer_gstin_required' },
  { name: 'group_gst_number', label: text('Group tax number') },
  { name: 'occupation', label: text('Occupation'), switch: 'occupation_required' },
  { name: 'organisation', label: text('Organisation'), switch: 'organisation_required' },
  { name: 'referrer', label: text('How did you come to know about us?'), switch: 'referrer_required' },
];

const labels = Object.fromEntries([EMAIL, ...DETAILS].map(({ name, label }) => [name, label]));
export const CUSTOMER_NAMES: FieldLabels<FlatCustomerForm> = {
  withValue: { display_name: text('Customer name'), mobile_number: text('Mobile number'), ...labels, ...ADDRESS_NAMES },
  withoutValue: {
    phone_code: text('Mobile number'),
    isBusiness: text('B2B customer'),
    tag: text('Customer category (tag)'),
    country_code: text('Country'),
    geo_coordinates: text('Address on the map'),
  },
};

/** The fields that are hidden until the user taps "More". */
const MORE = [ADDRESS_LINE, ...DETAILS];

type Switches = Pick<GarageProperties, NonNullable<Field<string>['switch']>>;
export const isMandatory = (field: Field<string>, switches: Switches) => !!field.switch && !!switches[field.switch];

export const isInCollapsedPart = (name: string) =>
  name === 'country_code' || [...MORE, ...ADDRESS_PARTS].some((field) => field.name === name);
export const needsMore = (switches: Switches) => MORE.some((field) => isMandatory(field, switches));

/** The first empty field that is mandatory in this garage. */
export const missingCustomerField = (form: CustomerForm, switches: Switches) =>
  [EMAIL, ...MORE].find((field) => {
    const value = field.name === 'line' ? addressLine(form) : form[field.name];
    return isMandatory(field, switches) && !value?.trim();
  })?.name;

export const missingAddressPart = ({ address }: Pick<CustomerForm, 'address'>) =>
  missingPart(address) ?? (address.country_code ? undefined : 'country_code');

export const MANDATORY = text('Fields marked * are mandatory. Please fill all mandatory fields.');

/** Invoices of Saudi businesses need the complete address and the tax number. */
export function businessError(form: CustomerForm, country: SystemCountry): FieldError | undefined {
  if (!isSaudi(country) || !form.isBusiness) return undefined;
  const missing = missingAddressPart(form);
  if (missing) return { message: MANDATORY, field: missing };
  return form.gst.trim() ? undefined : { message: text('Please enter tax number'), field: 'gst' };
}

/** Checks the discounts in the customer's credit terms, because they apply to every order. */
export function creditDiscountError(credit: Partial<CustomerCredit>): FieldError | undefined {
  const field = (['part_discount', 'service_discount'] as const).find((name) => refusedPercent(credit[name], undefined));
  return field && { message: text('Please enter valid discount'), field };
}

type PhoneNumber = Pick<CustomerForm, 'phone_code' | 'mobile_number'>;
/** Whether the format of the number can be checked, which only Saudi garages do for numbers of their own country. */
const canCheckFormat = ({ phone_code }: PhoneNumber, country: SystemCountry) =>
  isSaudi(country) && phone_code === String(country.phone_code);

/** Why this can't be a customer's mobile number, if so. */
export function mobileError(number: PhoneNumber, country: SystemCountry): string | undefined {
  const { mobile_number, phone_code } = number;
  const isWrong = canCheckFormat(number, country) && !validateMobileNoSA(nationalNumber(mobile_number, phone_code));
  const error = phoneError(mobile_number, phone_code);
  return isWrong && !/^\s*(\+|00)/.test(mobile_number) ? text('Please enter a valid 9 digit mobile number (e.g., 5xxxxxxxx)') : error;
}
