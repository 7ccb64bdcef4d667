import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { t } from '#core/words/translation';
import type { PurchaseOrder } from '#backend/purchase-orders';
import { purchaseHistory } from './dialogs';

/** Lists the parts of a purchase order. */
@Component({
  selector: 'app-purchase-order-lines',
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: `
    :host {
      display: block;
    }
    .vm-num {
      padding-inline-end: var(--vm-pad);
    }
  `,
  template: `
    <table class="vm-table">
      <thead>
        <tr>
          <th>{{ t('Part name') }}</th>
          <th class="vm-num">{{ t('Quantity') }}</th>
        </tr>
      </thead>
      <tbody>
        @for (item of order().items; track $index) {
          <tr>
            <td>
              @if (item.part_number; as number) {
                <small dir="ltr">({{ number }})</small>&ngsp;
              }
              <bdi>{{ item.part_name }}</bdi>
              @if (history()) {
                <button class="vm-link" (click)="showHistory(item.part_id)">{{ t('View purchase history') }}</button>
              }
            </td>
            <td class="vm-num">{{ item.quantity }}</td>
          </tr>
        }
      </tbody>
    </table>
  `,
})
export class PurchaseOrderLinesComponent {
  private readonly dialogs = inject(DialogService);
  readonly order = input.required<PurchaseOrder>();
  /** Whether the user can open the previous prices of a part. With "older", they are shown with their vendors. */
  readonly history = input<'newer' | 'older'>();
  readonly t = t;

  showHistory = userAction((partId: number) => this.dialogs.open(purchaseHistory, { partId, withVendor: this.history() === 'older' }));
}
