import { computed, inject, Injectable } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { OrderService } from '#backend/order.service';
import type { OrderMode } from '#backend/value-types';
import { awaitsParts, editMode, hasIssuedParts, isOwnDraft } from '#rules/orders/allowed';
import { OrderPagesService } from '#blocks/orders/order-pages.service';
import { moneyText } from '#rules/money/rounding';
import { reason } from '#pages/inspections/dialogs';
import { OrderProgress } from './order-progress';
import { OrderRecord } from './order-record';

const WITH_INSPECTION = text(
  'You have an inspection linked with this order! Inspection will also be cancelled! Do you still want to continue?',
);
const PAID_ALREADY = text('You have already collected amount {{amount}} for this order. Do you really want to cancel it?');

/** The steps of an order: editing, invoice, payment and completion, or its cancellation. */
@Injectable()
export class OrderSteps {
  private readonly record = inject(OrderRecord);
  private readonly orders = inject(OrderService);
  private readonly progress = inject(OrderProgress);
  private readonly pages = inject(OrderPagesService);
  private readonly storage = inject(StorageService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);

  private readonly payer = pageRef<PageParams['OrderDetails']>().params.payer;

  readonly edit = userAction(async () => {
    if (await this.record.checkUnchanged()) await this.openEditor(editMode(this.record.order()!.order_status));
  });

  readonly prepareInvoice = userAction(async () => {
    if ((await this.progress.lacksTag()) || !(await this.record.checkUnchanged())) return;
    if (awaitsParts(this.record.situation())) {
      const hasReturnedParts = this.record.order()!.parts_break_up.some(({ part_stock_status }) => part_stock_status === 'RETURNED');
      const message = hasReturnedParts
        ? text('A returned part is still on the order. To remove it, enter 0 under "Requested" in "Parts approval".')
        : text('All parts must be issued to prepare invoice.');
      return this.util.alert('Incomplete work alert', message);
    }
    await this.openEditor('PREPARE_INVOICE');
  });

  private async openEditor(mode: OrderMode): Promise<void> {
    const order = this.record.order()!;
    const isInvoiced = order.order_status === 'PAYMENT_DUE';
    const invoice = this.record.invoice();
    const isOwn = isOwnDraft(invoice, this.record.amounts().paid, this.storage.get('GARAGE_USER_INFO')?.user_id);
    await this.navigation.push('CreateRepairOrder', {
      mode,
      order,
      userInfo: order.user_info_response!,
      vehicleInfo: order.user_vehicle_info_response!,
      invoice_data: invoice,
      hide_feedback: isInvoiced,
      statusPaymentDue: isInvoiced && !isOwn,
    });
  }

  readonly pay = userAction(async (isReturnAdvancePayment?: boolean) => {
    if ((await this.progress.lacksTag()) || !(await this.record.checkUnchanged())) return;
    await this.pages.openPayment(this.record.order()!, {
      isReturnAdvancePayment,
      payer: this.payer,
      payment_data: this.record.payments(),
      invoice_data: this.record.invoice(),
      insurance_invoice_data: this.record.insuranceInvoice(),
      gatepass_data: this.record.gatePass().gate_pass_link ? this.record.gatePass() : undefined,
    });
  });

  /** Whether the invoice was paid in advance or is free of charge. Then no further payment completes the order, so the user has to. */
  readonly isPaid = computed(() => {
    const { order_status, split_bill_enabled } = this.record.order()!;
    return order_status === 'PAYMENT_DUE' && !split_bill_enabled && !this.record.amounts().due;
  });
  readonly complete = userAction(async () => {
    if ((await this.progress.lacksTag()) || !(await this.record.checkUnchanged())) return;
    await this.record.send(this.orders.updateOrderCompleted(this.record.order()!.order_id));
    this.record.change({ order_status: 'PAYMENT_DONE' });
    await this.util.presentToast('Status updated successfully', 'done');
  });

  /** The reason for cancelling. Suggested again if the request has failed. */
  private lastReason?: string;
  private async askReason(type?: 'VoidInvoice'): Promise<string | undefined> {
    const input = await this.dialogs.open(reason, { type, previousReason: this.lastReason });
    this.lastReason = input?.reason ?? this.lastReason;
    return input?.reason;
  }

  readonly cancel = userAction(async () => {
    if (!(await this.util.confirm('Are you sure?', this.cancelQuestion(), 'Yes', 'No', true))) return;
    const cancel_reason = await this.askReason();
    if (!cancel_reason || !(await this.record.checkUnchanged())) return;
    if (hasIssuedParts(this.record.situation()))
      return this.util.alert('Cannot cancel', 'This order has some issued parts, please verify with parts manager.');
    const { order_id, external_order_id, discount_code, discount_code_id } = this.record.order()!;
    const change = { status: 'CANCELLED', discount_code, discount_code_id, cancel_reason } as const;
    await this.record.send(this.orders.updateOrderWithStatus(change, order_id)).catch(async (error) => {
      await this.util.presentToast('Something went wrong. Please try again later');
      throw error;
    });
    await this.navigation.setRoot('Dashboard');
    await this.util.presentToast(t('Order #{{number}} cancelled successfully', { number: external_order_id }), 'done');
  });

  private cancelQuestion(): string {
    if (this.record.inspection()) return WITH_INSPECTION;
    const { paid } = this.record.amounts();
    const currency = this.storage.get('SYSTEM_CURRENCY')?.currency_symbol;
    return paid ? t(PAID_ALREADY, { amount: moneyText(currency, paid) }) : text('Do you want to cancel this order?');
  }

  readonly voidInvoice = userAction(async () => {
    const question = this.record.inspection() ? WITH_INSPECTION : text('Are you sure you want to void the invoice?');
    if (!(await this.util.confirm('Are you sure?', question, 'Yes', 'No', true))) return;
    const voidReason = await this.askReason('VoidInvoice');
    if (!voidReason || !(await this.record.checkUnchanged())) return;
    if (hasIssuedParts(this.record.situation()))
      return this.util.alert('Cannot void invoice', 'This invoice has some issued parts, please verify with parts manager.');
    const { garage_id, order_id } = this.record.order()!;
    await this.record.send(this.orders.orderVoidInvoice(garage_id, order_id, voidReason));
    await this.navigation.setRoot('Dashboard');
  });
}
