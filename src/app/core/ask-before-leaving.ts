import { ElementRef, inject } from '@angular/core';
import { NavigationService } from './navigation';

/** For a page that holds what isn't stored: asked before anybody goes back from it, as long as it is shown. Must be called where it is built. */
export function askBeforeLeaving(mayLeave: () => Promise<boolean>): void {
  const navigation = inject(NavigationService);
  const { nativeElement: page } = inject<ElementRef<HTMLElement>>(ElementRef);
  page.addEventListener('ionViewDidEnter', () => (navigation.mayLeave = mayLeave));
  page.addEventListener('ionViewWillLeave', () => (navigation.mayLeave = undefined));
}
