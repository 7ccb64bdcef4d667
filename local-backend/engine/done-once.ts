import { createHash } from 'node:crypto';
import type { Call } from './call';
import { Refusal } from './errors';

/** How long answers are kept: three days later nobody repeats a request any more. */
const KEPT = 3 * 24 * 3600_000;

export const STORED_BEFORE = 'This was stored before, with other content';

/**
 * Does once what a client may ask for several times: browsers repeat a request by themselves when a connection breaks, people when no
 * answer came. Who marks a request gets the first answer again; nothing is remembered of a request that only reads. What made new
 * records isn't made anew from other content, since the first ones would stay beside them.
 */
export function doneOnce(call: Call, address: string, mark: string, work: () => string): string {
  const { store, user, query, body, seen } = call;
  const key = `${user.user_id} ${mark} ${address}`;
  const content = createHash('sha256')
    .update(JSON.stringify([query, body]))
    .digest('base64');
  const former = store.answer(key);
  const isChange = !!seen?.id && !!seen.updated_at;
  if (!isChange && former?.content === content) return former.answer;
  if (!isChange && former?.creates) throw new Refusal(STORED_BEFORE, 409, former.answer);
  call.own = former?.answer;
  const before = store.progress();
  const answer = work();
  const { writes, newest } = store.progress();
  if (writes === before.writes) return answer;
  store.keepAnswer({ key, content, answer, creates: Number(newest > before.newest), at: Date.now() }, Date.now() - KEPT);
  return answer;
}
