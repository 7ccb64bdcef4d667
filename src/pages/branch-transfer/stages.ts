import { text } from '#core/words/text';

/** The stage of a part in a transfer: requested, reserved, on its way, or received by the other branch. */
export type Stage = 'requested' | 'ready' | 'sent' | 'done';

export const STAGES: Record<Stage, { label: string; colour: string }> = {
  requested: { label: text('Requested'), colour: 'var(--vm-red)' },
  ready: { label: text('Ready for transit'), colour: 'var(--vm-orange)' },
  sent: { label: text('On the way'), colour: 'var(--vm-orange)' },
  done: { label: text('Done'), colour: 'var(--vm-green)' },
};
