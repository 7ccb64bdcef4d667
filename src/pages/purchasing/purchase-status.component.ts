import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { t } from '#core/words/translation';
import type { PurchaseOrderStatus } from '#backend/words';
import { STATUSES } from './purchase-orders.service';

@Component({
  selector: 'app-purchase-status',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `<span class="vm-status" [style.--c]="look()?.color">{{ t(look()?.label ?? of()) }}</span>`,
})
export class PurchaseStatusComponent {
  readonly of = input.required<PurchaseOrderStatus>();
  readonly look = computed(() => STATUSES.find(({ status }) => status === this.of()));
  readonly t = t;
}
