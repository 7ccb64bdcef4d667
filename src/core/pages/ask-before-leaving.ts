import { DestroyRef, inject } from '@angular/core';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { UtilService } from '#core/messages/util';
import { askedOnce, Leaving } from './leaving';

/**
 * For a page that holds what isn't stored: asked before anybody goes back from it, as long as it is shown, or closes it as a dialog
 * without a result. Where something was saved without an answer, nothing else matters. Must be called where it is built.
 */
export function askBeforeLeaving(ask: () => Promise<boolean>): void {
  const dialog = inject(IonModalToken, { optional: true });
  const gone = inject(DestroyRef);
  const leaving = inject(Leaving);
  if (dialog) {
    // the page beneath asks about its own
    const before = leaving.sent;
    const mayLeave = askedOnce(async () => {
      const sent = leaving.unanswered.filter((mark) => !before.includes(mark));
      const leaves = await (sent.length ? leaving.asksUnanswered(sent) : ask());
      if (leaves) leaving.giveUp(before);
      return leaves;
    });
    // whoever presses Back or beside it while it slides out closes it once more
    let isLeaving = false;
    dialog.canDismiss = async (result?: unknown) => (isLeaving ||= result !== undefined || (await mayLeave()));
    // a form may stand there only for a while
    gone.onDestroy(() => (dialog.canDismiss = true));
    return;
  }
  const { questions } = leaving;
  const { pathname } = location;
  const mayLeave = askedOnce(ask);
  questions.set(pathname, mayLeave);
  gone.onDestroy(() => questions.get(pathname) === mayLeave && questions.delete(pathname));
}

/** For a page that says itself whether it holds something that would be lost. */
export function askWhileUnsaved(isUnsaved: () => unknown): void {
  const util = inject(UtilService);
  askBeforeLeaving(async () => !isUnsaved() || util.confirmLoss());
}

/**
 * For a dialog with a small form: asks before what was changed there is lost. `form` reads all that can be changed. What closes it once it is
 * stored gives a result.
 */
export function askBeforeLosing(form: () => unknown): void {
  const now = () => JSON.stringify(form());
  const untouched = now();
  askWhileUnsaved(() => now() !== untouched);
}
