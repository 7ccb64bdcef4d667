import { Component, DestroyRef, effect, ElementRef, inject, input, signal, untracked } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { t } from '#core/words/translation';
import type { PagedList } from './paged-list';

/** Stands under the rows: loads more as it comes near the screen, and tells an empty, loading or failed list. */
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
  /** What is left of the rows, where they are searched on the screen. */
  readonly shown = input<readonly unknown[]>();
  readonly emptyText = input.required<string>();
  readonly emptyIcon = input('search');
  /** A button that loads the next page, for lists that don't grow by themselves. */
  readonly moreText = input('');
  readonly t = t;

  private readonly isNear = signal(false);

  constructor() {
    const watched = new IntersectionObserver(([end]) => this.isNear.set(!!end?.isIntersecting), { rootMargin: '600px' });
    watched.observe(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
    inject(DestroyRef).onDestroy(() => watched.disconnect());
    // a short page leaves the end where it was: then the next one follows
    effect(() => {
      const list = this.list();
      const isWaiting = this.isNear() && !this.moreText() && list.rows().length && list.hasMore() && !list.loading() && !list.failed();
      if (isWaiting) untracked(() => void list.more());
    });
  }
}
