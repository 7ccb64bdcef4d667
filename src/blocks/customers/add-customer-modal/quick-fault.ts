import { text } from '#core/words/text';
import type { CustomerCredit } from '#backend/customers';
import type { CustomerForm, SystemCountry } from '#rules/customers/customer-form';
import { businessFault, creditDiscountFault, mobileFault } from '#rules/customers/customer-rules';
import { nationalNumber } from '#rules/customers/phone-number';
import type { Fault } from '#rules/vehicles/vehicle-rules';

/** What keeps a customer from being added on the spot; the first of it is shown. `credit`: the terms, when credit is granted. */
export function quickFault(form: CustomerForm, country: SystemCountry, credit?: Partial<CustomerCredit>): Fault | undefined {
  if (!nationalNumber(form.mobile_number, form.phone_code)) return { message: text('Please enter mobile number'), field: 'mobile_number' };
  const mobile = mobileFault(form, country);
  if (mobile) return { message: mobile, field: 'mobile_number' };
  if (!form.display_name.trim()) return { message: text('Please enter name to continue'), field: 'display_name' };
  const fault = businessFault(form, country);
  if (fault || !credit) return fault;
  if (!credit.credit_limit) return { message: text('Please enter credit limit'), field: 'credit_limit' };
  return credit.duration ? creditDiscountFault(credit) : { message: text('Please enter credit duration'), field: 'duration' };
}
