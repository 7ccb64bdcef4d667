import { inject } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import { leaveApp } from '#core/screen/device';
import { NavigationService } from '#core/pages/navigation';
import { UtilService } from '#core/messages/util';
import { pages } from '#shell/pages';
import { pressCounter } from './press-counter';
import { closeTopDialog } from './top-dialog';

const EXIT_PATHS = [pages.Dashboard, pages.InventoryNewPage, pages.Finance].map(({ path }) => `/${path}`);
const STAY_PATH = `/${pages.MenuScreen.path}`;

/**
 * Lets a phone's Back button close the top dialog, or else the page. On three of the tabs, pressing it three times quickly closes the app.
 */
export function installBackButton(): void {
  const navigation = inject(NavigationService);
  const util = inject(UtilService);
  const isThird = pressCounter();

  inject(Platform).backButton.subscribeWithPriority(1, () => {
    if (closeTopDialog() || location.pathname === STAY_PATH) return;
    if (!EXIT_PATHS.includes(location.pathname)) navigation.pop();
    else if (isThird(Date.now())) leaveApp();
    else void util.presentToast('Press back again to exit', 'warning', 500);
  });
}
