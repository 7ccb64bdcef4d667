import { t } from '#core/words/translation';
import type { UtilService } from '#core/messages/util';

/** Asks whether to delete a checklist, a section or a checkpoint with everything in it. */
export const askToDelete = (util: UtilService, name: string): Promise<boolean> =>
  util.confirm(
    'Are you sure?',
    t("You are going to delete {{name}}. This can't be undone. Do you want to continue?", { name }),
    'Delete',
    'Cancel',
    true,
  );
