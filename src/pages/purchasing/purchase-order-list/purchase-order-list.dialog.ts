import { Component, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { toLocalTimeInStandardFormat } from '#core/words/dates';
import { mediumDay } from '#core/words/day-forms';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { type PurchaseOrder, PurchaseOrderService } from '#backend/purchase-orders';
import { purchaseOrderDetail } from '../dialogs';
import '../icons';
import { PurchaseOrderLinesComponent } from '../order-lines.component';

/** Chooses an approved purchase order. Those received already aren't offered, because their parts would be added to the stock twice. */
@Component({
  imports: [HeaderComponent, IonButton, IonContent, IonFooter, IonIcon, ListEndComponent, PurchaseOrderLinesComponent],
  templateUrl: './purchase-order-list.dialog.html',
})
export default class PurchaseOrderListDialog {
  private readonly backend = inject(PurchaseOrderService);
  private readonly dialogs = inject(DialogService);
  private readonly util = inject(UtilService);
  private readonly garage = inject(StorageService).garage;
  /** With `atOnce`, a click on an order chooses it, and its lines are shown in another dialog. */
  readonly page = pageRef<{ atOnce?: boolean }, PurchaseOrder>();
  readonly t = t;

  readonly heading = this.page.params.atOnce ? text('Purchase order') : text('Select purchase order');
  readonly orders = singlePageList(() => this.backend.getAllOpenPurchaseOrders(this.garage.garage_id));
  readonly chosen = signal<PurchaseOrder | undefined>(undefined);
  readonly opened = signal<PurchaseOrder | undefined>(undefined);

  constructor() {
    void this.orders.reload();
  }

  dayOf({ date }: PurchaseOrder): string {
    const local = toLocalTimeInStandardFormat(date, this.garage.time_zone);
    return local ? mediumDay(local) : '';
  }

  choose(order: PurchaseOrder): void {
    if (this.page.params.atOnce) this.page.close(order);
    else this.chosen.set(order);
  }

  apply(): void {
    const order = this.chosen();
    if (order) this.page.close(order);
    else void this.util.presentToast('Please select purchase order to continue');
  }

  show = userAction(async (order: PurchaseOrder) => {
    if (this.page.params.atOnce) await this.dialogs.open(purchaseOrderDetail, { data: order });
    else this.opened.update((opened) => (opened === order ? undefined : order));
  });
}
