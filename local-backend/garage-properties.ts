import type { RatesHoldTax } from '#rules/tax/added-tax';
import { GARAGE_PROPERTY_NAMES } from '#backend/garage-property-names';
import { Garage } from './engine/accounts';
import { add, change, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { defineRecord, text } from './engine/records';
import type { Store } from './engine/store';
import { utcNow } from './engine/times';
import { Recommendation } from './lists';

export const Property = defineRecord('property', 'id', { property_name: text, property_value: text });
export const storedProperty = (call: Call, property_name: string | undefined) =>
  call.store.all(Property, { garage_id: call.garage_ids[0], property_name })[0];

/** Whether the garage enters its rates with tax. */
export function ratesHoldTax(call: Call): RatesHoldTax {
  const { service_tax_inclusive, part_tax_inclusive } = GARAGE_PROPERTY_NAMES;
  const isOn = (name: string, usual: string) => (storedProperty(call, name)?.property_value ?? usual) === 'true';
  return { services: isOn(service_tax_inclusive, 'false'), parts: isOn(part_tax_inclusive, 'true') };
}

/** One property for each name: whoever writes it again changes it. */
export function setProperty(call: Call, body: unknown) {
  const input = Property.read(body);
  if (!input.property_name) throw new Refusal('A property needs a name');
  const stored = storedProperty(call, input.property_name);
  return stored ? change(call, Property, stored, input) : add(call, Property, input);
}

/** What every garage works with from its first day: no page switches these on. */
const MODULES: string[] = [
  GARAGE_PROPERTY_NAMES.order_sub_status_enabled,
  GARAGE_PROPERTY_NAMES.loyalty,
  GARAGE_PROPERTY_NAMES.amc_enabled,
  GARAGE_PROPERTY_NAMES.bay_enabled,
  GARAGE_PROPERTY_NAMES.shift_module_enabled,
  GARAGE_PROPERTY_NAMES.mechanic_assignment_enabled,
  GARAGE_PROPERTY_NAMES.tally_enabled,
];

/** What whoever registers a garage says of it. */
export const Answers = defineRecord('set of answers', 'id', { question_one: text, question_two: text, question_three: text });
/** Inspections put a page before each order, so they are for garages that chose them. */
const wantsInspections = (store: Store, garage_id: number) =>
  store.all(Answers, { garage_id }).some(({ question_three = '' }) => question_three.split(',').includes('Digital vehicle inspection'));

/** Switches on what a garage works with. What it has stored already stays, also what is off. */
export function switchOn(store: Store, garage_id: number): void {
  const existing = store.all(Property, { garage_id }).map(({ property_name }) => property_name);
  const { inspection_enabled, recommendation_master_set } = GARAGE_PROPERTY_NAMES;
  const wanted = [
    ...MODULES,
    ...(wantsInspections(store, garage_id) ? [inspection_enabled] : []),
    ...(store.all(Recommendation, { garage_id }).length ? [recommendation_master_set] : []),
  ];
  for (const property_name of wanted)
    if (!existing.includes(property_name)) store.add(Property, { garage_id, property_name, property_value: 'true', created_at: utcNow() });
}

export const switchAllOn = (store: Store) => store.all(Garage).forEach(({ garage_id }) => switchOn(store, garage_id));
