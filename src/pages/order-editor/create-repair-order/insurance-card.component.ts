import { Component, effect, inject, linkedSignal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { formatAmount } from '#rules/money/rounding';
import { approvedAmount } from '#pages/payments/dialogs';
import { OrderForm } from './order-form';

/** Splits the bill with the vehicle's insurer. */
@Component({
  selector: 'app-insurance-card',
  imports: [FormsModule, IonButton, IonCard, IonItem, IonToggle, NumberFieldDirective],
  template: `
    <ion-card>
      <ion-item>
        <ion-toggle [(ngModel)]="isSwitchedOn" (ngModelChange)="toggle($event)">
          {{ t('Insurance') }}
          @if (split.leavesOutDiscounts()) {
            <p>{{ t('There are no discounts while insurance is on.') }}</p>
          }
        </ion-toggle>
      </ion-item>
      @if (split.isOn()) {
        @if (form.isInvoice) {
          <div class="vm-head">
            <h2>{{ t('Insurance deductions') }}</h2>
          </div>
          <div class="vm-cells" style="--cols: 2">
            <label class="vm-cell">
              <small>{{ t('Deductibles (as per policy)') }} ({{ currency }})</small>
              <input [appNumber]="split.deductibles()" [shownAs]="formatAmount" (typed)="split.deductibles.set($event)" />
            </label>
            <label class="vm-cell">
              <small>{{ t('Salvage') }} ({{ currency }})</small>
              <input [appNumber]="split.salvage()" [shownAs]="formatAmount" (typed)="split.salvage.set($event)" />
            </label>
          </div>
        }
        <ion-button fill="clear" expand="block" (click)="calculate()">{{ t('Approved amount in %') }}</ion-button>
      }
    </ion-card>
  `,
})
export class InsuranceCardComponent {
  private readonly util = inject(UtilService);
  private readonly dialogs = inject(DialogService);
  readonly form = inject(OrderForm);
  readonly split = this.form.cart.split;
  readonly t = t;
  readonly formatAmount = formatAmount;
  readonly currency = inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol;

  /** The position of the switch. It changes before the cart does, while the user is being asked. */
  readonly isSwitchedOn = linkedSignal(() => this.split.isOn());

  constructor() {
    // the insurer can be missing if the vehicle was edited in the meantime, or if a draft is continued for another one
    effect(() => {
      if (this.split.isOn() && this.form.lacksInsurer()) void this.refuse();
    });
  }

  toggle = userAction(async (isOn: boolean) => {
    if (this.form.cart.hasReturns()) {
      await this.util.alert('Already returned', "Items of this order were already returned, so you can't change who pays for it.");
      return this.isSwitchedOn.set(!isOn);
    }
    if (!isOn) return this.split.isOn.set(false);
    if (this.form.lacksInsurer()) return this.refuse();
    const question = text('Switching to insurance split billing removes all discounts and discount codes');
    if (!(await this.util.confirm('Alert', question, 'Continue anyway', 'Cancel', true))) return this.isSwitchedOn.set(false);
    this.form.bill.adjustment.set(0);
    this.split.turnOn();
  });

  private async refuse(): Promise<void> {
    this.split.isOn.set(false);
    await this.util.alert('Insurance alert', 'No insurance details found for this vehicle. Please edit the vehicle details.');
    this.isSwitchedOn.set(false);
  }

  calculate = userAction(() => this.dialogs.open(approvedAmount, { totalEstimate: this.form.cart.totals().order.total }));
}
