import { ChangeDetectionStrategy, Component, inject, input, output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { userAction } from '#core/backend/busy';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { PriceLimits } from '#blocks/money/price-limits';
import type { ItemRow } from '#blocks/orders/item-row';
import { ItemRowComponent, type RowRules } from '#blocks/orders/item-row.component';
import { rowError } from '#rules/orders/row-error';
import { chooseTax } from '#blocks/tax/choose-tax';
import { PackageForm, type PackageItems } from './package-form';
import { PackageLists } from './package-lists';

@Component({
  selector: 'app-package-items',
  imports: [FormsModule, IonButton, IonCard, IonIcon, IonItem, IonToggle, ItemRowComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <ion-card>
      <div class="vm-head">
        <h2>
          {{ heading() }} <small>{{ items().entries().length }}</small>
        </h2>
        <ion-button fill="clear" size="small" (click)="add.emit()"><ion-icon slot="start" name="add" />{{ addText() }}</ion-button>
      </div>
      @if (form.isGstActive) {
        <ion-item>
          <ion-toggle [disabled]="!isUnlimited" [ngModel]="items().taxInclusive()" (ngModelChange)="items().taxInclusive.set($event)">
            {{ t('Is tax included in the rate?') }}
          </ion-toggle>
        </ion-item>
      }
      @for (entry of items().entries(); track entry) {
        <app-item-row [item]="entry" [rules]="rules" (chooseTax)="chooseTax(entry)" (remove)="items().remove(entry)" />
      }
    </ion-card>
  `,
})
export class PackageItemsComponent {
  private readonly util = inject(UtilService);
  private readonly lists = inject(PackageLists);
  readonly form = inject(PackageForm);
  private readonly limits = inject(PriceLimits);
  /** Only users without a price limit can change whether rates include tax, because that lowers the prices. */
  readonly isUnlimited = this.limits.rights.isUnlimited;
  readonly t = t;

  readonly items = input.required<PackageItems>();
  readonly heading = input.required<string>();
  readonly addText = input.required<string>();
  readonly add = output();

  readonly rules: RowRules = {
    isTaxed: this.form.isGstActive,
    discounts: () => 'percent',
    error: (row) => (this.form.checked() ? rowError(row, this.form.isGstActive) : undefined),
    labels: { discount: text('Discount %'), tax: text('Tax %'), quantity: text('Qty') },
  };

  chooseTax = userAction(async (entry: ItemRow) => chooseTax(this.util, this.limits, await this.lists.taxes.get(), entry));
}
