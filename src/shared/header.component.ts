import { afterRenderEffect, Component, inject, input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonModalToken } from '@ionic/angular/ion-modal-token';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { NavigationService } from '#core/pages/navigation';
import { t } from '#core/words/translation';

const DOUBLE_TAP_MS = 300;

/**
 * The header of a page or dialog, with a back or close button, a title, and the page's own buttons at the end. Content with the attribute
 * `start` is placed before the title, `heading` within it, and `below` in a row below.
 */
@Component({
  selector: 'app-header',
  imports: [IonButton, IonButtons, IonHeader, IonIcon, IonTitle, IonToolbar],
  styles: `
    :host {
      display: contents;
    }
    /* a long title has up to two lines */
    .title {
      display: -webkit-box;
      overflow: hidden;
      line-height: 1.2;
      white-space: normal;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
    }
    /* Arabic letters reach further down, and would be cut off */
    :host-context([dir='rtl']) .title {
      line-height: 1.5;
    }
  `,
  template: `
    <ion-header>
      <ion-toolbar>
        @if (isBackButton()) {
          <ion-buttons slot="start">
            <ion-button [attr.aria-label]="t(isDialog ? 'Close' : 'Back')" (click)="goBack()">
              <ion-icon slot="icon-only" [name]="isDialog ? 'close' : 'arrow-back'" />
            </ion-button>
          </ion-buttons>
        }
        <ng-content select="[start]" />
        <ion-title>
          <span class="title">{{ headerTitle() }}</span>
          <ng-content select="[heading]" />
          @if (subtitle(); as line) {
            <small dir="auto">{{ line }}</small>
          }
        </ion-title>
        <ion-buttons slot="end"><ng-content /></ion-buttons>
      </ion-toolbar>
      <ng-content select="[below]" />
    </ion-header>
  `,
})
export class HeaderComponent {
  private readonly navigation = inject(NavigationService);
  private readonly modal = inject(IonModalToken, { optional: true });
  readonly isDialog = !!this.modal;
  readonly t = t;

  readonly headerTitle = input('');
  readonly subtitle = input<string>();
  readonly isBackButton = input(this.isDialog || !this.navigation.isRoot);
  /** The action of the back button. Pages can replace it, for example to ask first. */
  readonly leave = input<() => void>(() => (this.modal ? void this.modal.dismiss() : this.navigation.pop()));
  private lastTap = 0;

  constructor() {
    // the title is the dialog's accessible name
    afterRenderEffect(() => {
      const title = this.headerTitle();
      this.modal?.shadowRoot?.querySelector('[role=dialog]')?.setAttribute('aria-label', title);
    });
  }

  /** Ignores the second tap of a double tap, which would leave the page below, too. */
  goBack(): void {
    const now = Date.now();
    if (now - this.lastTap > DOUBLE_TAP_MS) this.leave()();
    this.lastTap = now;
  }
}
