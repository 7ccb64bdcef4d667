import { ChangeDetectionStrategy, Component, computed, inject, input, output, type WritableSignal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { StorageService } from '../../../app/core/session';
import { t } from '../../../app/core/translation';
import { rateOf, rowAmounts } from '../../../domain/money/line';
import { NumberFieldDirective } from '../../../domain/money/number-field.directive';
import { type Amount, formatAmount, formatRate } from '../../../domain/money/rounding';
import { withRate } from '../../../domain/orders/cart';
import { rowFault } from '../../../domain/orders/row-fault';
import { PackageForm, type Row } from './package-form';

/** One service or part of a package. There may be a hundred: only those in sight are drawn, only the changed one anew. */
@Component({
  selector: 'app-package-row',
  imports: [IonIcon, NumberFieldDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-item' },
  styles: `
    :host {
      display: block;
      content-visibility: auto;
      contain-intrinsic-height: auto 152px;
    }
    .untaxed {
      --cols: 2;
    }
    @media (min-width: 768px) {
      .vm-cells {
        --cols: 5;
      }
      .untaxed {
        --cols: 4;
      }
      .vm-cells > .vm-wide {
        grid-column: auto;
      }
    }
  `,
  template: `
    <div class="vm-head">
      <h2>
        <bdi>{{ name() }}</bdi>
      </h2>
      <button class="vm-tap" [attr.aria-label]="t('Remove')" (click)="remove.emit()"><ion-icon name="close" /></button>
    </div>
    <div class="vm-cells" [class.untaxed]="!form.isGstActive">
      <label class="vm-cell">
        <small>{{ t('Discount %') }}</small>
        <input [appNumber]="row().discount" (typed)="set({ discount: $event })" />
      </label>
      @if (form.isGstActive) {
        <button class="vm-cell" (click)="chooseTax.emit()">
          <small>{{ t('Tax%') }}</small>
          <span>{{ row().tax_category?.total_value }} <ion-icon name="chevron-down" /></span>
        </button>
      }
      <label class="vm-cell">
        <small>{{ t('Qty.') }}</small>
        <input [appNumber]="row().quantity" (typed)="set({ quantity: $event })" />
      </label>
      <label class="vm-cell">
        <small>{{ t('Rate') }}</small>
        <input [appNumber]="rate()" [shownAs]="formatRate" (typed)="setRate($event)" />
      </label>
      <div class="vm-cell vm-read" [class.vm-wide]="form.isGstActive">
        <small>{{ t('Amount') }}</small>
        <span class="vm-amount"
          ><small>{{ currency }}</small> {{ formatAmount(total()) }}</span
        >
      </div>
    </div>
    @if (fault(); as fault) {
      <p class="vm-fault" role="alert">{{ t(fault) }}</p>
    }
  `,
})
export class PackageRowComponent {
  readonly form = inject(PackageForm);
  readonly currency = inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly t = t;
  readonly formatAmount = formatAmount;
  readonly formatRate = formatRate;

  readonly entry = input.required<WritableSignal<Row>>();
  readonly chooseTax = output();
  readonly remove = output();

  readonly row = computed(() => this.entry()());
  readonly rate = computed(() => rateOf(this.row()));
  readonly total = computed(() => rowAmounts(this.row(), this.form.terms()).total);
  readonly fault = computed(() => (this.form.checked() ? rowFault(this.row(), this.form.isGstActive) : undefined));
  readonly name = computed(() => {
    const row = this.row();
    return 'part' in row ? row.part.part_display_name : row.service.service_display_name;
  });

  set(changes: { discount: Amount } | { quantity: Amount }): void {
    this.entry().update((row) => ({ ...row, ...changes }));
  }
  setRate(rate: Amount): void {
    this.entry().update((row) => withRate(row, rate));
  }
}
