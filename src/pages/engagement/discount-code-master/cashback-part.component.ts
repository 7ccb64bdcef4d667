import { Component, inject, input, output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import type { CodeForm } from './code-form';
import { WHOLE } from '#blocks/money/parse-number';

/** The fields for the cashback that a code adds to the customer's wallet. */
@Component({
  selector: 'app-cashback-part',
  imports: [FormsModule, IonCard, IonSegment, IonSegmentButton, NumberFieldDirective],
  template: `
    @let code = form();
    <ion-card>
      <div class="vm-head">
        <h2>{{ t('Loyalty cashback') }}</h2>
      </div>
      <div class="vm-cells vm-with-number">
        <ion-segment
          [attr.aria-label]="t('Amount or percent')"
          [ngModel]="code.loyalty_discount_type"
          (ngModelChange)="changed.emit({ loyalty_discount_type: $event })"
        >
          <ion-segment-button value="PERCENTAGE">%</ion-segment-button>
          <ion-segment-button value="AMOUNT">{{ currency }}</ion-segment-button>
        </ion-segment>
        <label class="vm-cell" data-field="loyalty_discount_value">
          <small>{{ t('Cashback value') }}</small>
          <input
            [kind]="{ isPercent: code.loyalty_discount_type === 'PERCENTAGE' }"
            [appNumber]="code.loyalty_discount_value"
            (typed)="changed.emit({ loyalty_discount_value: $event })"
          />
        </label>
      </div>
      <div class="vm-cells" style="--cols: 2">
        <label class="vm-cell" data-field="loyalty_minimum_order_amount">
          <small>{{ t('Minimum order value') }} ({{ currency }})</small>
          <input [appNumber]="code.loyalty_minimum_order_amount" (typed)="changed.emit({ loyalty_minimum_order_amount: $event })" />
        </label>
        <label class="vm-cell" data-field="max_cashback">
          <small>{{ t('Maximum cashback value') }} ({{ currency }})</small>
          <input [appNumber]="code.max_cashback" (typed)="changed.emit({ max_cashback: $event })" />
        </label>
        <label class="vm-cell vm-wide" data-field="loyalty_validity">
          <small>{{ t('Days to use the cashback') }}</small>
          <input [kind]="WHOLE" [appNumber]="code.loyalty_validity" (typed)="changed.emit({ loyalty_validity: $event })" />
        </label>
      </div>
    </ion-card>
  `,
})
export class CashbackPartComponent {
  readonly currency = inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol ?? '';
  readonly form = input.required<CodeForm>();
  readonly changed = output<Partial<CodeForm>>();
  readonly t = t;
  readonly WHOLE = WHOLE;
}
