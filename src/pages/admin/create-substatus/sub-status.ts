import { isSameName, text } from '#core/words/text';
import type { OrderSubStatus } from '#backend/orders';

export const newSubStatus = (garage_id: number): OrderSubStatus => ({
  garage_id,
  name: '',
  color: '#000000',
  sequence_number: null,
  status: true,
});

export const inSequence = (all: readonly OrderSubStatus[]) =>
  [...all].sort((orderSubStatus, other) => (orderSubStatus.sequence_number ?? 0) - (other.sequence_number ?? 0));

/** All of ASCII but letters, digits and blanks. Letters of any script are fine. */
const SIGNS = /[!-/:-@[-`{-~]/;

/** What keeps a new sub-status from being stored. Orders show its name, so that it needs one of its own. */
export function subStatusError({ name, sequence_number }: OrderSubStatus, others: readonly OrderSubStatus[] = []): string | undefined {
  if (SIGNS.test(name)) return text('Sub-status name cannot contain special characters');
  if (!name.trim() || sequence_number === null) return text('Please fill all the required details');
  return others.some((other) => isSameName(other.name, name)) ? text('There is one with this name already') : undefined;
}
