import { t } from '#core/words/translation';
import type { UtilService } from '#core/messages/util';

/** Whether a checklist, or a part of one, may go with all that is in it. */
export const askToDelete = (util: UtilService, name: string): Promise<boolean> =>
  util.confirm(
    'Are You Sure ?',
    `${t('You are going to delete')} ${name}, ${t('Are you sure you want to delete, This action is irreversible')}`,
    'Delete',
    'Cancel',
    true,
  );
