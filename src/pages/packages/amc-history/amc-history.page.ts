import { Component, computed, inject } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { localTime, monthsBetween } from '#core/words/dates';
import { timeSpan } from '#core/words/elapsed';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import { singlePageList } from '#shared/paged-list';
import { AmcService, type CustomerAmcPackage } from '#backend/contracts';
import { UnbilledContractComponent } from '#blocks/contracts/unbilled-contract.component';
import { AmountComponent } from '#blocks/money/amount.component';
import { unbilled } from '#rules/contracts/discounts';
import { ContractHeadComponent } from '../contract-head.component';
import '../icons';

/** Lists the contracts of a customer or a vehicle, or the work that other workshops did on the vehicle. */
@Component({
  imports: [AmountComponent, ContractHeadComponent, ListPageComponent, UnbilledContractComponent],
  templateUrl: './amc-history.page.html',
  styles: `
    .start {
      align-self: flex-start;
    }
  `,
})
export default class AmcHistoryPage {
  private readonly service = inject(AmcService);
  private readonly navigation = inject(NavigationService);
  private readonly garage = inject(StorageService).garage;
  readonly params = pageRef<PageParams['AmcHistoryComponent']>().params;
  readonly t = t;

  readonly contracts = singlePageList(async () => {
    const { customerId, userVehicleId, type } = this.params;
    const isComplete = customerId && (userVehicleId || type === 'Customer');
    if (!isComplete) return [];
    return this.service.getCustomerAmcPackageV2(customerId, type === 'Vehicle' ? userVehicleId : undefined);
  });
  readonly unbilled = computed(() => unbilled(this.contracts.rows()));
  readonly works = singlePageList(async () => {
    const { reg_number } = this.params;
    // without a plate, the backend would return the work on all vehicles
    if (!reg_number) return [];
    return this.service.getCustomerOutsourcePackageV2(this.garage.garage_id, this.garage.group_id, reg_number);
  });

  ionViewWillEnter(): void {
    const list = this.params.type === 'Outsourced' ? this.works : this.contracts;
    void list.reload({ keepRows: true });
  }

  openLedger = userAction(({ customer_id, vehicle_id: user_car_id, customer_package_id }: CustomerAmcPackage) =>
    this.navigation.push('MaintenanceDetailsPage', {
      customer_id,
      user_car_id,
      contract_id: customer_package_id!,
      type: 'maintaindetailpage',
    }),
  );

  validity({ purchase_date, expiry_date, validity_in_months }: CustomerAmcPackage): string {
    const months = validity_in_months ?? (purchase_date && expiry_date && monthsBetween(purchase_date, expiry_date, this.garage.time_zone));
    return months ? timeSpan(months, 'month') : '';
  }
  vehicleOf({ vehicle_id }: CustomerAmcPackage) {
    return this.params.customerData?.customer_details?.user_cars?.find(({ user_car_id }) => user_car_id === vehicle_id);
  }
  local(time: string): string {
    return localTime(time, this.garage.time_zone);
  }
}
