import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import minus from '@phosphor-icons/core/regular/minus.svg' with { loader: 'text' };
import { useIcons } from '#core/screen/icons';
import { t } from '#core/words/translation';
import { NumberFieldDirective } from './number-field.directive';
import { PIECES } from './parse-number';
import type { Amount } from '#rules/money/rounding';

useIcons({ minus });

/**
 * A field for a quantity, with buttons to increase and decrease it by one. The row decides what the new quantity is. If the text isn't a
 * number, the buttons move the focus back to the field.
 */
@Component({
  selector: 'app-quantity-cell',
  imports: [IonIcon, NumberFieldDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-cell', '[class.vm-read]': 'readonly()' },
  styles: `
    :host {
      flex-direction: row;
      padding: 0;
    }
    label {
      flex: 1;
      display: flex;
      flex-direction: column;
      justify-content: space-between;
      min-width: 0;
      padding: 6px 8px;
      text-align: center;
    }
    small {
      font-size: var(--vm-11);
      font-weight: 400;
      color: var(--vm-muted);
    }
    input {
      width: 100%;
      padding: 0;
      border: 0;
      background: none;
      font: inherit;
      color: inherit;
      text-align: center;
    }
    .vm-tap {
      height: auto;
    }
  `,
  template: `
    @if (hasSteps() && !readonly()) {
      <button class="vm-tap" [attr.aria-label]="t('One less')" (click)="field.settle() ? step.emit(-1) : input.focus()">
        <ion-icon name="minus" />
      </button>
    }
    <label>
      <small>{{ label() }}</small>
      <input
        #input
        #field="appNumber"
        [kind]="PIECES"
        [appNumber]="quantity()"
        [placeholder]="t('Qty')"
        [readonly]="readonly()"
        (typed)="typed.emit($event)"
      />
    </label>
    @if (hasSteps() && !readonly()) {
      <button class="vm-tap" [attr.aria-label]="t('One more')" (click)="field.settle() ? step.emit(1) : input.focus()">
        <ion-icon name="add" />
      </button>
    }
  `,
})
export class QuantityCellComponent {
  readonly label = input.required<string>();
  readonly quantity = input.required<Amount>();
  readonly hasSteps = input(true);
  readonly readonly = input(false, { transform: booleanAttribute });
  readonly typed = output<string>();
  readonly step = output<1 | -1>();
  readonly t = t;
  readonly PIECES = PIECES;
}
