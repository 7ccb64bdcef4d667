import { ChangeDetectionStrategy, Component, computed, inject, input, linkedSignal, type OnInit, output, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { PriceLimits } from '#blocks/money/price-limits';
import type { NumberKind } from '#blocks/money/parse-number';
import { rateOf } from '#rules/money/line';
import { type Offer, percentBelow } from '#rules/money/price-limits';
import { type Amount, formatAmount, formatPercent, printedRate } from '#rules/money/rounding';
import { itemId, typedRate, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';
import type { ItemRow, Objection } from './item-row';

type Row = ServiceLineItem | PartLineItem;
export type NumberField = 'discountValue' | 'discount' | 'quantity' | 'rate';

/** What the user can edit in the rows of a page. All members may read signals. */
export interface RowRules {
  /** Whether rows have a tax category. */
  isTaxed: boolean;
  /** Whether the user can enter a discount as an amount or a percent, only as a percent, or not at all. */
  discounts: () => 'both' | 'percent' | 'none';
  isLocked?: (field: NumberField, row: Row) => boolean;
  /** Why the row can't be saved, if that should be shown. */
  error: (row: Row) => string | undefined;
  labels?: Record<'discount' | 'tax' | 'quantity', string>;
}
const LABELS: Required<RowRules>['labels'] = { discount: text('Discount %'), tax: text('Tax %'), quantity: text('Qty') };

/**
 * A service or part with its numbers. There may be hundreds, so only visible rows are rendered, and only changed ones again. A heading,
 * buttons next to it and additional cells can be projected.
 */
@Component({
  selector: 'app-item-row',
  imports: [IonIcon, NumberFieldDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-item', '(contentvisibilityautostatechange)': 'updateVisibility($event)' },
  styles: `
    :host {
      display: block;
      content-visibility: auto;
      contain-intrinsic-height: auto 152px;
    }
    .vm-cells:not(:has(> :nth-child(5))) {
      --cols: 2;
    }
    .vm-read:nth-child(odd) {
      grid-column: span 2;
    }
    @media (min-width: 768px) {
      .vm-cells {
        grid: auto / auto-flow minmax(0, 1fr);
      }
      .vm-read:nth-child(odd) {
        grid-column: auto;
      }
    }
  `,
  template: `
    <div class="vm-head">
      <ng-content select="h2">
        <h2>
          <bdi>{{ name() }}</bdi>
        </h2>
      </ng-content>
      <ng-content select="button" />
      <button class="vm-tap" [attr.aria-label]="t('Remove')" (click)="remove.emit()"><ion-icon name="close" /></button>
    </div>
    <div class="vm-cells">
      <ng-content />
      @if (rules().discounts() === 'both') {
        <label class="vm-cell">
          <small>{{ t('Discount') }} ({{ currency }})</small>
          <input
            [appNumber]="row().discountValue ?? 0"
            [shownAs]="formatAmount"
            [readonly]="isLocked('discountValue')"
            (typed)="showObjection(item().setDiscountValue($event))"
          />
        </label>
      }
      @if (rules().discounts() !== 'none') {
        <label class="vm-cell">
          <small>{{ t(labels().discount) }}</small>
          <input
            #percent="appNumber"
            [kind]="{ isPercent: true }"
            [appNumber]="row().discount"
            [shownAs]="row().hasDiscountValue ? formatAmount : formatPercent"
            [readonly]="isLocked('discount')"
            (typed)="discount($event, percent)"
          />
        </label>
      }
      @if (rules().isTaxed) {
        <button class="vm-cell" (click)="chooseTax.emit()">
          <small>{{ t(labels().tax) }}</small>
          <span>{{ row().tax_category?.total_value }} <ion-icon name="chevron-down" /></span>
        </button>
      }
      <label class="vm-cell">
        <small
          >{{ t(labels().quantity) }}&ngsp;<span>{{ unit() }}</span></small
        >
        <input
          [appNumber]="row().quantity"
          [readonly]="isLocked('quantity')"
          (typed)="showObjection(item().setQuantity($event))"
          (changed)="showObjection(item().settleQuantity())"
        />
      </label>
      <label class="vm-cell">
        <small>{{ t('Rate') }}</small>
        <input
          [kind]="RATE"
          [appNumber]="rate()"
          [shownAs]="printedRate"
          [readonly]="isLocked('rate')"
          (typed)="setRate($event)"
          (changed)="showObjection(item().settleRate())"
        />
      </label>
      <div class="vm-cell vm-read">
        <small>{{ t('Amount') }}</small>
        <span class="vm-amount"
          ><small>{{ currency }}</small> {{ formatAmount(shown().total) }}</span
        >
      </div>
    </div>
    @if (error(); as error) {
      <p class="vm-error" role="alert">{{ t(error) }}</p>
    }
  `,
})
export class ItemRowComponent implements OnInit {
  private readonly util = inject(UtilService);
  private readonly limits = inject(PriceLimits);
  private readonly rights = this.limits.rights;
  readonly currency = inject(StorageService).get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly t = t;
  readonly formatAmount = formatAmount;
  readonly formatPercent = formatPercent;
  readonly printedRate = printedRate;

  readonly item = input.required<ItemRow>();
  readonly rules = input.required<RowRules>();
  /**
   * The row's total, for pages where the totals have to add up to a sum. It is a function, because as a number it would change in all rows
   * with each key press.
   */
  readonly totalOf = input<(item: ItemRow) => number>((item) => item.amounts().total);
  readonly chooseTax = output();
  readonly remove = output();

  private readonly isInSight = signal(true);
  /**
   * A discount on the whole cart changes every row with each key press. Rows that aren't visible are updated when the user scrolls to them.
   */
  readonly shown = linkedSignal<{ row: Row; total: number } | undefined, { row: Row; total: number }>({
    source: () => (this.isInSight() ? { row: this.item().row(), total: this.totalOf()(this.item()) } : undefined),
    computation: (visible, previous) => visible ?? previous!.value,
  });
  readonly row = computed(() => this.shown().row);
  readonly rate = computed(() => typedRate(this.row()));
  readonly name = computed(() => {
    const row = this.row();
    return 'part' in row ? row.part.part_display_name : row.service.service_display_name;
  });
  readonly unit = computed(() => {
    const row = this.row();
    return 'part' in row && row.part.unit ? `(${row.part.unit})` : '';
  });
  readonly labels = computed(() => this.rules().labels ?? LABELS);
  /**
   * Why the row can't be saved. It is also updated for rows that aren't visible, because the page looks for the first row with an error.
   */
  readonly error = computed(() => this.rules().error(this.item().row()));

  /** The price and discount before the user changed them. */
  private granted?: Offer;
  readonly RATE: NumberKind = { refuse: (price) => this.objection({ price }) };

  ngOnInit(): void {
    void this.limits.lookUp(this.master());
  }

  isLocked(field: NumberField): boolean {
    const { mayChangePrices, mayDiscountByAmount } = this.rights;
    if (field !== 'quantity' && !(field === 'discountValue' ? mayDiscountByAmount : mayChangePrices)) return true;
    return !!this.rules().isLocked?.(field, this.row());
  }

  private currentOffer(): Offer {
    const row = this.item().entered();
    return { price: rateOf(row), discount: row.discount };
  }
  private objection(typed: Partial<Offer>): Objection {
    const offer = this.currentOffer();
    this.granted ??= offer;
    return this.limits.objection({ ...offer, ...typed }, this.granted, this.listed());
  }
  private master() {
    const row = this.item().entered();
    return { id: itemId(row), type: 'part' in row ? ('PART' as const) : ('SERVICE' as const) };
  }
  private listed(): Amount {
    return this.limits.listedPrice(this.master()) ?? this.granted?.price;
  }

  /** Sets the discount to 0 if the user may not give this percent. */
  discount(percent: string, field: NumberFieldDirective): void {
    const objection = this.objection({ discount: percent });
    const refused = this.item().setDiscount(objection ? 0 : percent);
    this.showObjection(objection ?? refused, field);
  }
  /** If the user has a limit and the typed price is refused, the row gets its previous price, because it would be free otherwise. */
  setRate(typed: string): void {
    this.granted ??= this.currentOffer();
    const { price } = this.granted;
    const rate = typed || (this.rights.maxDiscount === undefined ? typed : price);
    this.item().setRate(rate);
    if (rate) this.item().lowered.set(percentBelow(rate, price, this.listed()));
  }
  showObjection(objection: Objection, field?: NumberFieldDirective): void {
    field?.refuse(objection);
    if (objection) void this.util.presentToast(objection);
  }
  updateVisibility(event: Event): void {
    this.isInSight.set(!(event as ContentVisibilityAutoStateChangeEvent).skipped);
  }
}
