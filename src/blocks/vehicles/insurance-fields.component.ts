import { Component, inject, input, model } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { toCapitals } from '#core/words/text';
import { DayFieldComponent } from '#shared/day-field.component';
import { EnterSendsDirective } from '#shared/enter-sends.directive';
import { RewriteDirective } from '#shared/rewrite.directive';
import type { GarageProperties } from '#backend/garage-properties';
import { insurerPicker } from '#blocks/payments/dialogs';
import { type VehicleForm, withInsurer } from '#rules/vehicles/vehicle-form';
import { labelOf } from './field-label';

/** The insurer and the policy. Some details of the insurer are copied to the vehicle. */
@Component({
  selector: 'app-insurance-fields',
  imports: [DayFieldComponent, FormsModule, IonIcon, IonInput, RewriteDirective],
  host: { class: 'vm-fields' },
  template: `
    <button class="vm-pick" data-field="insurance_company_id" (click)="chooseInsurer()" [disabled]="chooseInsurer.busy()">
      <span class="vm-fact"
        ><small>{{ labelOf('insurance_company_id', switches()) }}</small
        ><bdi>{{ form().insurance_company }}</bdi></span
      >
      <ion-icon name="chevron-forward" />
    </button>
    @for (name of texts; track name) {
      <ion-input
        labelPlacement="stacked"
        [attr.data-field]="name"
        [label]="labelOf(name, switches())"
        [rewrite]="name === 'insurance_company_gstin' ? capitals : asTyped"
        [ngModel]="form()[name]"
        (ngModelChange)="set(name, $event)"
      />
    }
    <app-day-field
      data-field="insurance_expiry_date"
      [label]="labelOf('insurance_expiry_date', switches())"
      [time]="form().insurance_expiry_date"
      (timeChange)="set('insurance_expiry_date', $event)"
    />
  `,
})
export class InsuranceFieldsComponent {
  private readonly dialogs = inject(DialogService);
  private readonly page = inject(EnterSendsDirective, { optional: true });

  readonly form = model.required<VehicleForm>();
  readonly switches = input.required<GarageProperties>();

  readonly labelOf = labelOf;
  readonly texts = ['insurance_company_gstin', 'insurance_company_address', 'insurance_number'] as const;
  readonly capitals = toCapitals;
  readonly asTyped = (typed: string) => typed;

  set<K extends keyof VehicleForm>(name: K, value: VehicleForm[K]): void {
    this.form.update((form) => ({ ...form, [name]: value }));
  }

  chooseInsurer = userAction(async () => {
    const insurer = await this.dialogs.open(insurerPicker, { selectedId: this.form().insurance_company_id ?? undefined });
    if (!insurer) return;
    this.form.update((form) => withInsurer(form, insurer));
    void this.page?.focusNextAfter('insurance_company_id');
  });
}
