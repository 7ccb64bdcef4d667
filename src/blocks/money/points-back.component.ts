import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { t } from '#core/words/translation';
import type { Order } from '#backend/orders';
import { refundableOfSide, splitPoints } from '#rules/money/due';

/** Shows how much of a refund goes to the customer's wallet as points. */
@Component({
  selector: 'app-points-back',
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: ':host { display: block }',
  template: `
    @if (back().lasting; as points) {
      <div>{{ t('{{points}} of it will be returned to the wallet as points', { points }) }}</div>
    }
    @if (back().lapsed; as points) {
      <div>{{ t("{{points}} of it were paid with points that have expired. They aren't refunded", { points }) }}</div>
    }
  `,
})
export class PointsBackComponent {
  readonly order = input.required<Order>();
  /** The part of the refund that was paid with points. */
  readonly points = input.required<number>();
  readonly t = t;

  readonly back = computed(() => {
    const order = this.order();
    return splitPoints(this.points(), refundableOfSide(order, order.payments ?? [], 'CUSTOMER'), order.lapsed_points);
  });
}
