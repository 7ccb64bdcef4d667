import { Component, inject, signal, viewChild } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { LoaderService } from '#core/backend/loader';
import { NavigationService } from '#core/pages/navigation';
import { maySeePurchasePrices } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { t } from '#core/words/translation';
import { HeaderComponent } from '#shared/header.component';
import { ListEndComponent } from '#shared/list-end.component';
import { PagedList } from '#shared/paged-list';
import { SearchBarComponent } from '#shared/search-bar.component';
import type { PartRecord } from '#backend/catalogue';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { StockMaster } from '#backend/stock';
import { AmountComponent } from '#blocks/money/amount.component';
import { lostSaleForm } from '../dialogs';
import '../icons';

/** Shows whether a part is in stock and what it costs, so that the user can answer a customer at the counter. */
@Component({
  imports: [AmountComponent, HeaderComponent, IonButton, IonCard, IonContent, IonIcon, ListEndComponent, SearchBarComponent],
  styles: `
    ion-button + ion-button {
      margin-top: var(--vm-gap);
    }
  `,
  template: `
    <app-header [headerTitle]="t('Part inquiry')" />
    <ion-content>
      <app-search-bar [query]="query()" (queryChange)="search($event)" (focusin)="isSearching.set(!!query())" />
      @if (isSearching()) {
        @if (results.rows().length) {
          <ion-card>
            @for (part of results.rows(); track part.part_id) {
              <button class="vm-pick" (click)="choose(part)">
                <bdi>{{ part.part_display_name }}</bdi>
              </button>
            }
          </ion-card>
        }
        <app-list-end emptyIcon="cart" [list]="results" [emptyText]="t('Part not found')">
          <ion-button fill="outline" (click)="recordLostSale()" [disabled]="recordLostSale.busy()">{{ t('Record lost sales') }}</ion-button>
        </app-list-end>
      } @else if (chosen(); as chosen) {
        <ion-card>
          <div class="vm-entry vm-cols">
            <span class="vm-fact"
              ><small>{{ t('Part name') }}</small
              ><bdi>{{ chosen.part.part_display_name }}</bdi></span
            >
            @if (chosen.part.part_number; as number) {
              <span class="vm-fact"
                ><small>{{ t('Part no.') }}</small
                ><bdi>{{ number }}</bdi></span
              >
            }
            @if (canSeePrices) {
              <span class="vm-fact"
                ><small>{{ t('Purchase price') }}</small
                ><app-amount as="rate" [of]="chosen.part.purchase_price"
              /></span>
            }
            <span class="vm-fact"
              ><small>{{ t('Selling price') }}</small
              ><app-amount as="rate" [of]="chosen.part.mrp"
            /></span>
            @if (chosen.stock; as stock) {
              <span class="vm-fact"
                ><small>{{ t('Current stock') }}</small
                ><b dir="ltr">{{ stock.running_stock }}</b></span
              >
              <span class="vm-fact"
                ><small>{{ t('Rack ID') }}</small
                ><bdi>{{ stock.rack_id || '-' }}</bdi></span
              >
            }
          </div>
        </ion-card>
        @if (chosen.stock && hasBranches) {
          <ion-button fill="outline" expand="block" (click)="showBranches()">{{ t('View availability in other branches') }}</ion-button>
        }
        <ion-button expand="block" (click)="recordLostSale(chosen.part)" [disabled]="recordLostSale.busy()">{{
          t('Record lost sales')
        }}</ion-button>
      } @else {
        <div class="vm-state">
          <ion-icon name="search" />
          <b>{{ t('Which part does the customer ask for?') }}</b>
          {{ t('Type at least three letters of its name or number.') }}
        </div>
      }
    </ion-content>
  `,
})
export default class PartInquiryPage {
  private readonly inventory = inject(GarageInventoryService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly storage = inject(StorageService);
  private readonly garage = this.storage.garage;
  readonly t = t;
  readonly canSeePrices = maySeePurchasePrices(this.storage.get('GARAGE_USER_INFO'));
  readonly hasBranches = !!this.garage.group_id;

  private readonly bar = viewChild.required(SearchBarComponent);
  readonly query = signal('');
  readonly isSearching = signal(false);
  /** Shows only the first page of results, which is enough if the user knows the name of the part. */
  readonly results = new PagedList<PartRecord, string>(
    async (_page, part_name) => {
      const { part_response_list: rows } = await this.inventory.getGaragePartsV2(this.garage.garage_id, { part_name });
      return { rows, last: true };
    },
    { query: () => this.query() },
  );
  readonly chosen = signal<{ part: PartRecord; stock?: StockMaster } | undefined>(undefined);

  search(searchText: string): void {
    this.query.set(searchText);
    this.isSearching.set(!!searchText);
    if (searchText) void this.results.reload();
    else this.chosen.set(undefined);
  }

  choose = userAction(async (part: PartRecord) => {
    this.bar().settle();
    const [stock] = await this.loader.during(this.inventory.getGarageStockInfo(this.garage.garage_id, false, [part.part_id]));
    this.chosen.set({ part, stock });
    this.isSearching.set(false);
  });

  showBranches = userAction(() => this.navigation.push('ViewBranchStocksPage', { part_id: this.chosen()!.part.part_id }));

  recordLostSale = userAction(async (part?: PartRecord) => {
    const isStored = await this.dialogs.open(lostSaleForm, { part, search_string: this.query() });
    // the user may want to look at the stock next
    if (isStored && this.navigation.canAccess('InventoryPage')) await this.navigation.push('InventoryPage');
  });
}
