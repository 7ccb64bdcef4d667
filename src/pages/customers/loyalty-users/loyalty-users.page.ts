import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction } from '#core/backend/busy';
import { isDesktop } from '#core/screen/device';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { DiscountCodeService, type LoyaltyWallet } from '#backend/discounts';
import '../icons';
import { LoyaltyTransactionComponent, type TransactionType } from './loyalty-transaction.component';

/** Shows a customer's loyalty points and their transactions. */
@Component({
  imports: [FormsModule, HeaderComponent, IonContent, IonIcon, IonSegment, IonSegmentButton, LoyaltyTransactionComponent],
  template: `
    <app-header [headerTitle]="t('Loyalty transactions')">
      @if (wallet(); as wallet) {
        <span class="vm-bar balance">
          <ion-icon name="wallet" />
          @if (isDesktop) {
            {{ t('Current wallet balance:') }}
          }
          <b dir="ltr">{{ wallet.point_balance }}</b>
        </span>
      }
    </app-header>
    <ion-content>
      <ion-segment [(ngModel)]="type">
        <ion-segment-button value="ALL">{{ t('All') }}</ion-segment-button>
        <ion-segment-button value="DEBIT">{{ t('Debit (ledger)') }}</ion-segment-button>
        <ion-segment-button value="CREDIT">{{ t('Credit (ledger)') }}</ion-segment-button>
      </ion-segment>
      <app-loyalty-transaction [customerData]="customer" [type]="type()" />
    </ion-content>
  `,
  styles: `
    .balance {
      padding-inline-end: 12px;
      font-size: var(--vm-15);
    }
    .balance > ion-icon {
      font-size: 24px;
    }
  `,
})
export default class LoyaltyUsersPage {
  private readonly wallets = inject(DiscountCodeService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly customer = pageRef<PageParams['LoyaltyUsersPage']>().params.customerData!;
  readonly isDesktop = isDesktop();
  readonly t = t;

  readonly type = signal<TransactionType>('ALL');
  readonly wallet = signal<LoyaltyWallet | undefined>(undefined);

  readonly ionViewWillEnter = userAction(async () => {
    const { loyalty_response } = await this.wallets.getCustomerLoyaltyInformation(this.garageId, this.customer.user_id);
    this.wallet.set(loyalty_response[0]);
  });
}
