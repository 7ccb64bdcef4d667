import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import { singlePageList } from '#shared/paged-list';
import { CustomerPaymentService, type CurrencyExchange } from '#backend/payments';
import { formatExchange } from '#rules/money/rounding';
import { exchangeRate } from '../dialogs';

/** Lists the garage's exchange rates. */
@Component({
  imports: [IonButton, IonCard, IonCardContent, IonIcon, ListPageComponent],
  templateUrl: './exchange-master.page.html',
})
export default class ExchangeMasterPage {
  private readonly payments = inject(CustomerPaymentService);
  private readonly dialogs = inject(DialogService);
  private readonly storage = inject(StorageService);
  readonly t = t;
  readonly formatExchange = formatExchange;

  readonly ownCurrency = this.storage.get('SYSTEM_CURRENCY')?.currency_code;
  readonly rates = singlePageList(() => this.payments.getCurrencyExchanges(this.storage.garage.garage_id));

  constructor() {
    void this.rates.reload();
  }

  edit = userAction(async (selectedData?: CurrencyExchange) => {
    await this.dialogs.open(exchangeRate, { selectedData });
    await this.rates.reload({ keepRows: true });
  });
}
