import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import type { CustomerData } from '#backend/customers';
import type { OrderRequest } from '#backend/orders';
import type { UserCar } from '#backend/vehicles';
import type { InvoiceType } from '#backend/value-types';
import { addressLines, garageAddress } from '#rules/addresses/address';
import { formatAmount, round } from '#rules/money/rounding';
import '../icons';
import { ItemTableComponent } from './item-table.component';
import { customerParty, type Party, taxNumberText } from './parties';
import { printedSums } from './printed-sums';
import { type Sum, SumsComponent } from './sums.component';

/**
 * An order as a printed document, which the customer reads, signs and takes home. Notes and the signature are projected as content; further
 * tables need the attribute `items`.
 */
@Component({
  selector: 'app-order-document',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonIcon, ItemTableComponent, SumsComponent],
  templateUrl: './order-document.component.html',
})
export class OrderDocumentComponent {
  readonly garage = inject(StorageService).get('GARAGE_INFO');
  readonly t = t;
  readonly taxNumberText = taxNumberText;
  readonly address = this.garage ? addressLines(garageAddress.of(this.garage), this.garage.country_code) : [];

  readonly title = input.required<string>();
  /** Shown above the date and the amount. */
  readonly heading = input.required<string>();
  readonly date = input.required<string>();
  readonly order = input.required<OrderRequest>();
  readonly customer = input<CustomerData>();
  readonly vehicle = input<UserCar>();
  readonly odometer = input<string>();
  /** A discount on the whole order. Discounts on lines are shown in the lines. */
  readonly discount = input(0);
  /** Added to the total; negative to deduct. */
  readonly adjustment = input(0);
  /** The amount to pay. */
  readonly total = input.required<number>();
  /** The amount that was paid in advance. */
  readonly paid = input(0);
  /** The side of a split bill, with its payer and its sums. Missing if the customer pays everything. */
  readonly side = input<InvoiceType>();
  readonly payer = input<Party>();
  readonly sums = input<Sum[]>();

  readonly parties = computed((): Party[] => {
    const vehicle = this.vehicle();
    return [
      this.payer() ?? customerParty(this.customer(), this.garage?.country_code),
      ...(vehicle ? [{ heading: t('Vehicle'), lines: [vehicle.display_name, vehicle.reg_number, this.odometer()] }] : []),
      { heading: this.heading(), lines: [this.date(), `${t('Amount')}: ${formatAmount(this.total())}`] },
    ];
  });
  readonly payments = computed((): Sum[] => {
    const due = round(this.total() - this.paid());
    return [
      { name: t('Paid'), amount: this.paid() },
      due < 0 ? { name: t('Overpaid'), amount: -due } : { name: t('Still to be paid'), amount: due },
    ];
  });

  readonly printed = computed(() => printedSums(this.order(), this.side()));
  /** Returned items keep their tax, even if the garage has switched taxes off since. */
  readonly isTaxed = computed(() => !!this.garage?.is_tax_applicable || !!this.printed().order.sums.tax);
  readonly summary = computed((): Sum[] => {
    const splitSums = this.sums();
    if (splitSums) return splitSums;
    const { order, discounts } = this.printed();
    const { sums, taxes } = order;
    return [
      ...discounts,
      { name: t('Sub total'), amount: sums.cost },
      ...(this.isTaxed() ? taxes : []),
      ...(this.discount() ? [{ name: t('Discount amount'), amount: -this.discount() }] : []),
      ...(this.adjustment() ? [{ name: t('Adjustment'), amount: this.adjustment() }] : []),
      { name: t('Grand total'), amount: this.total() },
    ];
  });
}
