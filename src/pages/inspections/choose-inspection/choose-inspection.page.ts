import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import { singlePageList } from '#shared/paged-list';
import { type Checklist, ChecklistService } from '#backend/checklists';
import '../icons';

/** Lets the user choose the checklist for an inspection, for a new order or an existing one. */
@Component({
  imports: [IonButton, IonCard, IonIcon, ListPageComponent],
  template: `
    <app-list-page
      [heading]="t('Choose inspection')"
      [list]="checklists"
      emptyIcon="checklist"
      [emptyText]="t('No inspection checklists yet')"
    >
      @if (!order) {
        <ion-button bar (click)="skip()" [disabled]="skip.busy()">{{ t('Skip inspection') }}</ion-button>
      }
      @if (checklists.rows().length) {
        <ion-card>
          @for (checklist of checklists.rows(); track checklist.checklist_id) {
            <button class="vm-pick vm-go" (click)="choose(checklist)" [disabled]="choose.busy()">
              <ion-icon name="checked" />
              <span>
                <bdi>{{ checklist.check_list_type }}</bdi><small>{{ t('Select and continue') }}</small>
              </span>
              <ion-icon name="chevron-forward" />
            </button>
          }
        </ion-card>
      }
      <ion-button empty fill="outline" (click)="openChecklists()">{{ t('Checklists') }}</ion-button>
    </app-list-page>
  `,
})
export default class ChooseInspectionPage {
  private readonly backend = inject(ChecklistService);
  private readonly navigation = inject(NavigationService);
  private readonly page = pageRef<PageParams['ChooseInspectionPage']>();
  readonly t = t;

  readonly order = this.page.params.order;
  readonly checklists = singlePageList(() => this.backend.getCheckSheetByType('INSPECTION'));

  constructor() {
    this.navigation.prepare('InspectionSheetPage');
  }

  /** The user may have created the first checklist in the meantime. */
  ionViewWillEnter(): void {
    if (!this.checklists.rows().length) void this.checklists.reload();
  }

  choose = userAction(async (inspectionSheet: Checklist) => {
    const { order, userInfo, vehicleInfo, fuelLevel, odometer, customFields, comment, begun, ...appointmentData } = this.page.params;
    const visit = { userInfo, vehicleInfo, fuelLevel, odometer, customFields, comment, begun };
    const purpose = order ? ({ order, isCreateInspection: true, screenMode: 'EDIT' } as const) : { appointmentData };
    await this.navigation.push('InspectionSheetPage', { ...visit, ...purpose, inspectionSheet, mode: 'CREATE' });
  });

  skip = userAction(async () => {
    const { userInfo, vehicleInfo, ...visit } = this.page.params;
    await this.navigation.push('CreateRepairOrder', { ...visit, userInfo: userInfo!, vehicleInfo: vehicleInfo!, mode: 'CREATE' });
  });

  openChecklists = userAction(() => this.navigation.push('MyGarageCustomizationPage'));
}
