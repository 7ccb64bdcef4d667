import { Component, inject } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPageComponent } from '#shared/list-page.component';
import { PagedList } from '#shared/paged-list';
import { type Inspection, InspectionService } from '#backend/inspections';
import '../icons';
import { InspectionCardComponent } from '../inspection-card.component';

/** Lists cancelled and rejected inspections with the reason. */
@Component({
  imports: [InspectionCardComponent, ListPageComponent],
  template: `
    <app-list-page
      [heading]="t('Cancelled inspections')"
      [list]="inspections"
      emptyIcon="checklist"
      [emptyText]="t('No cancelled inspections found')"
      [moreText]="t('Load more')"
    >
      <div class="vm-cards">
        @for (inspection of inspections.rows(); track inspection.inspection_id) {
          <app-inspection-card [inspection]="inspection">
            <div class="vm-bar">
              <button class="vm-link" (click)="showReason(inspection)">{{ t('Cancellation reason') }}</button>
              <span class="vm-label vm-end">
                {{ t('Last updated by') }}: <bdi>{{ inspection.updated_by_name }}</bdi>
              </span>
            </div>
          </app-inspection-card>
        }
      </div>
    </app-list-page>
  `,
})
export default class CancelledInspectionPage {
  private readonly backend = inject(InspectionService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly t = t;

  readonly inspections = new PagedList(
    async (page: number) => {
      const { inspection_list, last } = await this.backend.getInspections(this.garageId, { page, statuses: ['CANCELLED', 'REJECTED'] });
      return { rows: inspection_list, last };
    },
    { id: 'inspection_id' },
  );

  constructor() {
    void this.inspections.reload();
  }

  showReason = userAction(({ cancel_reason }: Inspection) => this.util.alert('Cancellation reason', cancel_reason || 'Not found'));
}
