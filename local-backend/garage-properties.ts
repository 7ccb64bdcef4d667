import type { RatesIncludeTax } from '#rules/tax/added-tax';
import { GARAGE_PROPERTY_NAMES } from '#backend/garage-property-names';
import { Garage } from './engine/accounts';
import { add, change, type Call } from './engine/call';
import { UntranslatedRefusal } from './engine/errors';
import { defineRecord, text } from './engine/records';
import type { Store } from './engine/store';
import { utcNow } from './engine/times';
import { Recommendation } from './lists';

export const Property = defineRecord('property', 'id', { property_name: text, property_value: text });
export const storedProperty = (call: Call, property_name: string | undefined) =>
  call.store.all(Property, { garage_id: call.garage_ids[0], property_name })[0];

/** Whether the garage's rates for services and parts include tax. */
export function ratesIncludeTax(call: Call): RatesIncludeTax {
  const { service_tax_inclusive, part_tax_inclusive } = GARAGE_PROPERTY_NAMES;
  const isOn = (name: string, defaultValue: string) => (storedProperty(call, name)?.property_value ?? defaultValue) === 'true';
  return { services: isOn(service_tax_inclusive, 'false'), parts: isOn(part_tax_inclusive, 'true') };
}

/** A garage has only one property of each name, so an existing one is changed. */
export function setProperty(call: Call, body: unknown) {
  const input = Property.read(body);
  if (!input.property_name) throw new UntranslatedRefusal('A property needs a name');
  const stored = storedProperty(call, input.property_name);
  return stored ? change(call, Property, stored, input) : add(call, Property, input);
}

/** Features that every garage has from the start, because no page switches them on. */
const MODULES: string[] = [
  GARAGE_PROPERTY_NAMES.order_sub_status_enabled,
  GARAGE_PROPERTY_NAMES.loyalty,
  GARAGE_PROPERTY_NAMES.amc_enabled,
  GARAGE_PROPERTY_NAMES.bay_enabled,
  GARAGE_PROPERTY_NAMES.shift_module_enabled,
  GARAGE_PROPERTY_NAMES.mechanic_assignment_enabled,
  GARAGE_PROPERTY_NAMES.tally_enabled,
];

/** The user's answers when registering a garage. */
export const Answers = defineRecord('set of answers', 'id', { question_one: text, question_two: text, question_three: text });
/** Inspections add a page before each order, so only garages that have chosen them get them. */
const wantsInspections = (store: Store, garage_id: number) =>
  store.all(Answers, { garage_id }).some(({ question_three = '' }) => question_three.split(',').includes('Digital vehicle inspection'));

/** Switches on the garage's features. Properties that are already stored don't change, even if they are off. */
export function switchOn(store: Store, garage_id: number): void {
  const storedNames = store.all(Property, { garage_id }).map(({ property_name }) => property_name);
  const { inspection_enabled, recommendation_master_set } = GARAGE_PROPERTY_NAMES;
  const featureNames = [
    ...MODULES,
    ...(wantsInspections(store, garage_id) ? [inspection_enabled] : []),
    ...(store.all(Recommendation, { garage_id }).length ? [recommendation_master_set] : []),
  ];
  for (const property_name of featureNames)
    if (!storedNames.includes(property_name))
      store.add(Property, { garage_id, property_name, property_value: 'true', created_at: utcNow() });
}

export const switchAllOn = (store: Store) => store.all(Garage).forEach(({ garage_id }) => switchOn(store, garage_id));
