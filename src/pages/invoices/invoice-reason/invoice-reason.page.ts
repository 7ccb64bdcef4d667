import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import { singlePageList } from '#shared/paged-list';
import { OrderService } from '#backend/order.service';
import type { CancelReason } from '#backend/orders';
import { newReason } from '../dialogs';
import '../icons';

/** The reasons to choose from when users cancel an order or an inspection, or void an invoice. */
@Component({
  imports: [IonButton, IonCard, IonIcon, ListPageComponent],
  template: `
    <app-list-page [heading]="t('Cancellation reason')" [list]="reasons" emptyIcon="edit" [emptyText]="t('No reasons yet')">
      <ion-button bar (click)="edit()" [disabled]="edit.busy()"><ion-icon slot="start" name="add" />{{ t('Add new') }}</ion-button>
      <ion-card>
        @for (entry of reasons.rows(); track entry.id) {
          <div class="vm-head">
            <h2>
              <bdi>{{ entry.reason }}</bdi>
            </h2>
            <button class="vm-tap" [attr.aria-label]="t('Edit')" (click)="edit(entry)" [disabled]="edit.busy()">
              <ion-icon name="edit" />
            </button>
          </div>
        }
      </ion-card>
      <ion-button empty fill="outline" (click)="edit()">{{ t('Add new') }}</ion-button>
    </app-list-page>
  `,
})
export default class InvoiceReasonPage {
  private readonly backend = inject(OrderService);
  private readonly dialogs = inject(DialogService);
  readonly t = t;
  readonly reasons = singlePageList(() => this.backend.getRejection());

  constructor() {
    void this.reasons.reload();
  }

  edit = userAction(async (selectedReason?: CancelReason) => {
    await this.dialogs.open(newReason, { type: 'VoidInvoice', selectedReason });
    await this.reasons.reload({ keepRows: true });
  });
}
