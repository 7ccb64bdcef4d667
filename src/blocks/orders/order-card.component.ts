import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { localTime } from '#core/words/dates';
import { isDesktop, openLink } from '#core/screen/device';
import { timeAgo, timeSince } from '#core/words/elapsed';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { Order } from '#backend/orders';
import type { OrderStatus } from '#backend/value-types';
import { AmountComponent } from '#blocks/money/amount.component';
import { dueAmounts, isBeforeTax, receivedOf, sumDues } from '#rules/money/due';
import { VehicleNameComponent } from '#blocks/vehicles/vehicle-name.component';
import './icons';
import { OrderContactService } from './order-contact.service';
import { insuranceInvoiceNumber, invoiceNumber } from '#rules/orders/invoice-number';
import { completedAt, IN_WORK, isDelayed, statusColor, statusLabel } from '#rules/orders/status';

/** An order in a list. Projected content with the attribute `menu` is shown next to the amounts. */
@Component({
  selector: 'app-order-card',
  imports: [AmountComponent, VehicleNameComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '(click)': 'openUnlessButton($event)' },
  templateUrl: './order-card.component.html',
})
export class OrderCardComponent {
  readonly order = input.required<Order>();
  /**
   * The statuses in a list of current work. Undefined in the history of a contract or an insurer, which shows no delays, but the insurance
   * invoice.
   */
  readonly listed = input<readonly OrderStatus[]>();
  /** The amount to refund to the customer or insurer whose history this is. By default, everything that has to be refunded. */
  readonly overpaid = input<number>();
  /** By the name of the sub-status, which garages define themselves. */
  readonly subStatusColors = input<ReadonlyMap<string, string>>();
  readonly open = output();

  readonly contact = inject(OrderContactService);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly isDesktop = isDesktop();
  readonly statusColor = statusColor;
  readonly statusLabel = statusLabel;
  readonly isBeforeTax = isBeforeTax;
  readonly openLink = openLink;
  readonly timeAgo = timeAgo;
  readonly timeSince = timeSince;
  readonly t = t;

  readonly amounts = computed(() => dueAmounts(this.order(), this.order().payments));
  readonly received = computed(() => receivedOf(this.order(), this.amounts()));
  readonly toPay = computed(() => sumDues([this.amounts()]));
  readonly refundDue = computed(() => this.overpaid() ?? (!this.toPay().due && this.toPay().overpaid));
  readonly showsDue = computed(() => !!this.toPay().due || (!this.isDesktop && this.order().order_status !== 'CANCELLED'));
  readonly isDelayed = computed(() => {
    const listed = this.listed();
    return !!listed && isDelayed(this.order().estimated_delivery_time, listed);
  });
  readonly subStatus = computed(() => this.listed() && this.order().order_sub_status);
  readonly hasLabels = computed(() => {
    const { garage_name, order_type, tags } = this.order();
    return !!garage_name || this.isDelayed() || order_type === 'COUNTER_SALE' || !!this.subStatus() || !!tags?.length;
  });
  readonly since = computed(() => {
    const { created_at, invoice } = this.order();
    return (this.listed() && invoice?.invoice_date) || created_at;
  });
  readonly invoice = computed(() => {
    const [label, number] = this.listed()
      ? [text('Invoice'), invoiceNumber(this.order())]
      : [text('Insurance invoice'), insuranceInvoiceNumber(this.order())];
    return number ? { label, number } : undefined;
  });
  readonly documents = computed(() => {
    const { estimate_invoice_link, invoice, insurance_invoice } = this.order();
    return [
      { label: text('Repair order'), link: estimate_invoice_link },
      { label: text('Invoice'), link: invoice?.invoice_link },
      { label: text('Insurance'), link: insurance_invoice?.invoice_link },
    ].flatMap(({ label, link }) => (link ? { label, link } : []));
  });
  /** The estimated delivery date, or the completion date if the work is done. */
  readonly date = computed(() => {
    const { order_status, estimated_delivery_time } = this.order();
    const isInWork = IN_WORK.includes(order_status);
    const time = isInWork ? estimated_delivery_time : completedAt(this.order());
    return time
      ? { label: isInWork ? text('Estimated delivery date') : text('Completion date'), time: localTime(time, this.zone) }
      : undefined;
  });

  /** A click on a button inside the card only triggers that button. */
  openUnlessButton({ target }: Event): void {
    if (!(target as Element).closest('button')) this.open.emit();
  }
}
