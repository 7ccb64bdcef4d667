import { text } from '#core/words/text';

/** Why a part that somebody asked for wasn't sold: what is stored, and what people read. */
export const LOST_SALE_REASONS: Readonly<Record<string, string>> = {
  'Not Available': text('Not available'),
  Damaged: text('Damaged'),
  Dislocated: text('Misplaced'),
  'High Price': text('High price'),
};
