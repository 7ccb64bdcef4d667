import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { userAction, type ReportedError } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { IntegrationService } from '#backend/integrations';
import { AmountComponent } from '#blocks/money/amount.component';
import { goToCheckout, prepareCheckout } from './checkout';

const PACKS = [
  { name: text('1000 SMS'), quantity: 1000 },
  { name: text('5000 SMS'), quantity: 5000 },
  { name: text('10000 SMS'), quantity: 10_000 },
  { name: text('50000 SMS'), quantity: 50_000 },
];
const NO_PRICE = text('Price not found for your region. Please contact Velmora support to continue');

/** Sells credits for messages to customers. The user pays by card on an external page. */
@Component({
  imports: [
    AmountComponent,
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonSelect,
    IonSelectOption,
  ],
  // after the browser's Back button, the page is still as the user left it for the checkout
  host: { '(window:pageshow)': 'isLeaving.set(false)' },
  template: `
    <app-header [headerTitle]="t('Message credits')" />
    <ion-content>
      @if (price(); as smsPrice) {
        <ion-card>
          <ion-select labelPlacement="stacked" interface="popover" toggleIcon="chevron-down" [label]="t('Pack')" [(ngModel)]="pack">
            @for (item of packs; track item) {
              <ion-select-option [value]="item">{{ t(item.name) }}</ion-select-option>
            }
          </ion-select>
          <div class="vm-cells" style="--cols: 2">
            <span class="vm-fact">
              <small>{{ t('Price of one message') }}</small>
              <app-amount as="rate" [of]="smsPrice.per_sms_cost" />
            </span>
            <span class="vm-fact">
              <small>{{ t('Total') }}</small>
              <app-amount class="vm-sum" [of]="amount()" />
            </span>
          </div>
        </ion-card>
      }
      <app-list-end [list]="prices" emptyIcon="warning" [emptyText]="noPrice" />
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="buy()" [disabled]="buy.busy() || isLeaving() || prices.loading()">{{ t('Buy') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class BuySmsPage {
  private readonly backend = inject(IntegrationService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly garage = inject(StorageService).garage;
  readonly packs = PACKS;
  readonly noPrice = NO_PRICE;
  readonly t = t;

  readonly pack = signal(PACKS[0]!);
  /** Contains one price, or none if messages aren't sold in the garage's country. */
  readonly prices = singlePageList(() =>
    this.backend.getSmsPriceByCountryId(this.garage.country_code ?? '').then(
      (price) => [price],
      (error: ReportedError) => {
        if (!error.isRefusal) throw error;
        return [];
      },
    ),
  );
  readonly price = computed(() => this.prices.rows()[0]);
  readonly amount = computed(() => (this.price()?.per_sms_cost ?? 0) * this.pack().quantity);
  /** Set while the checkout opens, so that the user can't start a second purchase. */
  readonly isLeaving = signal(false);

  constructor() {
    prepareCheckout().catch(() => undefined);
    void this.prices.reload();
  }

  buy = userAction(async () => {
    const price = this.price();
    if (!price) return this.prices.failed() ? this.prices.more() : this.util.presentToast(NO_PRICE);
    const isReady = await this.loader.during(prepareCheckout()).then(
      () => true,
      () => false,
    );
    if (!isReady) return this.util.presentToast("The payment page can't be opened. Check your internet connection and try again.");

    const { stripe_price_id } = price;
    const { garage_id } = this.garage;
    const amount = this.amount();
    const { quantity } = this.pack();
    const request = { amount, stripe_price_id, garage_id, type: 'SMS', provider: 'STRIPE' } as const;
    const { vm_reference_number: reference } = await this.backend.initiateStripePaymentTransaction(request);
    this.isLeaving.set(true);
    try {
      await goToCheckout({ reference, price: stripe_price_id, quantity });
    } catch (error) {
      console.warn(error);
      this.isLeaving.set(false);
      await this.util.presentToast('Something went wrong');
    }
  });
}
