import { Component, input, model, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { t } from '#core/words/translation';
import type { NamedItem } from './code-form';

/** The customers, services or parts that a code is limited to, with a button to add more. */
@Component({
  selector: 'app-named-rows',
  imports: [IonButton, IonIcon],
  styles: `
    :host {
      display: block;
    }
    bdi {
      flex: 1;
    }
  `,
  host: { class: 'vm-item' },
  template: `
    <div class="vm-head">
      <h2>
        {{ heading() }} <small>{{ rows().length }}</small>
      </h2>
      <ion-button fill="clear" size="small" (click)="add.emit()"><ion-icon slot="start" name="add" />{{ addText() }}</ion-button>
    </div>
    @for (row of rows(); track row.id) {
      <div class="vm-head">
        <bdi>{{ row.name }}</bdi>
        <button class="vm-tap" [attr.aria-label]="t('Remove') + ' ' + row.name" (click)="remove(row)">
          <ion-icon name="close" />
        </button>
      </div>
    }
  `,
})
export class NamedRowsComponent {
  readonly heading = input.required<string>();
  readonly addText = input.required<string>();
  readonly rows = model.required<NamedItem[]>();
  readonly add = output();
  readonly t = t;

  remove({ id }: NamedItem): void {
    this.rows.update((rows) => rows.filter((row) => row.id !== id));
  }
}
