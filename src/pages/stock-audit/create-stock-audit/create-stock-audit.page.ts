import { Component, inject, signal } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonCardContent } from '@ionic/angular/ion-card-content';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonItem } from '@ionic/angular/ion-item';
import { IonRadio } from '@ionic/angular/ion-radio';
import { IonRadioGroup } from '@ionic/angular/ion-radio-group';
import { LoaderService } from '#core/backend/loader';
import { NavigationService } from '#core/pages/navigation';
import { storeAndOpen } from '#core/pages/store-and-open';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { StockAuditService } from '#backend/audits';
import { GarageService } from '#backend/garage.service';
import type { OrderStatus } from '#backend/value-types';

const CLOSE_ORDERS = text('Before a stock audit, please bill or close these orders:');

/** Starts an audit of the whole stock, for which no orders may be open, or of a part of it. */
@Component({
  imports: [FormsModule, HeaderComponent, IonButton, IonCard, IonCardContent, IonContent, IonFooter, IonItem, IonRadio, IonRadioGroup],
  template: `
    <app-header [headerTitle]="t('Create stock audit')" />
    <ion-content>
      <ion-card>
        <ion-card-content>
          {{ t('Count each part on the shelves and enter how many there are. At the end, the stock is set to your count.') }}
        </ion-card-content>
        <ion-radio-group [attr.aria-label]="t('Stock audit')" [(ngModel)]="kind">
          <ion-item>
            <ion-radio labelPlacement="end" justify="start" value="COMPLETED">
              {{ t('Full audit') }}
              <p>{{ t('Every part has to be counted. No order may be open.') }}</p>
            </ion-radio>
          </ion-item>
          <ion-item>
            <ion-radio labelPlacement="end" justify="start" value="PARTIAL">
              {{ t('Partial audit') }}
              <p>{{ t('Only the stock of counted parts changes. You can start it at any time.') }}</p>
            </ion-radio>
          </ion-item>
        </ion-radio-group>
      </ion-card>
    </ion-content>
    <ion-footer>
      <div class="vm-foot">
        <ion-button expand="block" (click)="start()" [disabled]="start.busy()">{{ t('Start') }}</ion-button>
      </div>
    </ion-footer>
  `,
})
export default class CreateStockAuditPage {
  private readonly backend = inject(StockAuditService);
  private readonly orders = inject(GarageService);
  private readonly navigation = inject(NavigationService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly garageId = inject(StorageService).garage.garage_id;
  readonly t = t;

  readonly kind = signal<'COMPLETED' | 'PARTIAL'>('COMPLETED');

  start = storeAndOpen('EditStockAuditPage', async () => {
    const isPartial = this.kind() === 'PARTIAL';
    if (isPartial) {
      if (!(await this.util.confirm('Confirmation', 'Are you sure you want to start the stock audit?', 'Confirm'))) return;
    } else if (await this.warnOfOpenOrders()) return;
    const data = await this.backend.postStockAuditReports(this.garageId, isPartial);
    return () => this.navigation.push('EditStockAuditPage', { data, pageMode: 'Edit' });
  });

  /** Tells the user if there are open orders, because their parts are only subtracted from the recorded stock with the invoice. */
  private async warnOfOpenOrders(): Promise<boolean> {
    const counts = await this.loader.during(this.orders.getOrderCount(this.garageId));
    const count = (status: OrderStatus) => counts.findLast(({ order_status }) => order_status === status)?.count ?? 0;
    const [open, underWay, ready] = [count('CREATED'), count('IN_PROGRESS'), count('VEHICLE_READY')];
    if (!(open + underWay + ready)) return false;
    const lines = [
      t(CLOSE_ORDERS),
      `${t('Open orders:')} ${open},`,
      `${t('Work in progress')} ${underWay},`,
      `${t('Ready orders')} ${ready}`,
    ];
    await this.util.alert('In process orders warning', lines.join('\n'), 'OK');
    return true;
  }
}
