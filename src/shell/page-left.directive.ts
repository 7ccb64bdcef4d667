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
    let present: HTMLElement | undefined;
    const isLeft = (part: EventTarget | null) => !!present && pages.contains(part as Node) && !present.contains(part as Node);

    inject(IonRouterOutlet, { self: true }).stackWillChange.subscribe(({ enteringView: { element } }) => {
      ignoreSecondTap();
      present = element;
      if (isLeft(document.activeElement)) (document.activeElement as HTMLElement).blur();
    });
    // making the page inert would compute the look of all its rows anew, while the next one slides in
    const hold = (event: Event) => {
      if (!isLeft(event.target)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    for (const type of ['click', 'keydown']) pages.addEventListener(type, hold, { capture: true });
  }
}
