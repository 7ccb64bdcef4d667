import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { t } from '#core/words/translation';
import type { PurchaseOrderStatus } from '#backend/value-types';
import { STATUSES } from './purchase-orders.service';

@Component({
  selector: 'app-purchase-status',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `<span class="vm-status" [style.--c]="entry()?.color">{{ t(entry()?.label ?? of()) }}</span>`,
})
export class PurchaseStatusComponent {
  readonly of = input.required<PurchaseOrderStatus>();
  readonly entry = computed(() => STATUSES.find(({ status }) => status === this.of()));
  readonly t = t;
}
