import { ChangeDetectionStrategy, Component, computed, inject, input, linkedSignal, output, signal } from '@angular/core';
import { localTime } from '#core/words/dates';
import { timeAgo } from '#core/words/elapsed';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { AmountComponent } from '#blocks/money/amount.component';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { formatAmount, round, toNumber, type Amount } from '#rules/money/rounding';
import { amountError, type Due, type Share } from './dues';
import { type NumberKind } from '#blocks/money/parse-number';

/** An order with the amount that is due and what is paid now. There may be hundreds of rows, so only changed ones are rendered. */
@Component({
  selector: 'app-due-row',
  imports: [AmountComponent, NumberFieldDirective],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '(contentvisibilityautostatechange)': 'follow($event)' },
  styleUrl: './due-row.component.css',
  template: `
    <button
      class="tick"
      role="checkbox"
      [attr.aria-checked]="!!shown().share"
      [attr.aria-label]="'#' + due().order.external_order_id"
      (click)="ticked.emit()"
    >
      <i class="vm-check"></i>
    </button>
    <div class="details">
      <div class="vm-bar">
        <button class="vm-link" (click)="open.emit()">
          <span dir="ltr">#{{ due().order.external_order_id }}</span>
          <bdi>{{ due().order.user_vehicle_info_response?.display_name }}</bdi>
        </button>
        @if (due().order.user_vehicle_info_response?.reg_number; as plate) {
          <span class="vm-plate">{{ plate }}</span>
        }
        @if (isOverdue()) {
          <span class="vm-status" style="--c: var(--vm-danger)">{{ t('Overdue') }}</span>
        }
      </div>
      @if (due().billed_as; as bill) {
        <span class="vm-note">{{ t(bill.label) }} {{ bill.number }}</span>
      }
      @if (due().billed_at; as time) {
        <span class="vm-note"
          >{{ t('Invoiced on:') }} <span dir="ltr">{{ localTime(time, zone) }}</span> ({{ timeAgo(time) }})</span
        >
      }
    </div>
    <div class="vm-cells">
      <div class="vm-cell vm-read">
        <small>{{ t('Due') }}</small>
        <app-amount [of]="due().due" />
      </div>
      <label class="vm-cell">
        <small>{{ t('Paying now') }}</small>
        <input [kind]="takes" [appNumber]="amount()" [shownAs]="formatAmount" (typed)="enter($event)" />
      </label>
      <div class="vm-cell vm-read">
        <small>{{ t('Remaining') }}</small>
        @if (remainder()) {
          <app-amount class="vm-due" [of]="remainder()" />
        } @else {
          <i class="vm-icon vm-paid" style="--i: var(--i-check)" role="img" [attr.aria-label]="t('Paid')"></i>
        }
      </div>
    </div>
  `,
})
export class DueRowComponent {
  readonly due = input.required<Due>();
  /** Missing if the order isn't selected. */
  readonly share = input<Share>();
  readonly isOverdue = input(false);
  readonly ticked = output();
  readonly open = output();
  readonly typed = output<Amount>();

  readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly localTime = localTime;
  readonly timeAgo = timeAgo;
  readonly formatAmount = formatAmount;
  readonly t = t;

  private readonly isInSight = signal(true);
  /** Up to fifty orders are selected at once, so rows outside the screen are only updated when they become visible. */
  readonly shown = linkedSignal<{ share?: Share } | undefined, { share?: Share }>({
    source: () => (this.isInSight() ? { share: this.share() } : undefined),
    computation: (current, previous) => current ?? previous!.value,
  });
  /** Keeps text that doesn't select the order yet, such as "0" on the way to "0.50". */
  private readonly unselectedText = linkedSignal<Share | undefined, Amount>({
    source: () => this.shown().share,
    computation: () => undefined,
  });
  readonly amount = computed(() => this.shown().share?.amount ?? this.unselectedText() ?? 0);
  /** Never negative, although the user may have typed more than is due after an earlier attempt was stored. */
  readonly remainder = computed(() => Math.max(0, round(this.due().due - round(toNumber(this.shown().share?.amount)))));

  follow(event: Event): void {
    this.isInSight.set(!(event as ContentVisibilityAutoStateChangeEvent).skipped);
  }

  readonly takes: NumberKind = { refuse: (amount) => amountError(amount, this.due().due) };
  enter(amount: string): void {
    this.unselectedText.set(amount);
    this.typed.emit(amount);
  }
}
