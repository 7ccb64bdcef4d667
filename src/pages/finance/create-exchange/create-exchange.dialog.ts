import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { continueIfStored } from '#core/backend/changed-meanwhile';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import type { Currency } from '#core/session/records';
import { StorageService } from '#core/session/session';
import { OptionList } from '#core/typed/option-list';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { CurrencyExchange } from '#backend/payments';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { formatExchange, toNumber, type Amount } from '#rules/money/rounding';
import { itemPicker } from '#blocks/pickers/dialogs';

@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonContent, IonFooter, IonIcon, NumberFieldDirective],
  templateUrl: './create-exchange.dialog.html',
})
export default class CreateExchangeDialog {
  private readonly inventory = inject(GarageInventoryService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  readonly page = pageRef<{ selectedData?: CurrencyExchange }, true>();
  readonly t = t;
  readonly formatExchange = formatExchange;

  readonly ownCurrency = this.storage.get('SYSTEM_CURRENCY')?.currency_code;
  readonly stored = signal(this.page.params.selectedData);
  private readonly currencies = new OptionList(() => this.inventory.getAllCurrencies());
  readonly currency = signal<Pick<Currency, 'currency_code' | 'currency_symbol'> | undefined>(this.stored());
  readonly value = signal<Amount>(this.stored()?.exchange_value);
  readonly rate = computed(() => toNumber(this.value()));

  constructor() {
    askBeforeLosing(() => [this.currency()?.currency_code, this.rate()]);
  }

  choose = userAction(async () => {
    const all = (await this.currencies.get()).filter(({ currency_code }) => currency_code !== this.ownCurrency);
    const displayData = all.map(({ currency_code: value, currency_name, currency_symbol }) => ({
      value,
      displayName: `${currency_name}(${currency_symbol})`,
    }));
    const selectedValues = displayData.filter(({ value }) => value === this.currency()?.currency_code);
    const answer = await this.dialogs.open(itemPicker, { screenClass: t('Currency'), displayData, selectedValues, isSearch: true });
    const chosen = answer?.selectedEntry[0]?.value;
    if (chosen) this.currency.set(all.find(({ currency_code }) => currency_code === chosen));
  });

  save = userAction(async () => {
    const currency = this.currency();
    if (!currency) return this.util.presentToast('Please select currency');
    const { garage_id } = this.storage.garage;
    const { currency_code, currency_symbol } = currency;
    const exchange = { garage_id, currency_code, currency_symbol, exchange_value: this.rate() };
    const stored = this.stored();
    await (stored
      ? this.inventory.updateCurrencyExchange({ ...exchange, updated_at: stored.updated_at }, stored.exchange_id!)
      : continueIfStored(this.inventory.createCurrencyExchange(exchange, garage_id), (first) => this.stored.set(first)));
    this.page.close(true);
    void this.util.presentToast('Saved', 'done');
  });
}
