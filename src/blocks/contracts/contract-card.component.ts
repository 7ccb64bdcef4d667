import { Component, computed, inject, input } from '@angular/core';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { localTime, monthsBetween } from '#core/words/dates';
import { timeSpan } from '#core/words/elapsed';
import { NavigationService } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import type { CustomerAmcPackage } from '#backend/contracts';

/** The maintenance contract of a vehicle, with projected buttons below it. Keeps its height while the contract is loading. */
@Component({
  selector: 'app-contract-card',
  imports: [IonCard, IonCardContent, IonIcon],
  template: `
    <ion-card>
      <ion-card-content>
        <div class="vm-bar">
          <span class="vm-chip">{{ t('Maintenance contract') }}</span>
          @if (contract()) {
            <button class="vm-link vm-end" (click)="openLedger()">{{ t('Ledger') }}<ion-icon name="chevron-forward" /></button>
          }
        </div>
        <div class="vm-fact">
          <b>
            @if (contract(); as current) {
              <bdi>{{ current.amc_package_name }}</bdi> ({{ timeSpan(months(), 'month') }})
            }
            &nbsp;
          </b>
          <small>
            @if (contract(); as current) {
              {{ t('Valid from') }} {{ local(current.purchase_date) }} - {{ local(current.expiry_date) }}
            }
            &nbsp;
          </small>
        </div>
      </ion-card-content>
      <ng-content />
    </ion-card>
  `,
})
export class ContractCardComponent {
  private readonly navigation = inject(NavigationService);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly contract = input<CustomerAmcPackage | undefined>();
  readonly t = t;
  readonly timeSpan = timeSpan;

  readonly months = computed(() => {
    const { purchase_date, expiry_date, validity_in_months } = this.contract()!;
    return validity_in_months ?? monthsBetween(purchase_date, expiry_date, this.zone);
  });

  local(time: string): string {
    return localTime(time, this.zone);
  }

  openLedger = userAction(async () => {
    const { customer_id, vehicle_id: user_car_id, customer_package_id } = this.contract()!;
    await this.navigation.push('MaintenanceDetailsPage', { customer_id, user_car_id, contract_id: customer_package_id! });
  });
}
