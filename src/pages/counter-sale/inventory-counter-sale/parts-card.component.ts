import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { LoaderService } from '#core/backend/loader';
import { StorageService } from '#core/session/session';
import { OptionList } from '#core/typed/option-list';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { StartBackendService } from '#backend/start.service';
import { PriceLimits } from '#blocks/money/price-limits';
import { rateOf } from '#rules/money/line';
import type { PartLineItem } from '#rules/orders/cart';
import { ItemRowComponent, type RowRules } from '#blocks/orders/item-row.component';
import { chooseTax } from '#blocks/tax/choose-tax';
import { ratesIncludeTax } from '#blocks/tax/rates-include-tax';
import { partPicker } from '#pages/pickers/dialogs';
import { Sale, type SaleLine } from './sale';
import { lineError } from './sale-errors';

function rowRules({ checked, isTaxed }: Sale): RowRules {
  // the parts desk issues the parts, at the garage's prices
  const isIssued = !!inject(StorageService).get('GARAGE_INFO')?.part_issuance_enabled;
  return {
    isTaxed,
    discounts: () => (isIssued ? 'none' : 'both'),
    isLocked: (field, row) => {
      if (field === 'quantity') return false;
      if (field === 'rate') return isIssued;
      // the discount comes from a code
      return !!row.hasDiscountPercent && !!row.hasDiscountValue;
    },
    error: (row) => (checked() || rateOf(row) < 0 ? lineError(row as PartLineItem, isTaxed) : undefined),
  };
}

/** The parts that are sold. */
@Component({
  selector: 'app-parts-card',
  imports: [FormsModule, IonButton, IonCard, IonIcon, IonItem, IonToggle, ItemRowComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <ion-card>
      <div class="vm-caption">
        <div class="vm-head">
          <h2>
            {{ t('Parts') }} <small>{{ sale.lines().length }}</small>
          </h2>
          <ion-button fill="clear" size="small" (click)="selectParts()" [disabled]="selectParts.busy()">
            <ion-icon slot="start" name="add" />{{ t('Add part') }}
          </ion-button>
        </div>
        @if (sale.isTaxed) {
          <ion-item>
            <ion-toggle [disabled]="isFixed()" [ngModel]="sale.isTaxInclusive()" (ngModelChange)="sale.taxInclusive.set($event)">
              {{ t('Tax inclusive in rate?') }}
            </ion-toggle>
          </ion-item>
        }
      </div>
      @for (line of sale.lines(); track line) {
        <app-item-row
          [item]="line"
          [rules]="rules"
          [totalOf]="sale.shownTotalOf"
          (chooseTax)="chooseTax(line)"
          (remove)="sale.remove(line)"
        />
      }
    </ion-card>
  `,
})
export class PartsCardComponent {
  private readonly lists = inject(StartBackendService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly loader = inject(LoaderService);
  private readonly limits = inject(PriceLimits);
  readonly sale = inject(Sale);
  private readonly includeTax = ratesIncludeTax();
  /**
   * Whether the tax switch is locked. Prices drop when the same rates include tax, so only users who may lower prices without limit can
   * change it.
   */
  readonly isFixed = computed(() => !this.limits.rights.isUnlimited && this.includeTax()?.parts === false);
  readonly t = t;

  /** Resolves when everything is loaded. Otherwise the picker's result would overwrite what is loaded later. */
  readonly prepare = input.required<() => Promise<unknown>>();
  readonly rules = rowRules(this.sale);

  private readonly taxes = new OptionList(async () => {
    const taxes = this.sale.isTaxed ? await this.lists.getGarageTaxCategories() : [];
    this.sale.setTaxes(taxes);
    return taxes;
  });

  selectParts = userAction(async () => {
    await this.loader.during(this.prepare()());
    const picked = await this.dialogs.open(partPicker, {
      customerId: this.sale.customer()?.user_id,
      already_selected: this.sale.lines().map(({ entered }) => entered()),
      user_car: this.sale.vehicle(),
      tax_categories: this.taxes.items(),
      showQty: true,
      stockWarning: true,
      part_recommendation: false,
      screen: 'REPAIR_ORDER',
    });
    if (picked) this.sale.setPickedRows(picked.cart);
  });

  chooseTax = userAction(async (line: SaleLine) => chooseTax(this.util, this.limits, await this.taxes.get(), line));
}
