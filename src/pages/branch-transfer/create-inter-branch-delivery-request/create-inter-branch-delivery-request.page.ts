import { Component, computed, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import '../icons';
import { STAGES } from '../stages';
import { TransferStatusComponent } from '../transfer-status.component';
import { TransfersService } from '../transfers.service';
import { RequestedDelivery } from './requested-delivery';
import { DeliveryLineComponent } from './delivery-line.component';
import { NewDelivery } from './new-delivery';
import { OwnStock } from './own-stock';

/** A delivery from this branch to another one, either requested by that branch or created here. */
@Component({
  imports: [DeliveryLineComponent, HeaderComponent, TransferStatusComponent, IonButton, IonCard, IonContent, IonFooter, IonIcon],
  providers: [RequestedDelivery, NewDelivery, OwnStock],
  templateUrl: './create-inter-branch-delivery-request.page.html',
  styles: `
    .branch {
      display: flex;
      align-items: center;
      gap: 8px;
      padding-inline-end: var(--vm-pad);
    }
    .branch > ion-button {
      flex: none;
      border: 0;
    }
    .vm-check {
      margin-inline-end: 12px;
    }
    .vm-tag {
      margin-inline-end: var(--vm-pad);
    }
  `,
})
export default class DeliveryPage {
  readonly transfers = inject(TransfersService);
  private readonly page = pageRef<PageParams['CreateInterBranchDeliveryRequestPage']>();
  readonly t = t;
  readonly stages = STAGES;

  readonly stock = inject(OwnStock).quantities;
  readonly requestedDelivery = this.page.params.stockoutRequestData && inject(RequestedDelivery);
  readonly newDelivery = this.requestedDelivery ? undefined : inject(NewDelivery);
  readonly mayEdit = this.transfers.mayChange;

  /** "\u2066" keeps the "#" before the number in Arabic. */
  readonly subtitle = computed(() => {
    const record = this.requestedDelivery?.record();
    return record && `\u2066# ${record.id}\u2069 ${record.to_garage.garage_name}`;
  });
  readonly heading = computed(() => {
    if (!this.requestedDelivery) return text('Create inter-branch delivery request');
    return this.requestedDelivery.mayReserve() ? text('Update inter-branch delivery request') : text('View inter-branch delivery request');
  });
}
