import type { FieldLabels } from '#core/typed/describe-conflicts';
import type { EditedLists } from '#core/typed/edited-lists';
import { text } from '#core/words/text';
import type { ServiceMaster, ServiceMasterRequest } from '#backend/catalogue';
import type { TaxCategory } from '#backend/lists';
import { toNumber } from '#rules/money/rounding';
import { chosenFitment, type FitmentChoice, mergeFitments, selectApplicableModels } from '#rules/vehicles/fitment';

/** The form of a service. Empty fields are empty texts. */
export interface ServiceForm {
  service_name: string;
  service_number: string;
  description: string;
  /** Working hours. */
  hours: string;
  price: string;
  /** The name of the category. */
  component_category: string;
  tax_category_id?: number;
  sac: string;
  is_generic: boolean;
  /** Also kept while the service is for all vehicles, in case the user changes their mind. */
  fitment: FitmentChoice;
  image: string;

  /** The name and number that were checked, so that they may be stored even if other services have them. */
  cleared?: string;
}

export const SERVICE_NAMES: FieldLabels<ServiceForm> = {
  withValue: {
    service_name: text('Service name'),
    service_number: text('Service number'),
    description: text('Description'),
    hours: text('Hours'),
    price: text('Price'),
    component_category: text('Category'),
  },
  withoutValue: { tax_category_id: text('Tax'), is_generic: text('Vehicles'), fitment: text('Vehicles'), image: text('Image') },
};

export const SERVICE_LISTS: EditedLists<ServiceForm> = { fitment: { merge: mergeFitments, enabledBy: 'is_generic' } };

export const serviceForm = (stored: Partial<ServiceMaster>): ServiceForm => ({
  service_name: stored.service_name ?? '',
  service_number: stored.service_number ?? '',
  description: stored.description ?? '',
  hours: String(stored.hours ?? ''),
  price: String(stored.price ?? ''),
  component_category: stored.component_category ?? '',
  tax_category_id: stored.tax_category_id,
  sac: stored.sac ?? '',
  is_generic: stored.is_generic ?? true,
  fitment: chosenFitment(stored.vehicles ?? []),
  image: stored.image ?? '',
});

/** Every service takes time, so 0 or less becomes 1. */
export const checkNeagitiveValue = (hours: string) => (hours && toNumber(hours) <= 0 ? '1' : hours);

/** The members that a service gets from its tax category. If the category has no tax code, the service keeps its own. */
export const taxOfService = ({ tax_category_id, hsn_or_sac }: TaxCategory, own: string): Partial<ServiceForm> => ({
  tax_category_id,
  sac: hsn_or_sac || own,
});

/** The first error, with the field that it is in. */
export function serviceError({ is_generic, fitment, service_name, price }: ServiceForm): { message: string; field: string } | undefined {
  if (!is_generic && !fitment.brandIds.length) return { message: text('Please select brand first'), field: 'brands' };
  if (!service_name.trim()) return { message: text('Please enter service name'), field: 'service_name' };
  if (toNumber(price) < 0) return { message: text('A price cannot be negative'), field: 'price' };
  return undefined;
}

const nameAndNumber = ({ service_name, service_number }: ServiceForm) => JSON.stringify([service_name, service_number]);

export const isCleared = (form: ServiceForm, stored: Partial<ServiceMaster>) =>
  [form.cleared, nameAndNumber(serviceForm(stored))].includes(nameAndNumber(form));

export const markChecked = (form: ServiceForm): Partial<ServiceForm> => ({ cleared: nameAndNumber(form) });

const amount = (typed: string) => (typed ? toNumber(typed) : null);

export function serviceRequest(form: ServiceForm, garage_id: number, stored: Partial<ServiceMaster>): ServiceMasterRequest {
  const { cleared: _cleared, fitment, ...typed } = form;
  const request: ServiceMasterRequest = {
    ...typed,
    garage_id,
    hours: amount(checkNeagitiveValue(form.hours)),
    price: amount(form.price),
    vehicles: form.is_generic ? [] : selectApplicableModels(fitment.brandIds, fitment.models),
    active: stored.active ?? true,
    updated_at: stored.updated_at,
  };
  // an empty member is only sent if it clears a stored value
  const isNeeded = ([name, value]: [string, unknown]) =>
    (value !== '' && value !== null) || (stored[name as keyof ServiceMaster] ?? '') !== '';
  return Object.fromEntries(Object.entries(request).filter(isNeeded)) as unknown as ServiceMasterRequest;
}
