import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { AnalyticsService } from '#core/pages/analytics';
import { userAction } from '#core/backend/busy';
import { garageNow } from '#core/words/dates';
import { mediumTime } from '#core/words/day-forms';
import { isHandheld } from '#core/screen/device';
import { DialogService } from '#core/pages/dialogs';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { newUuid } from '#core/backend/uuid';
import { HeaderComponent } from '#shared/header.component';
import { customerSignature } from '#pages/customers/dialogs';
import { NewOrderService } from '../new-order.service';
import '../icons';
import { OrderDocumentComponent } from '../order-document/order-document.component';
import { estimateOf, orderToStore } from './estimate';

/** Shows a new order as its customer will read it. The customer signs it here, and it is stored. */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonFooter, IonIcon, OrderDocumentComponent],
  templateUrl: './estimate-preview.page.html',
})
export default class EstimatePreviewPage {
  private readonly orders = inject(NewOrderService);
  private readonly storage = inject(StorageService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly analytics = inject(AnalyticsService);
  readonly t = t;

  private readonly garage = this.storage.garage;
  private readonly page = pageRef<PageParams['EstimatePreviewPage']>();
  private readonly params = this.page.params;
  readonly estimate = this.params.create_order_data && estimateOf(this.params as PageParams['EstimatePreviewPage'], this.garage);
  readonly today = mediumTime(garageNow(this.garage.time_zone));
  /** The order's idempotency key. If a response is lost, the order may be stored, so the backend must recognize the next attempt. */
  private readonly uuid = this.params.create_order_data?.uuid ?? newUuid();

  /** Customers sign on a phone or tablet that they can be handed, not on a desktop computer. */
  readonly canSign = isHandheld() && !this.estimate?.isSale;
  readonly signature = signal<string | undefined>(undefined);
  private hasAskedForSignature = false;

  sign = userAction(async () => {
    await this.askSignature(false);
    this.hasAskedForSignature = true;
  });

  /** Returns whether the customer has decided, with a signature or explicitly without one. */
  private async askSignature(isLastStep: boolean): Promise<boolean> {
    this.analytics.trackEvent('Click', 'onSignatureClick');
    const answer = await this.dialogs.open(customerSignature, { isLastStep });
    if (answer?.link) this.signature.set(answer.link);
    return !!answer;
  }

  create = userAction(async () => {
    const estimate = this.estimate!;
    this.analytics.trackEvent('Click', 'createRepairOrderClick');
    if (this.canSign && !this.hasAskedForSignature) {
      if (!(await this.askSignature(true))) return;
      this.hasAskedForSignature = true;
    }
    const order = { ...orderToStore(estimate, this.signature()), uuid: this.uuid };
    const stored = await this.orders.store(order, estimate.is_notify);
    if (!stored?.order_id) return this.util.presentToast('Something went wrong');
    // so that the page doesn't offer the order again when the user goes back in the browser
    this.page.keep({ create_order_data: undefined });
    await this.navigation.setRoot('RepairOrder', { status: estimate.status });
    await this.util.presentToast('Order created successfully', 'done');
  });
}
