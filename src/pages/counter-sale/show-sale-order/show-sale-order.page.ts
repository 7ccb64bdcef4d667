import { Component } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { AmountComponent } from '#blocks/money/amount.component';
import { ReturnedOrderComponent } from '../returned-order.component';

/** A return, with its items and the refunded amounts. */
@Component({
  imports: [AmountComponent, HeaderComponent, IonCard, IonContent, ReturnedOrderComponent],
  template: `
    <app-header [headerTitle]="t('Sales order return')" />
    <ion-content>
      <app-returned-order [order]="orderReturn" />
      @for (kind of kinds; track kind.heading) {
        <h2 class="vm-group">{{ kind.heading }}</h2>
        @for (line of kind.lines; track $index) {
          <ion-card>
            <div class="vm-head">
              <h2>
                <bdi>{{ line.name }}</bdi>
              </h2>
            </div>
            <div class="vm-cells" style="--cols: 2">
              <span class="vm-fact"
                ><small>{{ t('Return qty') }}</small
                ><b dir="ltr">{{ line.quantity }}</b></span
              >
              <span class="vm-fact"
                ><small>{{ t('Amount') }}</small
                ><app-amount class="vm-sum" [of]="line.price"
              /></span>
            </div>
          </ion-card>
        }
      }
    </ion-content>
  `,
})
export default class ShowSaleOrderPage {
  readonly orderReturn = pageRef<PageParams['ShowSaleOrderPage']>().params.orderData!;
  readonly t = t;

  readonly kinds = [
    { heading: t('Parts'), lines: (this.orderReturn.parts_break_up ?? []).map((line) => ({ ...line, name: line.part_name })) },
    { heading: t('Services'), lines: (this.orderReturn.services_break_up ?? []).map((line) => ({ ...line, name: line.service_name })) },
  ].filter(({ lines }) => lines.length);
}
