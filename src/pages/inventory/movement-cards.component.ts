import { ChangeDetectionStrategy, Component, inject, input } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { localTime } from '#core/words/dates';
import { maySeePurchasePrices } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import type { StockHistoryEntry } from '#backend/stock';
import { AmountComponent } from '#blocks/money/amount.component';
import { OrderPagesService } from '#blocks/orders/order-pages.service';
import { causeOf, flows, workStatus } from '#rules/stock/movements';

/** Lists the stock movements of a part, with their causes. */
@Component({
  selector: 'app-movement-cards',
  imports: [AmountComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <div class="vm-cards">
      @for (movement of movements(); track $index) {
        @let flow = flowsOf(movement);
        @let status = workStatus(movement);
        <div class="vm-card">
          <div class="vm-entry movement">
            <div class="vm-stack">
              <b dir="ltr">
                @if (flow.out) {
                  <span class="vm-due">-{{ movement.quantity }}</span>
                }
                @if (flow.out && flow.in) {
                  /
                }
                @if (flow.in) {
                  <span class="vm-paid">+{{ movement.quantity }}</span>
                }
              </b>
              <span class="vm-note" dir="ltr">{{ localTime(movement.date, zone) }}</span>
            </div>
            <div class="vm-stack">
              <div class="vm-bar">
                @if (movement.created_by_name; as name) {
                  <span class="vm-pair"
                    ><span class="vm-label">{{ t('Created by') }}:</span><bdi>{{ name }}</bdi></span
                  >
                }
                @if (movement.reference_number; as number) {
                  @if (movement.stock_flow === 'STOCK_OUT') {
                    <button class="vm-link vm-end" (click)="openOrder(number)" [disabled]="openOrder.busy()">
                      {{ t('Repair order') }}: <u dir="ltr">#{{ number }}</u>
                    </button>
                  } @else {
                    <span class="vm-pair vm-end"
                      ><span class="vm-label">{{ t('Reference') }}:</span><span dir="ltr">#{{ number }}</span></span
                    >
                  }
                }
              </div>
              <div class="vm-bar">
                @if (causeOf(movement); as cause) {
                  <span class="vm-pair" [class.vm-due]="movement.modified_by_type === 'MANUAL'"
                    >{{ t('Mode') }}: {{ t(cause) }}
                    @if (movement.branch_name; as branch) {
                      <span
                        >( <bdi>{{ branch }}</bdi> )</span
                      >
                    }
                  </span>
                }
                @if (movement.vendor_name || (movement.purchase_price && canSeePrices)) {
                  <span class="vm-pair vm-end"
                    ><bdi>{{ movement.vendor_name }}</bdi>
                    @if (movement.purchase_price && canSeePrices) {
                      &#64; <app-amount as="rate" [of]="movement.purchase_price" />
                    }
                  </span>
                }
                @if (status) {
                  <span class="vm-pair vm-end"
                    ><span class="vm-label">{{ t('Status') }}</span
                    ><span class="vm-status" [class.vm-light]="status.isLight" [style.--c]="status.color">{{ t(status.label) }}</span></span
                  >
                }
              </div>
            </div>
          </div>
        </div>
      }
    </div>
  `,
  styles: `
    .movement {
      display: grid;
      grid-template-columns: 84px 1fr;
      gap: 12px;
      cursor: auto;
    }
    /* the full height is only needed for tapping */
    .vm-link {
      margin-block: -12px;
    }
  `,
})
export class MovementCardsComponent {
  private readonly orders = inject(OrderPagesService);
  private readonly storage = inject(StorageService);
  readonly movements = input.required<readonly StockHistoryEntry[]>();
  readonly zone = this.storage.get('GARAGE_INFO')?.time_zone;
  readonly canSeePrices = maySeePurchasePrices(this.storage.get('GARAGE_USER_INFO'));
  readonly flowsOf = flows;
  readonly causeOf = causeOf;
  readonly workStatus = workStatus;
  readonly localTime = localTime;
  readonly t = t;

  openOrder = userAction((number: string) => this.orders.openByNumber(number));
}
