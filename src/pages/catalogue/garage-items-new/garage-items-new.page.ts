/*
 * Lists services or parts and opens the newer forms as pages. The selected type is the one piece
 * of state held here, and adding, category management and CSV upload all follow it. The lists
 * themselves live in `Masters`, which this page provides, so it does not share them with another
 * page. Options that are used less often sit in an action menu.
 */
import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import type { PartRecord, ServiceMaster } from '#backend/catalogue';
import type { ItemType } from '#backend/value-types';
import { newCsvUploadHistory } from '#pages/catalogue-import/dialogs';
import { MasterListComponent } from '../masters/master-list.component';
import { Masters } from '../masters/masters';

/** Lists the services and parts that the garage sells. */
@Component({
  imports: [IonButton, IonIcon, MasterListComponent],
  providers: [Masters],
  templateUrl: './garage-items-new.page.html',
})
export default class GarageItemsNewPage {
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  readonly masters = inject(Masters);
  readonly t = t;

  readonly type = signal<ItemType>('SERVICE');

  /**
   * Runs on each entry, so changes made on a pushed form page are picked up on the way back.
   */
  ionViewWillEnter(): void {
    this.masters.refresh();
  }

  /**
   * The type is set first, then the list of the new type is restarted.
   */
  show(type: ItemType): void {
    this.type.set(type);
    this.masters.restart(type);
  }

  /**
   * Reads the type at the time of the click, so 'SERVICE' leads to the service page and 'PART' to
   * the part page.
   */
  add = userAction(() =>
    this.type() === 'SERVICE'
      ? this.navigation.push('AddNewServicePage', { mode: 'CREATE' })
      : this.navigation.push('NewAddPartPage', { mode: 'CREATE' }),
  );
  editService = userAction((service_data: ServiceMaster) => this.navigation.push('AddNewServicePage', { mode: 'EDIT', service_data }));
  editPart = userAction((part_data: PartRecord) => this.navigation.push('NewAddPartPage', { mode: 'EDIT', part_data }));

  /**
   * The menu's heading and the actions use the type that is selected when they run.
   */
  showOptions = userAction(() =>
    this.util.showActions(this.type() === 'SERVICE' ? 'Services' : 'Parts', [
      { text: text('Manage category'), icon: 'steps', run: () => this.masters.manageCategories(this.type()) },
      { text: text('CSV upload'), icon: 'upload', run: () => this.uploadCsv() },
      { text: text('Old service & parts master view'), icon: 'list', run: () => this.navigation.push('GarageItemsPage') },
    ]),
  );

  /**
   * The menu entry is visible to everybody, so the right to add is checked here and a refusal is
   * explained.
   */
  private uploadCsv(): Promise<void> {
    if (!this.masters.canAdd) return this.util.presentToast('You have no access. Please ask your garage owner.');
    return this.masters.uploadCsv(this.type(), newCsvUploadHistory);
  }
}
