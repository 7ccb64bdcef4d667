import { Component, inject } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { localTime } from '#core/words/dates';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import type { Columns } from '#shared/columns';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { SearchBarComponent } from '#shared/search-bar.component';
import { CellDirective, RowEndDirective, RowFoldDirective, TableComponent } from '#shared/table.component';
import type { Order } from '#backend/orders';
import { vehicleText } from '#rules/vehicles/vehicle-text';
import '../icons';
import { ApprovalLinesComponent } from '../parts-desk/approval-lines.component';
import { ChosenDaysComponent } from '../parts-desk/chosen-days.component';
import { PartsDesk } from '../parts-desk/parts-desk';

/** Lists open orders with their parts. Users check here which parts are in stock, order missing ones and issue them to the workshop. */
@Component({
  imports: [
    ApprovalLinesComponent,
    CellDirective,
    ChosenDaysComponent,
    HeaderComponent,
    ListEndComponent,
    RowEndDirective,
    RowFoldDirective,
    SearchBarComponent,
    TableComponent,
    IonButton,
    IonContent,
    IonIcon,
  ],
  providers: [PartsDesk],
  templateUrl: './part-approval-new.page.html',
})
export default class PartApprovalNewPage {
  readonly desk = inject(PartsDesk);
  private readonly zone = inject(StorageService).get('GARAGE_INFO')?.time_zone;
  readonly t = t;

  readonly columns = {
    number: { label: text('Order no.'), value: ({ external_order_id }) => external_order_id },
    vehicle: {
      label: text('Vehicle info'),
      value: ({ user_vehicle_info_response: vehicle }) => vehicle && vehicleText(vehicle),
    },
    date: { label: text('Date'), value: ({ order_fulfilment_date }) => localTime(order_fulfilment_date, this.zone) },
  } satisfies Columns<Order>;
  readonly statusColour = (order: Order) => (this.desk.isIssued(order) ? 'var(--vm-green)' : 'var(--vm-red)');

  constructor() {
    askWhileUnsaved(() => this.desk.hasChanges());
  }

  ionViewWillEnter(): void {
    void this.desk.refresh();
  }
}
