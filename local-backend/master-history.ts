import { type Requests } from './engine/answers';
import { add, change, type Call } from './engine/call';
import { among } from './engine/filters';
import { oldestFirst, search } from './engine/search';
import { defineRecord, number, texts, type Audited, type RecordType } from './engine/records';

/** A part or a service as it was after a change. */
const Snapshot = defineRecord('snapshot', 'id', {}, { ...texts('type action screen'), item_id: number });

type View<T> = (record: T, call: Call) => object;

function storeSnapshot<T extends Audited>(call: Call, { name, id }: RecordType<T>, view: View<T>, state: T, screen?: string): void {
  const { updated_by_name: created_by_name = state.created_by_name } = state;
  const action = JSON.stringify(view(state, call));
  add(call, Snapshot, { type: name.toUpperCase(), item_id: Number(state[id]), action, screen, created_by_name });
}

/** Stores a new or changed part or service, and a snapshot of it for its history. */
export function storeMaster<T extends Audited>(call: Call, recordType: RecordType<T>, view: View<T>, input: Partial<T>, previous?: T): T {
  // without a snapshot yet, the state before the first change is stored, too
  if (previous && !call.store.all(Snapshot, { item_id: Number(previous[recordType.id]) }).length)
    storeSnapshot(call, recordType, view, previous);
  const stored = previous ? change(call, recordType, previous, input) : add(call, recordType, { active: true, ...input });
  storeSnapshot(call, recordType, view, stored, screenName(call.screen));
  return stored;
}

/** The name of the screen in its path, such as "new add part". The path ends with an id of the visit. */
function screenName(address = ''): string | undefined {
  const names = address.split(/[?#]/)[0]!.split('/').slice(3);
  return names.findLast((name) => name.includes('-'))?.replaceAll('-', ' ') ?? names[0];
}

const findSnapshots = oldestFirst(search(Snapshot, { type: among('type'), type_id: among('item_id') }));

export const masterHistory: Requests = {
  'GET activity/master_audit/GLOBAL': (call) => {
    const found = findSnapshots(call);
    return found.length ? found.map(({ created_by_name: user_name, action, screen, type }) => ({ action, user_name, screen, type })) : null;
  },
};
