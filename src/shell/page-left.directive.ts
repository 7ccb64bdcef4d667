import { Directive, ElementRef, inject } from '@angular/core';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';

/** A page that is left takes nothing more, though it still slides out: a second Enter or click would open the next page twice. */
@Directive({ selector: 'ion-router-outlet' })
export class PageLeftDirective {
  constructor() {
    const { nativeElement: pages } = inject<ElementRef<HTMLElement>>(ElementRef);
    inject(IonRouterOutlet, { self: true }).stackWillChange.subscribe(({ enteringView: { element } }) => {
      for (const page of pages.children) (page as HTMLElement).inert = page !== element;
      element.inert = false;
      // browsers do it only with the next picture, and a key may come before
      const focused = document.activeElement as HTMLElement | null;
      if (focused?.closest('[inert]')) focused.blur();
    });
  }
}
