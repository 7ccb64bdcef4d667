import type { GarageUser } from '#core/session/records';
import type { FieldLabels } from '#core/typed/describe-conflicts';
import { generateRandomString, text } from '#core/words/text';
import { validateEmail } from '#core/words/validation';
import type { GarageUserChanges, GarageUserRequest } from '#backend/users';
import { nationalNumber, phoneError } from '#rules/customers/phone-number';

/** A member of staff, as edited in the form. Missing values are empty strings. */
export interface GarageUserForm {
  first_name: string;
  last_name: string;
  mobile_number: string;
  email: string;
  profile_pic: string;
  pass_code: string;
  /** The highest discount that the user may give, in percent. Empty means no limit. */
  max_discount: string;
  roles: string[];
  is_active: boolean;
}

export const USER_NAMES: FieldLabels<GarageUserForm> = {
  withValue: {
    first_name: text('First name'),
    last_name: text('Last name'),
    mobile_number: text('Mobile number'),
    email: text('Email'),
    max_discount: text('Maximum discount (%)'),
  },
  withoutValue: { profile_pic: text('Picture'), pass_code: text('Passcode'), roles: text('Roles'), is_active: text('Active') },
};

export const roleNames = ({ roles = '' }: Pick<GarageUser, 'roles'>) =>
  roles
    .split(',')
    .map((role) => role.trim())
    .filter(Boolean);

export const garageUserForm = (user: Partial<GarageUser>): GarageUserForm => ({
  // old accounts have only a display name
  first_name: user.first_name || (user.last_name ? '' : (user.display_name ?? '')),
  last_name: user.last_name ?? '',
  mobile_number: user.mobile_number ?? '',
  email: user.email ?? '',
  profile_pic: user.profile_pic ?? '',
  pass_code: user.pass_code ?? '',
  max_discount: String(user.max_discount ?? ''),
  roles: roleNames(user),
  is_active: !!user.is_active,
});

/**
 * Whether the stored roles differ from the chosen ones. This happens if the new user already works at another branch: they keep their roles
 * there.
 */
export const hasOtherRoles = (stored: GarageUser, { roles }: GarageUserForm) =>
  roleNames(stored).sort().join() !== [...roles].sort().join();

/** The first invalid field, and the message for it. */
export function errorIn(
  form: GarageUserForm,
  phoneCode: string,
  stored?: Partial<GarageUser>,
): { message: string; field: keyof GarageUserForm } | undefined {
  if (Number(form.max_discount) > 100) return { message: text("A discount can't be above 100 %."), field: 'max_discount' };
  if (form.email.trim() && !validateEmail(form.email)) return { message: text('Please enter a valid email address'), field: 'email' };
  if (!nationalNumber(form.mobile_number, phoneCode)) return { message: text('Please enter mobile number'), field: 'mobile_number' };
  const phone = form.mobile_number === (stored?.mobile_number ?? '') ? undefined : phoneError(form.mobile_number, phoneCode);
  if (phone) return { message: phone, field: 'mobile_number' };
  if (!form.roles.length) return { message: text('Please select at least one role to proceed.'), field: 'roles' };
  return undefined;
}

/** The garage where a user works. New users get its phone code and language. */
export interface Employer {
  garage_id: number;
  country_phone_code: string;
  language_code: string;
}

export const createRequest = (form: GarageUserForm, employer: Employer): GarageUserRequest => ({
  ...employer,
  first_name: form.first_name.trim(),
  last_name: form.last_name.trim(),
  mobile_number: nationalNumber(form.mobile_number, employer.country_phone_code),
  email: form.email.trim(),
  profile_pic: form.profile_pic || undefined,
  pass_code: form.pass_code.trim(),
  max_discount: form.max_discount ? Number(form.max_discount) : undefined,
  roles: form.roles,
  is_active: true,
});

export const updateRequest = (
  form: GarageUserForm,
  user_id: number,
  { garage_id, country_phone_code }: Omit<Employer, 'language_code'>,
): GarageUserChanges => ({
  user_id,
  garage_id,
  first_name: form.first_name.trim(),
  last_name: form.last_name.trim(),
  display_name: [form.first_name, form.last_name].join(' ').trim(),
  mobile_number: nationalNumber(form.mobile_number, country_phone_code),
  email: form.email.trim(),
  profile_pic: form.profile_pic,
  pass_code: form.pass_code.trim(),
  // null removes the limit; undefined would keep the previous one
  max_discount: form.max_discount ? Number(form.max_discount) : null,
  roles: form.roles,
  is_active: form.is_active,
});

const PASS_CODE_ALPHABET = '0123456789abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXY';

/** Creates a code with which a technician opens their own page on a job board that several technicians share. */
export const newPassCode = () => generateRandomString(6, PASS_CODE_ALPHABET);
