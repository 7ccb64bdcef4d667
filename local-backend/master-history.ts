import { type Requests } from './engine/answers';
import { add, change, type Call } from './engine/call';
import { among } from './engine/filters';
import { oldestFirst, search } from './engine/search';
import { defineRecord, number, texts, type Audited, type RecordType } from './engine/records';

/** A part or a service as it was after a change. */
const Snapshot = defineRecord('snapshot', 'id', {}, { ...texts('type action screen'), item_id: number });

type View<T> = (one: T, call: Call) => object;

function keep<T extends Audited>(call: Call, { name, id }: RecordType<T>, view: View<T>, state: T, screen?: string): void {
  const { updated_by_name: created_by_name = state.created_by_name } = state;
  const action = JSON.stringify(view(state, call));
  add(call, Snapshot, { type: name.toUpperCase(), item_id: Number(state[id]), action, screen, created_by_name });
}

/** Stores a part or a service, new or changed, and keeps a picture of it for its history. */
export function storeMaster<T extends Audited>(call: Call, recordType: RecordType<T>, view: View<T>, input: Partial<T>, previous?: T): T {
  // a master without a snapshot gets one at its first change, of what it was before
  if (previous && !call.store.all(Snapshot, { item_id: Number(previous[recordType.id]) }).length) keep(call, recordType, view, previous);
  const stored = previous ? change(call, recordType, previous, input) : add(call, recordType, { active: true, ...input });
  keep(call, recordType, view, stored, screenName(call.screen));
  return stored;
}

/** The screen's name in its address, such as "new add part". The address ends in a mark of the visit. */
function screenName(address = ''): string | undefined {
  const names = address.split(/[?#]/)[0]!.split('/').slice(3);
  return names.findLast((name) => name.includes('-'))?.replaceAll('-', ' ') ?? names[0];
}

const pictures = oldestFirst(search(Snapshot, { type: among('type'), type_id: among('item_id') }));

export const masterHistory: Requests = {
  'GET activity/master_audit/GLOBAL': (call) => {
    const found = pictures(call);
    return found.length ? found.map(({ created_by_name: user_name, action, screen, type }) => ({ action, user_name, screen, type })) : null;
  },
};
