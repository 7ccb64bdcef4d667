import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { guard } from '../../../app/core/busy';
import { localMediumTime } from '../../../app/core/dates';
import { openLink } from '../../../app/core/device';
import { DialogService } from '../../../app/core/dialogs';
import { timeAgo } from '../../../app/core/elapsed';
import { StorageService } from '../../../app/core/session';
import { t, text } from '../../../app/core/translation';
import type { Order } from '../../../backend/orders';
import { AmountComponent } from '../../../domain/money/amount.component';
import { dueAmounts } from '../../../domain/money/due';
import { statusCode, statusColor } from '../../../domain/orders/status';
import '../../../domain/orders/icons';
import { orderItems } from '../../order-list/dialogs';

/** One visit of the vehicle: when it was, what was done and what the customer thought of it. */
@Component({
  selector: 'app-past-order',
  imports: [AmountComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: `
    /* over the button that covers the card */
    .vm-link {
      z-index: 1;
    }
  `,
  templateUrl: './past-order.component.html',
})
export class PastOrderComponent {
  private readonly dialogs = inject(DialogService);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly order = input.required<Order>();
  readonly open = output();
  readonly statusCode = statusCode;
  readonly statusColor = statusColor;
  readonly timeAgo = timeAgo;
  readonly openLink = openLink;
  readonly t = t;

  readonly createdAt = computed(() => localMediumTime(this.order().created_at, this.zone));
  /** After the discount, as in every list of orders. */
  readonly amounts = computed(() => {
    const { total, discount, paid, due } = dueAmounts(this.order());
    return { total: total - discount, paid, due };
  });
  readonly items = computed(() => {
    const { services_break_up: services, parts_break_up: parts } = this.order();
    return [
      services.length && t('{{count}} service', { count: services.length }),
      parts.length && t('{{count}} parts', { count: parts.length }),
    ]
      .filter(Boolean)
      .join(' & ');
  });
  readonly documents = computed(() => {
    const { estimate_invoice_link, invoice } = this.order();
    return [
      { label: text('Estimate'), link: estimate_invoice_link },
      { label: text('Invoice'), link: invoice?.invoice_link },
    ].flatMap(({ label, link }) => (link ? { label, link } : []));
  });
  readonly stars = computed(() => {
    const rating = Math.min(5, Math.max(0, Math.round(this.order().review?.rating ?? 0)));
    return rating && { rating, shown: '★'.repeat(rating) + '☆'.repeat(5 - rating) };
  });

  showItems = guard(() => this.dialogs.open(orderItems, { order: this.order() }));
}
