import { computed, ElementRef, inject, Injectable, InjectionToken } from '@angular/core';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { DialogService } from '#core/pages/dialogs';
import { EditedRecord } from '#core/typed/edited-record';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { OptionList } from '#core/typed/option-list';
import { text } from '#core/words/text';
import { UtilService } from '#core/messages/util';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import { GaragePropertyService } from '#backend/garage-property.service';
import type { TaxCategory } from '#backend/lists';
import type { GarageVendor } from '#backend/vendors';
import { ObjectUploadService, UploadService } from '#blocks/files/upload.service';
import type { PartLineItem } from '#rules/orders/cart';
import { OPEN } from '#rules/orders/status';
import {
  withVendorPrice,
  chooseTax,
  errorIn,
  hasListPrice,
  lineOf,
  type LineCheck,
  linesOfRepairOrder,
  type PurchaseLine,
  withSoleTax,
} from '#rules/purchasing/purchase-line';
import { orderPicker } from '#pages/order-list/dialogs';
import { taxPicker } from '#blocks/tax/dialogs';
import { partPicker, tabbedPartPicker } from '#pages/pickers/dialogs';
import { vendorPicker } from '#blocks/vendors/dialogs';
import { purchaseHistory } from '../dialogs';
import {
  createRequest,
  fieldsOf,
  identityOf,
  linkTo,
  PURCHASE_NAMES,
  type PurchaseFields,
  type PurchaseSource,
  updateRequest,
} from './form';
import { findVendorPrices } from './list-prices';
import { mergedLines } from './merge';

/** False on the older pages, which neither set nor change taxes, and have fewer required fields. */
export const SUPPORTS_TAXES = new InjectionToken<boolean>('SUPPORTS_TAXES');

/** What each line must have, on the newer and the older pages. */
const CHECKS: Record<'new' | 'stored', Record<'newer' | 'older', readonly LineCheck[]>> = {
  new: { newer: ['quantity', 'tax', 'price'], older: ['quantity'] },
  stored: { newer: ['tax'], older: [] },
};

/** A purchase order that is being created or edited. The input is kept when the browser reloads the page. */
@Injectable()
export class PurchaseForm {
  private readonly backend = inject(GarageInventoryService);
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly properties = inject(GaragePropertyService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly supportsTaxes = inject(SUPPORTS_TAXES);
  private readonly uploads = inject<UploadService>(this.supportsTaxes ? ObjectUploadService : UploadService);
  readonly garage = inject(StorageService).garage;
  readonly page = pageRef<PageParams['CreatePurchaseOrderPage'] & { typed?: Partial<PurchaseFields> }>();

  private readonly purchaseOrderId = this.page.params.purchaseOrder?.purchase_order_id;
  readonly isStored = !!this.purchaseOrderId;
  private readonly taxes = new OptionList(() => this.backend.getGarageTaxCategories());
  private readonly source = this.initialSource();
  private readonly edited = new EditedRecord(this.page, {
    initial: this.source,
    read: () => this.read(),
    toForm: (source) => fieldsOf(source, this.supportsTaxes),
    names: PURCHASE_NAMES,
    merge: (forms) => (this.isStored ? mergedLines(forms, this.supportsTaxes) : undefined),
  });
  readonly fields = this.edited.form;
  readonly lines = computed(() => this.fields().lines);

  /** Whether the order can have taxes. A garage that isn't registered for taxes can only remove them from an existing order. */
  readonly mayHaveTaxes = computed(() => this.supportsTaxes && (!!this.garage.is_tax_applicable || this.fields().hasTaxes));

  constructor() {
    askWhileUnsaved(() => this.edited.typed());
    this.edited.refresh();
  }

  private initialSource(): PurchaseSource {
    const { allTax = [], purchaseOrder, partMap: masters, purchase_data: parts, order_data: order } = this.page.params;
    return { taxes: purchaseOrder ? allTax : this.taxesInPrices(allTax), purchaseOrder, masters, parts, order };
  }
  /** If a garage charges no tax, the prices of its parts don't include any. Existing purchase orders still may. */
  private taxesInPrices(taxes: readonly TaxCategory[]): readonly TaxCategory[] {
    return this.garage.is_tax_applicable ? taxes : [];
  }
  private async read(): Promise<PurchaseSource> {
    const purchaseOrder = this.purchaseOrderId ? await this.backend.getPurchaseOrderById(this.purchaseOrderId) : undefined;
    const taxes = await this.taxes.get();
    return { ...this.source, taxes: purchaseOrder ? taxes : this.taxesInPrices(taxes), purchaseOrder };
  }

  set(changes: Partial<PurchaseFields>): void {
    this.edited.set(changes);
  }
  setLine(index: number, line: PurchaseLine): void {
    this.set({ lines: this.lines().with(index, line) });
  }

  chooseVendor = userAction(async () => {
    const vendor = await this.dialogs.open(vendorPicker, { selectedVendor: this.fields().vendor, closesOnTap: !this.supportsTaxes });
    if (vendor) await this.changeVendor(vendor);
  });

  /** Changes the vendor. Lines whose price comes from a price list get the new vendor's price. */
  private async changeVendor(chosen: GarageVendor): Promise<void> {
    const vendor = identityOf(chosen);
    if (vendor.garage_vendor_id === this.fields().vendor?.garage_vendor_id) return this.set({ vendor });
    const withPrices = await this.pricesOf(vendor, this.lines());
    this.set({ vendor, lines: this.lines().map(withPrices) });
  }
  /**
   * Returns a function that applies the vendor's prices to a line. It is called later, since the lines may change while the prices are
   * loading.
   */
  private async pricesOf({ garage_vendor_id: vendor_id }: GarageVendor, lines: readonly PurchaseLine[]) {
    const ids = { garage_id: this.garage.garage_id, vendor_id };
    const read = async () => findVendorPrices(ids, lines.filter(hasListPrice), this.backend, this.taxesInPrices(await this.taxes.get()));
    const prices = await this.loader.during(read());
    return (line: PurchaseLine) => withVendorPrice(line, prices.get(line.part.part_id));
  }

  /** Links a repair order. If the user closes the dialog without a choice, the link is removed. */
  linkOrder = userAction(async () => {
    const { order: orderData, lines } = this.fields();
    const closesOnTap = !this.supportsTaxes;
    const order = await this.dialogs.open(orderPicker, { orderData, statuses: OPEN, purchaseOrder: true, closesOnTap });
    if (order?.order_id === orderData?.order_id) return;
    const question = order ? text('Its parts replace the parts below.') : text('The repair order and all parts will be removed.');
    if (lines.length && !(await this.util.confirm('Are you sure?', question, 'Yes', 'No', true))) return;
    const orderLines = linesOfRepairOrder(order?.parts_break_up ?? []);
    const { vendor } = this.fields();
    const pricedLines = vendor && orderLines.length ? orderLines.map(await this.pricesOf(vendor, orderLines)) : orderLines;
    this.set({
      order: order && linkTo(order),
      lines: this.supportsTaxes ? pricedLines : pricedLines.map((line) => ({ ...line, isWhole: true })),
    });
  });

  selectParts = userAction(async () => {
    const { vendor, lines } = this.fields();
    const vendor_id = vendor?.garage_vendor_id;
    if (!vendor_id && this.supportsTaxes) return this.util.presentToast('Please select vendor to continue');
    const already_selected = lines.map((line) => ({ part: line.part, quantity: line.quantity, discount: 0 }) as PartLineItem);
    const picker = this.supportsTaxes ? tabbedPartPicker : partPicker;
    const picked = await this.dialogs.open(picker, { already_selected, vendor_id, part_recommendation: false });
    if (picked) this.set({ lines: await this.linesOf(picked.cart) });
  });

  /** The lines for the chosen parts. Existing lines keep what the user typed in them. */
  private async linesOf(cart: readonly PartLineItem[]): Promise<PurchaseLine[]> {
    const taxes = this.taxesInPrices(await this.taxes.get().catch(() => []));
    const lines = this.lines();
    return cart.map(({ part, stock_info, vendor_specific }) => {
      // an order may contain a part in two lines
      const before = lines.find((line) => line.part === part) ?? lines.find((line) => line.part.part_id === part.part_id);
      const line = before ?? lineOf({ ...(part as PurchaseLine['part']), vendor_specific }, undefined, taxes);
      const rack_id = stock_info?.rack_id ?? line.rack_id;
      return this.supportsTaxes ? withSoleTax({ ...line, rack_id }, taxes) : { ...line, rack_id, isWhole: true };
    });
  }

  chooseTax = userAction(async (index: number) => {
    const line = this.lines()[index]!;
    const tax = await this.dialogs.open(taxPicker, { selectedTax: line.tax as TaxCategory | undefined });
    if (tax) this.setLine(index, chooseTax(line, tax, !!this.garage.is_tax_applicable));
  });

  /** Uploads a picture at once, and shows it in all lines of the part. */
  choosePicture = userAction(async (part_id: number) => {
    const picture = await this.uploads.pickPicture();
    const image_link = picture && (await this.uploads.upload(picture));
    if (!image_link) return;
    this.set({
      lines: this.lines().map((line) => (line.part.part_id === part_id ? { ...line, part: { ...line.part, image_link } } : line)),
    });
  });

  showHistory = userAction((partId: number) => this.dialogs.open(purchaseHistory, { partId, withVendor: !this.supportsTaxes }));

  async remove(index: number): Promise<void> {
    const question = text('Are you sure you want to remove the selected part?');
    const isConfirmed = !this.supportsTaxes || (await this.util.confirm('Are you sure?', question, 'Yes', 'No', true));
    if (isConfirmed) this.set({ lines: this.lines().toSpliced(index, 1) });
  }

  save = userAction(async () => {
    if (this.purchaseOrderId) await this.edited.latest();
    const fields = this.fields();
    const error = this.errorIn(fields);
    if (error) return this.util.presentToast(error);
    const { garage_id } = this.garage;
    if (this.purchaseOrderId) {
      const { updated_at } = this.edited.record().purchaseOrder!;
      const request = { ...updateRequest(fields, garage_id, this.supportsTaxes), updated_at };
      await this.edited.trackSave(this.backend.editPurchaseOrder(request, this.purchaseOrderId));
    } else await this.backend.createPurchaseOrder(createRequest(fields, garage_id, this.supportsTaxes), await this.shouldNotifyVendor());
    // there are no unsaved changes any more, so the page closes without a question
    this.edited.markSaved(this.source);
    this.page.close();
    const message = this.isStored
      ? text('Order created successfully, please refresh the view to download the PDF')
      : text('Order created successfully');
    await this.util.presentToast(message, 'done');
  });

  private async shouldNotifyVendor(): Promise<boolean> {
    if (this.supportsTaxes) return false;
    return this.properties.getGarageProperties().then(
      ({ vendor }) => !!vendor,
      () => false,
    );
  }

  private errorIn({ vendor, lines, hasTaxes }: PurchaseFields): string | undefined {
    if (!vendor?.garage_vendor_id) return text('Please select vendor');
    if (!lines.length) return text('Please select at least one part to purchase');
    const checks = CHECKS[this.isStored ? 'stored' : 'new'][this.supportsTaxes ? 'newer' : 'older'];
    const errors = lines.map((line) => errorIn(line, hasTaxes, checks));
    const index = errors.findIndex(Boolean);
    this.host.querySelectorAll('app-purchase-line')[index]?.scrollIntoView({ block: 'center' });
    return errors[index];
  }
}
