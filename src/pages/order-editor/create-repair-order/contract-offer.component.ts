import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ContractCardComponent } from '#blocks/contracts/contract-card.component';
import { contractLimitMessage } from './order-errors';
import { OrderForm } from './order-form';

/** The vehicle's maintenance contract, with a button that applies its discounts. */
@Component({
  selector: 'app-contract-offer',
  imports: [ContractCardComponent, IonButton],
  template: `
    @if (contract.current() || form.order?.customer_amc_package_id) {
      <app-contract-card [contract]="contract.current()">
        @if (form.takesContract()) {
          <ion-button fill="clear" expand="block" (click)="apply()" [disabled]="!contract.current()">{{
            t('Apply contract discount')
          }}</ion-button>
        }
      </app-contract-card>
    }
  `,
})
export class ContractOfferComponent {
  private readonly util = inject(UtilService);
  readonly form = inject(OrderForm);
  readonly contract = this.form.cart.contract;
  readonly t = t;

  apply(): void {
    const isUsed = this.contract.apply();
    const message =
      contractLimitMessage(this.form.cart) ?? (isUsed ? undefined : text('The contract includes nothing more for this order.'));
    if (message) void this.util.presentToast(message);
  }
}
