import { Component } from '@angular/core';
import { loadAnew } from '#core/pages/load-anew';
import { t } from '#core/words/translation';

/** Stands in place of a part of the page whose code couldn't be fetched: only a new start of the app asks for it again. */
@Component({
  selector: 'app-load-anew',
  styles: `
    :host {
      display: grid;
      place-items: center;
    }
  `,
  template: `<button class="vm-link" [disabled]="load.busy()" (click)="load()">{{ t('Try again') }}</button>`,
})
export class LoadAnewComponent {
  readonly t = t;
  readonly load = loadAnew();
}
