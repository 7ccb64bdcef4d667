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

const DOUBLE_TAP = 300;

/**
 * The bar over a page or dialog: way back, title, and what the page puts at its end. Rows below the bar take the attribute `below`,
 * a title of several pieces `heading`, buttons before the title `start`.
 */
@Component({
  selector: 'app-header',
  imports: [IonButton, IonButtons, IonHeader, IonIcon, IonTitle, IonToolbar],
  styles: `
    :host {
      display: contents;
    }
    /* a long one takes a second line before it is cut */
    .title {
      display: -webkit-box;
      overflow: hidden;
      line-height: 1.2;
      white-space: normal;
      -webkit-box-orient: vertical;
      -webkit-line-clamp: 2;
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
  /** What the way back does; a page that asks first gives its own. */
  readonly leave = input<() => void>(() => (this.modal ? void this.modal.dismiss() : this.navigation.pop()));
  private tapped = 0;

  constructor() {
    // a dialog is called by its title
    afterRenderEffect(() => {
      const title = this.headerTitle();
      this.modal?.shadowRoot?.querySelector('[role=dialog]')?.setAttribute('aria-label', title);
    });
  }

  /** The second tap of a double one would leave the page below too. */
  goBack(): void {
    const now = Date.now();
    if (now - this.tapped > DOUBLE_TAP) this.leave()();
    this.tapped = now;
  }
}
