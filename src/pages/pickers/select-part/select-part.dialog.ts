import { ChangeDetectionStrategy, Component, effect, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { CategoryFilterComponent } from '../category-filter.component';
import { PartPicker } from '../parts/part-picker';
import { PartSearchComponent } from '../parts/part-search.component';
import { PartTableComponent } from '../parts/part-table.component';

/** Selects parts to buy from a vendor. Those with an agreed price come first. */
@Component({
  imports: [
    CategoryFilterComponent,
    HeaderComponent,
    ListEndComponent,
    PartSearchComponent,
    PartTableComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
  ],
  providers: [PartPicker],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <app-header [headerTitle]="t('Select parts')">
      <app-category-filter type="PART" [(category)]="picker.category" />
      @if (picker.category()) {
        <ion-button [attr.aria-label]="t('Clear filter')" [title]="t('Clear filter')" (click)="picker.category.set(undefined)">
          <ion-icon slot="icon-only" name="close" />
        </ion-button>
      }
      <app-part-search below>
        @if (picker.canCreate) {
          <ion-button fill="outline" (click)="picker.create()" [disabled]="picker.create.busy()">
            <ion-icon slot="start" name="add" />{{ t('Add part') }}
          </ion-button>
        }
      </app-part-search>
    </app-header>
    <ion-content class="vm-plain">
      @if (picker.isSingleChoice) {
        <button class="vm-pick" role="radio" aria-checked="false" (click)="picker.chooseAll()">
          <i class="vm-check"></i>{{ t('All parts') }}
        </button>
      }
      <app-part-table [isForBuying]="true" />
      <app-list-end [moreText]="t('Load more') + '..'" [list]="picker.list" [emptyText]="t('No parts found')" />
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="picker.choose()">
          <ion-icon slot="start" name="done" />{{ t('Select {{count}} part(s)', { count: picker.cart.rows().length }) }}
        </ion-button>
      </div>
    </ion-footer>
  `,
})
export default class SelectPartDialog {
  readonly picker = inject(PartPicker);
  readonly page = this.picker.page;
  readonly t = t;

  constructor() {
    // each tab starts without filters
    effect(() => {
      this.picker.source();
      this.picker.query.set('');
      this.picker.category.set(undefined);
    });
  }
}
