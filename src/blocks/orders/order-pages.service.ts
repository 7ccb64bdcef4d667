import { inject, Injectable } from '@angular/core';
import { AnalyticsService } from '#core/pages/analytics';
import { LoaderService } from '#core/backend/loader';
import { NavigationService } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { UtilService } from '#core/messages/util';
import { type Order, OrderSearchService } from '#backend/orders';
import type { JobCardNumber } from '#backend/value-types';

type Payment = PageParams['AddPaymentPage'];

/** Opens pages that several screens of an order link to, with the parameters that they need. */
@Injectable({ providedIn: 'root' })
export class OrderPagesService {
  private readonly backend = inject(OrderSearchService);
  private readonly navigation = inject(NavigationService);
  private readonly analytics = inject(AnalyticsService);
  private readonly util = inject(UtilService);
  /** Blocks the page until the next one opens, so that the user doesn't start something else and is then taken away from it. */
  private readonly loader = inject(LoaderService);

  async openPayment(order: Order, params: Omit<Payment, 'order' | 'userInfo'>): Promise<void> {
    this.analytics.trackEvent('Click', 'onAddPaymentClick');
    await this.navigation.push('AddPaymentPage', {
      order,
      ...params,
      userInfo: order.user_info_response!,
      vehicleInfo: order.user_vehicle_info_response,
    });
  }

  async openByNumber(external_order_id: JobCardNumber): Promise<void> {
    const { orders } = await this.loader.during(this.backend.getOrderSearch({ external_order_id }));
    // the search also finds longer numbers that begin with this one
    const order = orders.find((item) => String(item.external_order_id) === String(external_order_id));
    if (order) await this.navigation.push('OrderDetails', { order });
    else await this.util.presentToast('No orders found');
  }

  async openActivityLog(order: Order): Promise<void> {
    const { user_info_response: customer, user_vehicle_info_response: vehicle } = order;
    const order_data_by_order_Id = await this.loader.during(this.backend.getOrderDataByOrderId(order.order_id));
    await this.navigation.push('ActivityLogPage', {
      domain: 'GLOBAL',
      type: 'ORDER',
      type_id: order.order_id,
      garage_id: order.garage_id,
      order_id: order.external_order_id,
      customer_name: customer?.display_name ?? '',
      phone_number: customer?.mobile_number,
      vehicle_name: vehicle?.display_name ?? undefined,
      vehicle_number: vehicle?.reg_number ?? undefined,
      order_data_by_order_Id,
    });
  }
}
