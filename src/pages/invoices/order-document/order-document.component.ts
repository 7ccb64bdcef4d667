import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import type { CustomerData } from '#backend/customers';
import type { OrderRequest } from '#backend/orders';
import type { UserCar } from '#backend/vehicles';
import type { InvoiceType } from '#backend/words';
import { addressLines, garageAddress } from '#rules/addresses/address';
import { formatAmount, round } from '#rules/money/rounding';
import '../icons';
import { ItemTableComponent } from './item-table.component';
import { customerParty, type Party, taxNumberText } from './parties';
import { printedSums } from './printed-sums';
import { type Sum, SumsComponent } from './sums.component';

/** An order on paper: what its customer reads, signs and takes home. Remarks and signature come from the page, as its content; further tables take the attribute `items`. */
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
  /** Over the date and the amount. */
  readonly heading = input.required<string>();
  readonly date = input.required<string>();
  readonly order = input.required<OrderRequest>();
  readonly customer = input<CustomerData>();
  readonly vehicle = input<UserCar>();
  readonly odometer = input<string>();
  /** Comes off the order as a whole; what was given on its lines stands there. */
  readonly discount = input(0);
  /** Added at the end; negative to deduct. */
  readonly adjustment = input(0);
  /** What is to be paid. */
  readonly total = input.required<number>();
  /** In advance. */
  readonly paid = input(0);
  /** Whose bill it is, where that isn't the customer's alone: with the payer and what their share comes to. */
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
      due < 0 ? { name: t('Paid too much'), amount: -due } : { name: t('Still to be paid'), amount: due },
    ];
  });

  readonly printed = computed(() => printedSums(this.order(), this.side()));
  /** What came back of an order keeps its tax, though the garage has switched taxes off since. */
  readonly isTaxed = computed(() => !!this.garage?.is_tax_applicable || !!this.printed().order.sums.tax);
  readonly summary = computed((): Sum[] => {
    const params = this.sums();
    if (params) return params;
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
