import { Component, computed, inject } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { AmountComponent } from '#blocks/money/amount.component';
import { discountNameOf, receivedOf, sumDues } from '#rules/money/due';
import { round } from '#rules/money/rounding';
import { BILLED } from '#rules/orders/status';
import { orderPayments } from '#pages/payments/dialogs';
import './icons';
import { OrderRecord } from './order-record';

interface Figure {
  label: string;
  amount: number;
  hasPayments?: boolean;
  isDue?: boolean;
}

/** The total, the discount, the payments and what is due. */
@Component({
  selector: 'app-amounts-card',
  imports: [AmountComponent, IonCard, IonIcon],
  styles: `
    ion-card {
      container-type: inline-size;
    }
    .vm-cells {
      --cols: 2;
    }
    .vm-fact:last-child:nth-child(odd) {
      grid-column: span 2;
    }
    @container (min-width: 600px) {
      .vm-cells {
        grid: auto / auto-flow minmax(0, 1fr);
      }
      .vm-fact:last-child:nth-child(odd) {
        grid-column: auto;
      }
    }
  `,
  template: `
    <ion-card>
      <div class="vm-cells">
        @for (figure of figures(); track figure.label) {
          <span class="vm-fact">
            <small>{{ t(figure.label) }}</small>
            <app-amount class="vm-sum" [class.vm-due]="figure.isDue" [of]="figure.amount" />
            @if (figure.hasPayments) {
              <button class="vm-tap" [attr.aria-label]="t('Show payments')" (click)="showPayments()"><ion-icon name="info" /></button>
            }
          </span>
        }
      </div>
    </ion-card>
  `,
})
export class AmountsCardComponent {
  private readonly record = inject(OrderRecord);
  private readonly dialogs = inject(DialogService);
  readonly t = t;

  readonly figures = computed((): Figure[] => {
    const amounts = this.record.amounts();
    const { total, discount } = amounts;
    const { due, overpaid } = sumDues([amounts]);
    const order = this.record.order()!;
    const { order_status } = order;
    const received = receivedOf(order, amounts);
    const discountLabel = discountNameOf({ ...order, invoice: this.record.invoice() });
    const isBilled = BILLED.includes(order_status);
    return [
      // the same amount as on the invoice and in all lists of orders
      { label: text('Total'), amount: round(total - discount) },
      ...(discount ? [{ label: isBilled ? discountLabel : text('Applicable discount'), amount: discount }] : []),
      ...(received ? [{ label: text('Received'), amount: received, hasPayments: !!this.record.payments()?.length }] : []),
      ...(overpaid ? [{ label: order_status === 'CANCELLED' ? text('To be returned') : text('Overpaid'), amount: overpaid }] : []),
      { label: text('Due'), amount: due, isDue: due > 0 },
    ];
  });

  showPayments = userAction(() =>
    this.dialogs.open(orderPayments, {
      payment_data: this.record.payments() ?? [],
      insurance_invoice: this.record.insuranceInvoice()?.invoice_id,
    }),
  );
}
