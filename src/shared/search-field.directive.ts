import { afterNextRender, Directive, effect, ElementRef, inject, input } from '@angular/core';
import { t } from '#core/words/translation';
import { beginIn } from '#core/screen/begin-in';
import { takeOnlyHit } from './only-hit';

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
    afterNextRender(() => beginIn(field, () => !field.value && field.querySelector('input')));
  }

  enter({ target }: Event): void {
    const typed = target as HTMLInputElement;
    if (typed.value.trim().length >= this.least()) void takeOnlyHit(typed);
  }
}
