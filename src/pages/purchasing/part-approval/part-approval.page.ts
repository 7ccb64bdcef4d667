import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { askBeforeLeaving } from '../../../app/core/ask-before-leaving';
import { localTime } from '../../../app/core/dates';
import { StorageService } from '../../../app/core/session';
import { t } from '../../../app/core/translation';
import { UtilService } from '../../../app/core/util';
import { HeaderComponent } from '../../../app/shared/header.component';
import { ListEndComponent } from '../../../app/shared/list-end.component';
import { SearchBarComponent } from '../../../app/shared/search-bar.component';
import type { Order } from '../../../backend/orders';
import { vehicleText } from '../../../domain/vehicles/vehicle-text';
import '../icons';
import { ApprovalLinesComponent } from './approval-lines.component';
import { OlderPartsDesk, PartsDesk } from './parts-desk';

/** The parts desk as the older inventory opens it. */
@Component({
  imports: [ApprovalLinesComponent, HeaderComponent, ListEndComponent, SearchBarComponent, IonButton, IonContent, IonIcon],
  providers: [{ provide: PartsDesk, useClass: OlderPartsDesk }],
  templateUrl: './part-approval.page.html',
})
export default class PartApprovalPage {
  readonly desk = inject(PartsDesk);
  private readonly util = inject(UtilService);
  private readonly garage = inject(StorageService).get('GARAGE_INFO');
  readonly vehicleText = vehicleText;
  readonly t = t;

  constructor() {
    askBeforeLeaving(async () => !this.desk.isTouched() || this.util.confirmLoss());
  }

  ionViewWillEnter(): void {
    void this.desk.refresh();
  }

  /** Orders from before the garage had a parts desk have their parts already. */
  isListed({ created_at }: Order): boolean {
    return created_at > (this.garage?.part_issuance_enabled_date ?? '');
  }
  dateOf({ order_fulfilment_date }: Order): string {
    return localTime(order_fulfilment_date, this.garage?.time_zone);
  }

  open(order: Order): void {
    this.desk.toggle(order);
    void this.desk.openOrder(order);
  }
}
