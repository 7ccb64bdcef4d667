import { ChangeDetectionStrategy, Component, computed, inject, input, linkedSignal, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { GARAGE_OWNER, hasAnyRole, PRICE_EDIT_RESTRICTED } from '../../../app/core/roles';
import { StorageService } from '../../../app/core/session';
import { t } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { rateOf } from '../../../domain/money/line';
import { NumberFieldDirective } from '../../../domain/money/number-field.directive';
import { formatAmount, formatPercent, formatRate } from '../../../domain/money/rounding';
import type { PartLineItem } from '../../../domain/orders/cart';
import { Sale, type SaleLine } from './sale';
import { lineFault } from './sale-faults';

/** One part with its fields. There may be a hundred: only those in sight are drawn, only the changed one anew. */
@Component({
  selector: 'app-sale-line',
  imports: [IonIcon, NumberFieldDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-item', '(contentvisibilityautostatechange)': 'follow($event)' },
  styles: `
    :host {
      display: block;
      content-visibility: auto;
      contain-intrinsic-height: auto 152px;
    }
    .issued {
      --cols: 2;
    }
    @media (min-width: 768px) {
      .vm-cells {
        --cols: 6;
      }
      .issued {
        --cols: 4;
      }
    }
  `,
  template: `
    <div class="vm-head">
      <h2>
        <bdi>{{ row().part.part_display_name }}</bdi>
      </h2>
      <button class="vm-tap" [attr.aria-label]="t('Remove')" (click)="sale.remove(line())"><ion-icon name="close" /></button>
    </div>
    <div class="vm-cells" [class.issued]="isIssued">
      @if (!isIssued) {
        <label class="vm-cell">
          <small>{{ t('Discount') }} ({{ currency }})</small>
          <input
            [appNumber]="row().discountValue ?? 0"
            [shownAs]="formatAmount"
            [readonly]="isByCode() || !mayDiscountAmount"
            (typed)="setDiscount({ value: $event })"
          />
        </label>
        <label class="vm-cell">
          <small>{{ t('Discount') }} (%)</small>
          <input
            [appNumber]="row().discount"
            [shownAs]="formatPercent"
            [readonly]="isByCode() || !mayPrice"
            (typed)="setDiscount({ percent: $event })"
          />
        </label>
      }
      @if (sale.isTaxed) {
        <button class="vm-cell" (click)="chooseTax.emit()">
          <small>{{ t('TAX%') }}</small>
          <span>{{ row().tax_category?.total_value }} <ion-icon name="chevron-down" /></span>
        </button>
      }
      <label class="vm-cell">
        <small>{{ t('Qty') }}{{ row().part.unit ? '(' + row().part.unit + ')' : '' }}</small>
        <input [appNumber]="row().quantity" (typed)="line().setQuantity($event)" />
      </label>
      <label class="vm-cell">
        <small>{{ t('Rate') }}</small>
        <input [appNumber]="row().part.mrp" [shownAs]="formatRate" [readonly]="isIssued || !mayPrice" (typed)="line().setRate($event)" />
      </label>
      <div class="vm-cell vm-read" [class.vm-wide]="!sale.isTaxed">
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
export class SaleLineComponent {
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  readonly sale = inject(Sale);
  readonly t = t;
  readonly formatAmount = formatAmount;
  readonly formatPercent = formatPercent;
  readonly formatRate = formatRate;
  readonly currency = this.storage.get('SYSTEM_CURRENCY')?.currency_symbol;

  private readonly user = this.storage.get('GARAGE_USER_INFO');
  /** The stock keeper hands the parts out, at the garage's prices. */
  readonly isIssued = !!this.storage.get('GARAGE_INFO')?.part_issuance_enabled;
  readonly mayPrice = !hasAnyRole(this.user, [PRICE_EDIT_RESTRICTED]);
  readonly mayDiscountAmount = this.mayPrice && (hasAnyRole(this.user, [GARAGE_OWNER]) || (this.user?.max_discount ?? null) === null);

  readonly line = input.required<SaleLine>();
  readonly chooseTax = output();
  private readonly isInSight = signal(true);
  /** A code for a fixed amount changes every line with each key press: those out of sight follow when they are looked at. */
  private readonly shown = linkedSignal<{ row: PartLineItem; total: number } | undefined, { row: PartLineItem; total: number }>({
    source: () => (this.isInSight() ? { row: this.line().row(), total: this.line().amounts().total } : undefined),
    computation: (present, former) => present ?? former!.value,
  });
  readonly row = computed(() => this.shown().row);
  readonly total = computed(() => this.shown().total);
  readonly isByCode = computed(() => !!this.row().hasDiscountPercent && !!this.row().hasDiscountValue);
  readonly fault = computed(() => {
    const fault = lineFault(this.row(), this.sale.isTaxed);
    return this.sale.checked() || rateOf(this.row()) < 0 ? fault : undefined;
  });

  follow(event: Event): void {
    this.isInSight.set(!(event as ContentVisibilityAutoStateChangeEvent).skipped);
  }

  setDiscount(typed: Parameters<SaleLine['setDiscount']>[0]): void {
    const refusal = this.line().setDiscount(typed);
    if (refusal) void this.util.presentToast(refusal);
  }
}
