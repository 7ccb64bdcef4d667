import { inject } from '@angular/core';
import { NavigationCancel, NavigationEnd, Router } from '@angular/router';
import { NavigationService } from '#core/pages/navigation';
import { onDialogs } from '#core/screen/focus';
import { closeTopDialog, isPageCovered } from './top-dialog';

/**
 * From a page that was opened by its address the browser's Back leaves the app, and nobody asks the router. So it gets a second entry in the
 * history as soon as a dialog lies over it: Back then leads to the first one, and the app hears of it.
 */
export function installDialogEntry(): void {
  const navigation = inject(NavigationService);
  const isHere = () => location.pathname === navigation.pathname;
  /** The page that is shown stands on its second entry. Back from a page above leads to such an entry, too, and may be refused there. */
  let isSecond = false;
  const look = () => void (isSecond = navigation.isSecondEntry && isHere());
  look();
  inject(Router).events.subscribe((event) => {
    if (event instanceof NavigationEnd || event instanceof NavigationCancel) look();
  });
  onDialogs('WillPresent', () => {
    // a question whether to leave comes while the browser is at the other address already
    if (isHere()) navigation.addSecondEntry();
    look();
  });

  addEventListener('popstate', () => {
    const cameFromSecond = isSecond && !navigation.isSecondEntry && isHere();
    look();
    if (!cameFromSecond) return;
    if (!isPageCovered()) return history.back();
    addEventListener('popstate', () => void closeTopDialog(), { once: true });
    history.forward();
  });
}
