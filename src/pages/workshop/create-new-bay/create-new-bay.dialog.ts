import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { askBeforeLosing } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { type Bay, BayService } from '#backend/bays';

@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonInput, IonItem, IonToggle],
  template: `
    <app-header [headerTitle]="t(previous ? 'Edit bay' : 'Create new bay')" />
    <ion-input labelPlacement="stacked" maxlength="255" [label]="t('Name') + ' *'" [(ngModel)]="name" />
    <ion-item>
      <ion-toggle [(ngModel)]="isActive">{{ t('Working?') }}</ion-toggle>
    </ion-item>
    <div class="vm-foot">
      <ion-button expand="block" (click)="save()" [disabled]="save.busy()">{{ t(previous ? 'Update bay' : 'Save') }}</ion-button>
    </div>
  `,
})
export default class CreateNewBayDialog {
  private readonly bays = inject(BayService);
  private readonly util = inject(UtilService);
  private readonly garage_id = inject(StorageService).garage.garage_id;
  readonly page = pageRef<{ bay?: Bay }, true>();
  readonly previous = this.page.params.bay;
  readonly t = t;

  readonly name = signal(this.previous?.name ?? '');
  readonly isActive = signal(this.previous?.status ?? true);

  constructor() {
    askBeforeLosing(() => [this.name(), this.isActive()]);
  }

  save = userAction(async () => {
    const name = this.name().trim();
    if (!name) return this.util.presentToast('Please enter bay name to continue');
    const { previous, garage_id } = this;
    const bay = { garage_id, name, status: this.isActive(), busy: previous?.busy ?? false };
    await (previous ? this.bays.updateBay({ ...bay, updated_at: previous.updated_at }, previous.bay_id) : this.bays.createBay(bay));
    this.page.close(true);
    await this.util.presentToast(previous ? 'Bay updated successfully' : 'Bay created successfully', 'done');
  });
}
