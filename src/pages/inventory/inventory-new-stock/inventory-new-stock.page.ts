import { Component, computed, inject, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSegment } from '@ionic/angular/ion-segment';
import { IonSegmentButton } from '@ionic/angular/ion-segment-button';
import { FormsModule } from '@angular/forms';
import { userAction } from '#core/backend/busy';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { EDIT_INVENTORY, GARAGE_OWNER, mayOpen } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { singlePageList } from '#shared/paged-list';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import { nameOf } from '#rules/catalogue/part-form';
import { workStatus } from '#rules/stock/movements';
import { MovementCardsComponent } from '../movement-cards.component';
import { StockFactsComponent } from '../stock-facts.component';
import { StockLists } from '../stock-lists';
import '../icons';

/** Shows a part in stock with all its movements. */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    ListEndComponent,
    MovementCardsComponent,
    StockFactsComponent,
    IonButton,
    IonContent,
    IonIcon,
    IonSegment,
    IonSegmentButton,
  ],
  template: `
    <app-header [headerTitle]="nameOf(entry().part)">
      @if (!page.params.from_stock_audit) {
        <ion-button [attr.aria-label]="t('Edit stock')" [title]="t('Edit stock')" (click)="edit()" [disabled]="edit.busy()">
          <ion-icon slot="icon-only" name="edit" />
        </ion-button>
        @if (hasBranches) {
          <ion-button [attr.aria-label]="t('Stock available')" [title]="t('Stock available')" (click)="showBranches()">
            <ion-icon slot="icon-only" name="eye" />
          </ion-button>
        }
      }
    </app-header>
    <ion-content>
      <app-stock-facts [part]="entry().part" [stock]="entry()" [vendor]="lists.vendorOf(entry())?.vendor_name" [taxes]="lists.taxes()" />
      <h2 class="vm-group">{{ t('Stock-in/stock-out data') }}</h2>
      <ion-segment [(ngModel)]="tab">
        <ion-segment-button value="workInProgress">{{ t('Work in progress') }}</ion-segment-button>
        <ion-segment-button value="history">{{ t('History') }}</ion-segment-button>
      </ion-segment>
      <app-movement-cards [movements]="shown()" />
      @if (movements.loading() || movements.failed()) {
        <app-list-end emptyText="" [list]="movements" />
      }
    </ion-content>
  `,
})
export default class InventoryNewStockPage {
  private readonly inventory = inject(GarageInventoryService);
  private readonly navigation = inject(NavigationService);
  private readonly util = inject(UtilService);
  private readonly storage = inject(StorageService);
  private readonly garage = this.storage.garage;
  readonly page = pageRef<PageParams['InventoryNewStockPage']>();
  readonly nameOf = nameOf;
  readonly t = t;
  readonly hasBranches = !!this.garage.group_id;

  private readonly initialEntry = this.page.params.stock_data!;
  private readonly stored = singlePageList(() =>
    this.inventory.getGarageStockInfo(this.garage.garage_id, false, [this.initialEntry.part_id]),
  );
  readonly entry = computed(() => this.stored.rows()[0] ?? this.initialEntry);
  readonly lists = new StockLists();

  readonly movements = singlePageList(() => this.inventory.getPartStockHistory(this.entry().part_id));
  readonly tab = signal<'workInProgress' | 'history'>('workInProgress');
  readonly shown = computed(() => this.movements.rows().filter((movement) => !!workStatus(movement) === (this.tab() === 'workInProgress')));

  ionViewWillEnter(): void {
    this.lists.refresh();
    void this.movements.reload({ keepRows: true });
    void this.stored.reload({ keepRows: true });
  }

  edit = userAction(async () => {
    if (!mayOpen(this.storage.get('GARAGE_USER_INFO'), [GARAGE_OWNER, EDIT_INVENTORY]))
      return this.util.presentToast('Please contact garage owner');
    await this.navigation.push('InventoryEditStockPage', { mode: 'EDIT', stock_data: this.entry() });
  });

  showBranches = userAction(() => this.navigation.push('ViewBranchStocksNewPage', { part_id: this.entry().part_id }));
}
