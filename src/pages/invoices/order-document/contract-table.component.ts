import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { t } from '#core/words/translation';
import type { AmcItem } from '#backend/contracts';

/** What a maintenance contract includes. The contract has a single price, so its items have none. */
@Component({
  selector: 'app-contract-table',
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: ':host { display: block }',
  template: `
    <table class="vm-items">
      <thead>
        <tr>
          <th>{{ t('Contract details') }}</th>
          <th class="vm-num">{{ t('Qty') }}</th>
          <th class="vm-num">{{ t('Discount') }}</th>
        </tr>
      </thead>
      @for (list of lists(); track list.name) {
        <tbody>
          <tr>
            <th colspan="3">{{ list.name }}</th>
          </tr>
          @for (item of list.items; track item.id) {
            <tr>
              <td>
                <bdi>{{ item.item_name }}</bdi>
              </td>
              <td class="vm-num">{{ item.quantity }}</td>
              <td class="vm-num">{{ item.discount }}%</td>
            </tr>
          }
        </tbody>
      }
      @if (others(); as other) {
        @if (other.part_discount || other.service_discount) {
          <tbody>
            <tr>
              <th colspan="3">{{ t('Other discounts') }}</th>
            </tr>
            @if (other.part_discount) {
              <tr>
                <td colspan="3">{{ t('Other part discount') }} {{ other.part_discount }} %</td>
              </tr>
            }
            @if (other.service_discount) {
              <tr>
                <td colspan="3">{{ t('Other service discount') }} {{ other.service_discount }} %</td>
              </tr>
            }
          </tbody>
        }
      }
    </table>
  `,
})
export class ContractTableComponent {
  readonly services = input.required<AmcItem[]>();
  readonly parts = input.required<AmcItem[]>();
  /** The discounts in percent on items that the contract doesn't include. */
  readonly others = input<{ part_discount: number; service_discount: number }>();
  readonly t = t;

  readonly lists = computed(() =>
    [
      { name: t('Services'), items: this.services() },
      { name: t('Parts'), items: this.parts() },
    ].filter(({ items }) => items.length),
  );
}
