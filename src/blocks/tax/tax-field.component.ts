import { Component, inject, input, output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { t } from '#core/words/translation';
import type { TaxCategory } from '#backend/lists';
import { taxPicker } from './dialogs';

/**
 * Chooses the tax category of a part or a service, in a menu if there are `options` and otherwise in a dialog. The menu tracks options by
 * object, not by id, because `ion-select` only reads the text of an option when the option is new.
 */
@Component({
  selector: 'app-tax-field',
  imports: [FormsModule, IonIcon, IonSelect, IonSelectOption],
  template: `
    @if (options(); as taxes) {
      <ion-select
        labelPlacement="stacked"
        interface="popover"
        toggleIcon="chevron-down"
        [label]="t(label())"
        [ngModel]="tax()?.tax_category_id"
        (ngModelChange)="chooseById($event)"
      >
        @for (item of taxes; track item) {
          <ion-select-option [value]="item.tax_category_id">({{ item.total_value }}%){{ item.tax_name }}</ion-select-option>
        }
      </ion-select>
    } @else {
      <button class="vm-pick" (click)="choose()" [disabled]="choose.busy()">
        <span class="vm-fact">
          <small>{{ t(label()) }}</small>
          <span dir="ltr">{{ tax() ? tax()!.total_value + '%' : '' }}</span>
        </span>
        <ion-icon name="chevron-forward" />
      </button>
    }
  `,
})
export class TaxFieldComponent {
  private readonly dialogs = inject(DialogService);
  readonly t = t;

  readonly label = input.required<string>();
  readonly tax = input<TaxCategory>();
  readonly options = input<readonly TaxCategory[]>();
  readonly chosen = output<TaxCategory>();

  choose = userAction(async () => {
    const tax = await this.dialogs.open(taxPicker, { selectedTax: this.tax() });
    if (tax) this.chosen.emit(tax);
  });

  chooseById(id: number): void {
    const tax = this.options()?.find(({ tax_category_id }) => tax_category_id === id);
    if (tax) this.chosen.emit(tax);
  }
}
