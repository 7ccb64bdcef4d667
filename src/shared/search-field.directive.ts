/*
 * Sets up an `ion-searchbar` that has a `hint`: its icons, placeholder, translated labels, first
 * focus and what Enter does.
 */
import { afterNextRender, Directive, effect, ElementRef, inject, input } from '@angular/core';
import { t } from '#core/words/translation';
import { focusWhenShown } from '#core/screen/focus-when-shown';
import { chooseOnlyResult } from './only-result';

/** Sets the icons, the behaviour and the accessible names of all search fields. Ionic's own names aren't translated. */
@Directive({ selector: 'ion-searchbar[hint]', host: { '(keyup.enter)': 'enter($event)' } })
export class SearchFieldDirective {
  readonly hint = input.required<string>();
  /** The minimum length of a search text. */
  readonly minChars = input(3);

  constructor() {
    const { nativeElement: field } = inject<ElementRef<HTMLIonSearchbarElement>>(ElementRef);
    // With no debounce, Ionic passes on each change at once. Any pause is left to the code that
    // uses the text, such as `searchTrigger`.
    Object.assign(field, { searchIcon: 'search', clearIcon: 'close', debounce: 0 });
    effect(() => {
      const hint = this.hint();
      field.placeholder = hint;
      // The inner input may not be rendered yet, so the labels wait for it.
      void field.getInputElement().then((typed) => {
        typed.setAttribute('aria-label', hint);
        field.querySelector('.searchbar-clear-button')?.setAttribute('aria-label', t('Clear search'));
      });
    });
    // A field that already has text doesn't get the focus.
    afterNextRender(() => focusWhenShown(field, () => !field.value && field.querySelector('input')));
  }

  /**
   * Spaces at the ends don't count: with a minimum of 3, " ab " has length 2 and Enter does
   * nothing.
   */
  enter({ target }: Event): void {
    const typed = target as HTMLInputElement;
    if (typed.value.trim().length >= this.minChars()) void chooseOnlyResult(typed);
  }
}
