import { afterNextRender, ChangeDetectionStrategy, Component, computed, input, signal } from '@angular/core';
import { t } from '#core/words/translation';
import type { InvoiceType } from '#backend/value-types';
import type { Sums } from '#rules/money/totals';
import { printedLines, type PrintedItem } from './printed-lines';
import { type Sum, SumsComponent } from './sums.component';

const SCREENFUL = 15;

/** The services or the parts of a document, with their total. */
@Component({
  selector: 'app-item-table',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [SumsComponent],
  styles: ':host { display: block }',
  template: `
    <table class="vm-items">
      <thead>
        <tr>
          <th>{{ heading() }}</th>
          @if (hasTaxColumn()) {
            <th>{{ t('Tax') }}</th>
          }
          <th class="vm-num">{{ t('Qty') }}</th>
          <th class="vm-num">{{ t('Rate') }}</th>
          @if (isDiscounted()) {
            <th class="vm-num">{{ t('Discount') }}</th>
          }
          @if (side()) {
            <th class="vm-num">%</th>
          }
          <th class="vm-num">{{ t('Amount') }}</th>
        </tr>
      </thead>
      <tbody>
        @for (line of renderedLines(); track $index) {
          <tr>
            <td>
              <bdi>{{ line.name }}</bdi>
              @if (isTaxed() && line.code) {
                ({{ line.code }})
              }
            </td>
            @if (hasTaxColumn()) {
              <td>
                @for (tax of line.taxes; track $index) {
                  <span dir="auto"
                    >{{ tax.tax }}<span dir="ltr">{{ tax.rate }}</span></span
                  >
                }
              </td>
            }
            <td class="vm-num">{{ line.quantity }}</td>
            <td class="vm-num">{{ line.rate }}</td>
            @if (isDiscounted()) {
              <td class="vm-num">{{ line.discount }}</td>
            }
            @if (side()) {
              <td class="vm-num">{{ line.share }}</td>
            }
            <td class="vm-num">{{ line.amount }}</td>
          </tr>
        }
      </tbody>
    </table>
    <app-sums [sums]="lastLines()" />
  `,
})
export class ItemTableComponent {
  readonly heading = input.required<string>();
  readonly items = input.required<readonly PrintedItem[]>();
  /** The total of the items. */
  readonly sums = input.required<Sums>();
  readonly taxes = input.required<Sum[]>();
  readonly isTaxed = input.required<boolean>();
  /** The side of a split bill whose share is shown. */
  readonly side = input<InvoiceType>();
  readonly t = t;

  /** A split bill has no tax column, because each side pays only its share of a line's tax. */
  readonly hasTaxColumn = computed(() => this.isTaxed() && !this.side());
  readonly lines = computed(() => printedLines(this.items(), this.sums().cost, this.side()));
  private readonly isSeen = signal(false);
  /** A long table first renders only what fills the screen. The rest follows as soon as that is visible. */
  readonly renderedLines = computed(() => (this.isSeen() ? this.lines() : this.lines().slice(0, SCREENFUL)));
  readonly isDiscounted = computed(() => this.items().some(({ discount }) => (discount ?? 0) > 0));
  readonly lastLines = computed((): Sum[] => {
    const beforeTax = { name: t('Total'), amount: this.sums().cost };
    return this.isTaxed() ? [beforeTax, ...this.taxes(), { name: t('Total with tax'), amount: this.sums().total }] : [beforeTax];
  });

  constructor() {
    afterNextRender(() => requestAnimationFrame(() => setTimeout(() => this.isSeen.set(true))));
  }
}
