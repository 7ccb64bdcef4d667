import { Component, input } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { t } from '#core/words/translation';
import type { bookedItems } from './linked-items';

/** The services and parts of an appointment or order, shown next to the inspection. */
@Component({
  selector: 'app-linked-items',
  imports: [IonCard],
  template: `
    <ion-card>
      <div class="vm-head">
        <h2>{{ heading() }}</h2>
      </div>
      <div class="vm-body vm-stack">
        @for (group of groups(); track $index) {
          <span class="vm-bar">
            <b>{{ t(group.heading) }}</b>
            @if (group.isPackage) {
              <span class="vm-chip">{{ t('Package') }}</span>
            }
          </span>
          @for (row of group.rows; track $index) {
            <span class="vm-bar">
              <bdi>{{ row.name }}</bdi>
              <span class="vm-end">{{ t('Qty') }}: {{ row.quantity }}</span>
            </span>
          }
        }
      </div>
    </ion-card>
  `,
})
export class LinkedItemsComponent {
  readonly t = t;
  readonly heading = input.required<string>();
  readonly groups = input.required<ReturnType<typeof bookedItems>>();
}
