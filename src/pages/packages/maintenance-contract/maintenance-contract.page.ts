import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { timeSpan } from '#core/words/elapsed';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import { PagedList } from '#shared/paged-list';
import { AmcService, type AmcPackage } from '#backend/contracts';
import { PriceLimits } from '#blocks/money/price-limits';
import { ContractHeadComponent } from '../contract-head.component';
import '../icons';

/** Lets the user choose a maintenance contract for a vehicle: a new one, or one based on a stored package. */
@Component({
  imports: [ContractHeadComponent, IonButton, IonIcon, ListPageComponent],
  template: `
    <app-list-page [heading]="t('Maintenance contract')" [list]="packages" emptyIcon="contract" [emptyText]="t('No contract packages yet')">
      <div class="vm-halves">
        @if (isUnlimited) {
          <ion-button (click)="create()" [disabled]="create.busy()"><ion-icon slot="start" name="add" />{{ t('New contract') }}</ion-button>
        }
        <ion-button fill="outline" (click)="showHistory()" [disabled]="showHistory.busy()">
          <ion-icon slot="start" name="history" />{{ t('Contract history') }}
        </ion-button>
      </div>
      @if (packages.rows().length) {
        <h2 class="vm-group">{{ t(isUnlimited ? 'Or choose one of your packages' : 'Choose one of your packages') }}</h2>
      }
      @for (row of packages.rows(); track row.id) {
        <div class="vm-card">
          <div class="vm-body">
            <app-contract-head [name]="row.name" [price]="row.total_price" [description]="row.description">
              <button link class="vm-link" (click)="view(row)">{{ t('View details') }}</button>
              <span below class="vm-label">{{ timeSpan(row.validity_in_months, 'month') }}</span>
            </app-contract-head>
          </div>
          <div class="vm-cells" style="--cols: 1">
            <button class="vm-link" (click)="select(row)"><ion-icon name="done" />{{ t('Select') }}</button>
          </div>
        </div>
      }
      <ng-container empty>{{
        t(
          isUnlimited
            ? 'To sell the same contract again, switch on "Keep it as a package" in it.'
            : "You can't change prices freely. Ask a colleague who can to save a contract as a package."
        )
      }}</ng-container>
    </app-list-page>
  `,
})
export default class MaintenanceContractPage {
  private readonly contracts = inject(AmcService);
  private readonly navigation = inject(NavigationService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  private readonly params = pageRef<PageParams['MaintenanceContractPage']>().params;
  private readonly ids = { customer_id: this.params.customer_id!, user_car_id: this.params.user_car_id! };
  readonly t = t;
  readonly timeSpan = timeSpan;
  /** Only users without a price limit can sell a contract that isn't based on a package. */
  readonly isUnlimited = inject(PriceLimits).rights.isUnlimited;

  readonly packages = new PagedList(async (page) => {
    const { content: rows, last } = await this.contracts.getAmcPackage(this.garageId, page);
    return { rows, last };
  });

  /** The user may just have stored a contract as a package. */
  ionViewWillEnter(): void {
    void this.packages.reload({ keepRows: true });
  }

  create = userAction(() => this.navigation.push('CreateContractPage', this.ids));
  select = userAction((existingContract: AmcPackage) =>
    this.navigation.push('CreateContractPage', { ...this.ids, mode: 'EDIT', existingContract }),
  );
  view = userAction(({ id }: AmcPackage) => this.navigation.push('ContractViewDetailsPage', { contract_id: id! }));
  showHistory = userAction(() => {
    const { customer_id: customerId, user_car_id: userVehicleId } = this.ids;
    return this.navigation.push('AmcHistoryComponent', { customerId, userVehicleId, type: 'Vehicle', url: 'amc_history' });
  });
}
