import { Component, computed, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { userAction } from '#core/backend/busy';
import { NavigationService, pageRef } from '#core/pages/navigation';
import { ignoreSecondTap } from '#core/screen/second-tap';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import type { PurchaseOrder } from '#backend/purchase-orders';
import type { Decision } from '#rules/purchasing/decision';
import '../icons';
import { PurchaseOrderLinesComponent } from '../order-lines.component';
import { PurchaseOrdersService } from '../purchase-orders.service';
import { PurchaseStatusComponent } from '../purchase-status.component';
import type { RejectionReasons } from '../rejection-reasons';

/** Shows a purchase order. Approvers can approve or reject it. */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    PurchaseOrderLinesComponent,
    PurchaseStatusComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonItem,
    IonTextarea,
    IonToggle,
  ],
  templateUrl: './show-purchase-order.dialog.html',
})
export default class ShowPurchaseOrderDialog {
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  readonly page = pageRef<{ purchaseOrder: PurchaseOrder; reasons: RejectionReasons }, Decision>();
  readonly order = this.page.params.purchaseOrder!;
  readonly isCreated = this.order.status === 'CREATED';
  readonly mayDecide = this.isCreated && inject(PurchaseOrdersService).mayDecide;
  readonly t = t;

  private readonly reasons = this.page.params.reasons!;
  readonly is_notification_required = signal(false);
  readonly isRejecting = signal(false);
  readonly hasComment = computed(() => this.isRejecting() || !!this.order.approval_comment);
  readonly comment = computed(() => this.reasons.of(this.order) ?? this.order.approval_comment);

  write(comment: string): void {
    this.reasons.set(this.order, comment);
  }

  edit = userAction(async () => {
    this.page.close();
    await this.navigation.push('EditPurchaseOrderPage', { purchaseOrder: this.order });
  });

  decide(status: Decision['status']): void {
    // a hidden reason belongs to a rejection that the user has cancelled
    const comment = this.hasComment() ? this.comment() : undefined;
    this.page.close({ status, comment, is_notification_required: this.is_notification_required() });
  }
  reject = userAction(async () => {
    if (!this.isRejecting()) {
      ignoreSecondTap();
      this.isRejecting.set(true);
    } else if (await this.util.confirm('Confirm', 'Are you sure you want to reject the purchase order?', 'OK', 'Cancel', true))
      this.decide('REJECTED');
  });
}
