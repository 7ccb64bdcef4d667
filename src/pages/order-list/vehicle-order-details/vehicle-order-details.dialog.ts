import { Component } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { pageRef } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import type { Order } from '#backend/orders';
import { AmountComponent } from '#blocks/money/amount.component';

/** The services and parts of a past order. */
@Component({
  imports: [AmountComponent, HeaderComponent, IonCard, IonContent],
  styles: `
    .line {
      display: flex;
      justify-content: space-between;
      gap: 12px;
    }
    .name {
      max-width: 80%;
      overflow-wrap: anywhere;
    }
  `,
  template: `
    <app-header [headerTitle]="t('Vehicle order details')" />
    <ion-content>
      @for (list of lists; track list.heading) {
        <ion-card>
          <div class="vm-head">
            <h2>{{ t(list.heading) }}</h2>
          </div>
          @for (line of list.lines; track $index) {
            <div class="vm-body line">
              <span class="name">
                <bdi>{{ line.name }}</bdi>
                @if (line.quantity) {
                  &ngsp;( {{ line.quantity }} )
                }
              </span>
              <span class="vm-pair">{{ t('Price') }}: <app-amount as="rate" [of]="line.price" /></span>
            </div>
          }
        </ion-card>
      }
    </ion-content>
  `,
})
export default class VehicleOrderDetailsDialog {
  readonly page = pageRef<{ order: Pick<Order, 'services_break_up' | 'parts_break_up'> }>();
  readonly t = t;

  private readonly order = this.page.params.order;
  readonly lists = [
    { heading: text('Services'), lines: this.order?.services_break_up.map((line) => ({ ...line, name: line.service_name })) ?? [] },
    { heading: text('Parts'), lines: this.order?.parts_break_up.map((line) => ({ ...line, name: line.part_name })) ?? [] },
  ].filter(({ lines }) => lines.length);
}
