import { booleanAttribute, Component, computed, inject, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { userAction } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { CheckDirective } from '#shared/check.directive';
import { RewriteDirective } from '#shared/rewrite.directive';
import { ScanService } from '#shared/scan-code/scan.service';
import type { GarageProperties } from '#backend/garage-properties';
import './icons';
import type { VehicleForm } from '#rules/vehicles/vehicle-form';
import { isPlate, isVin, longestVin, scannedVin, vinOf, withoutSpaces } from '#rules/vehicles/vehicle-rules';
import { labelOf } from './field-label';

/** The fields that identify a vehicle: plate and VIN. */
@Component({
  selector: 'app-registration-fields',
  imports: [CheckDirective, FormsModule, IonButton, IonIcon, IonInput, RewriteDirective],
  host: { class: 'vm-fields' },
  template: `
    <ion-input
      labelPlacement="stacked"
      autocapitalize="characters"
      data-field="reg_number"
      [label]="plateLabel()"
      [readonly]="isPlateFixed()"
      [rewrite]="withoutBlank"
      [check]="isPlate"
      [errorText]="t('Please enter a valid plate number (e.g., AAA1111)')"
      [ngModel]="form().reg_number"
      (ngModelChange)="set('reg_number', $event)"
    />
    <ion-input
      labelPlacement="stacked"
      autocapitalize="characters"
      data-field="vin_number"
      [label]="labelOf('vin_number', switches())"
      [rewrite]="vinOf"
      [check]="isVin"
      [errorText]="t('Please enter a valid VIN with 17 characters')"
      [ngModel]="form().vin_number"
      (ngModelChange)="set('vin_number', $event)"
    >
      @if (canScan() && scanner.isAvailable) {
        <ion-button slot="end" fill="clear" [attr.aria-label]="t('Scan VIN')" (click)="scan()" [disabled]="scan.busy()">
          <ion-icon slot="icon-only" name="scan" />
        </ion-button>
      }
    </ion-input>
  `,
})
export class RegistrationFieldsComponent {
  private readonly country = inject(StorageService).get('SYSTEM_COUNTRY');
  readonly scanner = inject(ScanService);
  readonly t = t;

  readonly form = model.required<VehicleForm>();
  /** Defines which fields are mandatory in this garage. */
  readonly switches = input.required<GarageProperties>();
  readonly plateLabel = input.required<string>();
  /** The vehicle is stored, and its plate can't be changed on this page. */
  readonly isPlateFixed = input(false);
  /** Whether the user can scan the VIN with the camera. */
  readonly canScan = input(false, { transform: booleanAttribute });

  readonly labelOf = labelOf;
  readonly longestVin = computed(() => longestVin(this.switches()));
  readonly withoutBlank = withoutSpaces;
  readonly vinOf = (typed: string) => vinOf(typed).slice(0, this.longestVin());
  readonly isPlate = (plate: string) => this.isPlateFixed() || isPlate(plate, this.switches(), this.country);
  readonly isVin = (vin: string) => isVin(vin, this.switches());

  set<K extends keyof VehicleForm>(name: K, value: VehicleForm[K]): void {
    this.form.update((form) => ({ ...form, [name]: value }));
  }

  scan = userAction(async () => {
    const code = await this.scanner.scan();
    if (code) this.set('vin_number', scannedVin(code));
  });
}
