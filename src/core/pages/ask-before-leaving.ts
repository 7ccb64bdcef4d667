import { ElementRef, inject } from '@angular/core';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { NavigationService } from './navigation';

/**
 * For a page that holds what isn't stored: asked before anybody goes back from it, as long as it is shown, or closes it as a dialog
 * without a result. Must be called where it is built.
 */
export function askBeforeLeaving(mayLeave: () => Promise<boolean>): void {
  const dialog = inject(IonModalToken, { optional: true });
  if (dialog) return void (dialog.canDismiss = async (result?: unknown) => result !== undefined || mayLeave());
  const navigation = inject(NavigationService);
  const { nativeElement: page } = inject<ElementRef<HTMLElement>>(ElementRef);
  page.addEventListener('ionViewDidEnter', () => (navigation.mayLeave = mayLeave));
  page.addEventListener('ionViewWillLeave', () => (navigation.mayLeave = undefined));
}
