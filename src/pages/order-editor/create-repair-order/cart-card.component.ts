import { Component, computed, inject, input, output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { PriceLimits } from '#blocks/money/price-limits';
import type { CartList } from './cart';
import { CartRowComponent } from './cart-row.component';
import '../icons';
import { percentError } from './order-errors';
import { OrderForm } from './order-form';

/** The services or the parts of the order, with the tax setting and the discount for all of them. */
@Component({
  selector: 'app-cart-card',
  imports: [CartRowComponent, FormsModule, IonButton, IonCard, IonIcon, IonItem, IonToggle, NumberFieldDirective],
  template: `
    <ion-card>
      <div class="vm-caption">
        <div class="vm-head">
          <h2>
            {{ heading() }} <small>{{ list().entries().length }}</small>
          </h2>
          <ion-button fill="clear" size="small" (click)="add.emit()"><ion-icon slot="start" name="add" />{{ addText() }}</ion-button>
        </div>
        <div class="vm-cells vm-with-number">
          @if (form.cart.isGstActive && !hidesSwitch()) {
            <ion-item>
              <ion-toggle
                [disabled]="!form.properties().garage_tax_inclusive || !isUnlimited"
                [ngModel]="list().isTaxInclusive()"
                (ngModelChange)="list().taxInclusive.set($event)"
              >
                {{ t('Tax inclusive in rate?') }}
              </ion-toggle>
            </ion-item>
          }
          @if (!form.cart.split.isOn()) {
            <label class="vm-cell">
              <small>{{ t('Enter discount') }} %</small>
              <input
                #field="appNumber"
                [kind]="{ isPercent: true }"
                [appNumber]="list().percent()"
                [readonly]="!form.may.price || form.cart.code.takesAll()"
                (typed)="setDiscount($event, field)"
              />
            </label>
          }
        </div>
      </div>
      @for (entry of list().entries(); track entry) {
        <app-cart-row [entry]="entry" />
      }
    </ion-card>
  `,
})
export class CartCardComponent {
  private readonly util = inject(UtilService);
  readonly form = inject(OrderForm);
  /** Whether the user may lower prices without limit. Needed for the tax switch, because prices drop when the same rates include tax. */
  readonly isUnlimited = inject(PriceLimits).rights.isUnlimited;
  readonly t = t;

  readonly list = input.required<CartList>();
  readonly heading = input.required<string>();
  readonly addText = input.required<string>();
  readonly add = output();

  /** Counter sales have no services. */
  readonly hidesSwitch = computed(() => this.form.order?.order_type === 'COUNTER_SALE' && this.list() === this.form.cart.services);

  setDiscount(percent: string, field: NumberFieldDirective): void {
    const refusal = this.list().discountAll(percent);
    const error = refusal && percentError(refusal, this.form.cart.maxDiscount);
    field.refuse(error);
    if (error) void this.util.presentToast(error);
  }
}
