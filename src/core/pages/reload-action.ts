import { inject } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { UtilService } from '#core/messages/util';
import { text } from '#core/words/text';
import { isReachable } from './missing-file';

/** The action of a "reload" button. Checks the connection first, since the browser would replace the app by an error page when offline. */
export function reloadAction() {
  const util = inject(UtilService);
  return userAction(async () => {
    if (await isReachable(import.meta.url)) location.reload();
    else await util.presentToast(text('Check your internet connection or please contact administrator.'));
  });
}
