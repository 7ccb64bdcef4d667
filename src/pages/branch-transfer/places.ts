import { text } from '#core/words/text';

/** Where a part of a transfer is: still asked for, put aside, on its way, or in the other branch. */
export type Place = 'asked' | 'ready' | 'sent' | 'done';

export const PLACES: Record<Place, { label: string; colour: string }> = {
  asked: { label: text('Requested'), colour: 'var(--vm-red)' },
  ready: { label: text('Ready for transit'), colour: 'var(--vm-orange)' },
  sent: { label: text('On the way'), colour: 'var(--vm-orange)' },
  done: { label: text('Done'), colour: 'var(--vm-green)' },
};
