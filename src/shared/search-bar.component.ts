import { Component, input, linkedSignal, model, untracked } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { t } from '#core/words/translation';
import { SearchFieldDirective } from './search-field.directive';
import { searchTrigger, searchedIn } from './search-trigger';

/** A search field. Its page learns only what is searched for, not what is being typed. */
@Component({
  selector: 'app-search-bar',
  imports: [FormsModule, IonSearchbar, SearchFieldDirective],
  styles: ':host { display: contents }',
  template: `<ion-searchbar
    enterkeyhint="search"
    [hint]="hint() || t('Search')"
    [least]="least()"
    [(ngModel)]="typed"
    (keyup.enter)="searchNow($event)"
  />`,
})
export class SearchBarComponent {
  readonly hint = input('');
  /** What is searched for: the text once it rests for so many milliseconds, and is so long. */
  readonly query = model('');
  readonly pause = input(1000);
  readonly least = input(3);
  readonly t = t;

  /** What a page searches for by itself takes the place of the text. */
  readonly typed = linkedSignal<string, string | null | undefined>({
    source: this.query,
    computation: (query, typed) => (typed && searchedIn(typed.value, untracked(this.least)) === query ? typed.value : query),
  });

  /** For a page whose answers lie under the field: once one is chosen, what was typed on meanwhile must not bring them back. */
  readonly settle = searchTrigger(
    this.typed,
    (text) => this.query.set(text),
    () => ({ pause: this.pause(), least: this.least() }),
  );

  /** The field tells its text a moment late: after a hand scanner, Enter comes before. */
  searchNow({ target }: Event): void {
    const { value } = target as HTMLInputElement;
    const text = value.trim();
    if (text.length < this.least()) return;
    this.typed.set(value);
    this.settle();
    this.query.set(text);
  }
}
