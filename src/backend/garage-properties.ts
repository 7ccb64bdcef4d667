import { GARAGE_PROPERTY_NAMES } from './garage-property-names';
import type { GaragePropertyItem } from './garages';

export type GaragePropertyMember = keyof typeof GARAGE_PROPERTY_NAMES;

/** The properties that aren't true or false. */
interface Settings {
  first_reminder_day: number;
  second_reminder_day: number;
  /** How many hours after its creation a new order is promised by default. */
  default_delivery_time_hour?: number;
  maximum_bay_allowed?: number;
  default_payment_method_id?: number;
  /** The URL of the picture inside QR codes. */
  secondary_logo?: string;
}
/** The settings of a garage. */
export type GarageProperties = Settings & Record<Exclude<GaragePropertyMember, keyof Settings>, boolean>;

const members = Object.keys(GARAGE_PROPERTY_NAMES) as GaragePropertyMember[];
const off = Object.fromEntries(members.map((member) => [member, false]));
const defaults: Partial<GarageProperties> = {
  part_tax_inclusive: true,
  first_reminder_day: 0,
  second_reminder_day: 0,
  default_delivery_time_hour: undefined,
  maximum_bay_allowed: undefined,
  default_payment_method_id: undefined,
  secondary_logo: undefined,
};

/** Converts "isPartTaxInclusive" to "part_tax_inclusive". Stored names may also have older formats, such as "is_part_tax_inclusive". */
export const memberName = (property_name: string) =>
  property_name
    .replace(/^is_?/, '')
    .replace(/[A-Z]/g, (capital, at) => (at ? '_' : '') + capital)
    .replaceAll(' ', '_')
    .toLowerCase();

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return text;
  }
}
const asText = (value: unknown) => (typeof value === 'string' ? value : JSON.stringify(value ?? null));

/** Properties that aren't stored get their default value. */
export function toGarageProperties(stored: readonly GaragePropertyItem[]): GarageProperties {
  const values = stored.map(({ property_name, property_value }) => [memberName(property_name), parse(property_value)]);
  return { ...off, ...defaults, ...Object.fromEntries(values) } as GarageProperties;
}

/** Returns the properties that must be sent to save the edited settings. */
export const changedProperties = (stored: GarageProperties, edited: GarageProperties, garage_id: number): GaragePropertyItem[] =>
  members
    .filter((member) => asText(stored[member]) !== asText(edited[member]))
    .map((member) => ({ garage_id, property_name: GARAGE_PROPERTY_NAMES[member], property_value: asText(edited[member]) }));
