import { Component, computed, inject, input } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonCard } from '@ionic/angular/ion-card';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { mayOpen, STOCK_KEEPERS } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import type { PartFormModel } from './part-form-model';

/** Edits the first stock of a part that isn't in the inventory yet. */
@Component({
  selector: 'app-opening-stock',
  imports: [FormsModule, IonCard, IonInput, IonItem, IonToggle, NumberFieldDirective],
  template: `
    @if (isOffered()) {
      <ion-card>
        <ion-item>
          <ion-toggle [ngModel]="form().hasOpeningStock" (ngModelChange)="model().set({ hasOpeningStock: $event })">{{
            t('Manage inventory')
          }}</ion-toggle>
        </ion-item>
        @if (form().hasOpeningStock) {
          <div class="vm-fields">
            <ion-input
              labelPlacement="stacked"
              data-field="running_stock"
              [label]="t('Current stock *')"
              [kind]="{ limitText: 'Current stock cannot be negative' }"
              [appNumber]="form().running_stock"
              (typed)="model().set({ running_stock: $event })"
            />
            <ion-input
              labelPlacement="stacked"
              autocomplete="off"
              [label]="t('Rack ID')"
              [ngModel]="form().rack_id"
              (ngModelChange)="model().set({ rack_id: $event })"
            />
            <ion-input
              labelPlacement="stacked"
              [label]="t('Min stock')"
              [kind]="{ dropsFraction: true }"
              [appNumber]="form().alert_threshold"
              (typed)="model().set({ alert_threshold: $event })"
            />
            <ion-input
              labelPlacement="stacked"
              [label]="t('Max stock')"
              [appNumber]="form().capacity"
              (typed)="model().set({ capacity: $event })"
            />
          </div>
        }
      </ion-card>
    }
  `,
})
export class OpeningStockComponent {
  readonly t = t;

  readonly model = input.required<PartFormModel>();
  readonly form = computed(() => this.model().form());

  private readonly mayKeepStock = mayOpen(inject(StorageService).get('GARAGE_USER_INFO'), STOCK_KEEPERS);
  readonly isOffered = computed(() => {
    const { garage, page, stored } = this.model();
    const hasNone = !stored() || stored()!.hasStock === false;
    return this.mayKeepStock && garage.inventory_enabled && hasNone && !page.params.addStock;
  });
}
