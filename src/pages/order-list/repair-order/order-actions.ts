import { inject, Injectable } from '@angular/core';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { OrderService } from '#backend/order.service';
import type { Order } from '#backend/orders';
import { dueAmounts, sumDues } from '#rules/money/due';
import { listActions, type ListAction } from '#rules/orders/allowed';
import { OrderContactService } from '#blocks/orders/order-contact.service';
import { OrderPagesService } from '#blocks/orders/order-pages.service';

interface Action {
  icon: string;
  label: string;
  run: (order: Order) => Promise<void>;
}

/** What users can do with an order without opening it. */
@Injectable()
export class OrderActions {
  private readonly backend = inject(OrderService);
  private readonly storage = inject(StorageService);
  private readonly navigation = inject(NavigationService);
  private readonly analytics = inject(AnalyticsService);
  private readonly util = inject(UtilService);
  private readonly loader = inject(LoaderService);
  private readonly contact = inject(OrderContactService);
  private readonly pages = inject(OrderPagesService);

  /** The order that the user has last opened or changed. It may be different when the list is shown again. */
  lastOrder?: Order;
  private readonly gatePasses = new Map<number, object>();

  private readonly actions: Record<ListAction, Action> = {
    addPartPayment: { icon: 'payment', label: text('Add part payment'), run: (order) => this.pay(order) },
    addPayment: { icon: 'payment', label: text('Add payment'), run: (order) => this.pay(order) },
    returnAdvancePayment: { icon: 'give-back', label: text('Return advance payment'), run: (order) => this.pay(order, true) },
    editHealthCard: {
      icon: 'health-card',
      label: text('Create/edit health card'),
      run: (order) => this.editHealthCard(order),
    },
    createGatePass: { icon: 'gate-pass', label: text('Generate gatepass'), run: (order) => this.createGatePass(order) },
    showActivityLog: {
      icon: 'history',
      label: text('Activity log'),
      run: (order) => this.pages.openActivityLog(order),
    },
    addNote: { icon: 'note', label: text('Add note'), run: (order) => this.contact.addNote(order) },
  };

  actionsFor(order: Order): Action[] {
    const [garage, user] = [this.storage.get('GARAGE_INFO') ?? {}, this.storage.get('GARAGE_USER_INFO')];
    return listActions({ order, garage, user, ...sumDues([dueAmounts(order)]) }).map((action) => this.actions[action]);
  }

  readonly run = userAction((action: Action, order: Order) => {
    this.lastOrder = order;
    return action.run(order);
  });

  readonly show = userAction((order: Order) => {
    this.lastOrder = order;
    return this.navigation.push('OrderDetails', { order });
  });

  private async pay(order: Order, isReturnAdvancePayment?: boolean): Promise<void> {
    await this.pages.openPayment(order, {
      isReturnAdvancePayment,
      payment_data: await this.loader.during(this.backend.getPaymentByOrderId(order.order_id, order.garage_id)),
      invoice_data: order.invoice,
      insurance_invoice_data: order.insurance_invoice,
      gatepass_data: this.gatePasses.get(order.order_id),
    });
  }

  private async editHealthCard(order: Order): Promise<void> {
    this.analytics.trackEvent('Click', 'Create/EditHealthcardClick');
    await this.navigation.push('HealthcardPage', { order });
  }

  private async createGatePass({ order_id }: Order): Promise<void> {
    this.analytics.trackEvent('Click', 'createGatepass');
    this.gatePasses.set(order_id, await this.backend.createGatepass(order_id));
    await this.util.presentToast('Gatepass created successfully', 'done');
  }
}
