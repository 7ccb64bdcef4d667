import { ChangeDetectionStrategy, Component, computed, inject, input, output } from '@angular/core';
import { localTime } from '#core/words/dates';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import type { Order } from '#backend/orders';
import { AmountComponent } from '#blocks/money/amount.component';
import { dueAmounts, isBeforeTax } from '#rules/money/due';
import { statusLabel, statusColor } from '#rules/orders/status';

/** An order in the list of a customer. It doesn't show the customer's data, which is above the list. */
@Component({
  selector: 'app-customer-order',
  imports: [AmountComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
  template: `
    <div class="vm-card">
      <div class="vm-body">
        @if (order().tags?.length) {
          <div class="vm-bar">
            @for (tag of order().tags; track tag.tag_id) {
              <span class="vm-tag" [style.--c]="tag.tag_color">{{ tag.tag_name }}</span>
            }
          </div>
        }
        <div class="vm-bar">
          <button class="vm-cover" dir="ltr" (click)="open.emit()">#{{ order().external_order_id }}</button>
          <span class="vm-status" [style.--c]="statusColor(order().order_status)">{{ t(statusLabel(order().order_status)) }}</span>
          @if (order().credit_order) {
            <span class="vm-chip">{{ t('Credit') }}</span>
          }
          <span class="vm-end"><app-amount class="vm-sum" [of]="amounts().total - amounts().discount" /></span>
        </div>
        @if (amounts().discount) {
          <div class="vm-bar vm-end">
            @if (isBeforeTax(order())) {
              <span>{{ t('Discount (before tax)') }} <app-amount [of]="amounts().discount" /></span>
            } @else {
              <s><app-amount [of]="amounts().total" /></s>
              <span>({{ t('Disc.') }} <app-amount [of]="amounts().discount" />)</span>
            }
          </div>
        }
        <div class="vm-bar">
          <bdi>{{ order().user_info_response?.display_name }}</bdi>
          <span class="vm-end"
            ><span dir="ltr">{{ finishedAt() }}</span></span
          >
        </div>
        @if (order().garage_recommendation?.trim(); as advice) {
          <div class="vm-bar">
            <p class="vm-written">
              “<bdi>{{ advice }}</bdi
              >”
            </p>
          </div>
        }
        <div class="vm-bar">
          @if (order().user_vehicle_info_response; as vehicle) {
            @if (vehicle.display_name) {
              <bdi>{{ vehicle.display_name }}</bdi>
              @if (vehicle.reg_number) {
                <span class="vm-plate">{{ vehicle.reg_number }}</span>
              }
            }
          }
          <b class="vm-end">{{ t('View details') }}</b>
        </div>
      </div>
    </div>
  `,
})
export class CustomerOrderComponent {
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly order = input.required<Order>();
  readonly open = output();
  readonly statusLabel = statusLabel;
  readonly statusColor = statusColor;
  readonly isBeforeTax = isBeforeTax;
  readonly t = t;

  readonly amounts = computed(() => dueAmounts(this.order()));
  readonly finishedAt = computed(() => localTime(this.order().order_fulfilment_date, this.zone));
}
