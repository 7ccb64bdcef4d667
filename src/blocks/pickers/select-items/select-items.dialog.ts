import { Component, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { pageRef } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import { ListPickerComponent } from '#shared/list-picker.component';
import { singlePageList } from '#shared/paged-list';
import { AmountComponent } from '#blocks/money/amount.component';

export interface SelectItemEntry {
  displayName: string;
  /** Shown next to the name, to distinguish entries with the same name. */
  amount?: number;
  /** Identifies the entry. */
  value: string | number;
  profile_pic?: string;
  /** False for a technician who has left the garage. */
  is_active?: boolean;
}
interface Params {
  /**
   * The title, or "MECHANIC" for technicians. Those who have left the garage are only listed if they are selected, so that the user can
   * remove them.
   */
  screenClass?: string;
  displayData: readonly SelectItemEntry[];
  selectedValues?: readonly SelectItemEntry[];
  multiple?: boolean;
  isSearch?: boolean;
}

@Component({
  imports: [AmountComponent, IonButton, IonFooter, ListPickerComponent],
  template: `
    <app-list-picker
      key="value"
      label="displayName"
      [heading]="isMechanic ? t('Select mechanic') : (page.params.screenClass ?? '')"
      [list]="entries"
      [emptyText]="t('Nothing found')"
      [hasSearch]="!!page.params.isSearch"
      [multiple]="!!page.params.multiple"
      [chosenId]="chosen()[0]?.value"
      [(ticked)]="chosen"
      (choose)="chosen.set([$event])"
      (confirm)="apply()"
    >
      <ng-template #row let-entry>
        @if (entry.profile_pic) {
          <img class="vm-emblem" alt="" [src]="entry.profile_pic" />
        }
        <bdi>{{ entry.displayName }}</bdi>
        @if (entry.amount !== undefined) {
          <app-amount class="vm-end" [of]="entry.amount" />
        }
        @if (isMechanic && entry.is_active === false) {
          <span class="vm-tag vm-end">{{ t('Inactive') }}</span>
        }
      </ng-template>
      @if (!page.params.multiple) {
        <ion-footer>
          <div class="vm-foot">
            <ion-button expand="block" (click)="apply()">{{ t('Apply') }}</ion-button>
          </div>
        </ion-footer>
      }
    </app-list-picker>
  `,
})
export default class SelectItemsDialog {
  readonly page = pageRef<Params, { selectedEntry: SelectItemEntry[] }>();
  readonly t = t;

  readonly isMechanic = this.page.params.screenClass === 'MECHANIC';
  /** In the order of their selection. */
  readonly chosen = signal<readonly SelectItemEntry[]>(this.page.params.selectedValues ?? []);
  readonly entries = singlePageList(() => {
    const { displayData = [], selectedValues = [] } = this.page.params;
    const isChosen = (entry: SelectItemEntry) => selectedValues.some(({ value }) => value === entry.value);
    return Promise.resolve(displayData.filter((entry) => !this.isMechanic || entry.is_active !== false || isChosen(entry)));
  });

  constructor() {
    void this.entries.reload();
  }

  apply(): void {
    this.page.close({ selectedEntry: [...this.chosen()] });
  }
}
