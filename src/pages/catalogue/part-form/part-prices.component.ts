import { booleanAttribute, Component, computed, input } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonInput } from '@ionic/angular/ion-input';
import { t } from '#core/words/translation';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { MARGIN } from '#blocks/money/parse-number';
import { sellingPriceLabel } from '#blocks/tax/rates-include-tax';
import { TaxFieldComponent } from '#blocks/tax/tax-field.component';
import type { PartFormModel } from './part-form-model';

/** Edits the purchase price of a part, with and without tax, and its sales price. */
@Component({
  selector: 'app-part-prices',
  imports: [IonCard, IonInput, NumberFieldDirective, TaxFieldComponent],
  template: `
    <ion-card>
      <div class="vm-fields">
        @if (model().showsPurchasePrices) {
          @if (isTaxed()) {
            <ion-input
              labelPlacement="stacked"
              [label]="t('Purchase price (without tax)')"
              [appNumber]="form().purchase_price_tax"
              (typed)="model().enterPriceWithoutTax($event)"
            />
            <app-tax-field
              label="Purchase tax"
              [options]="taxes()"
              [tax]="model().purchaseTax()"
              (chosen)="model().choosePurchaseTax($event)"
            />
          }
          <ion-input
            labelPlacement="stacked"
            [label]="t('Purchase price')"
            data-field="purchase_price"
            [appNumber]="form().purchase_price"
            (typed)="model().enterPurchasePrice($event)"
          />
          <ion-input
            labelPlacement="stacked"
            [label]="t('Margin/markup') + ' %'"
            [kind]="MARGIN"
            [appNumber]="form().margin"
            (typed)="model().enterMargin($event)"
          />
        }
        @if (isTaxed()) {
          <app-tax-field label="Sales tax" [options]="taxes()" [tax]="model().salesTax()" (chosen)="model().chooseSalesTax($event)" />
        }
        <ion-input
          labelPlacement="stacked"
          [label]="t(sellingPrice())"
          [readonly]="model().showsPurchasePrices && model().isPriceDerived()"
          [helperText]="model().isPriceDerived() ? t('Purchase price and margin') : undefined"
          data-field="mrp"
          [appNumber]="form().mrp"
          (typed)="model().enterSalesPrice($event)"
        />
      </div>
    </ion-card>
  `,
})
export class PartPricesComponent {
  readonly t = t;
  readonly MARGIN = MARGIN;

  readonly model = input.required<PartFormModel>();
  /** Whether taxes are chosen from a menu instead of a dialog. */
  readonly withMenus = input(false, { transform: booleanAttribute });

  readonly form = computed(() => this.model().form());
  readonly sellingPrice = sellingPriceLabel();
  readonly isTaxed = computed(() => this.model().garage.is_tax_applicable);
  readonly taxes = computed(() => (this.withMenus() ? this.model().taxes() : undefined));
}
