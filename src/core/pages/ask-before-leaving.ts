import { DestroyRef, inject } from '@angular/core';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { UtilService } from '#core/messages/util';
import { askOnce, Leaving } from './leaving';

/**
 * Calls `ask` before the user leaves a page with unsaved input, or closes a dialog without a result. If a request of this page got no
 * response, the user is asked about that instead. Must be called in an injection context.
 */
export function askBeforeLeaving(ask: () => Promise<boolean>): void {
  const dialog = inject(IonModalToken, { optional: true });
  const destroyRef = inject(DestroyRef);
  const leaving = inject(Leaving);
  if (dialog) {
    // requests sent before the dialog opened belong to the page below, which asks about them itself
    const before = leaving.sent;
    const mayLeave = askOnce(async () => {
      const sent = leaving.unanswered.filter((key) => !before.includes(key));
      const leaves = await (sent.length ? leaving.askAboutUnanswered(sent) : ask());
      if (leaves) leaving.giveUp(before);
      return leaves;
    });
    // a dialog that is already closing can be dismissed again by Back or a tap on the backdrop
    let isLeaving = false;
    dialog.canDismiss = async (result?: unknown) => (isLeaving ||= result !== undefined || (await mayLeave()));
    // the form may be removed while the dialog stays open
    destroyRef.onDestroy(() => (dialog.canDismiss = true));
    return;
  }
  const { questions } = leaving;
  const { pathname } = location;
  const mayLeave = askOnce(ask);
  questions.set(pathname, mayLeave);
  destroyRef.onDestroy(() => questions.get(pathname) === mayLeave && questions.delete(pathname));
}

/** Asks before the user leaves a page for which `isUnsaved` returns a truthy value. */
export function askWhileUnsaved(isUnsaved: () => unknown): void {
  const util = inject(UtilService);
  askBeforeLeaving(async () => !isUnsaved() || util.confirmLoss());
}

/**
 * Asks before the user closes a dialog with changed input. `form` returns everything that can be changed there. After saving, close the
 * dialog with a result, so that it doesn't ask.
 */
export function askBeforeLosing(form: () => unknown): void {
  const now = () => JSON.stringify(form());
  const untouched = now();
  askWhileUnsaved(() => now() !== untouched);
}
