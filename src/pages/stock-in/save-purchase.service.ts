import { inject, Injectable } from '@angular/core';
import { isOutdated, continueIfStored } from '#core/backend/changed-meanwhile';
import { dayOfTime, garageNow } from '#core/words/dates';
import { LoaderService } from '#core/backend/loader';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { StockPurchase } from '#backend/stock-in';
import { uploadAll } from '#blocks/files/picture-queue';
import { ShortStockService } from '#blocks/stock/short-stock.service';
import { moneyText, toNumber } from '#rules/money/rounding';
import { isSoldBelowCost } from '#rules/stock-in/selling-price';
import type { Purchase } from './purchase';
import { purchaseError } from './purchase-errors';
import type { StockInState } from './inventory-stock-in-new/stock-in.state';

interface SaveParams {
  state: StockInState;
  /** Called if the same invoice was added to the stock before, and the user wants to edit that purchase. */
  openExisting: (row: StockPurchase) => unknown;
}

const ANYWAY = text('Continue anyway');
const EXISTING = text('Edit existing stock-in');

/** Checks a purchase, asks the user for confirmation and saves it. */
@Injectable({ providedIn: 'root' })
export class SavePurchaseService {
  private readonly backend = inject(GarageInventoryService);
  private readonly loader = inject(LoaderService);
  private readonly util = inject(UtilService);
  private readonly shortStock = inject(ShortStockService);
  private readonly storage = inject(StorageService);

  private get garage() {
    return this.storage.garage;
  }

  /** Returns whether the purchase was saved. If not, the user has been told why. */
  async store(params: SaveParams): Promise<boolean> {
    const { state } = params;
    const { purchase, pictures } = state;
    const isStored = !!state.storedId;
    // after a lost response, the same correction is sent again, to find out whether it was saved
    if (isStored && !purchase.form().corrects?.sent) await state.merge();
    const inputError = purchaseError(purchase, garageNow(this.garage.time_zone));
    if (inputError) return this.refuse(inputError);
    if (!(await this.confirmPrices(purchase))) return false;
    if (!(await (isStored ? this.confirmShortStock(purchase) : this.confirmNewInvoice(params)))) return false;
    const warning = text('This changes the inventory. Please check it before saving.');
    if (!(await this.util.confirm('Are you sure?', warning, 'Agree', 'Disagree'))) return false;

    if (!(await this.loader.during(uploadAll(pictures)))) return this.refuse('A picture could not be uploaded. Try again, or remove it.');
    const request = purchase.request(pictures.addresses().join(','), isStored);
    try {
      await (isStored
        ? continueIfStored(state.trackCorrection(this.backend.updatePurchaseStockIn(request)), () => this.loader.during(state.restart()))
        : this.backend.createPurchaseStockIn(request));
    } catch (error) {
      if (isOutdated(error)) await state.merge();
      throw error;
    }
    void this.util.presentToast('Stock-in saved', 'done');
    return true;
  }

  private async refuse(reason: string): Promise<false> {
    await this.util.presentToast(reason);
    return false;
  }

  private async confirmPrices({ rows, terms }: Purchase): Promise<boolean> {
    if (!rows().some(({ purchased }) => isSoldBelowCost(purchased(), terms()))) return true;
    return this.util.confirm('Are you sure you want to continue?', 'Your selling price is less than purchase price', 'OK');
  }

  /**
   * A correction may remove parts that have been sold already. Compares with what is stored now, because an earlier attempt may have
   * succeeded.
   */
  private async confirmShortStock({ form, rows }: Purchase): Promise<boolean> {
    const { stock_purchases } = await this.loader.during(this.backend.getStockInExpenseByPurchaseOrderId(form().order!.purchase_order_id));
    const previous = stock_purchases.map(({ part_id, purchase_quantity }) => ({ part_id, quantity: -purchase_quantity }));
    const current = rows().map(({ purchased }) => ({ part_id: purchased().part.part_id, quantity: toNumber(purchased().quantity) }));
    return this.shortStock.allows([...previous, ...current]);
  }

  private async confirmNewInvoice({ state, openExisting }: SaveParams): Promise<boolean> {
    const { invoiceNumber, vendor } = state.purchase.form();
    const number = invoiceNumber.trim();
    if (!number) return true;
    const found = await this.loader.during(this.backend.getStockPurchaseByInvoiceNumber(this.garage.garage_id, number));
    // different vendors may use the same invoice number
    const rows = found.filter(({ vendor_id }) => !vendor_id || vendor_id === vendor?.garage_vendor_id);
    if (!rows.length) return true;
    const question = text('You can either edit the existing stock-in or continue with another stock-in');
    const header = t('Vendor invoice {{number}} is already stocked in!', { number });
    const decision = await this.util.decide(question, [ANYWAY, EXISTING], '', header);
    const existing = decision === EXISTING && (await this.chooseExisting(rows));
    if (existing) openExisting(existing);
    return decision === ANYWAY;
  }

  /** Lets the user choose a purchase. `rows` contains a row for each part, so several can belong to the same purchase. */
  private async chooseExisting(rows: readonly StockPurchase[]): Promise<StockPurchase | undefined> {
    const purchases = [...new Map(rows.map((row) => [row.purchase_order_id, row])).values()];
    if (purchases.length === 1) return purchases[0];
    const choices = purchases.map((value) => {
      const { purchase_reference_number, purchase_order_id, purchase_date, payment_amount } = value;
      const day = dayOfTime(purchase_date, this.garage.time_zone);
      const amount = moneyText(this.storage.get('SYSTEM_CURRENCY')?.currency_symbol, payment_amount);
      return { value, label: `${purchase_reference_number ?? `#${purchase_order_id}`} · ${day} · ${amount}` };
    });
    return this.util.choose(EXISTING, choices);
  }
}
