import { text } from '#core/words/text';
import type { CustomerCredit } from '#backend/customers';
import type { CustomerForm, SystemCountry } from '#rules/customers/customer-form';
import { businessError, creditDiscountError, mobileError } from '#rules/customers/customer-rules';
import { nationalNumber } from '#rules/customers/phone-number';
import type { FieldError } from '#rules/vehicles/vehicle-rules';

/** The first error that prevents the customer from being added. `credit` contains the terms if the customer gets credit. */
export function quickError(form: CustomerForm, country: SystemCountry, credit?: Partial<CustomerCredit>): FieldError | undefined {
  if (!nationalNumber(form.mobile_number, form.phone_code)) return { message: text('Please enter mobile number'), field: 'mobile_number' };
  const mobile = mobileError(form, country);
  if (mobile) return { message: mobile, field: 'mobile_number' };
  if (!form.display_name.trim()) return { message: text('Please enter name to continue'), field: 'display_name' };
  const error = businessError(form, country);
  if (error || !credit) return error;
  if (!credit.credit_limit) return { message: text('Please enter credit limit'), field: 'credit_limit' };
  return credit.duration ? creditDiscountError(credit) : { message: text('Please enter credit duration'), field: 'duration' };
}
