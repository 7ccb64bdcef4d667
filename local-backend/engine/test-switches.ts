import { message } from '../records/messages';
import { sendReminders } from '../reminders';
import { session } from './accounts';
import { open, type Requests } from './answers';
import { Refusal } from './errors';
import { kind, number, text, type RecordOf } from './records';
import type { Store } from './store';
import { utcNow } from './times';

const fault = kind('fault', 'fault_id', { method: text, path: text, times: number, status: number, message: text, delay_ms: number });

/** Takes the next failure or delay for this request. `paths` are its actual path and its pattern. */
export function takeFault(store: Store, method: string, paths: string[]): RecordOf<typeof fault> | undefined {
  const found = store
    .all(fault)
    .reverse()
    .find((one) => (one.method ?? method) === method && paths.includes(one.path!.replace(/^\//, '')));
  if (!found) return undefined;
  const { times = 1 } = found;
  if (times > 1) store.save(fault, { ...found, times: times - 1 });
  else store.remove(found.fault_id);
  return found;
}

/** Requests with which browser tests change their own data. Only available when the service runs for tests. */
export const testSwitches: Requests = {
  'POST _test/fail': open((call) => {
    const given = fault.read(call.body);
    if (!given.path) throw new Refusal('path is missing');
    call.store.add(fault, given);
  }),
  'POST _test/expire': open(({ store }) => store.all(session).forEach(({ session_id }) => store.remove(session_id))),
  'POST _test/remind': open(({ store }) => void setImmediate(() => void sendReminders(store))),
  // messages with a time in the future aren't sent yet
  'GET _test/outbox': open(({ store }) => store.all(message).filter(({ created_at = '' }) => created_at <= utcNow())),
};
