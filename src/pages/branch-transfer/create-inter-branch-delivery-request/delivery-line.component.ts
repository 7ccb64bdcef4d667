import { ChangeDetectionStrategy, Component, booleanAttribute, input, output } from '@angular/core';
import { t } from '#core/words/translation';
import { QuantityCellComponent } from '#blocks/money/quantity-cell.component';
import { toNumber } from '#rules/money/rounding';
import type { DeliveryLine } from './delivery-lines';

/** A part of a delivery, with its quantity. The page provides the content at the start and end of the header. */
@Component({
  selector: 'app-delivery-line',
  imports: [QuantityCellComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: `
    :host {
      display: block;
      content-visibility: auto;
      contain-intrinsic-height: auto 93px;
    }
    h2 > small {
      display: block;
      font-size: var(--vm-12);
    }
  `,
  template: `
    <div class="vm-head">
      <ng-content select="[start]" />
      <h2>
        @if (line().part.part_number; as number) {
          <small
            ><bdi>{{ number }}</bdi></small
          >
        }
        <bdi>{{ line().part.part_name }}</bdi>
      </h2>
      <ng-content select="[end]" />
    </div>
    <div class="vm-cells" [style.grid-template-columns]="requested() === undefined ? '1fr 2fr' : '1fr 1fr 2fr'">
      <div class="vm-cell vm-read">
        <small>{{ t('Available qty') }}</small><span>{{ available() }}</span>
      </div>
      @if (requested() !== undefined) {
        <div class="vm-cell vm-read">
          <small>{{ t('Requested qty') }}</small><span>{{ requested() }}</span>
        </div>
      }
      <app-quantity-cell
        [label]="t('Released qty')"
        [quantity]="line().released"
        [readonly]="isLocked()"
        (typed)="released.emit($event)"
        (step)="released.emit(toNumber(line().released) + $event)"
      />
    </div>
  `,
})
export class DeliveryLineComponent {
  readonly line = input.required<DeliveryLine>();
  readonly available = input<number>();
  readonly requested = input<number>();
  readonly isLocked = input(false, { transform: booleanAttribute });
  readonly released = output<string | number>();
  readonly t = t;
  readonly toNumber = toNumber;
}
