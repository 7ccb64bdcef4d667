import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { OrderService } from '#backend/order.service';
import type { Order, OrderRequest } from '#backend/orders';
import type { InvoiceType } from '#backend/value-types';
import { LatestOrderService } from '#blocks/orders/latest-order.service';
import { NewOrderService } from '../new-order.service';
import { Billing } from '../billing';
import { InvoiceNotesComponent } from '../order-document/invoice-notes.component';
import { OrderDocumentComponent } from '../order-document/order-document.component';
import { billOf, chargesError, invoicesToStore, orderToStore, overpaidText, payerOf, sumsOf } from './split-bill';

/** Shows the invoices for the customer and for the vehicle's insurer, and stores both with one request. */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    InvoiceNotesComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonSegment,
    IonSegmentButton,
    OrderDocumentComponent,
  ],
  providers: [Billing],
  templateUrl: './split-bill-invoice.page.html',
})
export default class SplitBillInvoicePage {
  private readonly orders = inject(OrderService);
  private readonly billing = inject(Billing);
  private readonly newOrders = inject(NewOrderService);
  private readonly latest = inject(LatestOrderService);
  private readonly storage = inject(StorageService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  readonly t = t;

  private readonly garage = this.storage.garage;
  private readonly page = pageRef<PageParams['SplitBillInvoicePage']>();
  readonly input = this.page.params.additionalMetadata;
  readonly bill = this.input && billOf(this.input);
  private readonly charges = this.input?.insuranceSplitBillMetadata;
  /** Times from the editor are already in the garage's time zone. */
  readonly date = localTime(this.input?.invoice_date ?? this.input?.create_order_data.order_fulfilment_date, 'UTC');
  readonly odometer = this.odometerText();

  readonly side = signal<InvoiceType>('CUSTOMER');
  readonly payer = computed(() => payerOf(this.input!, this.side(), this.garage));
  readonly sums = computed(() => {
    const isTaxed = !!this.garage.is_tax_applicable || !!this.bill![this.side()].order.tax;
    return sumsOf(this.input!, this.bill!, this.side(), isTaxed);
  });

  constructor() {
    if (this.bill) this.checkCharges();
  }

  private odometerText(): string {
    const reading = this.input?.create_order_data.odometer_reading;
    return reading ? `${reading} ${this.garage.country_code === 'USA' ? t('miles') : t('Km')}` : '';
  }

  private checkCharges(): boolean {
    const error = chargesError(this.bill!, this.charges!);
    if (error) void this.util.presentToast(error);
    return !error;
  }

  create = userAction(async () => {
    const input = this.input!;
    if (!this.checkCharges()) return;
    const create_order_data = orderToStore(input);
    if (!input.order) return this.storeNew(create_order_data);
    const order = await this.billing.store({ ...input, create_order_data }, (stored) =>
      this.orders.createSplitInsuranceInvoice(invoicesToStore(input, stored, this.garage), this.garage.garage_id),
    );
    if (!order) return;
    // so that the page doesn't offer the invoices again when the user goes back in the browser
    this.page.keep({ additionalMetadata: undefined });
    await this.billing.askForReminder(input, order);
    await this.tellOverpaid(order);
    await this.navigation.setRoot('RepairOrder', { status: 'PAYMENT_DUE' });
  });

  private async tellOverpaid(order: Order): Promise<void> {
    // both invoices are stored by now, so it doesn't matter if this request fails
    const latest = await this.latest.getLatest(order).catch(() => undefined);
    const message = latest && overpaidText(latest);
    if (message) await this.util.alert('Overpaid', message);
  }

  /** Stores a new order, which is billed after the work is done. */
  private async storeNew(order: OrderRequest): Promise<void> {
    await this.newOrders.store(order, this.input!.is_notify);
    this.page.keep({ additionalMetadata: undefined });
    await this.navigation.setRoot('RepairOrder', { status: 'CREATED' });
    await this.util.presentToast('Order created successfully', 'done');
  }
}
