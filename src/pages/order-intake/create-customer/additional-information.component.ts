/*
 * Edits the odometer reading, the fuel level and the custom fields of the current intake. The
 * component holds no copy of them: the template reads the intake from the shared IntakeState and
 * sends each change back through its edit method. An intake must therefore exist before the
 * component is shown. The custom fields are closed while customFields is undefined, and open as
 * soon as it is an object.
 */
import { Component, inject, input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRange } from '@ionic/angular/ion-range';
import { OptionList } from '#core/typed/option-list';
import { t } from '#core/words/translation';
import type { GarageProperties } from '#backend/garage-properties';
import { OwnFieldsComponent } from '#blocks/orders/own-fields.component';
import { OwnFieldsService } from '#blocks/orders/own-fields.service';
import { IntakeState } from './intake.state';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { ODOMETER } from '#blocks/money/parse-number';

/** The odometer reading, the fuel level and the garage's custom fields. */
@Component({
  selector: 'app-additional-information',
  imports: [FormsModule, IonButton, IonCard, IonIcon, IonInput, IonItem, IonRange, OwnFieldsComponent, NumberFieldDirective],
  template: `
    @let intake = state.intake()!;
    <ion-card>
      <div class="vm-head">
        <h2>{{ t('Additional information') }}</h2>
        @if (intake.customFields) {
          <ion-button fill="clear" size="small" (click)="state.edit({ customFields: undefined })">{{ t('Remove') }}</ion-button>
        }
      </div>
      <ion-input
        labelPlacement="stacked"
        data-field="odometer"
        [label]="t(inMiles ? 'Odometer (in miles)' : 'Odometer (in kms)') + (switches().odometer_required ? ' *' : '')"
        [kind]="ODOMETER"
        [appNumber]="intake.odometer"
        (typed)="state.edit({ odometer: $event })"
      />
      <ion-item>
        <ion-range [step]="5" [attr.aria-label]="t('Fuel level')" [ngModel]="intake.fuel" (ngModelChange)="state.edit({ fuel: $event })">
          <ion-icon slot="start" name="tank-empty" />
          <ion-icon slot="end" name="tank-full" />
        </ion-range>
      </ion-item>
      <p class="vm-lead">{{ t('Fuel level') }}: {{ intake.fuel }}</p>

      @if (intake.customFields; as values) {
        <app-own-fields [fields]="fields.items()" [values]="values" (valuesChange)="state.edit({ customFields: $event })" />
      } @else if (fields.items().length) {
        <button class="vm-pick" (click)="showCustomFields()">
          <b>{{ t('More') }}</b><ion-icon name="chevron-down" />
        </button>
      }
    </ion-card>
  `,
})
export class AdditionalInformationComponent {
  readonly state = inject(IntakeState);
  readonly t = t;
  /**
   * Here the switches only decide whether the odometer label gets an asterisk; firstError checks
   * the reading when the user goes on.
   */
  readonly switches = input.required<GarageProperties>();
  /**
   * Only the label depends on this; no reading is converted here.
   */
  readonly inMiles = this.state.place.garage.country_code === 'USA';
  readonly ODOMETER = ODOMETER;

  private readonly ownFields = inject(OwnFieldsService);
  /**
   * While this list is empty, the button that opens the custom fields stays hidden.
   */
  readonly fields = new OptionList(() => this.ownFields.getOwnFields());

  showCustomFields(): void {
    // Fields named Key and Parking give { Key: '', Parking: '' }, an object, which makes the
    // template replace the button with the fields. From then on firstError reports any of them
    // that is blank, until the user fills it in or removes the whole section.
    this.state.edit({ customFields: Object.fromEntries(this.fields.items().map(({ name }) => [name, ''])) });
  }
}
