import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { isPhone } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { StartBackendService } from '#backend/start.service';
import { rateOf } from '#rules/money/line';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { PriceLimits } from '#blocks/money/price-limits';
import { formatAmount, formatPercent, toNumber } from '#rules/money/rounding';
import { IN_ISSUANCE } from '#rules/orders/allowed';
import { itemId, orderFromCart, type PartLineItem, type ServiceLineItem } from '#rules/orders/cart';
import { withPrevious } from '#rules/orders/merged-order';
import { ItemRowComponent, type RowRules } from '#blocks/orders/item-row.component';
import { rowError, STAYS_BILLED, STAYS_WITH_DESK } from '#rules/orders/row-error';
import { chooseTax } from '#blocks/tax/choose-tax';
import { itemDescription } from '#pages/order-details/dialogs';
import { promotionSuggestions } from '../dialogs';
import type { CartEntry } from './cart';
import { insurerShare } from './cart-split';
import '../icons';
import { InspectedItemsService } from './inspected-items.service';
import { OrderForm } from './order-form';
import { type NumberKind, PERCENT } from '#blocks/money/parse-number';

/** Rules that all rows of an order share. */
function rowRules(form: OrderForm): RowRules {
  const { cart, checked, isNew, may } = form;
  const isAsStored = (row: ServiceLineItem | PartLineItem) => {
    const stored = form.order?.parts_break_up.filter(({ part_id }) => part_id === itemId(row)) ?? [];
    // with a single stored line, the other rows aren't read, so that typing in them doesn't recalculate this one
    const sameItemRows =
      stored.length > 1 ? cart.parts.rows().filter((partLineItem) => itemId(partLineItem) === itemId(row)) : [row as PartLineItem];
    const lines = withPrevious(orderFromCart([], sameItemRows, cart.terms()).parts_break_up, stored);
    return lines[sameItemRows.findIndex((partLineItem) => partLineItem === row)]?.previous?.quantity === toNumber(row.quantity);
  };
  return {
    isTaxed: cart.isGstActive,
    discounts: () => (cart.split.isOn() ? 'none' : 'both'),
    isLocked: (field, row) => {
      if (row.billed && field !== 'quantity') return true;
      if (field === 'discountValue') return !!row.hasDiscountPercent;
      if (field === 'discount') return !!row.hasDiscountValue;
      // a quantity that was typed before the parts desk took over can still be changed back to the stored one
      if (field === 'quantity') return cart.isBeingIssued(row) && isAsStored(row);
      return 'part' in row && !may.partRate;
    },
    error: (row) => (checked() || row.billed || rateOf(row) < 0 ? rowError(row, cart.isGstActive, isNew) : undefined),
  };
}

/** A service or part of the order, with the actions on it. */
@Component({
  selector: 'app-cart-row',
  imports: [IonIcon, ItemRowComponent, NumberFieldDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { class: 'vm-item' },
  styles: `
    :host {
      display: block;
    }
    .vm-note {
      margin: 0;
      padding: 8px var(--vm-pad);
    }
  `,
  template: `
    <app-item-row [item]="entry()" [rules]="rules" (chooseTax)="chooseTax()" (remove)="remove()">
      <h2>
        <button (click)="openDescription()">
          <bdi>{{ name() }}</bdi>
        </button>
      </h2>
      @if (isPhone && !isPart()) {
        <button class="vm-tap" [attr.aria-label]="t('Description')" (click)="openDescription()"><ion-icon name="note" /></button>
      }
      @if (form.hasCodes()) {
        <button class="vm-tap" [attr.aria-label]="t('Show promotion')" (click)="showPromotions()"><ion-icon name="promotion" /></button>
      }
      @if (form.cart.split.isOn()) {
        <label class="vm-cell">
          <small>{{ t('Insurance %') }}</small>
          <input
            [kind]="SHARE"
            [appNumber]="share()"
            [shownAs]="formatPercent"
            [readonly]="!!entry().row().billed"
            (typed)="entry().set({ insurance_percentage: $event })"
            (changed)="correctShare()"
          />
        </label>
        <div class="vm-cell vm-read">
          <small>{{ t('Customer %') }}</small>
          <span class="vm-amount">{{ formatAmount(100 - insurerShare(entry().row())) }}</span>
        </div>
      }
    </app-item-row>
    @if (entry().row().billed && !rules.error(entry().row())) {
      <p class="vm-note">{{ t(staysBilled()) }}</p>
    }
  `,
})
export class CartRowComponent {
  private readonly dialogs = inject(DialogService);
  private readonly lists = inject(StartBackendService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly inspected = inject(InspectedItemsService);
  private readonly limits = inject(PriceLimits);
  readonly form = inject(OrderForm);
  readonly t = t;
  readonly formatAmount = formatAmount;
  readonly formatPercent = formatPercent;
  readonly insurerShare = insurerShare;
  readonly isPhone = isPhone();
  readonly SHARE: NumberKind = { ...PERCENT, limitText: 'Insurance percentage cannot exceed 100%' };

  readonly entry = input.required<CartEntry>();
  readonly isPart = computed(() => 'part' in this.entry().row());
  readonly name = computed(() => {
    const row = this.entry().row();
    return 'part' in row ? row.part.part_display_name : row.service.service_display_name;
  });
  /** The insurer's share in percent, as the user is typing it. */
  readonly share = computed(() => this.entry().row().insurance_percentage ?? 100);
  readonly rules = rowRules(this.form);

  /** Called when the user leaves the field. An empty or negative share becomes 0, but may exist while the user is typing. */
  correctShare(): void {
    if (Number(this.share() || -1) >= 0) return;
    this.entry().set({ insurance_percentage: 0 });
    void this.util.presentToast('Insurance percentage cannot be negative or empty');
  }

  readonly staysBilled = computed(() => (this.form.cart.isBeingIssued(this.entry().row()) ? STAYS_WITH_DESK : STAYS_BILLED));

  private async tellIfInIssuance(): Promise<boolean> {
    const isLocked = this.form.cart.isBeingIssued(this.entry().row());
    if (isLocked) await this.util.alert('Part already issued', IN_ISSUANCE);
    return isLocked;
  }
  private async tellIfReturned(): Promise<boolean> {
    const { billed } = this.entry().row();
    if (billed) await this.util.alert('Already returned', this.staysBilled());
    return !!billed;
  }

  chooseTax = userAction(async () => {
    if (await this.tellIfReturned()) return;
    // a part that is being issued keeps its tax, unless it has none, because then it could never be invoiced
    if (this.entry().row().tax_category && (await this.tellIfInIssuance())) return;
    const { cart } = this.form;
    if (!cart.taxes.length) cart.setTaxes(await this.lists.getGarageTaxCategories());
    await chooseTax(this.util, this.limits, cart.taxes, this.entry());
  });

  openDescription = userAction(async () => {
    const row = this.entry().row();
    const item = 'part' in row ? { partId: itemId(row) } : { serviceId: itemId(row) };
    const result = await this.dialogs.open(itemDescription, { ...item, description: row.description, allow_edit: true });
    // the item's own description isn't stored with the order, unless it replaces another one
    if (result && (result.isDescriptionDiffer || row.description)) this.entry().set({ description: result.description });
  });

  showPromotions = userAction(async () => {
    const row = this.entry().row();
    const { garage_id, group_id, time_zone } = this.storage.garage;
    const item =
      'part' in row
        ? { buy_type: 'PART' as const, part_id: row.part.part_id, part_number: row.part.part_number }
        : { buy_type: 'SERVICE' as const, service_id: row.service.service_id, service_number: row.service.service_number };
    const buyer = { garage_id, group_id, time_zone, customer_id: this.form.customer!.user_id };
    const query = { ...item, ...buyer, buy_quantity: toNumber(row.quantity) };
    await this.dialogs.open(promotionSuggestions, { query, item: this.name() });
  });

  remove = userAction(async () => {
    if ((await this.tellIfReturned()) || (await this.tellIfInIssuance())) return;
    if (await this.inspected.confirmRemoval(this.entry().row())) this.entry().remove();
  });
}
