import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { t } from '../../app/core/translation';
import type { PurchaseOrder } from '../../backend/purchase-orders';

/** What a purchase order orders. */
@Component({
  selector: 'app-purchase-order-lines',
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: ':host { display: block }',
  template: `
    <table class="vm-table">
      <thead>
        <tr>
          <th>{{ t('Part Name') }}</th>
          <th class="vm-num">{{ t('Quantity') }}</th>
        </tr>
      </thead>
      <tbody>
        @for (item of order().items; track $index) {
          <tr>
            <td>
              <bdi>{{ item.part_name }}</bdi>
            </td>
            <td class="vm-num">{{ item.quantity }}</td>
          </tr>
        }
      </tbody>
    </table>
  `,
})
export class PurchaseOrderLinesComponent {
  readonly order = input.required<PurchaseOrder>();
  readonly t = t;
}
