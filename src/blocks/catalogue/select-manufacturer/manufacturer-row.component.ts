import { Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { t } from '#core/words/translation';
import type { PartManufacturer } from '#backend/catalogue';
import './icons';

/** A manufacturer in a list, which the user can choose or rename. */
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
      <i class="vm-check"></i><bdi>{{ manufacturer().manufacturer_name }}</bdi>
    </button>
    <ion-button fill="clear" [attr.aria-label]="t('Edit')" [attr.aria-expanded]="isRenamed()" (click)="edit.emit()">
      <ion-icon slot="icon-only" name="edit" />
    </ion-button>
  `,
})
export class ManufacturerRowComponent {
  readonly manufacturer = input.required<PartManufacturer>();
  readonly isChosen = input(false);
  /** The field for the new name is open below the row. */
  readonly isRenamed = input<boolean>();
  readonly choose = output();
  readonly edit = output();
  readonly t = t;
}
