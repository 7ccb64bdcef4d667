import { Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { t } from '#core/words/translation';
import type { PartManufacturer } from '#backend/catalogue';
import './icons';

/** A manufacturer that can be chosen, or renamed. */
@Component({
  selector: 'app-manufacturer-row',
  imports: [IonButton, IonIcon],
  host: { '[class.vm-chosen]': 'isRenamed()' },
  styles: `
    :host {
      display: flex;
      align-items: center;
    }
  `,
  template: `
    <button class="vm-pick" role="radio" [attr.aria-checked]="isChosen()" (click)="choose.emit()">
      <i class="vm-check"></i><bdi>{{ one().manufacturer_name }}</bdi>
    </button>
    <ion-button fill="clear" [attr.aria-label]="t('Edit')" [attr.aria-expanded]="isRenamed()" (click)="edit.emit()">
      <ion-icon slot="icon-only" name="edit" />
    </ion-button>
  `,
})
export class ManufacturerRowComponent {
  readonly one = input.required<PartManufacturer>();
  readonly isChosen = input(false);
  /** Its new name is being entered beneath. */
  readonly isRenamed = input<boolean>();
  readonly choose = output();
  readonly edit = output();
  readonly t = t;
}
