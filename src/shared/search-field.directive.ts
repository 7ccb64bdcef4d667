import { Directive, effect, ElementRef, inject, input } from '@angular/core';
import { t } from '#core/words/translation';

/** How each search field looks, and what screen readers call it: Ionic's own names are English. */
@Directive({ selector: 'ion-searchbar[hint]' })
export class SearchFieldDirective {
  readonly hint = input.required<string>();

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
  }
}
