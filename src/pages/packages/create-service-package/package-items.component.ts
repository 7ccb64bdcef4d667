import { ChangeDetectionStrategy, Component, inject, input, output, type WritableSignal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { guard } from '../../../app/core/busy';
import { t } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { withTaxCategory } from '../../../domain/orders/cart';
import { chooseTax } from '../../../domain/tax/choose-tax';
import { PackageForm, type PackageItems, type Row } from './package-form';
import { PackageLists } from './package-lists';
import { PackageRowComponent } from './package-row.component';

/** The services of a package, or its parts. */
@Component({
  selector: 'app-package-items',
  imports: [FormsModule, IonButton, IonCard, IonIcon, IonItem, IonToggle, PackageRowComponent],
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
          <ion-toggle [ngModel]="items().taxInclusive()" (ngModelChange)="items().taxInclusive.set($event)">
            {{ t('Tax Inclusive In Rate?') }}
          </ion-toggle>
        </ion-item>
      }
      @for (entry of items().entries(); track entry) {
        <app-package-row [entry]="entry" (chooseTax)="chooseTax(entry)" (remove)="items().remove(entry)" />
      }
    </ion-card>
  `,
})
export class PackageItemsComponent {
  private readonly util = inject(UtilService);
  private readonly lists = inject(PackageLists);
  readonly form = inject(PackageForm);
  readonly t = t;

  readonly items = input.required<PackageItems>();
  readonly heading = input.required<string>();
  readonly addText = input.required<string>();
  readonly add = output();

  chooseTax = guard(async (entry: WritableSignal<Row>) => {
    const taxes = await this.lists.taxes.get();
    const tax_category = await chooseTax(this.util, taxes, entry().tax_category);
    if (tax_category) entry.update((row) => withTaxCategory(row, tax_category));
  });
}
