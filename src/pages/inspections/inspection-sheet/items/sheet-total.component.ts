import { Component, computed, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ratesIncludeTax } from '#blocks/tax/rates-include-tax';
import { addedTaxNote } from '#rules/tax/added-tax';
import { SheetState } from '../sheet-state';
import { isRejected, itemsOf, totalOf } from './items';

/** The total of all items that aren't rejected. Hidden until every item has a price. */
@Component({
  selector: 'app-sheet-total',
  imports: [IonCard],
  template: `
    @if (total(); as amount) {
      <ion-card>
        <div class="vm-body vm-bar">
          <b>{{ t('Total') }}:</b>
          <span class="vm-amount vm-total vm-end"
            ><small>{{ currency }}</small> {{ amount }}</span
          >
        </div>
        @if (taxNote(); as note) {
          <p class="vm-body vm-note">{{ t(note) }}</p>
        }
      </ion-card>
    }
  `,
})
export class SheetTotalComponent {
  private readonly state = inject(SheetState);
  readonly t = t;
  readonly currency = inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly total = computed(() => totalOf(this.state.sections())?.toFixed(2));
  private readonly includeTax = ratesIncludeTax();
  readonly taxNote = computed(() => {
    const [includeTax, items] = [this.includeTax(), itemsOf(this.state.sections())];
    const types = items.filter((item) => !isRejected(item)).map(({ type }) => type);
    return includeTax && addedTaxNote(types, includeTax);
  });
}
