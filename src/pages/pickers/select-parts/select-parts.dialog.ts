import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { t } from '#core/words/translation';
import { ListEndComponent } from '#shared/list-end.component';
import { PartPicker } from '../parts/part-picker';
import { PartSearchComponent } from '../parts/part-search.component';
import { PartTableComponent } from '../parts/part-table.component';
import { PickerHeaderComponent } from '../picker-header.component';

/** Selects parts, for example for an order, an inspection or a package. */
@Component({
  imports: [IonButton, IonContent, IonIcon, ListEndComponent, PartSearchComponent, PartTableComponent, PickerHeaderComponent],
  providers: [PartPicker],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-picker-header
      type="PART"
      [headerTitle]="t('Select parts')"
      [count]="picker.cart.rows().length"
      [(category)]="picker.category"
      (choose)="picker.choose()"
    >
      <app-part-search />
    </app-picker-header>
    <ion-content class="vm-plain">
      @if (picker.isSingleChoice) {
        <button class="vm-pick" role="radio" aria-checked="false" (click)="picker.chooseAll()">
          <i class="vm-check"></i>{{ t('All parts') }}
        </button>
      }
      <app-part-table [hasQuantities]="!!page.params.showQty" />
      <app-list-end [moreText]="t('Load more')" [list]="picker.list" [emptyText]="t('No parts found')" />
      @if (picker.canCreate && picker.source() === 'CATALOGUE') {
        <ion-button fill="clear" expand="block" (click)="picker.create()" [disabled]="picker.takesOnlyListed || picker.create.busy()">
          <ion-icon slot="start" name="add" />{{ t('Add new part') }}
        </ion-button>
      }
    </ion-content>
  `,
})
export default class SelectPartsDialog {
  readonly picker = inject(PartPicker);
  readonly page = this.picker.page;
  readonly t = t;
}
