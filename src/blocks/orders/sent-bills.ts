import { windowStore } from '#core/session/window-store';

const KEY = 'vm.sent-bills';
const sentKeys = () => (windowStore.getItem(KEY) ?? '').split(' ');
const keep = (keys: readonly string[]) => windowStore.setItem(KEY, keys.slice(-30).join(' '));

/**
 * Remembers that an order was sent with this invoice's idempotency key. Returns a function that undoes it. That does nothing if an earlier
 * attempt had the same key, because its order may have been stored.
 */
export function rememberSent(invoice: string): () => void {
  const before = sentKeys();
  if (before.includes(invoice)) return () => undefined;
  keep([...before, invoice]);
  return () => keep(sentKeys().filter((key) => key !== invoice));
}
/** Whether an order with this invoice was sent. If it was only previewed, it wasn't. */
export const isSent = ({ invoice }: { invoice?: string }) => !invoice || sentKeys().includes(invoice);
