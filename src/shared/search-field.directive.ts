import { afterNextRender, Directive, effect, ElementRef, inject, input } from '@angular/core';
import { isHandheld } from '#core/screen/device';
import { t } from '#core/words/translation';
import { takeOnlyHit } from './only-hit';

const TYPED_IN = 'input, textarea, [contenteditable]';

/** Puts the cursor into the field once its page or dialog has come, unless somebody types elsewhere by then. */
function beginIn(field: HTMLElement): void {
  const frame = field.closest('ion-modal') ?? field.closest('.ion-page');
  // on a page that stands already, a field that comes late would take the cursor from what somebody does
  if (!frame?.matches('.overlay-hidden, .ion-page-invisible')) return;
  const begin = () => {
    const typed = field.querySelector('input');
    const present = document.activeElement;
    const isTaken = frame.contains(present) && present!.matches(TYPED_IN);
    if (!isTaken && !typed?.value) typed?.focus({ preventScroll: true });
  };
  for (const type of ['ionModalDidPresent', 'ionViewDidEnter']) frame.addEventListener(type, begin, { once: true });
}

/** How each search field looks and works, and what screen readers call it: Ionic's own names are English. */
@Directive({ selector: 'ion-searchbar[hint]', host: { '(keyup.enter)': 'enter($event)' } })
export class SearchFieldDirective {
  readonly hint = input.required<string>();
  /** From how many characters on its page searches. */
  readonly least = input(3);

  constructor() {
    const { nativeElement: field } = inject<ElementRef<HTMLIonSearchbarElement>>(ElementRef);
    Object.assign(field, { searchIcon: 'search', clearIcon: 'close', debounce: 0 });
    effect(() => {
      const hint = this.hint();
      field.placeholder = hint;
      void field.getInputElement().then((typed) => {
        typed.setAttribute('aria-label', hint);
        field.querySelector('.searchbar-clear-button')?.setAttribute('aria-label', t('Clear search'));
      });
    });
    // on a phone or tablet it would open the keyboard
    if (!isHandheld()) afterNextRender(() => beginIn(field));
  }

  enter({ target }: Event): void {
    const typed = target as HTMLInputElement;
    if (typed.value.trim().length >= this.least()) void takeOnlyHit(typed);
  }
}
