import type { CustomerCredit } from '#backend/customers';

const TERMS = ['credit_limit', 'duration', 'part_discount', 'service_discount'] as const;
/** The credit terms as text for the form. Missing values are empty strings. */
export type CreditForm = Record<(typeof TERMS)[number], string>;

export const creditForm = (credit: Partial<CustomerCredit>) =>
  Object.fromEntries(TERMS.map((name) => [name, String(credit[name] ?? '')])) as CreditForm;

export const creditTerms = (form: CreditForm) =>
  Object.fromEntries(TERMS.map((name) => [name, form[name] ? Number(form[name]) : null])) as Pick<CustomerCredit, (typeof TERMS)[number]>;
