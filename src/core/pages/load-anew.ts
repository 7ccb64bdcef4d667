import { inject } from '@angular/core';
import { guard } from '#core/backend/busy';
import { UtilService } from '#core/messages/util';
import { text } from '#core/words/text';
import { isAnswered } from './missing-file';

/** For a button that starts the app anew. Without a connection, the browser's own error page would take its place. */
export function loadAnew() {
  const util = inject(UtilService);
  return guard(async () => {
    if (await isAnswered(import.meta.url)) location.reload();
    else await util.presentToast(text('Check your internet connection or please contact administrator.'));
  });
}
