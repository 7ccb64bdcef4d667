import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { OrderService } from '#backend/order.service';
import { newReason } from '#pages/invoices/dialogs';

const TITLES = {
  cancellation: text('Reason for cancellation'),
  VoidInvoice: text('Reason for void invoice'),
  InspectionReject: text('Reason for inspection cancellation'),
};

/** Lets the user choose one of the garage's reasons, or enter one that is used only this time. */
@Component({
  imports: [HeaderComponent, IonButton, IonCard, IonContent, IonFooter, IonIcon, ListEndComponent],
  template: `
    <app-header [headerTitle]="t(title)" />
    <ion-content>
      <ion-card role="radiogroup" [attr.aria-label]="t(title)">
        @for (reason of reasons(); track $index) {
          @let isChosen = reason === chosen();
          <button class="vm-pick" role="radio" [class.vm-chosen]="isChosen" [attr.aria-checked]="isChosen" (click)="chosen.set(reason)">
            <i class="vm-check"></i><bdi>{{ reason }}</bdi>
          </button>
        }
        <button class="vm-pick" (click)="add()" [disabled]="add.busy()">{{ t('Add new reason') }}<ion-icon name="add" /></button>
      </ion-card>
      @if (!reasons().length) {
        <app-list-end [list]="list" [emptyText]="t('No reasons yet')" />
      }
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="submit()">{{ t('Submit') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class ReasonDialog {
  private readonly backend = inject(OrderService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  readonly page = pageRef<{ type?: keyof typeof TITLES; previousReason?: string }, { reason: string }>();
  readonly t = t;
  readonly title = TITLES[this.page.params.type ?? 'cancellation'];

  readonly list = singlePageList(() => this.backend.getRejection());
  private readonly previousReason = this.page.params.previousReason ?? '';
  private readonly newReasons = signal([this.previousReason].filter(Boolean));
  readonly reasons = computed(() => [...new Set([...this.list.rows().map(({ reason }) => reason), ...this.newReasons()])]);
  readonly chosen = signal(this.previousReason);

  constructor() {
    void this.list.reload();
  }

  add = userAction(async () => {
    const type = this.page.params.type === 'VoidInvoice' ? 'VoidInvoice' : undefined;
    const reason = await this.dialogs.open(newReason, { type, isOneTime: true });
    if (!reason) return;
    this.newReasons.update((newReasons) => [...newReasons, reason]);
    this.chosen.set(reason);
  });

  submit = userAction(async () => {
    if (this.chosen()) this.page.close({ reason: this.chosen() });
    else await this.util.presentToast('Please choose a reason or add one');
  });
}
