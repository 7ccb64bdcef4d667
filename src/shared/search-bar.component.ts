import { Component, input, linkedSignal, model, untracked } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { t } from '#core/words/translation';
import { SearchFieldDirective } from './search-field.directive';
import { searchTrigger, toQuery } from './search-trigger';

/** A search field. The page gets only the text to search for, not every change while the user is typing. */
@Component({
  selector: 'app-search-bar',
  imports: [FormsModule, IonSearchbar, SearchFieldDirective],
  styles: ':host { display: contents }',
  template: `<ion-searchbar
    enterkeyhint="search"
    [hint]="hint() || t('Search')"
    [minChars]="minChars()"
    [(ngModel)]="typed"
    (keyup.enter)="searchNow($event)"
  />`,
})
export class SearchBarComponent {
  readonly hint = input('');
  /** The text to search for. It is set when the user hasn't typed for `pause` ms, and must have at least `minChars` characters. */
  readonly query = model('');
  readonly pause = input(1000);
  readonly minChars = input(3);
  readonly t = t;

  /** The text in the field. If the page sets `query`, it replaces the text. */
  readonly typed = linkedSignal<string, string | null | undefined>({
    source: this.query,
    computation: (query, typed) => (typed && toQuery(typed.value, untracked(this.minChars)) === query ? typed.value : query),
  });

  /**
   * For pages that show results below the field. Call this when the user has chosen one, because text typed in the meantime would show
   * results again.
   */
  readonly settle = searchTrigger(
    this.typed,
    (text) => this.query.set(text),
    () => ({ pause: this.pause(), minChars: this.minChars() }),
  );

  /** Searches immediately on Enter. Takes the text from the field, because a hand scanner sends Enter before `typed` is updated. */
  searchNow({ target }: Event): void {
    const { value } = target as HTMLInputElement;
    const text = value.trim();
    if (text.length < this.minChars()) return;
    this.typed.set(value);
    this.settle();
    this.query.set(text);
  }
}
