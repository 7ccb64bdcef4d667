import { Component, computed, inject, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonCard } from '@ionic/angular/ion-card';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { LoaderService } from '#core/backend/loader';
import { NavigationService, pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { mayOpen, maySeePurchasePrices, STOCK_KEEPERS } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { HeaderComponent } from '#shared/header.component';
import { NumberFieldDirective } from '#blocks/money/number-field.directive';
import { ScanService } from '#shared/scan-code/scan.service';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import { nameOf } from '#rules/catalogue/part-form';
import { workStatus } from '#rules/stock/movements';
import { priceText, sellingPriceText, sellsBelowCost } from '#rules/stock/stock-form';
import { MovementCardsComponent } from '../movement-cards.component';
import { StockFactsComponent } from '../stock-facts.component';
import { StockFieldsComponent } from '../stock-fields.component';
import { StockFormModel } from '../stock-form-model';
import { partSelection } from '../dialogs';
import '../icons';

/** The stock of a part in the older inventory, with form, prices and movements on one page. */
@Component({
  imports: [
    FormsModule,
    HeaderComponent,
    MovementCardsComponent,
    NumberFieldDirective,
    StockFactsComponent,
    StockFieldsComponent,
    IonButton,
    IonCard,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
  ],
  templateUrl: './inventory-add-stock.page.html',
})
export default class InventoryAddStockPage {
  private readonly inventory = inject(GarageInventoryService);
  private readonly navigation = inject(NavigationService);
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly user = inject(StorageService).get('GARAGE_USER_INFO');
  private readonly fields = viewChild(StockFieldsComponent);
  readonly scanner = inject(ScanService);
  readonly page = pageRef<PageParams['InventoryAddStockPage']>();
  readonly nameOf = nameOf;
  readonly t = t;

  readonly model = new StockFormModel(this.page);
  readonly mayEdit = mayOpen(this.user, STOCK_KEEPERS);
  /** The name of the part, for users who can't edit the stock and therefore see no form. */
  readonly readOnlyName = computed(() => (this.mayEdit || !this.model.part() ? undefined : nameOf(this.model.part()!)));
  readonly canSeePrices = maySeePurchasePrices(this.user);
  readonly hasBranches = !!this.model.garage.group_id;

  /** The purchase tax that is included in the price, in percent. */
  readonly tax = computed(() => this.model.taxOf(this.model.part()?.purchase_tax_category_id));
  readonly price = computed(() => priceText(this.model.form(), this.model.part(), this.tax()));
  readonly sellingPrice = computed(() => sellingPriceText(this.model.form(), this.model.part()));

  readonly movements = computed(() =>
    [
      { title: text('Work in progress'), rows: this.model.movements().filter(workStatus) },
      { title: text('History'), rows: this.model.movements().filter((movement) => !workStatus(movement)) },
    ].filter(({ rows }) => rows.length),
  );

  ionViewWillEnter(): void {
    this.model.refresh();
  }

  choosePart = userAction(async () => {
    const part = await this.dialogs.open(partSelection, {});
    if (part) this.model.choosePart(part);
  });

  scan = userAction(async () => {
    const code = await this.scanner.scan({ empty: text('Invalid barcode') });
    this.model.choosePart(undefined);
    if (!code) return;
    const { garage_id } = this.model.garage;
    const { part_response_list } = await this.loader.during(this.inventory.getGaragePartsV2(garage_id, { part_name: code }));
    const [part] = part_response_list;
    if (!part) return this.util.presentToast('Part not found');
    const stock = await this.loader.during(this.inventory.getGarageStockInfo(garage_id, false, [part.part_id]));
    if (stock.length) return this.util.presentToast('Inventory already present for this part');
    this.model.choosePart(part);
    await this.util.presentToast('Part selected', 'done');
  });

  enterPrice(typed: string): void {
    this.model.set({ purchase_price: { typed, tax: this.tax() } });
  }

  showBranches = userAction(() =>
    this.navigation.push('ViewBranchStocksPage', { part_id: this.model.part()!.part_id, inventory: 'InventoryPage' }),
  );

  save = userAction(async () => {
    const error = this.model.error();
    if (error) return this.fields()?.show(error);
    if (sellsBelowCost(this.model.form(), this.model.part(), this.tax()) && !(await this.confirmPrice())) return;
    if (!(await this.model.save())) return;
    if (!this.model.entry()) void this.util.presentToast('Stock added successfully', 'done');
    const { goesBack, from_stock_audit } = this.page.params;
    if (goesBack || from_stock_audit) this.page.close();
    else await this.navigation.backTo('InventoryPage');
  });

  private confirmPrice(): Promise<boolean> {
    return this.util.confirm('Are you sure you want to continue?', 'Your selling price is less than purchase price', 'OK');
  }
}
