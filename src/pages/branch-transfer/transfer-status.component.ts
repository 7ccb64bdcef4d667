import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { t } from '#core/words/translation';
import type { TransferStatus } from '#backend/value-types';

const COLOURS: Partial<Record<TransferStatus, string>> = {
  REQUESTED: 'var(--vm-blue)',
  TRANSIT: 'var(--vm-orange)',
  DIRECT_DELIVERY_TRANSIT: 'var(--vm-orange)',
  RECEIVED: 'var(--vm-ink)',
  DIRECT_DELIVERY_RECEIVED: 'var(--vm-ink)',
  CANCELLED: 'var(--vm-danger)',
};
export const colourOf = (status: TransferStatus): string => COLOURS[status] ?? 'var(--vm-muted)';

@Component({
  selector: 'app-transfer-status',
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `<span class="vm-status" [style.--c]="colour()">{{ t(of()) }}</span>`,
})
export class TransferStatusComponent {
  readonly of = input.required<TransferStatus>();
  readonly colour = computed(() => colourOf(this.of()));
  readonly t = t;
}
