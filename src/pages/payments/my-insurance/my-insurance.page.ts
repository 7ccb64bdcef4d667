import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { trackChanges } from '#core/backend/http';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { ListPageComponent } from '#shared/list-page.component';
import { singlePageList } from '#shared/paged-list';
import { CustomerService } from '#backend/customer.service';
import type { InsuranceCompany, InsurerTotals } from '#backend/customers';
import { insurerEditor } from '#blocks/payments/dialogs';
import { InsurerInfoCardComponent } from '../insurer-info-card.component';

/** The insurers that the garage bills. */
@Component({
  imports: [InsurerInfoCardComponent, IonButton, IonIcon, ListPageComponent],
  template: `
    <app-list-page
      emptyIcon="cart"
      [heading]="t('Insurance partners')"
      [list]="insurers"
      [emptyText]="t('No insurance partners yet. Add the first one.')"
    >
      <ion-button bar fill="outline" (click)="add()" [disabled]="add.busy()"><ion-icon slot="start" name="add" />{{ t('Add') }}</ion-button>
      <div class="vm-cards">
        @for (insurer of insurers.rows(); track insurer.id) {
          <app-insurer-info-card [insurer]="insurer" [totals]="totals().get(insurer.id!)" (open)="open(insurer)" />
        }
      </div>
    </app-list-page>
  `,
})
export default class MyInsurancePage {
  private readonly customers = inject(CustomerService);
  private readonly dialogs = inject(DialogService);
  private readonly navigation = inject(NavigationService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  private readonly hasChanges = trackChanges('customer/insurance', 'oms/payment', 'oms/invoice', 'oms/order');
  readonly t = t;

  readonly insurers = singlePageList(() => this.customers.getInsuranceProviders(this.garageId));
  readonly totals = signal<ReadonlyMap<number, InsurerTotals>>(new Map());

  constructor() {
    void this.load();
  }

  /** The user may have edited or billed an insurer in the meantime. */
  ionViewWillEnter(): void {
    if (this.hasChanges()) void this.load();
  }

  private readonly load = userAction(() => Promise.all([this.insurers.reload({ keepRows: true }), this.loadTotals()]));
  private async loadTotals(): Promise<void> {
    const totals = await this.customers.getInsuranceTotalAmount(this.garageId);
    this.totals.set(new Map(totals.map((total) => [total.insuranceCompanyId, total])));
  }

  add = userAction(async () => {
    if (await this.dialogs.open(insurerEditor, {})) await this.insurers.reload({ keepRows: true });
  });
  open = userAction((insuranceData: InsuranceCompany) => this.navigation.push('InsuranceHistoryPage', { insuranceData }));
}
