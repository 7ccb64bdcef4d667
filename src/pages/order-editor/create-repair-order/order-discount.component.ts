import { Component, computed, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { formatAmount, formatPercent } from '#rules/money/rounding';
import { discountError, refusedDiscount } from './order-errors';
import { OrderForm } from './order-form';

/** The discount for the whole order, which is spread over all its rows. */
@Component({
  selector: 'app-order-discount',
  imports: [FormsModule, IonCard, IonSegment, IonSegmentButton, NumberFieldDirective],
  template: `
    <ion-card>
      <div class="vm-cells vm-with-number">
        <ion-segment [(ngModel)]="discount.option" [disabled]="!form.may.price" [attr.aria-label]="t('Amount or percent')">
          <ion-segment-button value="A">{{ currency }}</ion-segment-button>
          <ion-segment-button value="P">%</ion-segment-button>
        </ion-segment>
        <label class="vm-cell">
          <small>{{ t('Discount') }}</small>
          <input
            #field="appNumber"
            [kind]="{ isPercent: discount.option() === 'P' }"
            [appNumber]="discount.value()"
            [shownAs]="discount.option() === 'A' ? formatAmount : formatPercent"
            [placeholder]="discount.option() === 'A' ? currency : '%'"
            [readonly]="!form.may.price"
            (typed)="setDiscount($event, field)"
          />
        </label>
      </div>
      @if (error(); as error) {
        <p class="vm-error" role="alert">{{ error }}</p>
      }
    </ion-card>
  `,
})
export class OrderDiscountComponent {
  private readonly util = inject(UtilService);
  readonly form = inject(OrderForm);
  readonly discount = this.form.cart.discount;
  readonly t = t;
  readonly formatAmount = formatAmount;
  readonly formatPercent = formatPercent;
  readonly currency = inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol ?? '';

  readonly error = computed(() => discountError(this.form));

  setDiscount(value: string, field: NumberFieldDirective): void {
    const refusal = this.discount.enter(value);
    const error = refusal && refusedDiscount(refusal, this.form.cart);
    field.refuse(error);
    if (error) void this.util.presentToast(error);
  }
}
