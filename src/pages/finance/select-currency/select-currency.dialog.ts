import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { pageRef } from '#core/pages/navigation';
import type { Currency } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPickerComponent } from '#shared/list-picker.component';
import { singlePageList } from '#shared/paged-list';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { CurrencyExchange } from '#backend/payments';

type Entry = CurrencyExchange & Pick<Currency, 'currency_id' | 'currency_name'>;

export interface PurchaseCurrency {
  selectedCurrency: Currency;
  /** Units of the currency for one unit of the garage's currency. */
  currencyConversionRate: number;
}

@Component({
  imports: [IonButton, IonFooter, ListPickerComponent],
  template: `
    <app-list-picker
      key="currency_code"
      label="currency_name"
      [heading]="t('Choose purchased currency')"
      [list]="currencies"
      [emptyText]="t(currencies.rows().length ? 'Nothing found' : 'No exchange rates')"
      [chosenId]="chosen()?.currency_code"
      (choose)="chosenCode.set($event.currency_code)"
    >
      <ng-template #row let-entry>
        <span
          ><bdi>{{ entry.currency_name }}</bdi> ({{ entry.currency_symbol }})</span
        >
      </ng-template>
      <ion-footer>
        <div class="vm-foot">
          @if (chosen(); as currency) {
            <p class="vm-bar vm-centre">
              <span class="vm-label">{{ t('Conversion rate:') }}</span>
              <b dir="ltr">1 {{ ownCurrency }} = {{ currency.exchange_value }} {{ currency.currency_symbol }}</b>
            </p>
          }
          <ion-button expand="block" (click)="confirm()" [disabled]="!chosen()">{{ t('Select currency') }}</ion-button>
        </div>
      </ion-footer>
    </app-list-picker>
  `,
})
export default class SelectCurrencyDialog {
  private readonly inventory = inject(GarageInventoryService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  readonly page = pageRef<{ selectedCurrencyId?: number }, PurchaseCurrency>();
  readonly t = t;

  readonly ownCurrency = this.storage.get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly currencies = singlePageList(async (): Promise<Entry[]> => {
    const [all, rates] = await Promise.all([
      this.inventory.getAllCurrencies(),
      this.inventory.getCurrencyExchanges(this.storage.garage.garage_id),
    ]);
    const byCode = new Map(all.map((currency) => [currency.currency_code, currency]));
    const ownCurrency = this.storage.get('SYSTEM_CURRENCY')?.currency_code;
    // the rate of the garage's own currency is always 1, whatever is stored for it
    const valueOf = ({ currency_code, exchange_value }: CurrencyExchange) => (currency_code === ownCurrency ? 1 : exchange_value);
    return rates.map((rate) => ({ ...byCode.get(rate.currency_code), ...rate, exchange_value: valueOf(rate) }));
  });
  readonly chosenCode = signal<string | undefined>(undefined);
  readonly chosen = computed(() => {
    const [code, previous] = [this.chosenCode(), this.page.params.selectedCurrencyId];
    return this.currencies
      .rows()
      .find(({ currency_code, currency_id }) => (code ? currency_code === code : previous && currency_id === previous));
  });

  constructor() {
    void this.currencies.reload();
  }

  confirm(): void {
    const selectedCurrency = this.chosen()!;
    const { exchange_value } = selectedCurrency;
    if (exchange_value < 0) return void this.util.presentToast('Currency conversion rate must not be negative');
    if (!exchange_value) return void this.util.presentToast('This currency has no exchange rate');
    this.page.close({ selectedCurrency, currencyConversionRate: exchange_value });
  }
}
