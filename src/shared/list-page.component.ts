import { Component, input, model } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { HeaderComponent } from './header.component';
import { ListEndComponent } from './list-end.component';
import type { PagedList } from './paged-list';
import { SearchBarComponent } from './search-bar.component';

/**
 * The whole of a page that shows a list: header, search, rows and what stands under them. Between its tags stand the rows. Buttons of
 * the header take the attribute `bar`, what to do about an empty list `empty`.
 */
@Component({
  selector: 'app-list-page',
  imports: [HeaderComponent, IonContent, ListEndComponent, SearchBarComponent],
  styles: ':host { display: contents }',
  template: `
    <app-header [headerTitle]="heading()" [subtitle]="subtitle()"><ng-content select="[bar]" /></app-header>
    <ion-content>
      @if (hint()) {
        <app-search-bar [hint]="hint()" [pause]="pause()" [least]="least()" [(query)]="query" />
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
  /** What is left of the rows, where they are searched on the screen. */
  readonly shown = input<readonly unknown[]>();
  readonly emptyText = input.required<string>();
  readonly emptyIcon = input('search');
  /** A button that loads the next page, for lists that don't grow by themselves. */
  readonly moreText = input('');

  /** What one can search by. Without it there is no search field. */
  readonly hint = input('');
  readonly query = model('');
  readonly pause = input(1000);
  readonly least = input(3);
}
