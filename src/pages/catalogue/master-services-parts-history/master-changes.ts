import { toLocalTimeInStandardFormat } from '#core/words/dates';
import { text } from '#core/words/text';
import type { MasterAuditEntry } from '#backend/catalogue';
import type { ItemType } from '#backend/value-types';

/** A part or service as it was after a change. */
export type Snapshot = Record<string, unknown> & { updated_at?: string | null };
export type MasterState = Omit<MasterAuditEntry, 'action'> & { action: Snapshot };

export interface FieldChange {
  label: string;
  from: unknown;
  /** Empty if the value was removed. */
  to: unknown;
}
/** The fields that a user changed at the same time, or the first values. */
export interface MasterChange {
  user_name?: string;
  screen?: string;
  /** In the garage's time zone. */
  time: string | null;
  fields: FieldChange[];
}

interface Field {
  label: string;
  read: (snapshot: Snapshot) => unknown;
  /** Shown only if it changes, not among the first values. */
  isOnlyCompared?: true;
}

const member = (name: string, label: string): Field => ({ label, read: (snapshot) => snapshot[name] });
const FIELDS: Record<ItemType, Field[]> = {
  SERVICE: [
    member('service_number', text('Service no.')),
    member('service_name', text('Service name')),
    member('component_category', text('Component category')),
    member('hours', text('Hours')),
    member('price', text('Price')),
    member('sac', text('SAC')),
    member('description', text('Description')),
  ],
  PART: [
    member('part_number', text('Part no.')),
    member('part_name', text('Part name')),
    member('component_category', text('Component category')),
    member('purchase_price', text('Purchase price')),
    member('mrp', text('Price')),
    member('sku', text('SKU')),
    { label: text('Manufacturer'), read: manufacturerOf },
    { ...member('unit', text('Unit')), isOnlyCompared: true },
  ],
};

export function manufacturerOf({ part_manufacturer }: Snapshot): unknown {
  return (part_manufacturer as { manufacturer_name?: string } | null | undefined)?.manufacturer_name;
}

/**
 * Parses the entries. If one of them is invalid, returns none, since comparing the entries before and after it would show changes that
 * nobody made.
 */
export function statesOf(entries: readonly MasterAuditEntry[] | null, canSeePrices = true): MasterState[] {
  const hidden = canSeePrices ? {} : { purchase_price: undefined, average_purchase_price: undefined };
  try {
    return (entries ?? []).map((entry) => ({ ...entry, action: { ...(JSON.parse(entry.action) as Snapshot), ...hidden } }));
  } catch {
    return [];
  }
}

const isMissing = (value: unknown) => value === null || value === undefined || value === '';
/** Whether there is no value, which includes "" and 0. */
export const isEmpty = (value: unknown) => isMissing(value) || value === 0;

/** Compares two values. The backend sends the same number sometimes as a number and sometimes as text. */
function isSame(value: unknown, other: unknown): boolean {
  if (isMissing(value) && isMissing(other)) return true;
  if (typeof value === 'number' && typeof other === 'string') return value === Number(other);
  if (typeof value === 'string' && typeof other === 'number') return Number(value) === other;
  return value === other;
}

const timeOf = ({ action }: MasterState) => (action.updated_at ? Date.parse(`${action.updated_at}Z`) : 0);

/** The differences between successive states, the latest first. The last entry contains the first values. */
export function masterChanges(states: readonly MasterState[], type: ItemType, zone: string | undefined): MasterChange[] {
  const fields = FIELDS[type] ?? [];
  const ordered = [...states].sort((a, b) => timeOf(a) - timeOf(b));
  const toChange = ({ user_name, screen, action }: MasterState, changed: FieldChange[]): MasterChange => ({
    user_name,
    screen,
    time: toLocalTimeInStandardFormat(action.updated_at, zone),
    fields: changed,
  });

  const first = ordered.slice(0, 1).map((state) => {
    const filledFields = fields.filter(({ isOnlyCompared, read }) => !isOnlyCompared && !isEmpty(read(state.action)));
    return toChange(
      state,
      filledFields.map(({ label, read }) => ({ label, from: null, to: read(state.action) })),
    );
  });
  const later = ordered.slice(1).map((state, index) => {
    const before = ordered[index]!.action;
    const changed = fields.filter(({ read }) => !isSame(read(before), read(state.action)));
    return toChange(
      state,
      changed.map(({ label, read }) => ({ label, from: read(before), to: read(state.action) })),
    );
  });
  return [...first, ...later].reverse().filter((change) => change.fields.length);
}
