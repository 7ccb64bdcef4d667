import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { ListPageComponent } from '#shared/list-page.component';
import { reloadingList } from '#shared/paged-list';
import { InterBranchTransferService, type StoredStockInRequest } from '#backend/transfers';
import { isComplete, linesOf, quantityOf, requestFor, withPart } from '#rules/transfers/request-lines';
import '../icons';
import { INVALID_PARTS, TransfersService } from '../transfers.service';
import { NumberReader } from '#blocks/money/parse-number';

/** Lists the unsent requests to a branch. The user can add a part to one of them or create a new request for it. */
@Component({
  imports: [IonButton, IonCard, IonIcon, ListPageComponent],
  template: `
    <app-list-page
      emptyIcon="branches"
      [heading]="t('Requests to this branch')"
      [subtitle]="branch.garage_name"
      [list]="drafts"
      [emptyText]="t('There is no draft of a request to this branch')"
      [moreText]="t('Load more')"
    >
      @if (mayChange) {
        <div class="vm-bar">
          <ion-button class="vm-end" size="small" (click)="create()" [disabled]="create.busy()">
            <ion-icon slot="start" name="add" />{{ t('New branch request') }}
          </ion-button>
        </div>
      }
      <ion-card>
        @for (draft of drafts.rows(); track draft.stock_in_request_id) {
          <div class="vm-person">
            <span class="vm-chip" dir="ltr">{{ draft.id }}</span>
            <div>
              <span class="vm-note" dir="ltr">{{ transfers.timeOf(draft) }}</span>
            </div>
            @if (mayChange) {
              <button class="vm-link" (click)="addTo(draft)" [disabled]="addTo.busy()">{{ t('Add to this') }}</button>
              <button class="vm-tap vm-due" [attr.aria-label]="t('Delete draft')" (click)="delete(draft)"><ion-icon name="trash" /></button>
            }
          </div>
        }
      </ion-card>
    </app-list-page>
  `,
})
export default class ListBranchIbtRequestPage {
  private readonly backend = inject(InterBranchTransferService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly numbers = inject(NumberReader);
  readonly transfers = inject(TransfersService);
  private readonly page = pageRef<PageParams['ListBranchIbtRequestPage']>();
  readonly t = t;
  readonly mayChange = this.transfers.mayChange;
  private readonly garageId = this.transfers.garage.garage_id;
  private readonly summary = this.page.params.stockSummaryGroup!;
  readonly branch = this.summary.garage;

  readonly drafts = reloadingList(
    () => this.branch.garage_id,
    async (page, branchId) => {
      const response = await this.backend.getStockInRequestByGarageAndStatus(this.garageId, page, ['DRAFT'], branchId);
      return { rows: response.stock_in_request_list, last: response.last };
    },
    'stock_in_request_id',
  );

  private hasBeenShown = false;
  /** Removes drafts that were sent meanwhile from the list. */
  ionViewWillEnter(): void {
    if (this.hasBeenShown) void this.drafts.refresh();
    this.hasBeenShown = true;
  }

  create = userAction(() => {
    const { inventory } = this.page.params;
    return this.navigation.push('CreateSelectedpartInterbranchtransferRequestPage', { stockSummaryGroup: this.summary, inventory });
  });

  addTo = userAction(async (draft: StoredStockInRequest) => {
    const { part } = this.summary.stock_master_response;
    const typed = await this.util.enter(
      'Please enter a quantity to save the draft',
      this.numbers.promptField({ placeholder: 'Qty', value: quantityOf(linesOf(draft), part) ?? '' }),
      'Add to draft',
      'Please enter the quantities',
    );
    if (typed === undefined) return;
    const { number } = this.numbers.parse(typed);
    if (number === undefined) return this.util.presentToast('You have not entered any quantity');
    // a colleague may be editing the same draft
    const latest = await this.transfers.latest(draft);
    if (latest?.status !== 'DRAFT') {
      void this.util.presentToast('This draft has been sent or deleted');
      return this.drafts.refresh();
    }
    const changed = withPart(linesOf(latest), part, String(number));
    if (!isComplete(changed)) return this.util.alert(...INVALID_PARTS);
    const request = requestFor(this.branch.garage_id, 'DRAFT', changed, latest);
    await this.backend.updateStockInRequest(this.garageId, draft.stock_in_request_id, request);
    await this.navigation.push('InterBranchStockTransferPage');
  });

  delete = userAction(async (draft: StoredStockInRequest) => {
    if (!(await this.transfers.deleteDraft(draft))) return;
    this.drafts.replace(
      ({ stock_in_request_id }) => stock_in_request_id === draft.stock_in_request_id,
      () => undefined,
    );
  });
}
