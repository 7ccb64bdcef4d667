import type { RatesHoldTax } from '#rules/tax/added-tax';
import { GARAGE_PROPERTY_NAMES } from '#backend/garage-property-names';
import { garage } from './engine/accounts';
import { add, change, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { kind, text } from './engine/records';
import type { Store } from './engine/store';
import { utcNow } from './engine/times';
import { recommendation } from './lists';

export const property = kind('property', 'id', { property_name: text, property_value: text });
export const storedProperty = (call: Call, property_name: string | undefined) =>
  call.store.all(property, { garage_id: call.garage_ids[0], property_name })[0];

/** Whether the garage enters its rates with tax. */
export function ratesHoldTax(call: Call): RatesHoldTax {
  const { service_tax_inclusive, part_tax_inclusive } = GARAGE_PROPERTY_NAMES;
  const isOn = (name: string, usual: string) => (storedProperty(call, name)?.property_value ?? usual) === 'true';
  return { services: isOn(service_tax_inclusive, 'false'), parts: isOn(part_tax_inclusive, 'true') };
}

/** One property for each name: whoever writes it again changes it. */
export function setProperty(call: Call, body: unknown) {
  const given = property.read(body);
  if (!given.property_name) throw new Refusal('A property needs a name');
  const stored = storedProperty(call, given.property_name);
  return stored ? change(call, property, stored, given) : add(call, property, given);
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
export const answers = kind('set of answers', 'id', { question_one: text, question_two: text, question_three: text });
/** Inspections put a page before each order, so they are for garages that chose them. */
const wantsInspections = (store: Store, garage_id: number) =>
  store.all(answers, { garage_id }).some(({ question_three = '' }) => question_three.split(',').includes('Digital vehicle inspection'));

/** Switches on what a garage works with. What it has stored already stays, also what is off. */
export function switchOn(store: Store, garage_id: number): void {
  const known = store.all(property, { garage_id }).map(({ property_name }) => property_name);
  const { inspection_enabled, recommendation_master_set } = GARAGE_PROPERTY_NAMES;
  const wanted = [
    ...MODULES,
    ...(wantsInspections(store, garage_id) ? [inspection_enabled] : []),
    ...(store.all(recommendation, { garage_id }).length ? [recommendation_master_set] : []),
  ];
  for (const property_name of wanted)
    if (!known.includes(property_name)) store.add(property, { garage_id, property_name, property_value: 'true', created_at: utcNow() });
}

export const switchAllOn = (store: Store) => store.all(garage).forEach(({ garage_id }) => switchOn(store, garage_id));
