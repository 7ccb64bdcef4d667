import { Directive, ElementRef, inject } from '@angular/core';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { ignoreSecondTap } from '#core/screen/second-tap';

/**
 * A page that is left takes nothing more, though it still slides out: a second Enter or click would open the next page twice. Nor does the
 * page that comes take the second tap of a double: below the arrow back stands a button of the first page.
 */
@Directive({ selector: 'ion-router-outlet' })
export class PageLeftDirective {
  constructor() {
    const { nativeElement: pages } = inject<ElementRef<HTMLElement>>(ElementRef);
    inject(IonRouterOutlet, { self: true }).stackWillChange.subscribe(({ enteringView: { element } }) => {
      ignoreSecondTap();
      for (const page of pages.children) (page as HTMLElement).inert = page !== element;
      element.inert = false;
      // browsers do it only with the next picture, and a key may come before
      const focused = document.activeElement as HTMLElement | null;
      if (focused?.closest('[inert]')) focused.blur();
    });
  }
}
