import { Directive, inject } from '@angular/core';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';

/** Marks the pages that use the width of a wide screen, as their entry in the page table says. */
@Directive({ selector: 'ion-router-outlet' })
export class PageWidthDirective {
  constructor() {
    const outlet = inject(IonRouterOutlet, { self: true });
    outlet.stackWillChange.subscribe(({ enteringView }) =>
      enteringView.element.classList.toggle('vm-wide', !!outlet.activatedRouteData['wide']),
    );
  }
}
