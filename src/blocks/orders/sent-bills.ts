import { windowStore } from '#core/session/window-store';

const KEY = 'vm.sent-bills';
const marks = () => (windowStore.getItem(KEY) ?? '').split(' ');
const keep = (existing: readonly string[]) => windowStore.setItem(KEY, existing.slice(-30).join(' '));

/** The order of an invoice with this mark is sent to be stored. Gives what takes the note back, but for a former try that got no answer. */
export function noteSent(invoice: string): () => void {
  const before = marks();
  if (before.includes(invoice)) return () => undefined;
  keep([...before, invoice]);
  return () => keep(marks().filter((mark) => mark !== invoice));
}
/** What was only looked at in a preview is nobody's first try. */
export const isSent = ({ invoice }: { invoice?: string }) => !invoice || marks().includes(invoice);
