import { Directive, inject } from '@angular/core';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';

/** Adds a CSS class to pages that use the full width of a large screen, see `wide` in the page table. */
@Directive({ selector: 'ion-router-outlet' })
export class PageWidthDirective {
  constructor() {
    const outlet = inject(IonRouterOutlet, { self: true });
    outlet.stackWillChange.subscribe(({ enteringView }) =>
      enteringView.element.classList.toggle('vm-wide', !!outlet.activatedRouteData['wide']),
    );
  }
}
