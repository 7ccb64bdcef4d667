import type { CustomerCredit } from '#backend/customers';

const TERMS = ['credit_limit', 'duration', 'part_discount', 'service_discount'] as const;
/** The terms as they are read and typed. Nothing is an empty text. */
export type CreditForm = Record<(typeof TERMS)[number], string>;

export const creditForm = (credit: Partial<CustomerCredit>) =>
  Object.fromEntries(TERMS.map((name) => [name, String(credit[name] ?? '')])) as CreditForm;

export const creditTerms = (form: CreditForm) =>
  Object.fromEntries(TERMS.map((name) => [name, form[name] ? Number(form[name]) : null])) as Pick<CustomerCredit, (typeof TERMS)[number]>;
