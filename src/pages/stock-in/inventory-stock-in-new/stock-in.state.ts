import { computed, inject, Injectable, signal } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { UtilService } from '#core/messages/util';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { onNewDay } from '#core/screen/on-new-day';
import { StorageService } from '#core/session/session';
import { describeConflicts } from '#core/typed/both-changed';
import { SideList } from '#core/typed/side-list';
import { VisitDraft } from '#core/typed/visit-draft';
import { garageNow, garageToday } from '#core/words/dates';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { PurchaseOrder } from '#backend/purchase-orders';
import { PictureQueue } from '#blocks/files/picture-queue';
import { ObjectUploadService } from '#blocks/files/upload.service';
import { withPresentPrice } from '#rules/stock-in/purchased-part';
import { Purchase, type PurchaseDraft } from '../purchase';
import { mergedPurchase } from '../changed-meanwhile';
import { orderedPurchase, storedPurchase } from '../stored-purchase';

export type Step = 'invoice' | 'parts' | 'review';

const same = (a: unknown, b: unknown): boolean =>
  a === b || (Array.isArray(a) && Array.isArray(b) && a.length === b.length && a.every((item, index) => item === b[index]));

/** What is being stocked in, in all steps of the page. It outlives a reload, and what wasn't stored is offered at the next visit. */
@Injectable()
export class StockInState {
  private readonly backend = inject(GarageInventoryService);
  private readonly uploads = inject(ObjectUploadService);
  readonly page = pageRef<PageParams['InventoryStockInNewPage']>();
  private readonly storage = inject(StorageService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  readonly garage = this.storage.garage;
  /** Of the stored purchase that is corrected here. */
  readonly storedId = this.page.params.purchaseOrderId;

  readonly purchase = new Purchase(this.garage);
  readonly pictures = new PictureQueue((picture) => this.uploads.upload(picture));
  readonly taxes = new SideList(() => this.backend.getGarageTaxCategories());
  readonly step;
  /** The order or purchase that is stocked in has been read: before that nothing can be entered, let alone stored. */
  readonly isReady = signal(false);
  readonly hasFailed = signal(false);
  /** An attempt to go on was refused: lines tell what they lack. */
  readonly isChecked = signal(false);

  private readonly drafts;
  readonly left;
  readonly throwAway = () => this.drafts.throwAway();
  /** What the visit began with. */
  private readonly start = signal<PurchaseDraft | undefined>(undefined);
  private readonly draft = computed((): PurchaseDraft => ({ ...this.purchase.draft(), pictures: this.pictures.sources() }));
  private wasTouched = false;
  readonly isTouched = computed(() => {
    const [start, draft] = [this.start(), this.draft()];
    if (this.wasTouched) return true;
    return !!start && Object.entries(draft).some(([name, value]) => !same(value, start[name as keyof PurchaseDraft]));
  });

  constructor() {
    const { purchaseOrder } = this.page.params;
    const subject = this.storedId ? `stored ${this.storedId}` : purchaseOrder ? `order ${purchaseOrder.purchase_order_id}` : 'free';
    this.drafts = new VisitDraft<Step, PurchaseDraft>('DRAFT_STOCK_IN', subject);
    // a stored purchase may have been corrected by somebody else since
    this.left = this.storedId ? signal(undefined) : this.drafts.left;
    const { previous } = this.drafts;
    this.step = signal<Step>(previous?.view ?? 'invoice');
    this.wasTouched = !!previous?.isTouched;
    // of a page that nobody has typed on, the night has changed the day
    const isOld = !this.storedId && !this.wasTouched && !previous?.open?.date?.startsWith(garageToday(this.garage.time_zone));
    if (previous?.open && !isOld) this.begin(previous.open);
    else void this.load();
    this.drafts.keep(() => ({
      view: this.step(),
      open: this.isReady() ? this.draft() : undefined,
      isTouched: this.isTouched(),
    }));
    onNewDay(this.garage.time_zone, (previous) => this.followDay(previous));
  }

  /** The time at which a delivery was begun is that of the stock-in until somebody chooses another. */
  private followDay(previous: string): void {
    const start = this.start();
    if (this.storedId || !start?.date?.startsWith(previous) || this.purchase.form().date !== start.date) return;
    const date = garageNow(this.garage.time_zone);
    this.start.set({ ...start, date });
    this.purchase.set({ date });
  }

  async load(): Promise<void> {
    this.hasFailed.set(false);
    try {
      this.begin(await this.beginning());
    } catch (error) {
      if (!(error instanceof ReportedError)) throw error;
      this.hasFailed.set(true);
    }
  }
  private async beginning(): Promise<PurchaseDraft> {
    const { purchaseOrder } = this.page.params;
    if (this.storedId) return storedPurchase(this.backend, this.storedId, await this.sources());
    if (purchaseOrder) return { ...this.purchase.draft(), ...(await this.ordered(purchaseOrder)) };
    return this.blank();
  }
  /** Whether taxes apply to a delivery that follows no order, until somebody says otherwise. */
  get isTaxedAtFirst(): boolean {
    return !!this.garage.is_tax_applicable;
  }
  protected blank(): PurchaseDraft {
    return this.purchase.draft();
  }
  private async sources() {
    return { garage: this.garage, taxes: await this.taxes.get() };
  }
  async ordered(order: PurchaseOrder) {
    return orderedPurchase(this.backend, order, await this.sources());
  }

  async broughtBy(purchaseOrderId: number) {
    return (await this.ordered(await this.backend.getPurchaseOrderById(purchaseOrderId))).lines;
  }

  private begin(draft: PurchaseDraft): void {
    this.restore(draft);
    this.start.set(this.draft());
    this.isReady.set(true);
  }
  private restore(draft: PurchaseDraft): void {
    this.purchase.restore(this.shown(draft));
    this.pictures.load(draft.pictures);
  }
  /** The purchase as this page knows it. */
  protected shown(draft: PurchaseDraft): PurchaseDraft {
    return draft;
  }
  takeUp(left: PurchaseDraft): void {
    this.drafts.takeUp(left);
    this.restore(left);
    this.left.set(undefined);
    void this.followPrices();
  }
  private async followPrices(): Promise<void> {
    const rows = this.purchase.rows();
    if (!rows.length) return;
    const parts = await this.backend.getPartsByIds(rows.map(({ given }) => given().part.part_id)).catch(() => []);
    for (const { given } of rows) {
      const part = parts.find(({ part_id }) => part_id === given().part.part_id);
      if (part) given.update((line) => withPresentPrice(line, part));
    }
  }

  /**
   * What somebody else has stored of the purchase since it was read joins what was typed here. Where both have changed the same, the user says
   * whose change stays. Fails when they want to look first.
   */
  async join(): Promise<void> {
    const stored = await this.loader.during(this.changed());
    if (!stored) return;
    const own = this.draft();
    const { conflicts } = mergedPurchase(own, stored, true);
    const keepsMine = !conflicts.length || (await this.util.askWhoseStays(describeConflicts(conflicts)));
    if (keepsMine === undefined) throw new ReportedError('Somebody else was faster');
    this.purchase.restore(this.shown(mergedPurchase(own, stored, keepsMine).value));
    this.pictures.follow(own.corrects!.read.pictures, stored.pictures);
  }
  /** The stored purchase, if it is another one than was read. */
  private async changed(): Promise<PurchaseDraft | undefined> {
    const { updated_at } = await this.backend.getPurchaseOrderById(this.storedId!);
    return updated_at === this.purchase.form().corrects?.updated_at ? undefined : this.beginning();
  }

  /** Waits for the correction. */
  async sending<T>(correction: Promise<T>): Promise<T> {
    const { corrects, ...sent } = this.draft();
    this.purchase.set({ corrects: { ...corrects!, sent } });
    try {
      return await correction;
    } catch (error) {
      // refused: nothing of it is stored
      if (error instanceof ReportedError && error.isRefusal) this.purchase.set({ corrects });
      throw error;
    }
  }

  /** Shows the purchase as it is stored. What was typed here goes. */
  async beginAnew(): Promise<void> {
    this.isReady.set(false);
    await this.load();
  }

  /** All of the purchase is stored. */
  finish(): void {
    this.drafts.end();
  }
}
