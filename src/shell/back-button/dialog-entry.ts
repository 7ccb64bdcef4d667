import { inject } from '@angular/core';
import { NavigationService } from '#core/pages/navigation';
import { onDialogs } from '#core/screen/focus';
import { closeTopDialog, isPageCovered } from './top-dialog';

/**
 * From a page that was opened by its address the browser's Back leaves the app, and nobody asks the router. So it gets a second entry in the
 * history as soon as a dialog lies over it: Back then leads to the first one, and the app hears of it.
 */
export function installDialogEntry(): void {
  const navigation = inject(NavigationService);
  let wasSecond = navigation.isSecondEntry;
  onDialogs('WillPresent', () => {
    navigation.addSecondEntry();
    wasSecond = navigation.isSecondEntry;
  });

  addEventListener('popstate', () => {
    const cameFromSecond = wasSecond && !navigation.isSecondEntry && location.pathname === navigation.pathname;
    wasSecond = navigation.isSecondEntry;
    if (!cameFromSecond) return;
    if (!isPageCovered()) return history.back();
    addEventListener('popstate', () => void closeTopDialog(), { once: true });
    history.forward();
  });
}
