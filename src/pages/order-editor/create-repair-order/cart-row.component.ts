import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { guard } from '../../../app/core/busy';
import { isPhone } from '../../../app/core/device';
import { DialogService } from '../../../app/core/dialogs';
import { StorageService } from '../../../app/core/session';
import { t } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { StartBackendService } from '../../../backend/start.service';
import { rateOf } from '../../../domain/money/line';
import { NumberFieldDirective } from '../../../domain/money/number-field.directive';
import { formatAmount, formatPercent, formatRate, toNumber } from '../../../domain/money/rounding';
import { isInIssuance } from '../../../domain/orders/allowed';
import { itemId } from '../../../domain/orders/cart';
import { rowFault } from '../../../domain/orders/row-fault';
import { itemDescription } from '../../order-details/dialogs';
import { promotionSuggestions } from '../dialogs';
import type { CartEntry } from './cart';
import { insurerShare } from './cart-split';
import '../icons';
import { InspectedItemsService } from './inspected-items.service';
import { NO_MORE_INCLUDED, percentFault } from './order-faults';
import { OrderForm } from './order-form';

/** One service or part with its fields. There may be hundreds: only those in sight are drawn, only the changed one anew. */
@Component({
  selector: 'app-cart-row',
  imports: [IonIcon, NumberFieldDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-item' },
  styles: `
    :host {
      display: block;
      content-visibility: auto;
      contain-intrinsic-height: auto 152px;
    }
    @media (min-width: 768px) {
      .vm-cells {
        --cols: 6;
      }
    }
  `,
  templateUrl: './cart-row.component.html',
})
export class CartRowComponent {
  private readonly dialogs = inject(DialogService);
  private readonly lists = inject(StartBackendService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly inspected = inject(InspectedItemsService);
  readonly form = inject(OrderForm);
  readonly t = t;
  readonly formatAmount = formatAmount;
  readonly formatPercent = formatPercent;
  readonly formatRate = formatRate;
  readonly insurerShare = insurerShare;
  readonly isPhone = isPhone();
  readonly currency = this.storage.get('SYSTEM_CURRENCY')?.currency_symbol;

  readonly entry = input.required<CartEntry>();
  readonly row = computed(() => this.entry().row());
  /** Undefined for a service. */
  readonly part = computed(() => {
    const row = this.row();
    return 'part' in row ? row : undefined;
  });
  readonly name = computed(() => {
    const row = this.row();
    return 'part' in row ? row.part.part_display_name : row.service.service_display_name;
  });
  readonly rate = computed(() => {
    const row = this.row();
    return 'part' in row ? row.part.mrp : row.service.price;
  });
  /** A part that has left the shelf, or was bought for this order, is counted. */
  readonly isCounted = computed(() => ['ISSUED', 'PROCURED'].includes(this.part()?.part_stock_status ?? ''));
  /** The insurer's, in percent, as it is being typed. */
  readonly share = computed(() => this.row().insurance_percentage ?? 100);
  readonly fault = computed(() => {
    const fault = rowFault(this.row(), this.form.cart.isGstActive, this.form.isNew);
    return this.form.checked() || rateOf(this.row()) < 0 ? fault : undefined;
  });

  setDiscount(percent: string): void {
    const refusal = this.entry().setDiscount(percent);
    if (refusal) void this.util.presentToast(percentFault(refusal, this.form.cart.maxDiscount));
  }

  setShare(percent: string): void {
    const isTooMuch = Number(percent) > 100;
    this.entry().set({ insurance_percentage: isTooMuch ? 0 : percent });
    if (isTooMuch) void this.util.presentToast('Insurance percentage cannot exceed 100%');
  }
  /** Emptied to be typed anew, the field is left alone. */
  keepShare(): void {
    if (Number(this.share() || -1) >= 0) return;
    this.entry().set({ insurance_percentage: 0 });
    void this.util.presentToast('Insurance percentage cannot be negative or empty');
  }

  setQuantity(quantity: string): void {
    if (this.entry().setQuantity(quantity)) void this.util.presentToast(NO_MORE_INCLUDED);
  }

  keepRateAboveZero(): void {
    if (Number(this.rate() || -1) >= 0) return;
    this.entry().setRate(0);
    void this.util.presentToast('Minimum price could not be less the zero');
  }

  private async isInIssuance(): Promise<boolean> {
    const part = this.part();
    const isLocked = !!part && isInIssuance(part, this.storage.get('GARAGE_INFO')!);
    if (isLocked)
      await this.util.alert(
        'Part already issued',
        'The parts counter is working on this part. It can be changed once it is back in stock.',
      );
    return isLocked;
  }

  chooseTax = guard(async () => {
    if (await this.isInIssuance()) return;
    const { cart } = this.form;
    if (!cart.taxes.length) cart.setTaxes(await this.lists.getGarageTaxCategories());
    const choices = cart.taxes.map((value) => ({ label: `${value.total_value}% ${value.tax_name}`, value }));
    const present = this.row().tax_category?.tax_category_id;
    const chosen = cart.taxes.length === 1 ? cart.taxes[0] : cart.taxes.find(({ tax_category_id }) => tax_category_id === present);
    const tax_category = await this.util.choose('Tax Category', choices, chosen, 'OK');
    if (tax_category) this.entry().set({ tax_category });
  });

  describe = guard(async () => {
    const row = this.row();
    const item = 'part' in row ? { partId: itemId(row) } : { serviceId: itemId(row) };
    const result = await this.dialogs.open(itemDescription, { ...item, description: row.description, allow_edit: true });
    // the item's own text needn't be repeated on the order, unless it takes back another one
    if (result && (result.isDescriptionDiffer || row.description)) this.entry().set({ description: result.description });
  });

  showPromotions = guard(async () => {
    const row = this.row();
    const { garage_id, group_id, time_zone } = this.storage.get('GARAGE_INFO')!;
    const item =
      'part' in row
        ? { buy_type: 'PART' as const, part_id: row.part.part_id, part_number: row.part.part_number }
        : { buy_type: 'SERVICE' as const, service_id: row.service.service_id, service_number: row.service.service_number };
    const buyer = { garage_id, group_id, time_zone, customer_id: this.form.customer!.user_id };
    const query = { ...item, ...buyer, buy_quantity: toNumber(row.quantity) };
    await this.dialogs.open(promotionSuggestions, { query, item: this.name() });
  });

  remove = guard(async () => {
    if (!this.form.isNew && (await this.isInIssuance())) return;
    if (await this.inspected.release(this.row())) this.entry().remove();
  });
}
