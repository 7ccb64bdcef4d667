import { createHash } from 'node:crypto';
import type { Call } from './call';
import { UntranslatedRefusal } from './errors';

/** How long responses are kept, in ms. Requests aren't repeated after three days. */
const KEPT_MS = 3 * 24 * 3600_000;

/**
 * Runs a request only once, even if the client repeats it: browsers do that after a lost connection, users when they get no response.
 * Requests with the same idempotency key get the first response again. Requests that change nothing aren't remembered. If a creation is
 * repeated with different content, it is refused, because the first record would remain as a duplicate.
 */
export function runOnce(call: Call, address: string, idempotencyKey: string, work: () => string): string {
  const { store, user, query, body, seen } = call;
  const key = `${user.user_id} ${idempotencyKey} ${address}`;
  const content = createHash('sha256')
    .update(JSON.stringify([query, body]))
    .digest('base64');
  const previous = store.answer(key);
  const isChange = !!seen?.id && !!seen.updated_at;
  if (!isChange && previous?.content === content) return previous.answer;
  if (!isChange && previous?.creates) throw new UntranslatedRefusal('This was already stored, with other content', 409, previous.answer);
  call.previousResponse = previous?.answer;
  const before = store.progress();
  const answer = work();
  const { writes, newest } = store.progress();
  if (writes === before.writes) return answer;
  store.keepAnswer({ key, content, answer, creates: Number(newest > before.newest), at: Date.now() }, Date.now() - KEPT_MS);
  return answer;
}
