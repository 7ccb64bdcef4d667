import { ChangeDetectionStrategy, Component, computed, inject, input, output, signal } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { EDIT_INVENTORY, EDIT_SERVICE_PARTS, GARAGE_OWNER, hasAnyRole } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { PriceLimits } from '#blocks/money/price-limits';
import { type Amount, formatAmount, toNumber } from '#rules/money/rounding';
import { rejectionReason } from '#pages/inspections/dialogs';
import { NumberReader } from '#blocks/money/parse-number';
import '../icons';
import type { ProposedItem } from '../sheet';
import { asApproved, isDecided, isRejected, itemError, asRejected } from './items';

/** "filling": price and quantity can be entered. "deciding": the customer's decision is recorded. */
export type Stage = 'filling' | 'deciding' | 'locked';

/** A service or part that is proposed for a checkpoint, with the customer's decision. */
@Component({
  selector: 'app-proposed-item',
  imports: [NumberFieldDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <div class="what">
      <bdi>{{ item().name }}</bdi>
      @if (item().cost) {
        <span class="vm-bar">
          <span class="vm-amount"
            ><small>{{ currency }}</small> {{ formatAmount(item().cost) }}</span
          >
          @if (stage() === 'filling' && mayChange) {
            <button class="vm-price" (click)="price()">{{ t('Change price') }}</button>
          }
        </span>
      } @else if (stage() === 'filling' && mayChangePrices) {
        &ngsp;<button class="vm-price" (click)="price()">({{ t('Add price') }})</button>
      }
      @if (error(); as message) {
        <p class="vm-error">{{ t(message) }}</p>
      }
      @if (rejection(); as reason) {
        <button class="vm-price" (click)="showReason()">
          {{ t('Rejected') }}: <bdi>{{ reason }}</bdi>
        </button>
      }
    </div>
    @if (stage() === 'filling') {
      <input
        class="vm-qty"
        [attr.aria-label]="t('Quantity') + ': ' + item().name"
        [placeholder]="t('Qty')"
        [appNumber]="typed() ?? item().quantity"
        (typed)="setQuantity($event)"
        (blur)="typed.set(undefined)"
      />
    } @else {
      <span class="vm-amount">× {{ item().quantity }}</span>
    }
    @if (stage() === 'deciding') {
      <button
        class="mark"
        data-mark="approve"
        [attr.aria-label]="t('Approve') + ': ' + item().name"
        [attr.aria-pressed]="item().isApproved"
        [disabled]="busy()"
        (click)="approve()"
      >
        <i class="vm-icon"></i>
      </button>
      <button
        class="mark"
        data-mark="reject"
        [attr.aria-label]="t('Reject') + ': ' + item().name"
        [attr.aria-pressed]="isRejected(item())"
        [disabled]="busy()"
        (click)="reject()"
      >
        <i class="vm-icon"></i>
      </button>
    } @else if (isDecided(item())) {
      <span class="mark" role="img" [attr.data-mark]="decision()" [attr.aria-label]="t(item().isApproved ? 'Approved' : 'Rejected')">
        <i class="vm-icon"></i>
      </span>
    }
  `,
  styleUrl: './proposed-item.component.css',
})
export class ProposedItemComponent {
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly numbers = inject(NumberReader);
  private readonly storage = inject(StorageService);
  private readonly limits = inject(PriceLimits);
  readonly t = t;
  readonly formatAmount = formatAmount;
  readonly isRejected = isRejected;
  readonly isDecided = isDecided;
  readonly currency = this.storage.get('SYSTEM_CURRENCY')?.currency_symbol;
  readonly mayChangePrices = this.limits.rights.mayChangePrices;
  /** Only users who may edit prices in the catalogue can change an existing price. */
  readonly mayChange =
    this.mayChangePrices && hasAnyRole(this.storage.get('GARAGE_USER_INFO'), [GARAGE_OWNER, EDIT_INVENTORY, EDIT_SERVICE_PARTS]);

  readonly item = input.required<ProposedItem>();
  readonly stage = input.required<Stage>();
  /** The last decision is being sent. */
  readonly busy = input(false);
  readonly changed = output<ProposedItem>();
  readonly decided = output<ProposedItem>();

  readonly rejection = computed(() => (isRejected(this.item()) ? this.item().reason : undefined));
  readonly decision = computed(() => (this.item().isApproved ? 'approve' : 'reject'));
  /** The quantity while the user is typing it. */
  readonly typed = signal<Amount>(undefined);
  readonly error = computed(() => (this.typed() === undefined ? itemError(this.item()) : undefined));

  setQuantity(quantity: string): void {
    this.typed.set(quantity);
    this.changed.emit({ ...this.item(), quantity: toNumber(quantity) });
  }

  price = userAction(async () => {
    const { cost, id, type } = this.item();
    const kind = this.limits.price((await this.limits.lookUp({ id, type })) ?? cost, cost);
    const field = this.numbers.promptField({ placeholder: 'Item price', value: cost || '' }, kind);
    const { number } = this.numbers.parse((await this.util.enter('Enter price', field, 'Add price')) ?? '');
    if (number !== undefined) this.changed.emit({ ...this.item(), cost: number });
  });

  approve(): void {
    const error = itemError(this.item());
    if (error) void this.util.presentToast(error);
    else if (!this.item().isApproved) this.decided.emit(asApproved(this.item()));
  }

  reject = userAction(async () => {
    const item = this.item();
    if (isRejected(item)) return;
    const reason = await this.dialogs.open(rejectionReason, {});
    if (reason) this.decided.emit(asRejected(item, reason));
  });

  showReason = userAction(() => this.dialogs.open(rejectionReason, { reason: this.item().reason }));
}
