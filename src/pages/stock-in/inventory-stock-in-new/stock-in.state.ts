import { computed, inject, Injectable, signal } from '@angular/core';
import { ReportedError } from '#core/backend/busy';
import { LoaderService } from '#core/backend/loader';
import { UtilService } from '#core/messages/util';
import { pageRef } from '#core/pages/navigation';
import type { PageParams } from '#core/pages/page-table';
import { onNewDay } from '#core/screen/on-new-day';
import { StorageService } from '#core/session/session';
import { describeConflicts } from '#core/typed/describe-conflicts';
import { OptionList } from '#core/typed/option-list';
import { VisitDraft } from '#core/typed/visit-draft';
import { garageNow, garageToday } from '#core/words/dates';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { PurchaseOrder } from '#backend/purchase-orders';
import { PictureQueue } from '#blocks/files/picture-queue';
import { ObjectUploadService } from '#blocks/files/upload.service';
import { withCurrentPrice } from '#rules/stock-in/purchased-part';
import { Purchase, type PurchaseDraft } from '../purchase';
import { mergedPurchase } from '../changed-meanwhile';
import { orderedPurchase, storedPurchase } from '../stored-purchase';

export type Step = 'invoice' | 'parts' | 'review';

const isSame = (a: unknown, b: unknown): boolean =>
  a === b || (Array.isArray(a) && Array.isArray(b) && a.length === b.length && a.every((item, index) => item === b[index]));

/**
 * The purchase that is being added to the stock, shared by all steps of the page. It is kept when the browser reloads the page. If it
 * wasn't saved, the next visit offers it again.
 */
@Injectable()
export class StockInState {
  private readonly backend = inject(GarageInventoryService);
  private readonly uploads = inject(ObjectUploadService);
  readonly page = pageRef<PageParams['InventoryStockInNewPage']>();
  private readonly storage = inject(StorageService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  readonly garage = this.storage.garage;
  /** The id of the stored purchase that is corrected. */
  readonly storedId = this.page.params.purchaseOrderId;

  readonly purchase = new Purchase(this.garage);
  readonly pictures = new PictureQueue((picture) => this.uploads.upload(picture));
  readonly taxes = new OptionList(() => this.backend.getGarageTaxCategories());
  readonly step;
  /** Whether the purchase order or the stored purchase is loaded. Before that, nothing can be entered or saved. */
  readonly isReady = signal(false);
  readonly hasFailed = signal(false);
  /** Set when the user couldn't continue because of an error. From then on, lines show what is missing. */
  readonly isChecked = signal(false);

  private readonly drafts;
  readonly unfinished;
  readonly discard = () => this.drafts.discard();
  /** The purchase as it was when the visit began. */
  private readonly initialDraft = signal<PurchaseDraft | undefined>(undefined);
  private readonly draft = computed((): PurchaseDraft => ({ ...this.purchase.draft(), pictures: this.pictures.sources() }));
  private wasTouched = false;
  readonly isTouched = computed(() => {
    const [initial, draft] = [this.initialDraft(), this.draft()];
    if (this.wasTouched) return true;
    return !!initial && Object.entries(draft).some(([name, value]) => !isSame(value, initial[name as keyof PurchaseDraft]));
  });

  constructor() {
    const { purchaseOrder } = this.page.params;
    const subject = this.storedId ? `stored ${this.storedId}` : purchaseOrder ? `order ${purchaseOrder.purchase_order_id}` : 'free';
    this.drafts = new VisitDraft<Step, PurchaseDraft>('DRAFT_STOCK_IN', subject);
    // a colleague may have corrected the stored purchase since
    this.unfinished = this.storedId ? signal(undefined) : this.drafts.unfinishedInput;
    const { previous } = this.drafts;
    this.step = signal<Step>(previous?.view ?? 'invoice');
    this.wasTouched = !!previous?.isTouched;
    // a page without any input is loaded again on the next day, so that it has the right date
    const isOld = !this.storedId && !this.wasTouched && !previous?.open?.date?.startsWith(garageToday(this.garage.time_zone));
    if (previous?.open && !isOld) this.begin(previous.open);
    else void this.load();
    this.drafts.keep(() => ({
      view: this.step(),
      open: this.isReady() ? this.draft() : undefined,
      isTouched: this.isTouched(),
    }));
    onNewDay(this.garage.time_zone, (previous) => this.updateDate(previous));
  }

  /** The stock-in date is the time at which the user began, unless they change it. On a new day, an unchanged date is updated. */
  private updateDate(previous: string): void {
    const initial = this.initialDraft();
    if (this.storedId || !initial?.date?.startsWith(previous) || this.purchase.form().date !== initial.date) return;
    const date = garageNow(this.garage.time_zone);
    this.initialDraft.set({ ...initial, date });
    this.purchase.set({ date });
  }

  async load(): Promise<void> {
    this.hasFailed.set(false);
    try {
      this.begin(await this.readInitialDraft());
    } catch (error) {
      if (!(error instanceof ReportedError)) throw error;
      this.hasFailed.set(true);
    }
  }
  private async readInitialDraft(): Promise<PurchaseDraft> {
    const { purchaseOrder } = this.page.params;
    if (this.storedId) return storedPurchase(this.backend, this.storedId, await this.sources());
    if (purchaseOrder) return { ...this.purchase.draft(), ...(await this.purchaseFrom(purchaseOrder)) };
    return this.emptyDraft();
  }
  /** Whether taxes apply by default to a delivery without a purchase order. */
  get isTaxedByDefault(): boolean {
    return !!this.garage.is_tax_applicable;
  }
  protected emptyDraft(): PurchaseDraft {
    return this.purchase.draft();
  }
  private async sources() {
    return { garage: this.garage, taxes: await this.taxes.get() };
  }
  async purchaseFrom(order: PurchaseOrder) {
    return orderedPurchase(this.backend, order, await this.sources());
  }

  async linesOfOrder(purchaseOrderId: number) {
    return (await this.purchaseFrom(await this.backend.getPurchaseOrderById(purchaseOrderId))).lines;
  }

  private begin(draft: PurchaseDraft): void {
    this.restore(draft);
    this.initialDraft.set(this.draft());
    this.isReady.set(true);
  }
  private restore(draft: PurchaseDraft): void {
    this.purchase.restore(this.adapt(draft));
    this.pictures.load(draft.pictures);
  }
  /** Adapts the purchase to what this page can show. */
  protected adapt(draft: PurchaseDraft): PurchaseDraft {
    return draft;
  }
  resume(draft: PurchaseDraft): void {
    this.drafts.resume(draft);
    this.restore(draft);
    this.unfinished.set(undefined);
    void this.updatePrices();
  }
  private async updatePrices(): Promise<void> {
    const rows = this.purchase.rows();
    if (!rows.length) return;
    const parts = await this.backend.getPartsByIds(rows.map(({ purchased }) => purchased().part.part_id)).catch(() => []);
    for (const { purchased } of rows) {
      const part = parts.find(({ part_id }) => part_id === purchased().part.part_id);
      if (part) purchased.update((line) => withCurrentPrice(line, part));
    }
  }

  /**
   * Merges what colleagues have saved since the purchase was read. If both have changed the same, asks the user whose change stays. Throws
   * an error if the user wants to check it first.
   */
  async merge(): Promise<void> {
    const stored = await this.loader.during(this.readIfChanged());
    if (!stored) return;
    const mine = this.draft();
    const { conflicts } = mergedPurchase(mine, stored, true);
    const keepsMine = !conflicts.length || (await this.util.askToKeepMine(describeConflicts(conflicts)));
    if (keepsMine === undefined) throw new ReportedError('Somebody else was faster');
    this.purchase.restore(this.adapt(mergedPurchase(mine, stored, keepsMine).value));
    this.pictures.follow(mine.corrects!.read.pictures, stored.pictures);
  }
  /** Returns the stored purchase if it has changed since it was read. */
  private async readIfChanged(): Promise<PurchaseDraft | undefined> {
    const { updated_at } = await this.backend.getPurchaseOrderById(this.storedId!);
    return updated_at === this.purchase.form().corrects?.updated_at ? undefined : this.readInitialDraft();
  }

  /** Waits for the correction, and remembers what was sent in case the response is lost. */
  async trackCorrection<T>(correction: Promise<T>): Promise<T> {
    const { corrects, ...sent } = this.draft();
    this.purchase.set({ corrects: { ...corrects!, sent } });
    try {
      return await correction;
    } catch (error) {
      // refused, so nothing of it was saved
      if (error instanceof ReportedError && error.isRefusal) this.purchase.set({ corrects });
      throw error;
    }
  }

  /** Shows the purchase as it is stored, and drops what the user has typed. */
  async restart(): Promise<void> {
    this.isReady.set(false);
    await this.load();
  }

  /** Called when everything is saved. */
  finish(): void {
    this.drafts.end();
  }
}
