import { computed, ElementRef, inject, Injectable, InjectionToken } from '@angular/core';
import { askWhileUnsaved } from '#core/pages/ask-before-leaving';
import { userAction } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { DialogService } from '#core/pages/dialogs';
import { EditedRecord } from '#core/typed/edited-record';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { StorageService } from '#core/session/session';
import { SideList } from '#core/typed/side-list';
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
  atVendor,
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
import { pricesAt } from './list-prices';
import { mergedLines } from './merge';

/** The older pages neither set nor change taxes, and ask for less. */
export const KNOWS_TAXES = new InjectionToken<boolean>('KNOWS_TAXES');

/** What a line must have, by the page's generation. */
const CHECKS: Record<'new' | 'stored', Record<'newer' | 'older', readonly LineCheck[]>> = {
  new: { newer: ['quantity', 'tax', 'price'], older: ['quantity'] },
  stored: { newer: ['tax'], older: [] },
};

/** A purchase order while it is written or changed. It outlives a reload. */
@Injectable()
export class PurchaseForm {
  private readonly backend = inject(GarageInventoryService);
  private readonly dialogs = inject(DialogService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly properties = inject(GaragePropertyService);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly knowsTaxes = inject(KNOWS_TAXES);
  private readonly uploads = inject<UploadService>(this.knowsTaxes ? ObjectUploadService : UploadService);
  readonly garage = inject(StorageService).garage;
  readonly page = pageRef<PageParams['CreatePurchaseOrderPage'] & { typed?: Partial<PurchaseFields> }>();

  private readonly purchaseOrderId = this.page.params.purchaseOrder?.purchase_order_id;
  readonly isStored = !!this.purchaseOrderId;
  private readonly taxes = new SideList(() => this.backend.getGarageTaxCategories());
  private readonly source = this.given();
  private readonly edited = new EditedRecord(this.page, {
    held: this.source,
    read: () => this.read(),
    toForm: (source) => fieldsOf(source, this.knowsTaxes),
    names: PURCHASE_NAMES,
    merge: (forms) => (this.isStored ? mergedLines(forms, this.knowsTaxes) : undefined),
  });
  readonly fields = this.edited.form;
  readonly lines = computed(() => this.fields().lines);

  /** A garage that isn't registered for taxes can only take them out of an older order. */
  readonly mayHaveTaxes = computed(() => this.knowsTaxes && (!!this.garage.is_tax_applicable || this.fields().hasTaxes));

  constructor() {
    askWhileUnsaved(() => this.edited.typed());
    this.edited.refresh();
  }

  private given(): PurchaseSource {
    const { allTax = [], purchaseOrder, partMap: masters, purchase_data: parts, order_data: order } = this.page.params;
    return { taxes: purchaseOrder ? allTax : this.taxesInPrices(allTax), purchaseOrder, masters, parts, order };
  }
  /** Where a garage pays no taxes, the prices of its parts hold none. An order of before may. */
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
    const vendor = await this.dialogs.open(vendorPicker, { selectedVendor: this.fields().vendor, isAtOnce: !this.knowsTaxes });
    if (vendor) await this.takeVendor(vendor);
  });

  /** Takes another vendor, with whose prices the lines go on that have theirs from a list. */
  private async takeVendor(chosen: GarageVendor): Promise<void> {
    const vendor = identityOf(chosen);
    if (vendor.garage_vendor_id === this.fields().vendor?.garage_vendor_id) return this.set({ vendor });
    const toVendor = await this.pricesOf(vendor, this.lines());
    this.set({ vendor, lines: this.lines().map(toVendor) });
  }
  /** How these lines, or what has become of them by then, go on with the vendor's prices. */
  private async pricesOf({ garage_vendor_id: vendor_id }: GarageVendor, lines: readonly PurchaseLine[]) {
    const at = { garage_id: this.garage.garage_id, vendor_id };
    const read = async () => pricesAt(at, lines.filter(hasListPrice), this.backend, this.taxesInPrices(await this.taxes.get()));
    const prices = await this.loader.during(read());
    return (line: PurchaseLine) => atVendor(line, prices.get(line.part.part_id));
  }

  /** Links a repair order. A picker that is closed without a choice takes the link away. */
  linkOrder = userAction(async () => {
    const { order: orderData, lines } = this.fields();
    const isAtOnce = !this.knowsTaxes;
    const order = await this.dialogs.open(orderPicker, { orderData, statuses: OPEN, purchaseOrder: true, isAtOnce });
    if (order?.order_id === orderData?.order_id) return;
    const question = order ? text('Its parts take the place of those below.') : text('The repair order and all parts will be removed.');
    if (lines.length && !(await this.util.confirm('Are you sure?', question, 'Yes', 'No', true))) return;
    const requested = linesOfRepairOrder(order?.parts_break_up ?? []);
    const { vendor } = this.fields();
    const taken = vendor && requested.length ? requested.map(await this.pricesOf(vendor, requested)) : requested;
    this.set({ order: order && linkTo(order), lines: this.knowsTaxes ? taken : taken.map((line) => ({ ...line, isWhole: true })) });
  });

  selectParts = userAction(async () => {
    const { vendor, lines } = this.fields();
    const vendor_id = vendor?.garage_vendor_id;
    if (!vendor_id && this.knowsTaxes) return this.util.presentToast('Please select vendor to continue');
    const already_selected = lines.map((line) => ({ part: line.part, quantity: line.quantity, discount: 0 }) as PartLineItem);
    const picker = this.knowsTaxes ? tabbedPartPicker : partPicker;
    const picked = await this.dialogs.open(picker, { already_selected, vendor_id, part_recommendation: false });
    if (picked) this.set({ lines: await this.linesOf(picked.cart) });
  });

  /** The lines of the picked parts. Those that were there before keep what was typed in them. */
  private async linesOf(cart: readonly PartLineItem[]): Promise<PurchaseLine[]> {
    const taxes = this.taxesInPrices(await this.taxes.get().catch(() => []));
    const lines = this.lines();
    return cart.map(({ part, stock_info, vendor_specific }) => {
      // an order may have a part on two lines
      const before = lines.find((line) => line.part === part) ?? lines.find((line) => line.part.part_id === part.part_id);
      const line = before ?? lineOf({ ...(part as PurchaseLine['part']), vendor_specific }, undefined, taxes);
      const rack_id = stock_info?.rack_id ?? line.rack_id;
      return this.knowsTaxes ? withSoleTax({ ...line, rack_id }, taxes) : { ...line, rack_id, isWhole: true };
    });
  }

  chooseTax = userAction(async (index: number) => {
    const line = this.lines()[index]!;
    const tax = await this.dialogs.open(taxPicker, { selectedTax: line.tax as TaxCategory | undefined });
    if (tax) this.setLine(index, chooseTax(line, tax, !!this.garage.is_tax_applicable));
  });

  /** The picture is uploaded at once, and stands on each line of the part. */
  choosePicture = userAction(async (part_id: number) => {
    const picture = await this.uploads.pickPicture();
    const image_link = picture && (await this.uploads.upload(picture));
    if (!image_link) return;
    this.set({
      lines: this.lines().map((line) => (line.part.part_id === part_id ? { ...line, part: { ...line.part, image_link } } : line)),
    });
  });

  showHistory = userAction((partId: number) => this.dialogs.open(purchaseHistory, { partId, withVendor: !this.knowsTaxes }));

  async remove(index: number): Promise<void> {
    const question = text('Are you sure you want to remove the selected part?');
    const isMeant = !this.knowsTaxes || (await this.util.confirm('Are you sure?', question, 'Yes', 'No', true));
    if (isMeant) this.set({ lines: this.lines().toSpliced(index, 1) });
  }

  save = userAction(async () => {
    if (this.purchaseOrderId) await this.edited.latest();
    const fields = this.fields();
    const error = this.errorIn(fields);
    if (error) return this.util.presentToast(error);
    const { garage_id } = this.garage;
    if (this.purchaseOrderId) {
      const { updated_at } = this.edited.record().purchaseOrder!;
      const request = { ...updateRequest(fields, garage_id, this.knowsTaxes), updated_at };
      await this.edited.sending(this.backend.editPurchaseOrder(request, this.purchaseOrderId));
    } else await this.backend.createPurchaseOrder(createRequest(fields, garage_id, this.knowsTaxes), await this.isVendorTold());
    // nothing is left to be lost
    this.edited.take(this.source);
    this.page.close();
    const message = this.isStored
      ? text('Order created successfully, please refresh the view to download the PDF')
      : text('Order created successfully');
    await this.util.presentToast(message, 'done');
  });

  private async isVendorTold(): Promise<boolean> {
    if (this.knowsTaxes) return false;
    return this.properties.getGarageProperties().then(
      ({ vendor }) => !!vendor,
      () => false,
    );
  }

  private errorIn({ vendor, lines, hasTaxes }: PurchaseFields): string | undefined {
    if (!vendor?.garage_vendor_id) return text('Please select vendor');
    if (!lines.length) return text('Please select at least one part to purchase');
    const checks = CHECKS[this.isStored ? 'stored' : 'new'][this.knowsTaxes ? 'newer' : 'older'];
    const errors = lines.map((line) => errorIn(line, hasTaxes, checks));
    const index = errors.findIndex(Boolean);
    this.host.querySelectorAll('app-purchase-line')[index]?.scrollIntoView({ block: 'center' });
    return errors[index];
  }
}
