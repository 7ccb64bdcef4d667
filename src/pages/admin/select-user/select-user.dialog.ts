import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { pageRef } from '#core/pages/navigation';
import type { GarageUser } from '#core/session/records';
import { t } from '#core/words/translation';
import { ListPickerComponent } from '#shared/list-picker.component';
import { singlePageList } from '#shared/paged-list';
import { GarageService } from '#backend/garage.service';
import type { PartBreakupItem } from '#backend/orders';

/** Chooses an active member of staff. */
@Component({
  imports: [IonButton, IonFooter, ListPickerComponent],
  template: `
    <app-list-picker
      key="user_id"
      label="display_name"
      [heading]="t('Select user')"
      [emptyText]="t('No users found')"
      [hasSearch]="false"
      [list]="users"
      [chosenId]="selectedUser()?.user_id"
      (choose)="selectedUser.set($event)"
    >
      <ion-footer>
        <div class="vm-foot">
          <ion-button expand="block" (click)="page.close(selectedUser())">{{ t('Select') }}</ion-button>
        </div>
      </ion-footer>
    </app-list-picker>
  `,
})
export default class SelectUserDialog {
  private readonly garages = inject(GarageService);
  readonly page = pageRef<{ selectedPart?: PartBreakupItem }, GarageUser>();
  readonly t = t;

  readonly users = singlePageList(async () => (await this.garages.getAllGarageUsers()).filter(({ is_active }) => is_active));
  readonly selectedUser = signal<GarageUser | undefined>(undefined);

  constructor() {
    void this.users.reload();
  }
}
