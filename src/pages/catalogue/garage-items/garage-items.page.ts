/*
 * Lists services and parts with the older forms behind them. Services are edited in a dialog whose
 * result updates the list in place, whereas parts open as a page and show their changes when this
 * page is entered again. The selected type decides which list is refreshed and which form or
 * upload is opened. `Masters` is provided here, so its state belongs to this page alone.
 */
import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import type { PartRecord, ServiceMaster } from '#backend/catalogue';
import type { ItemType } from '#backend/value-types';
import { csvUploadHistory } from '#pages/catalogue-import/dialogs';
import { serviceForm } from '../dialogs';
import { MasterListComponent } from '../masters/master-list.component';
import { Masters } from '../masters/masters';

/** The older list of services and parts. It opens the older forms and keeps the search text of each tab. */
@Component({
  imports: [IonButton, IonIcon, MasterListComponent],
  providers: [Masters],
  template: `
    <app-master-list
      [heading]="t('Services and parts')"
      [type]="type()"
      (typeChange)="show($event)"
      (editService)="editService($event)"
      (editPart)="editPart($event)"
    >
      <ion-button bar (click)="masters.manageCategories(type())" [disabled]="masters.manageCategories.busy()">
        {{ t('Manage category') }}
      </ion-button>
      @if (masters.canAdd) {
        <ion-button tool [attr.aria-label]="t('CSV upload')" (click)="uploadCsv()" [disabled]="uploadCsv.busy()">
          <ion-icon slot="icon-only" name="upload" />
        </ion-button>
      }
      @if (masters.canAdd) {
        <ion-button tool [attr.aria-label]="t(type() === 'SERVICE' ? 'Add new service' : 'Add new part')" (click)="add()">
          <ion-icon slot="icon-only" name="add" />
        </ion-button>
      }
    </app-master-list>
  `,
})
export default class GarageItemsPage {
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  readonly masters = inject(Masters);
  readonly t = t;

  readonly type = signal<ItemType>('SERVICE');

  /**
   * Covers the return from the part page, which hands no record back to this class.
   */
  ionViewWillEnter(): void {
    this.masters.refresh();
  }

  /**
   * Refreshes the list of the chosen type and does not restart it, which is what leaves each tab
   * its search text.
   */
  show(type: ItemType): void {
    this.type.set(type);
    void this.masters.listOf(type).refresh();
  }

  /**
   * Opens the older upload history. The template shows this button only to users who may add, so
   * the right is not checked again here.
   */
  uploadCsv = userAction(() => this.masters.uploadCsv(this.type(), csvUploadHistory));

  /**
   * The part page is only pushed, and the list catches up on re-entry. The service dialog causes
   * no such entry, so its list is refreshed here, and only if a service came back.
   */
  add = userAction(async () => {
    if (this.type() === 'PART') await this.navigation.push('AddPartModalPage', { mode: 'CREATE' });
    else if (await this.dialogs.open(serviceForm, { mode: 'CREATE' })) await this.masters.services.refresh();
  });

  /**
   * Avoids reloading the list: just the row with the same `service_id` is touched. If the dialog
   * is left without a record, the list stays as it is.
   */
  editService = userAction(async (service_data: ServiceMaster) => {
    const stored = await this.dialogs.open(serviceForm, { mode: 'EDIT', service_data });
    if (!stored) return;
    // a deleted service is stored as inactive
    const changed = stored.active === false ? undefined : stored;
    // For a deleted service the callback gives undefined in place of a record. Only an explicit
    // `active: false` counts as deleted, so a record without that field still replaces its row.
    this.masters.services.replace(
      ({ service_id }) => service_id === stored.service_id,
      () => changed,
    );
  });

  editPart = userAction((part_data: PartRecord) => this.navigation.push('AddPartModalPage', { mode: 'EDIT', part_data }));
}
