/*
 * Shows how much of the credit limit is used and a link to the maintenance contract, each only
 * once CustomerFacts has loaded it. A limit that is missing or 0 hides the credit, which also
 * keeps the progress bar from dividing by zero, whereas a missing enabled flag counts as enabled.
 * With 1500 used of 1000, the amount gets the vm-due class and the bar the value 1.5.
 */
import { Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonProgressBar } from '@ionic/angular/ion-progress-bar';
import { t } from '#core/words/translation';
import { formatAmount } from '#rules/money/rounding';
import { CustomerFacts } from './customer-facts';

/**
 * The customer's credit limit and the vehicle's maintenance contract. They are loaded late, so they must not move the fields that the user
 * is typing in.
 */
@Component({
  selector: 'app-agreements',
  imports: [IonIcon, IonItem, IonProgressBar],
  template: `
    @if (facts.credit.value(); as credit) {
      @if (credit.credit_limit && credit.enabled !== false) {
        <div class="vm-body">
          {{ t('Credit') }} ({{ t('Consumed/allotted') }}):
          <b dir="ltr" [class.vm-due]="(credit.limit_used ?? 0) > credit.credit_limit"
            >{{ formatAmount(credit.limit_used ?? 0) }} / {{ formatAmount(credit.credit_limit) }}</b
          >
          <ion-progress-bar [value]="(credit.limit_used ?? 0) / credit.credit_limit" />
        </div>
      }
    }
    @if (facts.contract.value()?.customer_package_id; as contractId) {
      <ion-item button [detail]="false" (click)="facts.openContract(contractId)">
        <ion-icon slot="start" name="contract" />{{ t('Maintenance contract details') }}
        <ion-icon slot="end" name="chevron-forward" />
      </ion-item>
    }
  `,
})
export class AgreementsComponent {
  /**
   * Provided by the page, so its resources are shared and not loaded again here.
   */
  readonly facts = inject(CustomerFacts);
  readonly formatAmount = formatAmount;
  readonly t = t;
}
