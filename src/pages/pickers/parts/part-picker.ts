import { computed, inject, Injectable, linkedSignal, signal } from '@angular/core';
import { AnalyticsService } from '#core/pages/analytics';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { DialogService } from '#core/pages/dialogs';
import { pageRef } from '#core/pages/navigation';
import { CATALOGUE_CREATORS, mayOpen, maySeePurchasePrices } from '#core/session/roles';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { reloadingList, type ListPage } from '#shared/paged-list';
import { ScanService } from '#shared/scan-code/scan.service';
import type { PartRecord } from '#backend/catalogue';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import { GaragePropertyService } from '#backend/garage-property.service';
import { toNumber } from '#rules/money/rounding';
import { isInIssuance } from '#rules/orders/allowed';
import { atAgreedPrice, type PartLineItem } from '#rules/orders/cart';
import { STAYS_BILLED } from '#rules/orders/row-error';
import { partForm } from '#pages/catalogue/dialogs';
import { isSingleChoice, type PickerResult, PickerCart, type PickerParams } from '../picker-cart';

interface Params extends PickerParams<PartLineItem> {
  /** Asks the user before a part that isn't in stock is selected. */
  stockWarning?: boolean;
  /** Each row has a field for its quantity. */
  showQty?: boolean;
  /** False: hides the list of frequently used parts. */
  part_recommendation?: boolean;
  /** The vendor whose agreed prices are shown first. */
  vendor_id?: number | null;
  /** For an order's inspection, which may also contain parts without a price. */
  isCreateInspection?: boolean;
  /** True: the user can't create parts. */
  isAddParts?: boolean;
  /** Opened for an order. If the garage has a parts desk, users can't create parts then. */
  screen?: 'REPAIR_ORDER';
}

/** Where the listed parts come from. */
export type Source = 'CATALOGUE' | 'RECOMMENDED' | 'AGREEMENT' | 'OTHERS';

interface ListQuery {
  source: Source;
  filter: { part_name: string; category_name: string | undefined };
}

const CONTINUE = text('Do you still want to select this part and continue?');

/** The parts to choose from and the selected ones, for the dialogs that show them. */
@Injectable()
export class PartPicker {
  private readonly inventory = inject(GarageInventoryService);
  private readonly storage = inject(StorageService);
  private readonly util = inject(UtilService);
  private readonly dialogs = inject(DialogService);
  private readonly scanner = inject(ScanService);
  readonly page = pageRef<Params, PickerResult<PartLineItem>>();
  private readonly params = this.page.params;

  private readonly garage = this.storage.garage;
  readonly isSingleChoice = isSingleChoice(this.params);
  readonly showPurchasePrice = signal(false);
  /** Whether the vendor has agreed prices. Then the list has two tabs. */
  readonly hasAgreement = signal(false);
  private readonly canSeePrices = maySeePurchasePrices(this.storage.get('GARAGE_USER_INFO'));
  readonly hasPurchasePrice = computed(() => this.canSeePrices && (this.showPurchasePrice() || this.hasAgreement()));
  readonly canCreate = !this.params.isAddParts && mayOpen(this.storage.get('GARAGE_USER_INFO'), CATALOGUE_CREATORS);
  readonly takesOnlyListed = this.params.screen === 'REPAIR_ORDER' && !!this.garage.part_issuance_enabled;

  readonly cart = new PickerCart(this.params);
  readonly query = signal('');
  readonly category = signal<string | undefined>(undefined);
  readonly source = signal<Source>(this.params.vendor_id ? 'AGREEMENT' : 'CATALOGUE');
  readonly list = reloadingList(
    () => ({ source: this.source(), filter: { part_name: this.query(), category_name: this.category() } }),
    async (page, listQuery) => {
      const result = await this.request(page, listQuery);
      this.cart.updateFrom(result.rows);
      return result;
    },
  );
  /**
   * While a new list is being loaded, the previous rows stay in the page, but hidden, because it is faster to update them than to create
   * new ones.
   */
  readonly rows = linkedSignal<PartLineItem[], PartLineItem[]>({
    source: this.list.rows,
    computation: (rows, previous) => (rows.length || !previous ? rows : previous.value),
  });

  constructor() {
    inject(AnalyticsService).trackView('SelectParts');
    askWhileUnsaved(() => this.cart.isChanged);
    inject(GaragePropertyService)
      .getGarageProperties()
      .then(
        ({ show_purchase_price }) => this.showPurchasePrice.set(!!show_purchase_price),
        () => undefined,
      );
  }

  private async request(page_number: number, { source, filter }: ListQuery): Promise<ListPage<PartLineItem>> {
    const { user_car, customerId: customer_id, vendor_id } = this.params;
    const { garage_id, inventory_enabled: include_stock } = this.garage;

    if (source === 'AGREEMENT') {
      const { content, last } = await this.inventory.getVendorPricingV2(garage_id, vendor_id!, page_number, filter);
      if (content.length) this.hasAgreement.set(true);
      else if (!this.hasAgreement()) this.source.set('CATALOGUE');
      const rows = content.map(({ part_response, purchase_price, stock_master_response }) => ({
        ...this.toRow({ ...part_response, purchase_price, stock_master: stock_master_response }),
        vendor_specific: true,
      }));
      return { rows: rows.sort((a, b) => a.part.part_id - b.part.part_id), last };
    }
    const query = { ...filter, page_number, include_stock, customer_id, model_id: user_car?.model_id, brand_id: user_car?.maker_id };
    const { part_response_list, last } = await {
      CATALOGUE: () => this.inventory.getGaragePartsV2(garage_id, query),
      RECOMMENDED: () => this.inventory.getGaragePartsRecommendV2(garage_id, query),
      OTHERS: () => this.inventory.getOtherPartsForVendor(garage_id, { ...filter, page_number, vendor_id: vendor_id! }),
    }[source]();
    return { rows: part_response_list.map((part) => this.toRow(part)), last };
  }

  private toRow({ stock_master: stock_info, ...master }: PartRecord): PartLineItem {
    const part = atAgreedPrice(master);
    return { ...this.cart.newRow(part), offered: part.mrp, part, stock_info };
  }

  stockOf({ stock_info }: PartLineItem): number | undefined {
    return this.garage.inventory_enabled ? stock_info?.running_stock : undefined;
  }

  /** A part that the parts desk is processing for this order can't be changed, nor can a part with returned pieces. */
  isLocked(chosen: PartLineItem | undefined): boolean {
    return !!chosen && (!!chosen.billed || isInIssuance(chosen, this.garage));
  }

  toggle = userAction(async (row: PartLineItem) => {
    const { part_id } = row.part;
    if (this.cart.byId().get(part_id)?.billed) return void this.util.presentToast(STAYS_BILLED);
    if (this.cart.byId().has(part_id)) return this.cart.remove(part_id);
    const isOut = this.params.stockWarning && (this.stockOf(row) ?? 1) < 1;
    if (!isOut || (await this.util.confirm('Part is out of stock', CONTINUE, 'Yes'))) this.add(row);
  });

  setQuantity({ part: { part_id } }: PartLineItem, quantity: number): void {
    this.cart.change(part_id, { quantity });
  }
  /** If the quantity exceeds the stock, the user has to confirm it. Otherwise the previous quantity is restored. */
  confirmQuantity = userAction(async (row: PartLineItem, previous: number) => {
    const chosen = this.cart.byId().get(row.part.part_id)!;
    if (toNumber(chosen.quantity) <= (this.stockOf(chosen) ?? Infinity)) return;
    this.isChoosing = false;
    const isConfirmed = await this.util.confirm('Required stock quantity exceeds the available stock', CONTINUE, 'Yes');
    if (!isConfirmed) this.setQuantity(row, previous);
    else if (this.isChoosing) this.close();
  });
  /** The user has pressed "Choose" while the quantity still had to be confirmed. */
  private isChoosing = false;

  scanBarcode = userAction(async () => {
    const part_name = await this.scanner.scan();
    if (!part_name) return;
    const { part_response_list } = await this.inventory.getGaragePartsV2(this.garage.garage_id, {
      part_name,
      customer_id: this.params.customerId,
    });
    const [part] = part_response_list;
    const chosen = part && this.cart.byId().get(part.part_id);
    if (!part) void this.util.presentToast('Part not found');
    else if (!chosen) this.add(this.toRow(part));
    else if (!this.isLocked(chosen)) this.cart.change(part.part_id, { quantity: toNumber(chosen.quantity) + 1 });
  });

  /** Creates a part that the catalogue lacks, and selects it. */
  create = userAction(async () => {
    const part = await this.dialogs.open(partForm, { name: this.query().trim() });
    // the part may be stored all the same, if only storing its first stock has failed
    if (!part) return void (await this.list.refresh());
    if (this.cart.lacksTaxOf(part)) this.cart.addTaxes(await this.inventory.getGarageTaxCategories().catch(() => []));
    this.add(this.toRow(part));
    // shows the whole list, which starts with the new part; new parts have no agreed price yet
    if (this.hasAgreement()) this.source.set('OTHERS');
    this.query.set('');
    this.category.set(undefined);
    await this.list.refresh();
  });

  private add(row: PartLineItem): void {
    const lacksPrice = this.garage.part_issuance_enabled && !row.part.mrp && !this.params.isCreateInspection;
    if (lacksPrice) void this.util.presentToast("A part without a price can't be added. Please ask the parts manager for its price.");
    else if (this.isSingleChoice) this.page.close({ cart: [row] });
    else this.cart.add(row);
  }

  choose(): void {
    // a quantity that was just typed must be confirmed first
    if (this.confirmQuantity.busy()) this.isChoosing = true;
    else this.close();
  }
  private close(): void {
    this.page.close({ cart: [...this.cart.rows()] });
  }

  chooseAll(): void {
    this.page.close({ cart: [], selectedAll: true });
  }
}
