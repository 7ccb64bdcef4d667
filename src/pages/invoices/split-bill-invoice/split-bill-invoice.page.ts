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
import type { InvoiceType } from '#backend/words';
import { LatestOrderService } from '#blocks/orders/latest-order.service';
import { NewOrderService } from '../new-order.service';
import { Billing } from '../billing';
import { InvoiceNotesComponent } from '../order-document/invoice-notes.component';
import { OrderDocumentComponent } from '../order-document/order-document.component';
import { billOf, chargesError, invoicesToStore, orderToStore, overpaidText, payerOf, sumsOf } from './split-bill';

/** An order as its customer and the vehicle's insurer will be billed for it. Here both invoices are made, at once. */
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
  readonly given = this.page.params.additionalMetadata;
  readonly bill = this.given && billOf(this.given);
  private readonly charges = this.given?.insuranceSplitBillMetadata;
  /** The editor gives times as the garage's clock shows them. */
  readonly date = localTime(this.given?.invoice_date ?? this.given?.create_order_data.order_fulfilment_date, 'UTC');
  readonly odometer = this.odometerText();

  readonly side = signal<InvoiceType>('CUSTOMER');
  readonly payer = computed(() => payerOf(this.given!, this.side(), this.garage));
  readonly sums = computed(() => {
    const isTaxed = !!this.garage.is_tax_applicable || !!this.bill![this.side()].order.tax;
    return sumsOf(this.given!, this.bill!, this.side(), isTaxed);
  });

  constructor() {
    if (this.bill) this.chargesFit();
  }

  private odometerText(): string {
    const reading = this.given?.create_order_data.odometer_reading;
    return reading ? `${reading} ${this.garage.country_code === 'USA' ? t('miles') : t('Km')}` : '';
  }

  private chargesFit(): boolean {
    const error = chargesError(this.bill!, this.charges!);
    if (error) void this.util.presentToast(error);
    return !error;
  }

  create = userAction(async () => {
    const input = this.given!;
    if (!this.chargesFit()) return;
    const create_order_data = orderToStore(input);
    if (!input.order) return this.storeNew(create_order_data);
    const order = await this.billing.store({ ...input, create_order_data }, (stored) =>
      this.orders.createSplitInsuranceInvoice(invoicesToStore(input, stored, this.garage), this.garage.garage_id),
    );
    if (!order) return;
    // opened again by the browser's Back, the page must not offer it as a new one
    this.page.keep({ additionalMetadata: undefined });
    await this.billing.lookAhead(input, order);
    await this.tellOverpaid(order);
    await this.navigation.setRoot('RepairOrder', { status: 'PAYMENT_DUE' });
  });

  private async tellOverpaid(order: Order): Promise<void> {
    // both invoices are stored by now, whatever becomes of this question
    const latest = await this.latest.getLatest(order).catch(() => undefined);
    const message = latest && overpaidText(latest);
    if (message) await this.util.alert('Paid too much', message);
  }

  /** Stores a new order, which is billed when its work is done. */
  private async storeNew(order: OrderRequest): Promise<void> {
    await this.newOrders.store(order, this.given!.is_notify);
    this.page.keep({ additionalMetadata: undefined });
    await this.navigation.setRoot('RepairOrder', { status: 'CREATED' });
    await this.util.presentToast('Order created successfully', 'done');
  }
}
