import { inject } from '@angular/core';
import { NavigationCancel, NavigationEnd, Router } from '@angular/router';
import { Leaving } from '#core/pages/leaving';
import { NavigationService } from '#core/pages/navigation';
import { onDialogs } from '#core/screen/focus';
import { closeTopDialog, isPageCovered } from './top-dialog';

/** A step in the history takes a few ms, but more on slow phones. */
const HISTORY_STEP_MS = 500;

/**
 * Lets the browser's Back button close a dialog, or ask about unsaved input, on a page that was opened by its URL. Normally, Back would
 * leave the app there without calling the router. So the page gets a second history entry when a dialog opens, or when the user taps or
 * types on a page that asks before it is left. Back then leads to the first entry, and the app is notified.
 */
export function installDialogEntry(): void {
  const navigation = inject(NavigationService);
  const leaving = inject(Leaving);
  const isHere = () => location.pathname === leaving.pathname;
  /** Whether the current page is at its second entry. Back from a page above also leads to such an entry, but may be refused. */
  let isSecond = false;
  const updateIsSecond = () => void (isSecond = navigation.isSecondEntry && isHere());
  updateIsSecond();
  inject(Router).events.subscribe((event) => {
    if (event instanceof NavigationEnd || event instanceof NavigationCancel) updateIsSecond();
  });
  const addEntry = () => {
    // while the page asks whether to leave, the browser already has the URL of another page
    if (isHere()) navigation.addSecondEntry();
    updateIsSecond();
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
    // if the user pressed Back twice at once, the first `forward` only undoes the second press
    const again = setTimeout(goForward, HISTORY_STEP_MS);
    addEventListener('popstate', () => clearTimeout(again), { once: true });
  };

  addEventListener('popstate', () => {
    const cameFromSecond = isSecond && !navigation.isSecondEntry && isHere();
    updateIsSecond();
    if (!cameFromSecond) return;
    if (mayLeave || !(isPageCovered() || leaving.question)) {
      mayLeave = false;
      return history.back();
    }
    addEventListener('popstate', () => void closeOrLeave(), { once: true });
    goForward();
  });
}
