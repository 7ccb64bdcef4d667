import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import type { StockFilter } from '#backend/stock';
import type { InventoryFilterData } from '#rules/stock/stock-filter';
import { missingIn } from '../filter-kinds';
import { FilterValuesService } from '../filter-values.service';

/** The filter or the sort order of the older inventory. The two can't be combined. */
export interface FilterOrOrder {
  filter: InventoryFilterData;
  by?: NonNullable<StockFilter['inventory_sort_by']>;
}

/** Choices that need a value. They can be combined. */
const VALUED = ['manufacturer', 'brand', 'vendor'] as const;
type ValuedChoice = (typeof VALUED)[number];
type Choice = 'all' | 'generic' | ValuedChoice | 'recent' | 'stock';

const CHOICES: { choice: Choice; label: string }[] = [
  { choice: 'all', label: text('All parts') },
  { choice: 'generic', label: text('Generic parts') },
  { choice: 'manufacturer', label: text('Manufacturer') },
  { choice: 'brand', label: text('Brand and model') },
  { choice: 'vendor', label: text('Vendor') },
  { choice: 'recent', label: text('Recently used/updated first') },
  { choice: 'stock', label: text('Stock quantity') },
];

const isValued = (choice: Choice): choice is ValuedChoice => VALUED.some((item) => item === choice);

function choiceIn({ filter, by }: FilterOrOrder): Choice {
  if (by) return by === 'INVENTORY_COUNT' ? 'stock' : 'recent';
  if (filter.showGeneric) return 'generic';
  return filter.brand ? 'brand' : filter.vendor ? 'vendor' : filter.manufacturers ? 'manufacturer' : 'all';
}

@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonCard, IonContent, IonFooter, IonIcon, IonItem, IonRadio, IonRadioGroup],
  template: `
    <app-header [headerTitle]="t('Filter')" />
    <ion-content>
      <ion-card>
        <ion-radio-group [ngModel]="choice()" (ngModelChange)="choose($event)" [attr.aria-label]="t('Filter')">
          @for (entry of choices; track entry.choice) {
            <ion-item>
              <ion-radio labelPlacement="end" justify="start" [value]="entry.choice">{{ t(entry.label) }}</ion-radio>
            </ion-item>
          }
        </ion-radio-group>
      </ion-card>
      <ion-card>
        @for (field of fields(); track field.choice) {
          <button class="vm-pick" (click)="chooseValue(field.choice)" [disabled]="chooseValue.busy()">
            <span class="vm-fact"
              ><small>{{ t(field.label) }}</small
              ><bdi>{{ field.value }}</bdi></span
            >
            <ion-icon name="chevron-forward" />
          </button>
        }
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="apply()">{{ t('Apply') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class BrandModelFilterDialog {
  private readonly util = inject(UtilService);
  private readonly values = inject(FilterValuesService);
  readonly page = pageRef<FilterOrOrder, FilterOrOrder>();
  readonly t = t;
  readonly choices = CHOICES;

  private readonly initial: FilterOrOrder = { filter: {}, ...this.page.params };
  readonly choice = signal(choiceIn(this.initial));
  private readonly filter = signal(this.initial.filter);

  /** Fields with a value are always shown, because all values apply, not only the one that is being edited. */
  readonly fields = computed(() => {
    const { manufacturers, brand, model, vendor } = this.filter();
    const fields = [
      {
        choice: 'manufacturer' as const,
        label: text('Select manufacturer'),
        value: manufacturers?.map(({ manufacturer_name }) => manufacturer_name).join(', '),
      },
      { choice: 'brand' as const, label: text('Select brand model'), value: model?.display_name ?? brand?.brand_name },
      { choice: 'vendor' as const, label: text('Select vendor'), value: vendor?.vendor_name },
    ];
    return fields.filter(({ choice, value }) => value || choice === this.choice());
  });

  choose(choice: Choice): void {
    this.choice.set(choice);
    if (!isValued(choice)) return this.filter.set(choice === 'generic' ? { showGeneric: true } : {});
    this.filter.update(({ showGeneric: _dropped, ...filter }) => filter);
  }

  chooseValue = userAction(async (choice: ValuedChoice) => {
    const changes = await this.values.choose(choice, this.filter());
    this.filter.update((filter) => ({ ...filter, ...changes }));
  });

  apply(): void {
    const choice = this.choice();
    const filter = this.filter();
    const missing = isValued(choice) && missingIn(choice, filter);
    if (missing) return void this.util.presentToast(missing);
    this.page.close({ filter, by: choice === 'recent' ? 'LAST_USED_DATE' : choice === 'stock' ? 'INVENTORY_COUNT' : undefined });
  }
}
