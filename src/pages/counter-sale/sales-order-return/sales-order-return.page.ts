import { Component, computed, inject, signal, viewChildren } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { wasRefused } from '#core/backend/changed-meanwhile';
import { DialogService } from '#core/pages/dialogs';
import { keepTyped } from '#core/typed/keep-typed';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { OrderService } from '#backend/order.service';
import type { Order, OrderReturn } from '#backend/orders';
import type { InvoiceType } from '#backend/value-types';
import { AmountComponent } from '#blocks/money/amount.component';
import { refundableOfSide, splitRefund, paymentsOfSide } from '#rules/money/due';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { PaymentMethodFieldComponent } from '#blocks/money/payment-method-field.component';
import { PointsBackComponent } from '#blocks/money/points-back.component';
import { lineAmounts } from '#rules/money/line';
import { refundOf } from '#rules/money/refund';
import { round, toNumber } from '#rules/money/rounding';
import { refundMode } from '#rules/money/refund-mode';
import { LatestOrderService } from '#blocks/orders/latest-order.service';
import { itemPicker } from '#blocks/pickers/dialogs';
import { ReturnedOrderComponent } from '../returned-order.component';
import { linesOf, missingQuantity, quantityError, type ReturnDraft, returnRequest, type SoldLine, soldLines } from './return-form';

const KINDS = [
  { kind: 'part', heading: 'Parts' },
  { kind: 'service', heading: 'Services' },
] as const;
const PAYERS = [
  { side: 'CUSTOMER', label: text('Customer') },
  { side: 'INSURANCE', label: text('Insurance') },
] as const;

/** Takes sold items back and refunds them. */
@Component({
  imports: [
    AmountComponent,
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    NumberFieldDirective,
    PaymentMethodFieldComponent,
    PointsBackComponent,
    ReturnedOrderComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
  ],
  templateUrl: './sales-order-return.page.html',
})
export default class SalesOrderReturnPage {
  private readonly orders = inject(OrderService);
  private readonly latest = inject(LatestOrderService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly page = pageRef<PageParams['SalesOrderReturnPage']>();
  readonly t = t;

  private readonly openedOrder = this.page.params.orderData!;
  /** The latest version of the order, with everything that was returned of it. */
  readonly loadedOrder = singlePageList(async () => {
    const [order, returns] = await Promise.all([this.latest.getLatest(this.openedOrder), this.allReturns()]);
    return [{ order: order ?? this.openedOrder, returns }];
  });
  readonly order = computed<Order>(() => this.loadedOrder.rows()[0]?.order ?? this.openedOrder);
  private readonly returns = computed(() => this.loadedOrder.rows()[0]?.returns ?? []);
  private readonly methodFields = viewChildren(PaymentMethodFieldComponent);

  readonly draft = signal<ReturnDraft>(this.page.params.typed ?? { chosen: [], quantities: {} });
  private readonly isStored = signal(false);

  private readonly lines = computed(() => soldLines(this.order(), this.returns()));
  private readonly returnableLines = computed(() => this.lines().filter(({ returnable }) => returnable > 0));
  readonly chosen = computed(() => this.returnableLines().filter(({ index }) => this.draft().chosen.includes(index)));
  readonly kinds = computed(() =>
    KINDS.map(({ kind, heading }) => ({ heading, lines: this.chosen().filter((soldLine) => soldLine.kind === kind) })).filter(
      ({ lines }) => lines.length,
    ),
  );
  private readonly linesToReturn = computed(() => this.chosen().map(({ index, line }) => ({ ...line, quantity: this.quantityOf(index) })));
  readonly refund = computed(() => refundOf(this.linesToReturn(), this.returns().flatMap(linesOf), this.order()));
  /** Whether the refund is limited, because less was paid than the returned lines cost. */
  readonly isCapped = computed(() => this.refund().total < round(this.refund().lines.reduce((sum, { total }) => sum + total, 0)));

  /** The part of the refund that was paid with loyalty points, and is refunded as points. */
  readonly points = computed(() => {
    const order = this.order();
    return splitRefund(this.refund().customer, refundableOfSide(order, order.payments ?? [], 'CUSTOMER')).points;
  });

  constructor() {
    void this.loadedOrder.reload();
    keepTyped(this.page, () => (this.isStored() ? undefined : this.draft()));
    askWhileUnsaved(() => !this.isStored() && this.chosen().length);
  }

  private async allReturns(): Promise<OrderReturn[]> {
    const { garage_id, order_id } = this.openedOrder;
    const returns: OrderReturn[] = [];
    for (let number = 0, isLast = false; !isLast; number++) {
      const { content, last } = await this.orders.getOrderReturnByOrderId(garage_id, number, order_id);
      returns.push(...content);
      isLast = last || !content.length;
    }
    return returns;
  }

  set(changes: Partial<ReturnDraft>): void {
    this.draft.update((draft) => ({ ...draft, ...changes }));
  }

  select = userAction(async (kind: SoldLine['kind']) => {
    const returnableLines = this.returnableLines().filter((soldLine) => soldLine.kind === kind);
    if (!returnableLines.length) return this.util.presentToast("This was already returned, or isn't on the invoice.");
    const entryOf = ({ index: value, name, line }: SoldLine) => ({
      value,
      displayName: kind === 'part' ? `${name} (${line.quantity})` : name,
      amount: lineAmounts(line).total,
    });
    const isChosen = ({ index }: SoldLine) => this.draft().chosen.includes(index);
    const picked = await this.dialogs.open(itemPicker, {
      screenClass: kind === 'part' ? t('Select part') : t('Select service'),
      displayData: returnableLines.map(entryOf),
      selectedValues: returnableLines.filter(isChosen).map(entryOf),
      multiple: true,
    });
    // without a selection, the previous one stays
    if (!picked?.selectedEntry.length) return;
    const others = this.chosen().filter((soldLine) => soldLine.kind !== kind);
    this.set({ chosen: [...others.map(({ index }) => index), ...picked.selectedEntry.map(({ value }) => Number(value))] });
  });
  remove({ index }: SoldLine): void {
    this.set({ chosen: this.draft().chosen.filter((value) => value !== index) });
  }

  quantityOf(index: number): number {
    return toNumber(this.draft().quantities[index]);
  }
  /** A quantity that can't be returned counts as 0. */
  setQuantity(line: SoldLine, typed: string, field: NumberFieldDirective): void {
    const error = quantityError(line, typed);
    field.refuse(error);
    this.set({ quantities: { ...this.draft().quantities, [line.index]: error ? 0 : typed } });
  }
  refundOf(line: SoldLine): number {
    return this.refund().lines[this.chosen().indexOf(line)]?.total ?? 0;
  }
  remainingOf({ index, returnable }: SoldLine): number {
    return round(returnable - this.quantityOf(index), 4);
  }

  /**
   * The payment methods for the refund: one for each side of the bill that gets something. The suggested method is the one with which that
   * side has paid.
   */
  readonly refundMethods = computed(() => {
    const { customer, insurer } = this.refund();
    const { payments = [], insurance_invoice_id } = this.order();
    const sides = PAYERS.filter(({ side }) => (side === 'INSURANCE' ? insurer : customer || !insurer));
    return sides.map(({ side, label }) => ({
      side,
      label: t('Payment method') + (sides.length > 1 ? ` (${t(label)})` : ''),
      preferred: refundMode(paymentsOfSide(payments, side, insurance_invoice_id)) ?? 'CASH',
      methodId: this.draft().methodIds?.[side],
    }));
  });
  choose(side: InvoiceType, method_id: number | undefined): void {
    this.set({ methodIds: { ...this.draft().methodIds, [side]: method_id } });
  }

  giveBack = userAction(async () => {
    if (!(await this.util.confirm('Confirm', 'Are you sure you want to return the order?', 'OK'))) return;
    const errors = this.chosen().flatMap((soldLine) => {
      const typed = this.draft().quantities[soldLine.index];
      return quantityError(soldLine, typed) ?? missingQuantity(soldLine, typed) ?? [];
    });
    for (const error of new Set(errors)) void this.util.presentToast(error);
    if (errors.length) return;
    const methods = await Promise.all(this.methodFields().map((field) => field.whenLoaded()));
    const [payment_method, insurer_payment_method] = methods.map((method) => method?.method_name);
    if (!payment_method || methods.includes(undefined)) return this.util.presentToast('Select payment method');
    const payment = { payment_method, insurer_payment_method, payment_reference_number: this.draft().reference };
    try {
      await this.orders.orderReturn(returnRequest(this.order(), this.linesToReturn(), this.refund(), payment));
    } catch (error) {
      // refused, because a colleague has recorded a return in the meantime
      if (wasRefused(error)) await this.loadedOrder.reload({ keepRows: true });
      throw error;
    }
    this.isStored.set(true);
    void this.util.presentToast('Saved', 'done');
    this.page.close();
  });
}
