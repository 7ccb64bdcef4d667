/*
 * Offers two radio buttons, generic or specific, and shows the vehicle choice only for the
 * specific one. Both values are two-way models, so each change goes straight to the parent, which
 * owns them.
 */
import { Component, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { t } from '#core/words/translation';
import { FitmentChoiceComponent } from '#blocks/vehicles/fitment-choice.component';
import type { FitmentChoice } from '#rules/vehicles/fitment';

/** Edits whether a part or service is for all vehicles, and otherwise for which ones. */
@Component({
  selector: 'app-applicable-vehicles',
  imports: [FitmentChoiceComponent, FormsModule, IonItem, IonRadio, IonRadioGroup],
  template: `
    <ion-radio-group [ngModel]="isGeneric()" (ngModelChange)="isGeneric.set($event)">
      <ion-item>
        <ion-radio labelPlacement="end" justify="start" [value]="true">{{ t(genericText()) }}</ion-radio>
      </ion-item>
      <ion-item>
        <ion-radio labelPlacement="end" justify="start" [value]="false">{{ t(specificText()) }}</ion-radio>
      </ion-item>
    </ion-radio-group>
    @if (!isGeneric()) {
      <app-fitment-choice [(choice)]="choice" />
    }
  `,
})
export class ApplicableVehiclesComponent {
  readonly t = t;

  /**
   * Both texts are translated in the template, so the parent passes the untranslated words.
   */
  readonly genericText = input.required<string>();
  readonly specificText = input.required<string>();
  /**
   * The radio values are bound as real booleans, so the group hands back true or false and not the
   * texts 'true' or 'false'.
   */
  readonly isGeneric = model.required<boolean>();
  /**
   * Nothing here clears the choice when the user switches to generic. The parent has to look at
   * `isGeneric` before it uses these vehicles.
   */
  readonly choice = model.required<FitmentChoice>();
}
