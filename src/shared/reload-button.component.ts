import { Component } from '@angular/core';
import { reloadAction } from '#core/pages/reload-action';
import { t } from '#core/words/translation';

/** Replaces a part of the page whose code couldn't be loaded. Some browsers request the file again only after a reload. */
@Component({
  selector: 'app-reload-button',
  styles: `
    :host {
      display: grid;
      place-items: center;
    }
  `,
  template: `<button class="vm-link" [disabled]="load.busy()" (click)="load()">{{ t('Try again') }}</button>`,
})
export class ReloadButtonComponent {
  readonly t = t;
  readonly load = reloadAction();
}
