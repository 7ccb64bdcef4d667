import { Component, computed, inject, Injectable, input, output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { StorageService } from '#core/session/session';
import { OptionList } from '#core/typed/option-list';
import { t } from '#core/words/translation';
import { type CurrencyExchange, CustomerPaymentService } from '#backend/payments';
import { currenciesOf } from '#rules/money/currencies';
import { NumberFieldDirective } from './number-field.directive';
import type { Calculation } from '#rules/money/payment-calculation';
import { formatAmount, formatRate } from '#rules/money/rounding';

/**
 * The currencies that can be used for payments: those with an exchange rate, and the garage's own. The page provides this service, because
 * it needs the rate, too.
 */
@Injectable()
export class PaymentCurrencies {
  private readonly payments = inject(CustomerPaymentService);
  private readonly storage = inject(StorageService);
  readonly own: CurrencyExchange = {
    ...this.storage.get('SYSTEM_CURRENCY')!,
    garage_id: this.storage.garage.garage_id,
    exchange_value: 1,
  };
  private readonly rates = new OptionList(() => this.payments.getCurrencyExchanges(this.own.garage_id));
  readonly all = computed(() => [...currenciesOf(this.rates.items(), this.own).values()]);

  /** Returns the garage's own currency if the code is unknown or the rates aren't loaded. */
  find(code: string | undefined): CurrencyExchange {
    return this.all().find(({ currency_code }) => currency_code === code) ?? this.own;
  }
}

/** The fields for the paid amount and its currency. Also shows the amount in the garage's own currency. */
@Component({
  selector: 'app-paying-amount',
  imports: [FormsModule, IonCardContent, IonSelect, IonSelectOption, NumberFieldDirective],
  host: { class: 'vm-item' },
  styles: ':host { display: block }',
  template: `
    <div class="vm-cells" style="grid-template-columns: 136px 1fr">
      <ion-select
        labelPlacement="stacked"
        interface="popover"
        toggleIcon="chevron-down"
        [label]="t('Currency')"
        [ngModel]="currency().currency_code"
        (ngModelChange)="chosen.emit($event)"
      >
        @for (item of currencies.all(); track item.currency_code) {
          <ion-select-option [value]="item.currency_code">{{ item.currency_code }}({{ item.currency_symbol }})</ion-select-option>
        }
      </ion-select>
      <label class="vm-cell vm-sum">
        <small>{{ t('Amount') }}</small>
        <input [appNumber]="paying().amount" [shownAs]="formatRate" (typed)="typed.emit($event)" />
      </label>
    </div>
    @if (paying().value && currency().currency_code !== currencies.own.currency_code) {
      <ion-card-content class="vm-paid vm-end">
        <span dir="ltr"
          >{{ formatAmount(paying().entered) }} {{ currency().currency_code }} = {{ formatAmount(paying().value) }}
          {{ currencies.own.currency_code }}</span
        >
      </ion-card-content>
    }
  `,
})
export class PayingAmountComponent {
  readonly currencies = inject(PaymentCurrencies);
  readonly t = t;
  readonly formatAmount = formatAmount;
  /** Shows fractions of a cent, too, because they are refused and the user has to see them. */
  readonly formatRate = formatRate;

  readonly paying = input.required<Calculation>();
  readonly currency = input.required<CurrencyExchange>();
  /** The code of the currency that the user has chosen. */
  readonly chosen = output<string>();
  readonly typed = output<string>();
}
