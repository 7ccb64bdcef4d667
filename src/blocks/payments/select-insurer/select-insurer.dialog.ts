import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ListPickerComponent } from '#shared/list-picker.component';
import { singlePageList } from '#shared/paged-list';
import { CustomerService } from '#backend/customer.service';
import type { InsuranceCompany } from '#backend/customers';
import { insurerEditor } from '../dialogs';

/** Chooses one of the garage's insurers, or adds one. */
@Component({
  imports: [IonButton, IonFooter, IonIcon, ListPickerComponent],
  template: `
    <app-list-picker
      #picker
      key="id"
      label="insurance_company_name"
      [heading]="t('Insurance provider')"
      [emptyText]="t('No insurance providers found')"
      [list]="insurers"
      [chosenId]="page.params.selectedId"
      (choose)="page.close($event)"
    >
      <ion-footer>
        <div class="vm-foot">
          <ion-button expand="block" fill="outline" (click)="add(picker.query())" [disabled]="add.busy()">
            <ion-icon slot="start" name="add" />{{ t('Add new') }}
          </ion-button>
        </div>
      </ion-footer>
    </app-list-picker>
  `,
})
export default class SelectInsurerDialog {
  private readonly customers = inject(CustomerService);
  private readonly dialogs = inject(DialogService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly page = pageRef<{ selectedId?: number }, InsuranceCompany>();
  readonly t = t;

  readonly insurers = singlePageList(() => this.customers.getInsuranceProviders(this.garageId));

  constructor() {
    void this.insurers.reload();
  }

  add = userAction(async (name?: string) => {
    const added = await this.dialogs.open(insurerEditor, { name });
    if (added) this.page.close(added);
  });
}
