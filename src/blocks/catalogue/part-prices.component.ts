import { booleanAttribute, Component, computed, input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonInput } from '@ionic/angular/ion-input';
import { t } from '#core/words/translation';
import { RewriteDirective } from '#shared/rewrite.directive';
import { typedNumber } from '#rules/money/rounding';
import { TaxFieldComponent } from '#blocks/tax/tax-field.component';
import type { PartFormModel } from './part-form-model';

/** What a part costs the garage, with tax and without, and what it is sold for. */
@Component({
  selector: 'app-part-prices',
  imports: [FormsModule, IonCard, IonInput, RewriteDirective, TaxFieldComponent],
  template: `
    <ion-card>
      <div class="vm-fields">
        @if (model().showsPurchasePrices) {
          @if (isTaxed()) {
            <ion-input
              labelPlacement="stacked"
              inputmode="decimal"
              autocomplete="off"
              [label]="t('Purchase Price (Without Tax)')"
              [rewrite]="typedNumber"
              [ngModel]="form().purchase_price_tax"
              (ngModelChange)="model().enterPriceWithoutTax($event)"
            />
            <app-tax-field
              label="Purchase Tax"
              [options]="taxes()"
              [tax]="model().purchaseTax()"
              (chosen)="model().choosePurchaseTax($event)"
            />
          }
          <ion-input
            labelPlacement="stacked"
            inputmode="decimal"
            autocomplete="off"
            [label]="t('Purchase Price')"
            data-field="purchase_price"
            [rewrite]="typedNumber"
            [ngModel]="form().purchase_price"
            (ngModelChange)="model().enterPurchasePrice($event)"
          />
          <ion-input
            #margin
            labelPlacement="stacked"
            inputmode="decimal"
            autocomplete="off"
            [label]="t('Margin/Markup') + ' %'"
            [rewrite]="typedNumber"
            [ngModel]="form().margin"
            (ngModelChange)="enterMargin($event, margin)"
          />
        }
        @if (isTaxed()) {
          <app-tax-field label="Sales Tax" [options]="taxes()" [tax]="model().salesTax()" (chosen)="model().chooseSalesTax($event)" />
        }
        <ion-input
          labelPlacement="stacked"
          inputmode="decimal"
          autocomplete="off"
          [label]="t('Sales Price')"
          [readonly]="model().isPriceDerived()"
          [helperText]="model().isPriceDerived() ? t('Purchase price and margin') : undefined"
          data-field="mrp"
          [rewrite]="typedNumber"
          [ngModel]="form().mrp"
          (ngModelChange)="model().enterSalesPrice($event)"
        />
      </div>
    </ion-card>
  `,
})
export class PartPricesComponent {
  readonly t = t;
  readonly typedNumber = typedNumber;

  readonly model = input.required<PartFormModel>();
  /** Taxes are chosen from a menu in place of a dialog. */
  readonly withMenus = input(false, { transform: booleanAttribute });

  readonly form = computed(() => this.model().form());
  readonly isTaxed = computed(() => this.model().garage.is_tax_applicable);
  readonly taxes = computed(() => (this.withMenus() ? this.model().taxes() : undefined));

  enterMargin(typed: string, field: IonInput): void {
    // a refused margin would stay in the field, for which nothing has changed
    if (!this.model().enterMargin(typed)) field.value = '';
  }
}
