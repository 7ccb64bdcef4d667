import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction } from '#core/backend/busy';
import { dayOfTime } from '#core/words/dates';
import { OpenerService } from '#core/backend/opener';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import { reloadingList } from '#shared/paged-list';
import { OrderService } from '#backend/order.service';
import type { Order } from '#backend/orders';
import { CustomerPaymentService } from '#backend/payments';
import type { OrderStatus } from '#backend/value-types';
import { AmountComponent } from '#blocks/money/amount.component';
import { dueOfSide, refundableOfSide } from '#rules/money/due';
import { statusLabel } from '#rules/orders/status';
import { LatestOrderService } from '#blocks/orders/latest-order.service';
import '../icons';

const STATUSES: Record<'DUE' | 'PAID', OrderStatus[]> = { DUE: ['PAYMENT_DUE'], PAID: ['COMPLETED', 'PAYMENT_DONE'] };

/** The orders for which a customer or an insurer still has to pay, or has paid. */
@Component({
  imports: [AmountComponent, FormsModule, IonButton, IonIcon, IonSegment, IonSegmentButton, ListPageComponent],
  templateUrl: './customer-payment-info.page.html',
})
export default class CustomerPaymentInfoPage {
  private readonly backend = inject(OrderService);
  private readonly payments = inject(CustomerPaymentService);
  private readonly latest = inject(LatestOrderService);
  private readonly navigation = inject(NavigationService);
  private readonly opener = inject(OpenerService);
  private readonly garage = inject(StorageService).garage;
  private readonly params = pageRef<PageParams['CustomerPaymentInfoPage']>().params;
  private readonly side = this.params.insurance_companyId ? 'INSURANCE' : 'CUSTOMER';
  readonly t = t;
  readonly statusLabel = statusLabel;
  readonly abs = Math.abs;

  readonly group = signal(this.params.paymentStatus ?? 'DUE');
  readonly orders = reloadingList(
    this.group,
    async (page, group) => {
      const { customerId: user_id, insurance_companyId: insurance_company_id } = this.params;
      const query = { statuses: STATUSES[group], page, include_invoice: true, include_payment: true, user_id, insurance_company_id };
      const { orders: rows, last } = await this.backend.getOrdersForGarageV3(this.garage.garage_id, query);
      return { rows, last };
    },
    'order_id',
  );
  private openedOrder?: Order;

  /** A payment may have moved the order to the other group. */
  readonly ionViewWillEnter = userAction(() =>
    this.latest.refresh(this.orders, this.openedOrder, ({ order_status }) => STATUSES[this.group()].includes(order_status)),
  );

  dayOf({ order_fulfilment_date }: Order): string {
    return dayOfTime(order_fulfilment_date, this.garage.time_zone);
  }

  /**
   * What is due, or negative what was overpaid. For paid orders the money received. Undefined if the insurer wasn't billed for the order.
   */
  amountOf(order: Order): number | undefined {
    const { side } = this;
    if (side === 'INSURANCE' && !order.insurance_invoice_id) return undefined;
    const payments = order.payments ?? [];
    return this.group() === 'DUE' ? dueOfSide(order, payments, side).due : refundableOfSide(order, payments, side).money;
  }

  open = userAction((order: Order) => {
    this.openedOrder = order;
    return this.navigation.push('OrderDetails', { order, payer: this.side });
  });

  download = userAction(() => {
    const { customerId, insurance_companyId: insurer } = this.params;
    const { garage_id } = this.garage;
    const statuses = STATUSES[this.group()];
    const link = insurer
      ? this.payments.getInsuranceCsvLink(insurer, garage_id, statuses)
      : this.payments.getOrderCsvLink(customerId!, garage_id, statuses);
    return this.opener.open(link, 'No data found');
  });
}
