import { t } from '#core/words/translation';
import type { UtilService } from '#core/messages/util';

/** Whether a checklist, or a part of one, may go with all that is in it. */
export const askToDelete = (util: UtilService, name: string): Promise<boolean> =>
  util.confirm(
    'Are you sure?',
    `${t('You are going to delete')} ${name}, ${t("This can't be undone. Do you want to continue?")}`,
    'Delete',
    'Cancel',
    true,
  );
