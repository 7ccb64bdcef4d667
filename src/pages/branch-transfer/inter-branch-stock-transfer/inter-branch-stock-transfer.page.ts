import { Component, computed, effect, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction } from '#core/backend/busy';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPageComponent } from '#shared/list-page.component';
import { reloadingList } from '#shared/paged-list';
import { InterBranchTransferService, type StoredStockInRequest, type StoredStockOutRequest } from '#backend/transfers';
import type { TransferStatus } from '#backend/value-types';
import { statusForRequester } from '#rules/transfers/steps';
import '../icons';
import { colourOf, TransferStatusComponent } from '../transfer-status.component';
import { TransfersService } from '../transfers.service';

export type TransferSegment = 'ibtRequest' | 'ibtDelivery';
type Transfer = { request: StoredStockInRequest; delivery?: undefined } | { request?: undefined; delivery: StoredStockOutRequest };

const FILTER_STATUSES: Record<TransferSegment, readonly TransferStatus[]> = {
  ibtRequest: [
    ...(['RESERVED', 'CANCELLED', 'RECEIVED', 'TRANSIT', 'DRAFT', 'REQUESTED', 'PARTIAL_RECEIVED', 'PARTIAL_TRANSIT'] as const),
    ...(['DIRECT_DELIVERY_TRANSIT', 'DIRECT_DELIVERY_RECEIVED'] as const),
  ],
  ibtDelivery: [
    ...(['REQUESTED', 'RESERVED', 'PARTIAL_RESERVED', 'TRANSIT', 'PARTIAL_TRANSIT', 'RECEIVED', 'PARTIAL_RECEIVED'] as const),
    ...(['DIRECT_DELIVERY_RECEIVED', 'CANCELLED'] as const),
  ],
};

/** Lists this branch's requests to other branches, and its deliveries to them. */
@Component({
  imports: [FormsModule, IonButton, IonIcon, IonSegment, IonSegmentButton, ListPageComponent, TransferStatusComponent],
  templateUrl: './inter-branch-stock-transfer.page.html',
})
export default class InterBranchStockTransferPage {
  private readonly backend = inject(InterBranchTransferService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  readonly transfers = inject(TransfersService);
  private readonly page = pageRef<PageParams['InterBranchStockTransferPage']>();
  readonly t = t;
  readonly colourOf = colourOf;
  readonly statusOf = ({ request, delivery }: Transfer) =>
    request ? statusForRequester(request.status, request.parts_list) : delivery.status;

  readonly segment = signal<TransferSegment>(this.page.params.ibtRequestType ?? 'ibtRequest');
  private readonly filters = signal<Record<TransferSegment, readonly TransferStatus[]>>({ ibtRequest: [], ibtDelivery: [] });
  readonly statuses = computed(() => this.filters()[this.segment()]);
  readonly list = reloadingList(
    () => ({ segment: this.segment(), statuses: this.statuses() }),
    async (page, { segment, statuses }) => {
      const { garage_id } = this.transfers.garage;
      if (segment === 'ibtRequest') {
        const response = await this.backend.getStockInRequestByGarageAndStatus(garage_id, page, statuses);
        return { rows: response.stock_in_request_list.map((request): Transfer => ({ request })), last: response.last };
      }
      const response = await this.backend.getStockOutRequestByGarageAndStatus(garage_id, page, statuses);
      return { rows: response.stock_out_request_list.map((delivery): Transfer => ({ delivery })), last: response.last };
    },
  );
  readonly mayAdd = this.transfers.mayChange;

  constructor() {
    effect(() => this.page.keep({ ibtRequestType: this.segment() }));
  }

  private hasBeenShown = false;
  /** Updates the list, since other pages and the other branches change the transfers in it. */
  ionViewWillEnter(): void {
    if (this.hasBeenShown) void this.refresh();
    this.hasBeenShown = true;
  }

  readonly refresh = userAction(async () => {
    if (!(await this.list.refresh())) await this.list.reload({ keepRows: true });
  });

  filter = userAction(async () => {
    const segment = this.segment();
    const choices = FILTER_STATUSES[segment].map((status) => ({ label: status, value: status }));
    const chosen = await this.util.chooseSome(text('Status'), choices, this.filters()[segment]);
    if (chosen) this.filters.update((filters) => ({ ...filters, [segment]: chosen }));
  });

  add = userAction(() =>
    this.segment() === 'ibtRequest'
      ? this.navigation.push('CreateInterBranchTransferRequestPage')
      : this.navigation.push('CreateInterBranchDeliveryRequestPage'),
  );

  open = userAction(({ request, delivery }: Transfer) =>
    request
      ? this.navigation.push('CreateInterBranchTransferRequestPage', { stockinRequest: request })
      : this.navigation.push('CreateInterBranchDeliveryRequestPage', { stockoutRequestData: delivery }),
  );

  delete = userAction(async (draft: StoredStockInRequest) => {
    if (!(await this.transfers.deleteDraft(draft))) return;
    this.list.replace(
      ({ request }) => request?.stock_in_request_id === draft.stock_in_request_id,
      () => undefined,
    );
  });
}
