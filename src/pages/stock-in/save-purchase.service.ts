import { inject, Injectable } from '@angular/core';
import { isOutdated, orFirstTry } from '#core/backend/changed-meanwhile';
import { dayOfTime, garageNow } from '#core/words/dates';
import { LoaderService } from '#core/backend/loader';
import { StorageService } from '#core/session/session';
import { text } from '#core/words/text';
import { t } from '#core/words/translation';
import { UtilService } from '#core/messages/util';
import { GarageInventoryService } from '#backend/garage-inventory.service';
import type { StockPurchase } from '#backend/stock-in';
import { allStored } from '#blocks/files/picture-queue';
import { ShortStockService } from '#blocks/stock/short-stock.service';
import { moneyText, toNumber } from '#rules/money/rounding';
import { isSoldBelowCost } from '#rules/stock-in/selling-price';
import type { Purchase } from './purchase';
import { purchaseError } from './purchase-faults';
import type { StockInState } from './inventory-stock-in-new/stock-in.state';

interface Entered {
  state: StockInState;
  /** The same invoice was stocked in before, and the user goes there. */
  openExisting: (row: StockPurchase) => unknown;
}

const ANYWAY = text('Continue anyway');
const EXISTING = text('Edit existing stock-in');

/** Stores a purchase, after all that has to be right and all that is asked before. */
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

  /** Whether it is stored. If not, the user knows why. */
  async store(entered: Entered): Promise<boolean> {
    const { state } = entered;
    const { purchase, pictures } = state;
    const isStored = !!state.storedId;
    // the same is sent again as it was: then it is known whether it is stored
    if (isStored && !purchase.form().corrects?.sent) await state.join();
    const fault = purchaseError(purchase, garageNow(this.garage.time_zone));
    if (fault) return this.refuse(fault);
    if (!(await this.confirmPrices(purchase))) return false;
    if (!(await (isStored ? this.confirmShortStock(purchase) : this.confirmNewInvoice(entered)))) return false;
    const warning = text('This changes the inventory. Please check it before saving.');
    if (!(await this.util.confirm('Are you sure?', warning, 'Agree', 'Disagree'))) return false;

    if (!(await this.loader.during(allStored(pictures)))) return this.refuse('A picture could not be uploaded. Try again, or take it out.');
    const request = purchase.request(pictures.addresses().join(','), isStored);
    try {
      await (isStored
        ? orFirstTry(state.sending(this.backend.updatePurchaseStockIn(request)), () => this.loader.during(state.beginAnew()))
        : this.backend.createPurchaseStockIn(request));
    } catch (error) {
      if (isOutdated(error)) await state.join();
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
    if (!rows().some(({ given }) => isSoldBelowCost(given(), terms()))) return true;
    return this.util.confirm('Are you sure you want to continue?', 'Your selling price is less than purchase price', 'OK');
  }

  /** Of what a correction takes back, some may be sold. It is compared with what is stored now: an earlier try may have got through. */
  private async confirmShortStock({ form, rows }: Purchase): Promise<boolean> {
    const { stock_purchases } = await this.loader.during(this.backend.getStockInExpenseByPurchaseOrderId(form().order!.purchase_order_id));
    const previous = stock_purchases.map(({ part_id, purchase_quantity }) => ({ part_id, quantity: -purchase_quantity }));
    const now = rows().map(({ given }) => ({ part_id: given().part.part_id, quantity: toNumber(given().quantity) }));
    return this.shortStock.allows([...previous, ...now]);
  }

  private async confirmNewInvoice({ state, openExisting }: Entered): Promise<boolean> {
    const { invoiceNumber, vendor } = state.purchase.form();
    const number = invoiceNumber.trim();
    if (!number) return true;
    const found = await this.loader.during(this.backend.getStockPurchaseByInvoiceNumber(this.garage.garage_id, number));
    // each vendor counts his own invoices
    const rows = found.filter(({ vendor_id }) => !vendor_id || vendor_id === vendor?.garage_vendor_id);
    if (!rows.length) return true;
    const question = text('You can either edit the existing stock-in or continue with another stock-in');
    const header = t('Vendor invoice {{number}} is already stocked in!', { number });
    const way = await this.util.decide(question, [ANYWAY, EXISTING], '', header);
    const existing = way === EXISTING && (await this.chooseExisting(rows));
    if (existing) openExisting(existing);
    return way === ANYWAY;
  }

  /** Each part of a purchase has a row. */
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
