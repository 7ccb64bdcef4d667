import { text } from '#core/words/text';
import type { UtilService } from '#core/messages/util';
import type { ItemType } from '#backend/value-types';

const QUESTIONS: Record<ItemType, [string, string]> = {
  PART: [text('Part with same name/number already exists'), text('Do you want to create this part with the same name/number?')],
  SERVICE: [text('Service with same name/number already exists'), text('Do you want to create this service with the same name/number?')],
};

/** Asks whether to save an item although another one has the same name or number. */
export const confirmDuplicate = (util: UtilService, type: ItemType) => util.confirm(...QUESTIONS[type], 'Yes', 'No');
