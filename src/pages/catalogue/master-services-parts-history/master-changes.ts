import { toLocalTimeInStandardFormat } from '#core/words/dates';
import { text } from '#core/words/text';
import type { MasterAuditEntry } from '#backend/catalogue';
import type { ItemType } from '#backend/words';

/** A part or a service as it was stored by one change. */
export type Snapshot = Record<string, unknown> & { updated_at?: string | null };
export type MasterState = Omit<MasterAuditEntry, 'action'> & { action: Snapshot };

export interface FieldChange {
  label: string;
  from: unknown;
  /** Empty when the value was removed. */
  to: unknown;
}
/** What one user changed at once, or the first values. */
export interface MasterChange {
  user_name?: string;
  screen?: string;
  /** On the garage's clock. */
  time: string | null;
  fields: FieldChange[];
}

interface Field {
  label: string;
  read: (snapshot: Snapshot) => unknown;
  /** Told only when it changes, not among the first values. */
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

/** An entry that can't be read hides them all: a comparison across a gap would tell changes that nobody made. */
export function statesOf(entries: readonly MasterAuditEntry[] | null, canSeePrices = true): MasterState[] {
  const hidden = canSeePrices ? {} : { purchase_price: undefined, average_purchase_price: undefined };
  try {
    return (entries ?? []).map((entry) => ({ ...entry, action: { ...(JSON.parse(entry.action) as Snapshot), ...hidden } }));
  } catch {
    return [];
  }
}

const isMissing = (value: unknown) => value === null || value === undefined || value === '';
/** Nothing, "" and 0 count as no value. */
export const isEmpty = (value: unknown) => isMissing(value) || value === 0;

/** The backend sends a number now as one, now as its text. */
function isSame(one: unknown, other: unknown): boolean {
  if (isMissing(one) && isMissing(other)) return true;
  if (typeof one === 'number' && typeof other === 'string') return one === Number(other);
  if (typeof one === 'string' && typeof other === 'number') return Number(one) === other;
  return one === other;
}

const timeOf = ({ action }: MasterState) => (action.updated_at ? Date.parse(`${action.updated_at}Z`) : 0);

/** What changed from each state to the next, the latest change first and the first values last. */
export function masterChanges(states: readonly MasterState[], type: ItemType, zone: string | undefined): MasterChange[] {
  const fields = FIELDS[type] ?? [];
  const ordered = [...states].sort((a, b) => timeOf(a) - timeOf(b));
  const asChange = ({ user_name, screen, action }: MasterState, changed: FieldChange[]): MasterChange => ({
    user_name,
    screen,
    time: toLocalTimeInStandardFormat(action.updated_at, zone),
    fields: changed,
  });

  const first = ordered.slice(0, 1).map((state) => {
    const input = fields.filter(({ isOnlyCompared, read }) => !isOnlyCompared && !isEmpty(read(state.action)));
    return asChange(
      state,
      input.map(({ label, read }) => ({ label, from: null, to: read(state.action) })),
    );
  });
  const later = ordered.slice(1).map((state, index) => {
    const before = ordered[index]!.action;
    const changed = fields.filter(({ read }) => !isSame(read(before), read(state.action)));
    return asChange(
      state,
      changed.map(({ label, read }) => ({ label, from: read(before), to: read(state.action) })),
    );
  });
  return [...first, ...later].reverse().filter((change) => change.fields.length);
}
