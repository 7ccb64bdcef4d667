import { text } from '../../../app/core/translation';
import type { OrderSubStatus } from '../../../backend/orders';

export const newSubStatus = (garage_id: number): OrderSubStatus => ({
  garage_id,
  name: '',
  color: '#000000',
  sequence_number: null,
  status: true,
});

export const inSequence = (all: readonly OrderSubStatus[]) =>
  [...all].sort((one, other) => (one.sequence_number ?? 0) - (other.sequence_number ?? 0));

/** Letters of any script, digits and blanks are fine; no sign between them in ASCII is. */
const SIGNS = /[!-/:-@[-`{-~]/;

/** What keeps a new one from being stored. */
export function subStatusFault({ name, sequence_number }: OrderSubStatus): string | undefined {
  if (SIGNS.test(name)) return text('Sub Status name can not contain special Characters');
  return name.trim() && sequence_number !== null ? undefined : text('Please fill all the required details');
}
