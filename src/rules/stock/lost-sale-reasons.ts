import { text } from '#core/words/text';

/** Why a requested part wasn't sold. The keys are stored, and the values are shown to users. */
export const LOST_SALE_REASONS: Readonly<Record<string, string>> = {
  'Not Available': text('Not available'),
  Damaged: text('Damaged'),
  Dislocated: text('Misplaced'),
  'High Price': text('High price'),
};
