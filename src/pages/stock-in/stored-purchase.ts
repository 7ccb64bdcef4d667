import { toLocalTimeInStandardFormat } from '#core/words/dates';
import type { Garage } from '#core/session/records';
import type { GarageInventoryService } from '#backend/garage-inventory.service';
import type { TaxCategory } from '#backend/lists';
import type { PurchaseOrder } from '#backend/purchase-orders';
import type { StockMaster } from '#backend/stock';
import { PART_PURCHASE } from '#rules/expenses/expenses';
import { round, toNumber } from '#rules/money/rounding';
import { toExpenseRows } from '#rules/stock-in/expenses';
import { fromOrder, fromStored, type PurchasedPart } from '#rules/stock-in/purchased-part';
import { newPurchase, type PurchaseDraft } from './purchase';

/** The members of a purchase order that the form needs. Its items would only make the stored draft larger. */
const orderDetails = ({ purchase_order_id, purchase_reference_number, date, external_order_id }: PurchaseOrder) => ({
  purchase_order_id,
  purchase_reference_number,
  date,
  external_order_id,
});

const byPart = (entries: readonly StockMaster[]) => new Map(entries.map((entry) => [entry.part_id, entry]));

/** Creates a purchase from a purchase order. If an item has no purchase tax, the whole purchase has no taxes. */
export async function orderedPurchase(
  backend: Pick<GarageInventoryService, 'getGarageStockInfo' | 'getPartsByIds'>,
  order: PurchaseOrder,
  { garage, taxes }: { garage: Garage; taxes: readonly TaxCategory[] },
): Promise<Pick<PurchaseDraft, 'order' | 'vendor' | 'isTaxed' | 'lines'>> {
  const ids = order.items.map(({ part_id }) => part_id);
  // if the stock can't be loaded, the form only can't show the stock after the delivery
  const entries = ids.length ? await backend.getGarageStockInfo(garage.garage_id, false, ids).catch(() => []) : [];
  const stock = byPart(entries);
  const isTaxed = !!garage.is_tax_applicable && order.items.every(({ purchase_tax_category_id }) => purchase_tax_category_id);
  // the selling prices of the parts are newer than those in the order, and some parts may never have been in stock
  const idsWithoutStock = ids.filter((id) => !stock.get(id)?.part);
  const masters = idsWithoutStock.length ? await backend.getPartsByIds(idsWithoutStock).catch(() => []) : [];
  const sources = { isTaxed: !!garage.is_tax_applicable, taxes };
  const lines = order.items.map((item) => {
    const entry = stock.get(item.part_id);
    const master = entry?.part ?? masters.find(({ part_id }) => part_id === item.part_id);
    return fromOrder(item, master, { ...sources, stock: entry });
  });
  return { order: orderDetails(order), vendor: order.garage_vendor, isTaxed, lines };
}

/** Reads a stored purchase, so that it can be corrected. */
export async function storedPurchase(
  backend: GarageInventoryService,
  purchaseOrderId: number,
  { garage, taxes }: { garage: Garage; taxes: readonly TaxCategory[] },
): Promise<PurchaseDraft> {
  const { garage_id, time_zone } = garage;
  const ordered = backend.getPurchaseOrderById(purchaseOrderId);
  const [{ stock_purchases: rows, expenses }, order, vendors, paid] = await Promise.all([
    // read after the order: a change in between makes the rows newer than `updated_at`, never older
    ordered.then(() => backend.getStockInExpenseByPurchaseOrderId(purchaseOrderId)),
    ordered,
    backend.getAllGaragePartVendors(garage_id),
    backend.getGarageExpensesV3(garage_id, { purchase_order_id: purchaseOrderId, part_purchase: true }),
  ]);
  const ids = [...new Set(rows.map(({ part_id }) => part_id))];
  const [entries, masters] = await Promise.all([backend.getGarageStockInfo(garage_id, false, ids), backend.getPartsByIds(ids)]);
  const stock = byPart(entries);
  const parts = new Map(masters.map((master) => [master.part_id, master]));

  const [first] = rows;
  const isTaxed = toNumber(first?.tax_amount) > 0 || (!!first && rows.every((row) => row.purchase_tax_category_id));
  // the tax may belong to other costs only
  const taxOfParts = round(expenses.reduce((tax, { tax_amount }) => tax - toNumber(tax_amount), toNumber(first?.tax_amount)));
  const namesTaxes = taxOfParts <= 0 || rows.some((row) => row.purchase_tax_category_id);
  const lines = rows.map((row): PurchasedPart => {
    const part = parts.get(row.part_id) ?? { part_id: row.part_id };
    return fromStored(row, part, { taxes, namesTaxes, stock: stock.get(row.part_id) });
  });
  const partsExpense = paid.expenses.find(({ expense_head }) => expense_head === PART_PURCHASE);
  const read: PurchaseDraft = {
    ...newPurchase(garage),
    order: orderDetails(order),
    lines,
    isTaxed,
    vendor: vendors.find(({ garage_vendor_id }) => garage_vendor_id === first?.vendor_id) ?? order.garage_vendor,
    date: toLocalTimeInStandardFormat(first?.purchase_date, time_zone),
    invoiceNumber: first?.payment_reference_number ?? '',
    comments: first?.comments ?? '',
    pictures: first?.invoice_pdf_link?.split(',').filter(Boolean) ?? [],
    hasMargins: rows.some(({ margin }) => margin !== undefined && margin !== null),
    paymentMode: partsExpense?.payment_mode ?? 'CASH',
    sendEmail: !!order.send_email,
    isForeign: !!order.conversion_rate,
    currency: order.currency ? { currency_symbol: order.currency } : undefined,
    conversionRate: order.conversion_rate,
    expenses: toExpenseRows(expenses, taxes, isTaxed),
  };
  return { ...read, corrects: { read, updated_at: order.updated_at, paid: toNumber(partsExpense?.paid_amount) } };
}
