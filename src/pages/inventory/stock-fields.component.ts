import { Component, ElementRef, inject, input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { t } from '#core/words/translation';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { type NumberKind, PIECES } from '#blocks/money/parse-number';
import { showField } from '#shared/show-field';
import { vendorPicker } from '#blocks/vendors/dialogs';
import type { StockFormModel } from './stock-form-model';

/** Edits the stock of a part, its minimum and maximum, its rack and its vendor. Pages can add further fields as content. */
@Component({
  selector: 'app-stock-fields',
  imports: [FormsModule, IonIcon, IonInput, NumberFieldDirective],
  host: { class: 'vm-item' },
  styles: ':host { display: block }',
  template: `
    <div class="vm-cells" style="--cols: 2">
      <ion-input
        labelPlacement="stacked"
        data-field="running_stock"
        [label]="t('Current stock') + ' *'"
        [kind]="COUNTED"
        [appNumber]="model().stock()"
        (typed)="model().count($event)"
      />
      <ion-input
        labelPlacement="stacked"
        [label]="t('Min stock')"
        [kind]="MINIMUM"
        [appNumber]="form().alert_threshold"
        (typed)="model().set({ alert_threshold: $event })"
      />
      <ion-input
        labelPlacement="stacked"
        [label]="t('Max stock')"
        [kind]="PIECES"
        [appNumber]="form().capacity"
        (typed)="model().set({ capacity: $event })"
      />
      <ion-input
        labelPlacement="stacked"
        autocomplete="off"
        autocapitalize="characters"
        maxlength="255"
        [label]="t('Rack ID')"
        [ngModel]="form().rack_id"
        (ngModelChange)="model().set({ rack_id: $event })"
      />
      <ng-content />
    </div>
    <button class="vm-pick" (click)="chooseVendor()" [disabled]="chooseVendor.busy()">
      <span class="vm-fact"
        ><small>{{ t('Preferred vendor') }}</small
        ><bdi>{{ model().vendor()?.vendor_name }}</bdi></span
      >
      <ion-icon name="chevron-down" />
    </button>
  `,
})
export class StockFieldsComponent {
  private readonly dialogs = inject(DialogService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly t = t;
  readonly PIECES = PIECES;
  /** Negative if parts were used before their delivery was entered. */
  readonly COUNTED: NumberKind = { ...PIECES, min: -PIECES.max! };
  readonly MINIMUM: NumberKind = { ...PIECES, dropsFraction: true };

  readonly model = input.required<StockFormModel>();
  get form() {
    return this.model().form;
  }

  chooseVendor = userAction(async () => {
    const vendor = await this.dialogs.open(vendorPicker, { selectedVendor: this.model().vendor(), isAddNewExpense: true });
    if (vendor !== undefined) this.model().set({ vendor });
  });

  show(field: string): void {
    showField(this.host, field);
  }
}
