import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { AnalyticsService } from '../../../app/core/analytics';
import { guard } from '../../../app/core/busy';
import { localTime } from '../../../app/core/dates';
import { DialogService } from '../../../app/core/dialogs';
import { NavigationService, pageRef } from '../../../app/core/navigation';
import type { PageParams } from '../../../app/core/page-table';
import { StorageService } from '../../../app/core/session';
import { t } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { HeaderComponent } from '../../../app/shared/header.component';
import { OrderService } from '../../../backend/order.service';
import type { Order } from '../../../backend/orders';
import { LatestOrderService } from '../../../domain/orders/latest-order.service';
import { serviceReminder } from '../../engagement/dialogs';
import { ContractTableComponent } from '../order-document/contract-table.component';
import { OrderDocumentComponent } from '../order-document/order-document.component';
import { asksForReminder, invoiceToStore, invoiceTotal, isPaid, orderToStore } from './invoice';

/** The order as its customer will be billed for it. Here the invoice is made; the dialog only shows what a contract will cost. */
@Component({
  imports: [ContractTableComponent, FormsModule, HeaderComponent, IonButton, IonContent, IonFooter, IonToggle, OrderDocumentComponent],
  templateUrl: './invoice.page.html',
})
export default class InvoicePage {
  private readonly orders = inject(OrderService);
  private readonly latest = inject(LatestOrderService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly analytics = inject(AnalyticsService);
  readonly t = t;

  private readonly garage = inject(StorageService).get('GARAGE_INFO')!;
  readonly page = pageRef<PageParams['InvoicePage'], true>();
  private readonly params = this.page.params;
  readonly given = this.params.create_order_data && (this.params as PageParams['InvoicePage']);
  readonly total = this.given && invoiceTotal(this.given);
  readonly isPaid = this.given && isPaid(this.given);
  /** The editor gives times as the garage's clock shows them. */
  readonly date = localTime(this.given?.invoice_date ?? this.given?.create_order_data.order_fulfilment_date, 'UTC');
  readonly isCompleted = signal(false);

  constructor() {
    if (this.page.isDialog) this.analytics.trackView('InvoicePage');
  }

  /** As the backend has it as far as this page knows. */
  private known = this.params.order;

  create = guard(async () => {
    // a former attempt may have stored the order, or the invoice too, though its answer got lost
    const changed = await this.latest.changedMeanwhile(this.known!, orderToStore(this.given!));
    const isStored = changed?.invoice?.uuid === this.given!.uuid;
    if (changed && !isStored) {
      if (!(await this.latest.askToOverwrite())) return;
      this.known = changed;
    }
    const order = isStored ? changed : await this.store();
    // opened again by the browser's Back, the page must not offer it as a new one
    this.page.keep({ create_order_data: undefined });
    const completed = this.isCompleted() && this.orders.updateOrderCompleted(order.order_id).catch(() => undefined);
    const asks = asksForReminder(this.params.order!);
    // the reminder's dialog begins with the same words, and a toast would cover its buttons
    if (asks) await this.remind(order);
    else void this.util.presentToast('Invoice created successfully', 'done');
    await completed;
    await this.navigation.setRoot('RepairOrder', { status: asks && this.isCompleted() ? 'PAYMENT_DONE' : 'PAYMENT_DUE' });
  });

  private async store(): Promise<Order> {
    const given = this.given!;
    const order = await this.orders.updateOrder(this.known!.order_id, orderToStore(given), false, given.is_feedback_required);
    this.known = order;
    this.analytics.trackEvent('Click', 'onCreateInvoiceClick');
    await this.orders.createInvoice(invoiceToStore(given, order, this.garage), !!given.is_invoice_notification);
    return order;
  }

  private async remind({ order_id, odometer_reading }: Order): Promise<void> {
    const { user_data: customer_data, vehicle_data } = this.given!;
    await this.dialogs.open(serviceReminder, { customer_data, vehicle_data: { ...vehicle_data, odometer: odometer_reading }, order_id });
  }
}
