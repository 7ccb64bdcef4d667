import { inject } from '@angular/core';
import { NavigationCancel, NavigationEnd, Router } from '@angular/router';
import { Leaving } from '#core/pages/leaving';
import { NavigationService } from '#core/pages/navigation';
import { onDialogs } from '#core/screen/focus';
import { closeTopDialog, isPageCovered } from './top-dialog';

/** In milliseconds: a step in the history takes a few, and more on a slow phone. */
const HISTORY_STEP_MS = 500;

/**
 * From a page that was opened by its address the browser's Back leaves the app, and nobody asks the router. So it gets a second entry in the
 * history as soon as a dialog lies over it, or something is touched on a page that asks before it is left: Back then leads to the first one,
 * and the app hears of it.
 */
export function installDialogEntry(): void {
  const navigation = inject(NavigationService);
  const leaving = inject(Leaving);
  const isHere = () => location.pathname === leaving.pathname;
  /** The page that is shown stands on its second entry. Back from a page above leads to such an entry, too, and may be refused there. */
  let isSecond = false;
  const look = () => void (isSecond = navigation.isSecondEntry && isHere());
  look();
  inject(Router).events.subscribe((event) => {
    if (event instanceof NavigationEnd || event instanceof NavigationCancel) look();
  });
  const addEntry = () => {
    // a question whether to leave comes while the browser is at the other address already
    if (isHere()) navigation.addSecondEntry();
    look();
  };
  onDialogs('WillPresent', addEntry);
  for (const touch of ['click', 'input']) addEventListener(touch, () => leaving.question && addEntry(), { capture: true });

  let mayLeave = false;
  const closeOrLeave = async () => {
    if (closeTopDialog() || !(await (leaving.question?.() ?? true))) return;
    mayLeave = true;
    history.back();
  };
  const goForward = () => {
    history.forward();
    // a second Back in the same instant is all that it undoes
    const again = setTimeout(goForward, HISTORY_STEP_MS);
    addEventListener('popstate', () => clearTimeout(again), { once: true });
  };

  addEventListener('popstate', () => {
    const cameFromSecond = isSecond && !navigation.isSecondEntry && isHere();
    look();
    if (!cameFromSecond) return;
    if (mayLeave || !(isPageCovered() || leaving.question)) {
      mayLeave = false;
      return history.back();
    }
    addEventListener('popstate', () => void closeOrLeave(), { once: true });
    goForward();
  });
}
