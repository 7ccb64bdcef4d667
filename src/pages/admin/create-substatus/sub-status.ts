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

/** All ASCII characters except letters, digits and spaces. Letters of any script are allowed. */
const SPECIAL_CHARACTERS = /[!-/:-@[-`{-~]/;

/** Why a new sub-status can't be saved. Its name must be unique, because orders show only the name. */
export function subStatusError({ name, sequence_number }: OrderSubStatus, others: readonly OrderSubStatus[] = []): string | undefined {
  if (SPECIAL_CHARACTERS.test(name)) return text('Sub-status name cannot contain special characters');
  if (!name.trim() || sequence_number === null) return text('Please fill all the required details');
  return others.some((other) => isSameName(other.name, name)) ? text('This name already exists') : undefined;
}
