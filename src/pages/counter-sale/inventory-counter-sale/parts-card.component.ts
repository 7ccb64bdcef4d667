import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { guard } from '../../../app/core/busy';
import { DialogService } from '../../../app/core/dialogs';
import { SideList } from '../../../app/core/side-list';
import { t } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { StartBackendService } from '../../../backend/start.service';
import { chooseTax } from '../../../domain/tax/choose-tax';
import { partPicker } from '../../pickers/dialogs';
import { Sale, type SaleLine } from './sale';
import { SaleLineComponent } from './sale-line.component';

/** What is sold. */
@Component({
  selector: 'app-parts-card',
  imports: [FormsModule, IonButton, IonCard, IonIcon, IonItem, IonToggle, SaleLineComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <ion-card>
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
          <ion-toggle [(ngModel)]="sale.taxInclusive">{{ t('TAX inclusive in rate?') }}</ion-toggle>
        </ion-item>
      }
      @for (line of sale.lines(); track line) {
        <app-sale-line [line]="line" (chooseTax)="chooseTax(line)" />
      }
    </ion-card>
  `,
})
export class PartsCardComponent {
  private readonly lists = inject(StartBackendService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  readonly sale = inject(Sale);
  readonly t = t;

  private readonly taxes = new SideList(async () => {
    const taxes = this.sale.isTaxed ? await this.lists.getGarageTaxCategories() : [];
    this.sale.setTaxes(taxes);
    return taxes;
  });

  selectParts = guard(async () => {
    const picked = await this.dialogs.open(partPicker, {
      already_selected: this.sale.lines().map(({ given }) => given()),
      user_car: this.sale.vehicle(),
      tax_categories: this.taxes.items(),
      ...{ showQty: true, stockWarning: true, part_recommendation: false, screen: 'REPAIR_ORDER' },
    });
    if (picked) this.sale.take(picked.cart);
  });

  chooseTax = guard(async (line: SaleLine) => {
    const category = await chooseTax(this.util, await this.taxes.get(), line.row().tax_category);
    if (category) line.setTax(category);
  });
}
