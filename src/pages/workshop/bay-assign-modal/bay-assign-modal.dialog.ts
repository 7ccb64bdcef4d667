import { Component, inject, signal } from '@angular/core';
import { userAction, succeeds } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPickerComponent } from '#shared/list-picker.component';
import { singlePageList } from '#shared/paged-list';
import { type Bay, BayService } from '#backend/bays';
import type { JobCardNumber } from '#backend/value-types';

interface Params {
  order_id: number;
  job_card_id: JobCardNumber;
  /** The bay where the order is now, if any. */
  selected_bay_id?: number;
}

@Component({
  imports: [ListPickerComponent],
  template: `
    <app-list-picker
      key="bay_id"
      label="name"
      [emptyText]="t('No free bay')"
      [heading]="t(currentBayId() ? 'Switch bay' : 'Choose bay')"
      [list]="freeBays"
      [chosenId]="currentBayId()"
      (choose)="choose($event)"
    />
  `,
})
export default class BayAssignModalDialog {
  private readonly bays = inject(BayService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly page = pageRef<Params>();
  readonly t = t;

  readonly currentBayId = signal(this.page.params.selected_bay_id);
  readonly freeBays = singlePageList(() => this.bays.getAllBays(this.garageId, { busy: false, status: true }));

  constructor() {
    void this.freeBays.reload();
  }

  choose = userAction(async ({ bay_id }: Bay) => {
    const previous = this.currentBayId();
    if (bay_id === previous) return this.util.presentToast('Selected bay already in progress!');
    if (!(await succeeds(this.assign(bay_id, previous))) && !(await this.checkCurrentBay(bay_id)))
      return this.freeBays.reload({ keepRows: true });
    this.page.close();
    await this.util.presentToast(previous ? 'Bay switched successfully' : 'Bay assigned successfully', 'done');
  });

  private assign(bay_id: number, old_bay_id: number | undefined): Promise<unknown> {
    const { order_id, job_card_id } = this.page.params as Params;
    return old_bay_id
      ? this.bays.switchBay({ bay_id, old_bay_id, order_id, job_card_number: job_card_id })
      : this.bays.manualAssignBay(bay_id, order_id, job_card_id);
  }

  /**
   * Loads the order's bay after a failed request, because a colleague may have moved the order, or only the response was lost. Returns
   * whether the order is in this bay.
   */
  private async checkCurrentBay(bay_id: number): Promise<boolean> {
    const [stay] = await this.bays.getBayByOrderId(this.page.params.order_id!, true);
    this.currentBayId.set(stay?.bay.bay_id);
    return this.currentBayId() === bay_id;
  }
}
