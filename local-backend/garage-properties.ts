import { GARAGE_PROPERTY_NAMES } from '#backend/garage-property-names';
import { add, change, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { kind, text } from './engine/records';

export const property = kind('property', 'id', { property_name: text, property_value: text });
export const storedProperty = (call: Call, property_name: string | undefined) =>
  call.store.all(property, { garage_id: call.garage_ids[0], property_name })[0];

/** Whether the garage enters its rates with tax. */
export function ratesHoldTax(call: Call): Record<'services' | 'parts', boolean> {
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
