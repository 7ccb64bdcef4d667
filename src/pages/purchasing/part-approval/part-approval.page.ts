import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { localTime } from '#core/words/dates';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { SearchBarComponent } from '#shared/search-bar.component';
import type { Order } from '#backend/orders';
import { vehicleText } from '#rules/vehicles/vehicle-text';
import '../icons';
import { ApprovalLinesComponent } from '../parts-desk/approval-lines.component';
import { ChosenDaysComponent } from '../parts-desk/chosen-days.component';
import { OlderPartsDesk, PartsDesk } from '../parts-desk/parts-desk';

/** The older inventory's version of PartApprovalNewPage. */
@Component({
  imports: [
    ApprovalLinesComponent,
    ChosenDaysComponent,
    HeaderComponent,
    ListEndComponent,
    SearchBarComponent,
    IonButton,
    IonContent,
    IonIcon,
  ],
  providers: [{ provide: PartsDesk, useClass: OlderPartsDesk }],
  templateUrl: './part-approval.page.html',
})
export default class PartApprovalPage {
  readonly desk = inject(PartsDesk);
  private readonly garage = inject(StorageService).get('GARAGE_INFO');
  readonly vehicleText = vehicleText;
  readonly t = t;

  constructor() {
    askWhileUnsaved(() => this.desk.hasChanges());
  }

  ionViewWillEnter(): void {
    void this.desk.refresh();
  }

  dateOf({ order_fulfilment_date }: Order): string {
    return localTime(order_fulfilment_date, this.garage?.time_zone);
  }

  open(order: Order): void {
    this.desk.toggle(order);
    void this.desk.openOrder(order);
  }
}
