import { Component, inject } from '@angular/core';
import { guard } from '#core/backend/busy';
import { UtilService } from '#core/messages/util';
import { loadAnew } from '#core/pages/missing-file';
import { text } from '#core/words/text';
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
  private readonly util = inject(UtilService);
  readonly t = t;

  load = guard(async () => {
    if (!(await loadAnew())) await this.util.presentToast(text('Check your internet connection or Please contact Administrator.'));
  });
}
