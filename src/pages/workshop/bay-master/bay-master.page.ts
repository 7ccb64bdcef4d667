import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import { singlePageList } from '#shared/paged-list';
import { BayService } from '#backend/bays';
import { bayEditor } from '../dialogs';
import '../icons';
import { BayCardComponent } from './bay-card.component';

/** Lists the bays of the workshop with their orders. */
@Component({
  imports: [BayCardComponent, IonButton, IonIcon, ListPageComponent],
  template: `
    <app-list-page [heading]="t('Bay master')" [list]="bays" emptyIcon="bay" [emptyText]="t('No bays yet')">
      <ion-button bar fill="outline" (click)="add()" [disabled]="add.busy()">
        <ion-icon slot="start" name="add" />{{ t('Add new bay') }}
      </ion-button>
      <div class="vm-cards">
        @for (bay of bays.rows(); track bay.bay_id) {
          <app-bay-card [bay]="bay" (edited)="refresh()" />
        }
      </div>
    </app-list-page>
  `,
})
export default class BayMasterPage {
  private readonly service = inject(BayService);
  private readonly dialogs = inject(DialogService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly t = t;

  readonly bays = singlePageList(() => this.service.getAllBays(this.garageId));

  /** Orders may have moved while another page was open. */
  ionViewWillEnter(): void {
    this.refresh();
  }

  refresh(): void {
    void this.bays.reload({ keepRows: true });
  }

  add = userAction(async () => {
    await this.dialogs.open(bayEditor, {});
    this.refresh();
  });
}
