import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonInput } from '@ionic/angular/ion-input';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { OrderService } from '#backend/order.service';
import type { CancelReason } from '#backend/orders';

const TITLES = { cancellation: text('Add cancellation reason'), VoidInvoice: text('Add void reason') };

interface Params {
  type?: keyof typeof TITLES;
  /** The reason to edit. */
  selectedReason?: CancelReason;
  /** The reason is returned to the caller, but not stored. */
  isOneTime?: boolean;
}

@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonCard, IonContent, IonFooter, IonInput],
  template: `
    <app-header [headerTitle]="t(title)" />
    <ion-content>
      <ion-card>
        <ion-input labelPlacement="stacked" maxlength="100" [label]="t('Enter reason')" [(ngModel)]="reason" />
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="save()" [disabled]="save.busy()">
          {{ t(page.params.selectedReason ? 'Update reason' : 'Add reason') }}
        </ion-button>
      </div>
    </ion-footer>
  `,
})
export default class NewReasonDialog {
  private readonly backend = inject(OrderService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly page = pageRef<Params, string>();
  readonly t = t;
  readonly title = TITLES[this.page.params.type ?? 'cancellation'];
  readonly reason = signal(this.page.params.selectedReason?.reason ?? '');

  constructor() {
    askBeforeLosing(this.reason);
  }

  save = userAction(async () => {
    const reason = this.reason();
    const { selectedReason, isOneTime } = this.page.params;
    if (!reason) return this.util.presentToast('Please enter reject reason');
    if (isOneTime) return this.page.close(reason);
    const entry = { reason, garage_id: this.garageId };
    if (selectedReason) await this.backend.updateRejection({ ...entry, updated_at: selectedReason.updated_at }, selectedReason.id!);
    else await this.backend.createRejection(entry);
    this.page.close(reason);
    await this.util.presentToast(selectedReason ? 'Reason updated' : 'Reason added', 'done');
  });
}
