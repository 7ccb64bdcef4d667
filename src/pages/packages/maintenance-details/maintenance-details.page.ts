import { Component, computed, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { PagedList, singlePageList } from '#shared/paged-list';
import { AmcService, type CustomerAmcPackage } from '#backend/contracts';
import { OrderService } from '#backend/order.service';
import type { Order } from '#backend/orders';
import { LatestOrderService } from '#blocks/orders/latest-order.service';
import { OrderCardComponent } from '#blocks/orders/order-card.component';
import { ContractHeadComponent } from '../contract-head.component';
import '../icons';
import { formatExact } from '#rules/money/rounding';

/** Shows a sold contract, how much of it is used up, and the orders that have used it. */
@Component({
  imports: [ContractHeadComponent, HeaderComponent, IonCard, IonCardContent, IonContent, ListEndComponent, OrderCardComponent],
  templateUrl: './maintenance-details.page.html',
  styles: `
    .days {
      margin-top: 12px;
    }
    .vm-num {
      width: 72px;
    }
    .vm-chip {
      margin-inline-start: 8px;
    }
  `,
})
export default class MaintenanceDetailsPage {
  private readonly service = inject(AmcService);
  private readonly orderService = inject(OrderService);
  private readonly latest = inject(LatestOrderService);
  private readonly navigation = inject(NavigationService);
  private readonly garage = inject(StorageService).garage;
  private readonly params = pageRef<PageParams['MaintenanceDetailsPage']>().params;
  readonly isLedger = this.params.type === 'maintaindetailpage';
  readonly t = t;
  readonly formatExact = formatExact;

  /** At most one contract. */
  readonly contracts = singlePageList(async () => {
    const { contract_id, customer_id, user_car_id } = this.params;
    const contract = contract_id
      ? await this.service.getCustomerAmcPackageDataFromCustomerPackageId(contract_id)
      : await this.service.getCustomerAmcPackage(customer_id!, user_car_id!);
    return contract?.customer_package_id ? [contract as CustomerAmcPackage] : [];
  });
  private readonly contractId = computed(() => this.params.contract_id ?? this.contracts.rows()[0]?.customer_package_id);

  readonly orders = new PagedList(async (page) => {
    const amc_package_id = this.contractId();
    // without a contract, the backend would return all orders of the garage
    if (!amc_package_id) return { rows: [], last: true };
    const includes = { include_customer: true, include_invoice: true, include_payment: true };
    const { orders: rows, last } = await this.orderService.getOrderSearchV3(this.garage.garage_id, { ...includes, amc_package_id, page });
    return { rows, last };
  });

  constructor() {
    void this.load();
  }
  private async load(): Promise<void> {
    const contract = this.contracts.reload();
    if (!this.params.contract_id) await contract;
    await this.orders.reload();
  }

  private openedOrder?: Order;
  ionViewWillEnter(): void {
    if (this.openedOrder) void this.refresh();
  }
  /** The user may have changed the opened order, so that it uses up something else. */
  private readonly refresh = userAction(() =>
    Promise.all([this.contracts.reload({ keepRows: true }), this.latest.refresh(this.orders, this.openedOrder)]),
  );

  open = userAction((order: Order) => {
    this.openedOrder = order;
    return this.navigation.push('OrderDetails', { order });
  });

  local(time: string): string {
    return localTime(time, this.garage.time_zone);
  }

  listsOf({ services, parts }: CustomerAmcPackage) {
    return [
      { name: t('Services'), items: services, off: text('{{percent}} % off') },
      { name: t('Parts'), items: parts, off: text('{{percent}} off') },
    ].filter(({ items }) => items?.length);
  }
}
