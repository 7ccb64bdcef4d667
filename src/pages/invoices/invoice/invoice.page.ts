import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { OrderService } from '#backend/order.service';
import { Billing } from '../billing';
import { ContractTableComponent } from '../order-document/contract-table.component';
import { InvoiceNotesComponent } from '../order-document/invoice-notes.component';
import { OrderDocumentComponent } from '../order-document/order-document.component';
import { invoiceToStore, invoiceTotal, isPaid, orderToStore } from './invoice';

/**
 * Shows an order's invoice as the customer will get it, and stores it. As a dialog, it only shows what a maintenance contract will cost.
 */
@Component({
  imports: [
    ContractTableComponent,
    FormsModule,
    HeaderComponent,
    InvoiceNotesComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonToggle,
    OrderDocumentComponent,
  ],
  providers: [Billing],
  templateUrl: './invoice.page.html',
})
export default class InvoicePage {
  private readonly orders = inject(OrderService);
  private readonly billing = inject(Billing);
  private readonly navigation = inject(NavigationService);
  private readonly analytics = inject(AnalyticsService);
  readonly t = t;

  private readonly garage = inject(StorageService).garage;
  readonly page = pageRef<PageParams['InvoicePage'], true>();
  private readonly params = this.page.params;
  readonly input = this.params.create_order_data && (this.params as PageParams['InvoicePage']);
  readonly total = this.input && invoiceTotal(this.input);
  readonly isPaid = this.input && isPaid(this.input);
  /** Times from the editor are already in the garage's time zone. */
  readonly date = localTime(this.input?.invoice_date ?? this.input?.create_order_data.order_fulfilment_date, 'UTC');
  readonly isCompleted = signal(false);

  constructor() {
    if (this.page.isDialog) this.analytics.trackView('InvoicePage');
  }

  create = userAction(async () => {
    const input = this.input!;
    const order = await this.billing.store({ ...input, create_order_data: orderToStore(input) }, (stored) => {
      this.analytics.trackEvent('Click', 'onCreateInvoiceClick');
      return this.orders.createInvoice(invoiceToStore(input, stored, this.garage), !!input.is_invoice_notification);
    });
    if (!order) return;
    // so that the page doesn't offer the invoice again when the user goes back in the browser
    this.page.keep({ create_order_data: undefined });
    const completed = this.isCompleted() && this.orders.updateOrderCompleted(order.order_id).catch(() => undefined);
    const hasAsked = await this.billing.askForReminder(input, order);
    await completed;
    await this.navigation.setRoot('RepairOrder', { status: hasAsked && this.isCompleted() ? 'PAYMENT_DONE' : 'PAYMENT_DUE' });
  });
}
