import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPickerComponent } from '#shared/list-picker.component';
import { reloadingList } from '#shared/paged-list';
import type { PartRecord } from '#backend/catalogue';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import { partForm } from '#pages/catalogue/dialogs';

/** Chooses a part that isn't in the inventory yet, or creates a new one. */
@Component({
  imports: [IonButton, IonFooter, IonIcon, ListPickerComponent],
  template: `
    <app-list-picker
      searchesBackend
      key="part_id"
      label="part_display_name"
      [minChars]="3"
      [heading]="t('Select part')"
      [list]="parts"
      [emptyText]="t('No parts found')"
      [(query)]="query"
      (choose)="page.close($event)"
    >
      <ion-footer>
        <div class="vm-foot">
          <ion-button fill="outline" expand="block" (click)="create()" [disabled]="create.busy()">
            <ion-icon slot="start" name="add" />{{ t('Add new part') }}
          </ion-button>
        </div>
      </ion-footer>
    </app-list-picker>
  `,
})
export default class PartSelectionDialog {
  private readonly inventory = inject(GarageInventoryService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly garage = inject(StorageService).garage;
  readonly page = pageRef<object, PartRecord>();
  readonly t = t;

  readonly query = signal('');
  readonly parts = reloadingList(
    () => this.query(),
    async (page, query) => {
      const { part_response_list: rows, last } = await this.inventory.getPartsNotInStock(this.garage.garage_id, page, query);
      return { rows, last };
    },
    'part_id',
  );

  constructor() {
    inject(AnalyticsService).trackView('PartSelectionPage');
  }

  create = userAction(async () => {
    if (this.garage.part_issuance_enabled)
      return this.util.presentToast('Parts are approved here. Please add new parts under services and parts.');
    const part = await this.dialogs.open(partForm, { name: this.query(), addStock: true });
    if (part) this.page.close(part);
  });
}
