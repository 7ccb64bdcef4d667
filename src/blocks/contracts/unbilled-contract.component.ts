import { Component, inject, input } from '@angular/core';
import { userAction } from '#core/backend/busy';
import { NavigationService } from '#core/pages/navigation';
import { t } from '#core/words/translation';
import type { CustomerAmcPackage } from '#backend/contracts';

/** Shows that a contract isn't billed yet, with a link to finish its sale. */
@Component({
  selector: 'app-unbilled-contract',
  template: `
    <div class="vm-bar">
      <span class="vm-status" style="--c: var(--vm-danger)">{{ t('Not billed yet') }}</span>
      <button class="vm-link vm-end" (click)="finish()" [disabled]="finish.busy()">{{ t('Finish contract') }}</button>
    </div>
  `,
})
export class UnbilledContractComponent {
  private readonly navigation = inject(NavigationService);
  readonly contract = input.required<CustomerAmcPackage>();
  readonly t = t;

  finish = userAction(() => {
    const unbilled = this.contract();
    const { customer_id, vehicle_id: user_car_id } = unbilled;
    return this.navigation.push('CreateContractPage', { customer_id, user_car_id, unbilled });
  });
}
