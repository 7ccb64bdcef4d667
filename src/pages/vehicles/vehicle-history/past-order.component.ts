import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { localMediumTime } from '#core/words/day-forms';
import { openLink } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { timeAgo } from '#core/words/elapsed';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { Order } from '#backend/orders';
import { AmountComponent } from '#blocks/money/amount.component';
import { dueAmounts, sumDues } from '#rules/money/due';
import { readReview } from '#rules/orders/review';
import { statusLabel, statusColor } from '#rules/orders/status';
import '#blocks/orders/icons';
import { orderItems } from '#pages/order-list/dialogs';

/** A previous order of the vehicle, with its date, its items and the customer's review. */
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
  readonly statusLabel = statusLabel;
  readonly statusColor = statusColor;
  readonly timeAgo = timeAgo;
  readonly openLink = openLink;
  readonly t = t;

  readonly createdAt = computed(() => localMediumTime(this.order().created_at, this.zone));
  /** After the discount, as in all lists of orders. */
  readonly amounts = computed(() => {
    const amounts = dueAmounts(this.order());
    return { total: amounts.total - amounts.discount, paid: amounts.paid, ...sumDues([amounts]) };
  });
  readonly items = computed(() => {
    const { services_break_up: services, parts_break_up: parts } = this.order();
    return [services.length && `${t('Services')}: ${services.length}`, parts.length && `${t('Parts')}: ${parts.length}`]
      .filter(Boolean)
      .join(' · ');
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
  readonly feedback = computed(() => readReview(this.order().review?.comments));

  showItems = userAction(() => this.dialogs.open(orderItems, { order: this.order() }));
}
