import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { t } from '#core/words/translation';
import { AmountComponent } from '#blocks/money/amount.component';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import type { NumberKind } from '#blocks/money/parse-number';
import { formatRate } from '#rules/money/rounding';
import './icons';
import { lacksPrice, type PriceRow } from './price-sheet';

/** A row of a price list. There may be hundreds, so only changed rows are rendered again. */
@Component({
  selector: 'tr[app-price-row]',
  imports: [AmountComponent, NumberFieldDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  styles: `
    .vm-qty {
      width: 100%;
      padding: 0 6px;
      font-size: var(--vm-13);
    }
    .vm-qty[readonly] {
      border-color: transparent;
      background: none;
    }
    .vm-qty[aria-invalid='true'] {
      border-color: var(--vm-danger);
    }
    .mrp {
      display: block;
    }
    .actions {
      display: flex;
      padding: 0;
    }
  `,
  template: `
    <td>
      <b
        ><bdi>{{ row().name }}</bdi></b
      >
      @if (row().mrp) {
        <span class="vm-note mrp">{{ t('Price') }} <app-amount [of]="row().mrp" /></span>
      }
    </td>
    @if (!hidesMasterPrice()) {
      <td class="vm-num">
        <span class="vm-amount">{{ row().masterPrice ? formatRate(row().masterPrice) : '' }}</span>
      </td>
    }
    <td class="vm-num">
      <input
        class="vm-qty"
        [attr.data-field]="row().itemId"
        [attr.aria-label]="t('Custom price')"
        [attr.aria-invalid]="isRefused() && lacksPrice(row())"
        [kind]="kind()"
        [appNumber]="row().price"
        [shownAs]="formatRate"
        [readonly]="!isOpen()"
        (typed)="typed.emit($event)"
        (keydown.enter)="isOpen() && save.emit()"
      />
    </td>
    @if (hasButtons()) {
      <td class="actions">
        @if (isOpen()) {
          <button class="vm-tap" data-stores [attr.aria-label]="t('Save')" (click)="save.emit()">
            <i class="vm-icon" style="--i: var(--i-done)"></i>
          </button>
        } @else {
          <button class="vm-tap" [attr.aria-label]="t('Edit')" (click)="edit.emit()">
            <i class="vm-icon" style="--i: var(--i-edit)"></i>
          </button>
        }
        <button class="vm-tap" [attr.aria-label]="t('Delete')" (click)="remove.emit()">
          <i class="vm-icon" style="--i: var(--i-bin)"></i>
        </button>
      </td>
    }
  `,
})
export class PriceRowComponent {
  readonly t = t;
  readonly formatRate = formatRate;
  readonly lacksPrice = lacksPrice;

  readonly row = input.required<PriceRow>();
  readonly isOpen = input.required<boolean>();
  readonly hasButtons = input.required<boolean>();
  readonly hidesMasterPrice = input(false);
  readonly takes = input<(row: PriceRow) => NumberKind>();
  /** Saving was refused because prices are missing. Highlights the field if this row has none. */
  readonly isRefused = input.required<boolean>();
  readonly kind = computed(() => this.takes()?.(this.row()) ?? {});
  readonly typed = output<string>();
  readonly save = output();
  readonly edit = output();
  readonly remove = output();
}
