import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { InspectionService } from '#backend/inspections';
import { SuggestedTextComponent } from '../suggested-text.component';

interface Params {
  /** An existing reason, which is shown and can't be edited. */
  reason?: string;
}

/** Asks why the customer rejects an item. The user chooses one of the garage's reasons or enters a new one, which is stored. */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonFooter, SuggestedTextComponent],
  template: `
    <app-header [headerTitle]="t('Rejection reason')" [isBackButton]="false" />
    <ion-content>
      <app-suggested-text
        [label]="t(isView ? 'Rejection reason' : 'Add rejection reason')"
        [placeholder]="t('Enter rejection reason')"
        [readonly]="isView"
        [search]="search"
        [(text)]="reason"
      />
    </ion-content>
    <ion-footer>
      <div class="vm-foot vm-halves">
        <ion-button fill="outline" (click)="page.close()">{{ t('Cancel') }}</ion-button>
        @if (!isView) {
          <ion-button (click)="save()" [disabled]="save.busy()">{{ t('Save') }}</ion-button>
        }
      </div>
    </ion-footer>
  `,
})
export default class RejectionReasonDialog {
  private readonly backend = inject(InspectionService);
  private readonly garage_id = inject(StorageService).garage.garage_id;
  private readonly util = inject(UtilService);
  readonly page = pageRef<Params, { rejection_id: number; reason: string }>();
  readonly t = t;

  readonly isView = this.page.params.reason !== undefined;
  readonly reason = signal(this.page.params.reason ?? '');
  /** The ids of suggested reasons, by their text. */
  private readonly suggestedIds = new Map<string, number>();

  constructor() {
    askBeforeLosing(() => this.reason().trim());
  }

  readonly search = async (text: string) => {
    const rejections = await this.backend.searchRejection(this.garage_id, text);
    for (const { reason, rejection_id } of rejections) if (rejection_id) this.suggestedIds.set(reason, rejection_id);
    return rejections.map(({ reason }) => reason);
  };

  save = userAction(async () => {
    const reason = this.reason().trim();
    if (!reason) {
      this.page.close();
      return this.util.presentToast('Not rejected, because no reason was given.');
    }
    const rejection_id =
      this.suggestedIds.get(reason) ?? (await this.backend.createRejection({ reason, garage_id: this.garage_id })).rejection_id!;
    this.page.close({ rejection_id, reason });
  });
}
