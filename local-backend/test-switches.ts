import { Message } from './records/messages';
import { sendReminders } from './reminders';
import { Session } from './engine/accounts';
import { open, type Requests } from './engine/answers';
import { UntranslatedRefusal } from './engine/errors';
import { defineRecord, number, text, type RecordOf } from './engine/records';
import type { Store } from './engine/store';
import { utcNow } from './engine/times';

const TestError = defineRecord('fault', 'fault_id', {
  method: text,
  path: text,
  times: number,
  status: number,
  message: text,
  delay_ms: number,
});

/**
 * Returns the next failure or delay that a test requested for this request, and counts it as used. `paths`: its actual path and its route
 * pattern.
 */
export function takeError(store: Store, method: string, paths: string[]): RecordOf<typeof TestError> | undefined {
  const found = store
    .all(TestError)
    .reverse()
    .find((error) => (error.method ?? method) === method && paths.includes(error.path!.replace(/^\//, '')));
  if (!found) return undefined;
  const { times = 1 } = found;
  if (times > 1) store.save(TestError, { ...found, times: times - 1 });
  else store.remove(found.fault_id);
  return found;
}

/** Requests with which browser tests change their own data. Only available when the service runs for tests. */
export const testSwitches: Requests = {
  'POST _test/fail': open((call) => {
    const input = TestError.read(call.body);
    if (!input.path) throw new UntranslatedRefusal('path is missing');
    call.store.add(TestError, input);
  }),
  'POST _test/expire': open(({ store }) => store.all(Session).forEach(({ session_id }) => store.remove(session_id))),
  'POST _test/remind': open(({ store }) => void setImmediate(() => void sendReminders(store))),
  // messages with a time in the future aren't sent yet
  'GET _test/outbox': open(({ store }) => store.all(Message).filter(({ created_at = '' }) => created_at <= utcNow())),
};
