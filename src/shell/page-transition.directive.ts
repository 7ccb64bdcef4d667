import { Directive, ElementRef, inject } from '@angular/core';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { ignoreSecondTap } from '#core/screen/second-tap';

/**
 * Ignores taps and keys on a page that is sliding out, because a second Enter or click would open the next page twice. Also ignores the
 * second tap of a double tap on the new page, where another button may be at the same position.
 */
@Directive({ selector: 'ion-router-outlet' })
export class PageTransitionDirective {
  constructor() {
    const { nativeElement: pages } = inject<ElementRef<HTMLElement>>(ElementRef);
    let currentPage: HTMLElement | undefined;
    const isInLeavingPage = (part: EventTarget | null) =>
      !!currentPage && pages.contains(part as Node) && !currentPage.contains(part as Node);

    inject(IonRouterOutlet, { self: true }).stackWillChange.subscribe(({ enteringView: { element } }) => {
      ignoreSecondTap();
      currentPage = element;
      if (isInLeavingPage(document.activeElement)) (document.activeElement as HTMLElement).blur();
    });
    // the attribute `inert` would make the browser recalculate the styles of all rows during the animation
    const block = (event: Event) => {
      if (!isInLeavingPage(event.target)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    for (const type of ['click', 'keydown']) pages.addEventListener(type, block, { capture: true });
  }
}
