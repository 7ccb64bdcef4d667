import { Component, DestroyRef, effect, ElementRef, inject, input, signal, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { t } from '#core/words/translation';
import type { PagedList } from './paged-list';

/**
 * The end of a list. Loads more rows when it comes near the visible area, and shows whether the list is loading, empty or couldn't be
 * loaded.
 */
@Component({
  selector: 'app-list-end',
  imports: [IonButton, IonIcon, IonSpinner],
  styles: `
    :host {
      display: block;
      min-height: 1px;
    }
  `,
  template: `
    @if (list().loading()) {
      <div [class]="list().rows().length ? 'vm-bar vm-centre' : 'vm-state vm-late'" role="status">
        <ion-spinner [attr.aria-label]="t('Loading...')" />
        @if (!list().rows().length) {
          {{ t('Loading...') }}
        }
      </div>
    } @else if (list().failed()) {
      <div [class]="list().rows().length ? 'vm-bar vm-centre' : 'vm-state'" role="alert">
        @if (!list().rows().length) {
          <ion-icon [name]="list().refused() ? 'warning' : 'offline'" />
          @if (list().refused()) {
            <b>{{ t('Something went wrong') }}</b>
          } @else {
            <b>{{ t('No connection to the server') }}</b>
            {{ t('Check your internet connection.') }}
          }
        }
        <ion-button fill="outline" (click)="list().more()"><ion-icon slot="start" name="refresh" />{{ t('Try again') }}</ion-button>
      </div>
    } @else if (list().empty() || shown()?.length === 0) {
      <div class="vm-state" role="status">
        <ion-icon [name]="emptyIcon()" />
        <b>{{ t(emptyText()) }}</b>
        <ng-content />
      </div>
    } @else if (moreText() && list().hasMore()) {
      <ion-button fill="clear" expand="block" (click)="list().more()">{{ t(moreText()) }}</ion-button>
    }
  `,
})
export class ListEndComponent {
  readonly list = input.required<PagedList<unknown>>();
  /** The rows that match a search, if the list is searched in the browser. */
  readonly shown = input<readonly unknown[]>();
  readonly emptyText = input.required<string>();
  readonly emptyIcon = input('search');
  /** The text of a button that loads the next page. Without it, the list loads more by itself. */
  readonly moreText = input('');
  readonly t = t;

  private readonly isNear = signal(false);

  constructor() {
    const observer = new IntersectionObserver(([end]) => this.isNear.set(!!end?.isIntersecting), { rootMargin: '600px' });
    observer.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => observer.disconnect());
    // if a page has only a few rows, the end stays visible, and the next page is loaded
    effect(() => {
      const list = this.list();
      const isWaiting = this.isNear() && !this.moreText() && list.rows().length && list.hasMore() && !list.loading() && !list.failed();
      if (isWaiting) untracked(() => void list.more());
    });
  }
}
