import { Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { StorageService } from '#core/session/session';
import { OptionList } from '#core/typed/option-list';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { DayFieldComponent } from '#shared/day-field.component';
import type { Warranty } from '#backend/lists';
import { StartBackendService } from '#backend/start.service';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { formatAmount } from '#rules/money/rounding';
import { adjustmentError } from './order-errors';
import { OrderForm } from './order-form';
import { type NumberKind } from '#blocks/money/parse-number';

/** The fields that only an invoice has. */
@Component({
  selector: 'app-invoice-card',
  imports: [DayFieldComponent, FormsModule, IonCard, IonSelect, IonSelectOption, NumberFieldDirective],
  template: `
    <ion-card>
      <app-day-field withTime [label]="t('Invoice date')" [earliest]="form.firstInvoiceDate" [(time)]="form.bill.date" />
      <ion-select
        [label]="t('Warranty')"
        labelPlacement="stacked"
        interface="popover"
        toggleIcon="chevron-down"
        compareWith="warranty_id"
        [ngModel]="form.bill.warranty() ?? NONE"
        (ngModelChange)="form.bill.warranty.set($event === NONE ? undefined : $event)"
      >
        <ion-select-option [value]="NONE">{{ t('No warranty') }}</ion-select-option>
        @for (warranty of warranties.items(); track warranty.warranty_id) {
          <ion-select-option [value]="warranty">{{ warranty.warranty_description }}</ion-select-option>
        }
      </ion-select>
      @if (!form.cart.split.isOn()) {
        <label class="vm-cell">
          <small>{{ t('Adjustment') }} ({{ currency }})</small>
          <input
            [kind]="ADJUSTMENT"
            [appNumber]="form.bill.adjustment()"
            [shownAs]="formatAmount"
            (typed)="form.bill.adjustment.set($event)"
          />
        </label>
      }
    </ion-card>
  `,
})
export class InvoiceCardComponent {
  private readonly lists = inject(StartBackendService);
  private readonly util = inject(UtilService);
  readonly form = inject(OrderForm);
  readonly t = t;
  readonly formatAmount = formatAmount;
  readonly currency = inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol;

  readonly NONE: Warranty = { warranty_id: 0, warranty_description: '' };

  /** Can be negative. */
  readonly ADJUSTMENT: NumberKind = {
    min: -Infinity,
    refuse: (adjustment) => adjustmentError(String(adjustment), this.form.cart.totals().order.total),
  };

  readonly warranties = new OptionList(async () => {
    const all = await this.lists.getGarageWarranties();
    this.form.bill.warranties.set(all);
    return all;
  });
}
