import { inject } from '@angular/core';
import { Platform } from '@ionic/angular/platform';
import { leaveApp } from '#core/screen/device';
import { NavigationService } from '#core/pages/navigation';
import { UtilService } from '#core/messages/util';
import { pages } from '#shell/pages';
import { pressCounter } from './press-counter';
import { closeTopDialog } from './top-dialog';

const LEAVES = [pages.Dashboard, pages.InventoryNewPage, pages.Finance].map(({ path }) => `/${path}`);
const STAYS = `/${pages.MenuScreen.path}`;

/** The phone's Back button closes the top dialog, else the page. On the first tabs the third press in a row leaves the app. */
export function installBackButton(): void {
  const navigation = inject(NavigationService);
  const util = inject(UtilService);
  const isThird = pressCounter();

  inject(Platform).backButton.subscribeWithPriority(1, () => {
    if (closeTopDialog() || location.pathname === STAYS) return;
    if (!LEAVES.includes(location.pathname)) navigation.pop();
    else if (isThird(Date.now())) leaveApp();
    else void util.presentToast('Press back again to exit', 'warning', 500);
  });
}
