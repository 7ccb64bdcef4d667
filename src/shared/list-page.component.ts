import { Component, input, model } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { HeaderComponent } from './header.component';
import { ListEndComponent } from './list-end.component';
import type { PagedList } from './paged-list';
import { SearchBarComponent } from './search-bar.component';

/**
 * A complete page with a list: header, search field, rows and the end of the list. The rows are the content. Content with the attribute
 * `bar` is placed in the header, and `empty` is shown if the list is empty.
 */
@Component({
  selector: 'app-list-page',
  imports: [HeaderComponent, IonContent, ListEndComponent, SearchBarComponent],
  styles: ':host { display: contents }',
  template: `
    <app-header [headerTitle]="heading()" [subtitle]="subtitle()"><ng-content select="[bar]" /></app-header>
    <ion-content>
      @if (hint()) {
        <app-search-bar [hint]="hint()" [pause]="pause()" [minChars]="minChars()" [(query)]="query" />
      }
      <ng-content />
      <app-list-end [list]="list()" [shown]="shown()" [emptyIcon]="emptyIcon()" [emptyText]="emptyText()" [moreText]="moreText()">
        <ng-content select="[empty]" />
      </app-list-end>
    </ion-content>
  `,
})
export class ListPageComponent {
  readonly heading = input.required<string>();
  readonly subtitle = input<string>();
  readonly list = input.required<PagedList<unknown>>();
  /** The rows that match a search, if the list is searched in the browser. */
  readonly shown = input<readonly unknown[]>();
  readonly emptyText = input.required<string>();
  readonly emptyIcon = input('search');
  /** The text of a button that loads the next page. Without it, the list loads more by itself. */
  readonly moreText = input('');

  /** The placeholder of the search field. Without it, there is no search field. */
  readonly hint = input('');
  readonly query = model('');
  readonly pause = input(1000);
  readonly minChars = input(3);
}
