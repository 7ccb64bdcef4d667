import { changedContent, changedMembers } from '#core/typed/changed-members';
import { PART_PURCHASE } from '#rules/expenses/expenses';
import { priceWithTax } from '#rules/money/purchase-price';
import { round } from '#rules/money/rounding';
import { sumOf } from '#rules/stock-in/pricing';
import { list, plainText, type Requests } from './engine/answers';
import { add, change, checkSeen, find, garageOf, type Call } from './engine/call';
import { Refusal } from './engine/errors';
import { among, inLocalTime, since, until, where } from './engine/filters';
import { search } from './engine/search';
import { ignored, listOf, number, plain, read, type Audited } from './engine/records';
import { utcNow } from './engine/times';
import { keepDocument } from './files';
import { Expense, expenseView, payUpTo } from './ledgers';
import { storeMaster } from './master-history';
import { TaxCategory, taxView } from './lists';
import { sum } from './money';
import { languageOf } from './language';
import { ownAddress, send } from './mail';
import { beginStock } from './order-stock';
import { purchaseTable, letterhead, notes, type Sum, sums } from './printed';
import { storePurchaseOrder } from './purchase-orders';
import { withNumber, Part, partView } from './records/catalogue';
import { CreditNote, PurchaseOrder, stockInBody, StockPurchase } from './records/purchases';
import { Vendor } from './records/vendors';
import { move, stockOf } from './stock-entries';

const readExpense = (input: unknown) => ({
  ...Expense.read(input),
  ...read({ expense_id: number, ...ignored('status tax_amount') }, input),
});
const readBody = (call: Call) => read({ ...stockInBody, expenses: listOf(readExpense) }, call.body);
type StockIn = ReturnType<typeof readBody>;

export const rowsOf = ({ store }: Call, purchase_order_id: number) => store.all(StockPurchase, { purchase_order_id }).reverse();
const expensesOf = ({ store }: Call, purchase_order_id: number) =>
  store.all(Expense, { purchase_order_id }).filter(({ is_deleted }) => !is_deleted);
/** The expenses of a purchase other than its parts, such as freight. */
const otherCosts = (call: Call, purchase_order_id: number) =>
  expensesOf(call, purchase_order_id)
    .filter(({ expense_head }) => expense_head !== PART_PURCHASE)
    .reverse();

/** Adds parts to the stock. A negative quantity removes them, when a delivery is corrected. */
function changeStock(call: Call, part_id: number, quantity: number, { vendor_id, purchase_price }: Partial<StockPurchase>): void {
  const vendor_name = vendor_id && find(call, Vendor, vendor_id).vendor_name;
  move(call, part_id, quantity, { modified_by_type: 'SYSTEM', vendor_name: vendor_name || undefined, purchase_price });
}

/** The purchase price of a piece. If the part's price usually includes purchase tax, but this row was bought without, the tax is added. */
function unitPrice(call: Call, { purchase_price, purchase_tax_category_id }: Partial<StockPurchase>, details: Part): number | undefined {
  const partTaxId = !purchase_tax_category_id && garageOf(call).is_tax_applicable && details.purchase_tax_category_id;
  const tax = partTaxId ? call.store.get(TaxCategory, partTaxId) : undefined;
  const isIncluded = !!tax && tax.active !== false;
  return purchase_price && isIncluded
    ? priceWithTax(purchase_price, taxView(tax, call).total_value, details.purchase_price)
    : purchase_price;
}

/** The stock and the average price before a new row. All rows of a part in one delivery share them. */
function stockBefore(call: Call, part_id: number, purchase_order_id?: number): Partial<StockPurchase> {
  const [latest] = call.store.all(StockPurchase, { part_id });
  if (latest && latest.purchase_order_id === purchase_order_id) {
    const { stock_before, average_before } = latest;
    return { stock_before, average_before };
  }
  const { average_purchase_price, purchase_price } = find(call, Part, part_id);
  const average_before = average_purchase_price ?? purchase_price;
  // pieces without a known price don't affect the average
  const stock = average_before === undefined ? 0 : (stockOf(call, part_id)?.running_stock ?? 0);
  return { stock_before: Math.max(0, stock), average_before };
}

/** The average purchase price of a part, including `rows` of the latest delivery. */
function averageWith(call: Call, rows: StockPurchase[], { stock_before, average_before = 0 }: StockPurchase, details: Part) {
  if (stock_before === undefined) return details.average_purchase_price;
  const pieces = stock_before + sum(rows.map(({ purchase_quantity }) => purchase_quantity));
  const cost = sum(rows.map((row) => (row.purchase_quantity ?? 0) * (unitPrice(call, row, details) ?? 0)));
  return pieces ? round((stock_before * average_before + cost) / pieces, 4) : average_before;
}

/** The prices and taxes that a row contains for its part. Empty ones are omitted. */
function pricesIn(call: Call, row: Partial<StockPurchase>, details: Part): Partial<Part> {
  const prices = {
    mrp: row.mrp_per_quantity || undefined,
    tax_category_id: row.tax_category_id,
    purchase_price: unitPrice(call, row, details),
    purchase_tax_category_id: row.purchase_tax_category_id,
  };
  return Object.fromEntries(Object.entries(prices).filter(([, value]) => value !== undefined));
}

/**
 * Updates a part's prices after a row was stored or removed. The selling price becomes what the user typed. The purchase price only changes
 * if the row is the last one of the part's latest delivery. `isCounted`: whether the quantity or the purchase price of the row has changed.
 */
function updatePrices(call: Call, row: StockPurchase, typed: Partial<Part>, isCounted = true): void {
  const { stock_purchase_id: id, purchase_order_id, part_id } = row;
  const bought = call.store.all(StockPurchase, { part_id });
  const previous = bought.find((item) => item.purchase_order_id !== purchase_order_id)?.stock_purchase_id ?? 0;
  const delivered = bought.filter(({ stock_purchase_id }) => stock_purchase_id > previous);
  const isLatest = previous < id;
  const isLast = isLatest && (delivered[0]?.stock_purchase_id ?? 0) <= id;
  const details = find(call, Part, part_id);
  const { purchase_price: _cost, purchase_tax_category_id: _tax, ...sold } = typed;
  const prices = changedMembers(isLast ? typed : sold, details);
  const average_purchase_price = isLatest && isCounted ? averageWith(call, delivered, row, details) : details.average_purchase_price;
  // an entry in the part's history for each change of price, not for each delivery
  if (Object.keys(prices).length) storeMaster(call, Part, partView, { ...prices, average_purchase_price }, details);
  else if (average_purchase_price !== details.average_purchase_price) change(call, Part, details, { average_purchase_price });
}

type Item = NonNullable<StockIn['purchase_items']>[number];
function storeRow(call: Call, { stock_purchase_id, before, ...item }: Item, shared: Partial<StockPurchase>): StockPurchase {
  const details = find(call, Part, item.part_id);
  const { purchase_quantity = 0, purchase_price = 0 } = item;
  if (purchase_quantity <= 0 || purchase_price < 0) throw new Refusal('Purchase price, and Quantity should not be empty.');
  const stored = stock_purchase_id ? find(call, StockPurchase, stock_purchase_id) : undefined;
  const read = { ...stored, ...before };
  const row = stored
    ? change(call, StockPurchase, stored, { ...changedMembers(item, read), ...shared })
    : add(call, StockPurchase, { ...item, ...shared, ...stockBefore(call, details.part_id, shared.purchase_order_id) });
  const quantity = round(purchase_quantity - (stored?.purchase_quantity ?? 0), 3);
  changeStock(call, details.part_id, quantity, row);
  const previous = pricesIn(call, read, details);
  const typed = changedMembers(pricesIn(call, item, { ...details, ...previous }), previous);
  updatePrices(call, row, typed, !!quantity || 'purchase_price' in typed);
  return row;
}

/** Removes a row from a delivery. If the part still has the purchase price of this row, it gets the price of the last remaining row. */
function removeRow(call: Call, row: StockPurchase): void {
  changeStock(call, row.part_id!, -(row.purchase_quantity ?? 0), row);
  call.store.remove(row.stock_purchase_id);
  const details = find(call, Part, row.part_id);
  const remainingRow = rowsOf(call, row.purchase_order_id!).findLast(({ part_id }) => part_id === row.part_id);
  const isItsPrice = remainingRow && details.purchase_price === unitPrice(call, row, details);
  updatePrices(call, row, isItsPrice ? { purchase_price: unitPrice(call, remainingRow, details) } : {});
}

function sharedMembers(input: StockIn): Partial<StockPurchase> {
  const { vendor_id, payment_amount, tax_amount, payment_reference_number, comments, invoice_pdf_link, purchase_date } = input;
  return { vendor_id, payment_amount, tax_amount, payment_reference_number, comments, invoice_pdf_link, purchase_date };
}

function storeRows(call: Call, input: StockIn, { purchase_order_id, date }: PurchaseOrder): StockPurchase[] {
  const { purchase_items = [], purchase_date = utcNow() } = input;
  const part_ids = purchase_items.map(({ part_id }) => part_id);
  beginStock(call, part_ids, date && date < purchase_date ? date : purchase_date);
  return purchase_items.map((item) => storeRow(call, item, { ...sharedMembers(input), purchase_order_id }));
}

/** The expense for the parts of a purchase. Other costs of the purchase are separate expenses. */
function costOfParts({ expenses = [], payment_amount = 0, purchase_item_tax, tax_amount }: StockIn): Partial<Expense> {
  const amount = round(payment_amount - sum(expenses.map((expense) => expense.amount)));
  return { amount, purchase_tax: purchase_item_tax ?? tax_amount };
}
/** What the other expenses copy from their purchase. It replaces their own date, which the form sends in the garage's time zone. */
const copiedToExpense = ({ vendor_id, purchase_date }: Partial<StockPurchase>): Partial<Expense> => ({
  garage_vendor_id: vendor_id,
  expense_date: purchase_date,
});
/** What the expense for the parts copies from its purchase. */
const copiedToPartsExpense = (bought: Partial<StockPurchase>): Partial<Expense> => ({
  ...copiedToExpense(bought),
  comment: bought.comments,
  reference_number: bought.payment_reference_number,
  ref_image_link: bought.invoice_pdf_link,
});

/** Completes the approved purchase order of a delivery. Without one, a new purchase order is created. */
function orderFor(call: Call, input: StockIn): PurchaseOrder {
  const { vendor_id, purchase_order_id, purchase_items = [] } = input;
  if (purchase_order_id) {
    const purchaseOrder = find(call, PurchaseOrder, purchase_order_id);
    if (purchaseOrder.status === 'COMPLETED') throw new Refusal('This purchase order has already been stocked in');
    if (purchaseOrder.status !== 'APPROVED') throw new Refusal("This purchase order isn't approved");
    return change(call, PurchaseOrder, purchaseOrder, { status: 'COMPLETED' });
  }
  const items = purchase_items.map(({ part_id, purchase_quantity: quantity, purchase_price, purchase_tax_category_id }) => {
    const { part_name, part_number } = find(call, Part, part_id);
    return { part_id, part_name, part_number, quantity, purchase_price, purchase_tax_category_id };
  });
  return storePurchaseOrder(call, { vendor_id, items, status: 'AUTO_GENERATED' });
}

export function storeDelivery(call: Call, input: StockIn): StockPurchase[] {
  const { purchase_items = [], expenses = [], paid_amount = 0, payment_mode, send_email, currency, conversion_rate } = input;
  if (!purchase_items.length) throw new Refusal('Please add parts');
  find(call, Vendor, input.vendor_id);
  const purchaseOrder = change(call, PurchaseOrder, orderFor(call, input), { send_email, currency, conversion_rate });
  const { purchase_order_id } = purchaseOrder;
  const rows = storeRows(call, input, purchaseOrder);
  const paidForOthers = sum(expenses.map((cost) => cost.paid_amount));
  const paid = { payment_mode, payment_date: utcNow() };
  const shared = sharedMembers(input);
  const details = { purchase_order_id, ro_external_order_id: purchaseOrder.external_order_id, expense_head: PART_PURCHASE };
  const bought = add(call, Expense, { ...details, ...costOfParts(input), ...copiedToPartsExpense(shared), payment_mode, paid_amount: 0 });
  payUpTo(call, bought, { ...paid, paid_amount: round(paid_amount - paidForOthers) });
  for (const { paid_amount: paidFor, expense_id: _new, ...cost } of expenses)
    payUpTo(call, add(call, Expense, { ...cost, ...copiedToExpense(shared), purchase_order_id, paid_amount: 0 }), {
      ...paid,
      paid_amount: paidFor,
    });
  return rows;
}

/** Corrects a delivery. Payments for it stay, and so do changes to its expenses unless this correction changes the same members. */
function correctDelivery(call: Call): StockPurchase[] {
  const input = readBody(call);
  const { purchase_order_id } = input;
  const purchaseOrder = find(call, PurchaseOrder, purchase_order_id);
  // otherwise this would remove a row that a colleague has added, or restore a previous quantity
  checkSeen(purchaseOrder, call.body as Audited);
  if (call.store.all(CreditNote, { purchase_order_id }).length)
    throw new Refusal('vendor memo is already created against this part edit not allowed');
  const { vendor_id, purchase_items = [], expenses = [], payment_mode, send_email, currency, conversion_rate } = input;
  const [before = {}] = rowsOf(call, purchaseOrder.purchase_order_id);
  const keptIds = new Set(purchase_items.map(({ stock_purchase_id }) => stock_purchase_id));
  for (const row of rowsOf(call, purchaseOrder.purchase_order_id)) if (!keptIds.has(row.stock_purchase_id)) removeRow(call, row);
  const rows = storeRows(call, input, purchaseOrder);
  change(call, PurchaseOrder, purchaseOrder, { vendor_id, send_email, currency, conversion_rate });

  const [partsExpense, ...others] = expensesOf(call, purchaseOrder.purchase_order_id).sort(
    (a, b) => Number(b.expense_head === PART_PURCHASE) - Number(a.expense_head === PART_PURCHASE),
  );
  const shared = sharedMembers(input);
  const typed = changedContent(copiedToPartsExpense(shared), copiedToPartsExpense(before));
  // the expense may have its own number, which the new one replaces
  const number = 'reference_number' in typed ? { reference_id: undefined } : {};
  if (partsExpense) change(call, Expense, partsExpense, { ...costOfParts(input), ...typed, ...number });
  for (const { paid_amount, expense_id, ...cost } of expenses) {
    const existing = others.find((other) => other.expense_id === expense_id);
    if (existing) {
      const { expense_date: _date, garage_vendor_id: _vendor, ro_external_order_id: _order, ...ownMembers } = cost;
      change(call, Expense, existing, { ...ownMembers, ...changedContent(copiedToExpense(shared), copiedToExpense(before)) });
    } else {
      const added = add(call, Expense, { ...cost, ...copiedToExpense(shared), purchase_order_id, paid_amount: 0 });
      payUpTo(call, added, { payment_mode, paid_amount, payment_date: utcNow() });
    }
  }
  return rows;
}

const titleOf = (call: Call, { purchase_reference_number }: PurchaseOrder) =>
  `${languageOf(call).t('Delivery')} ${purchase_reference_number}`;

function print(call: Call, order: PurchaseOrder): string {
  const { purchase_order_id, purchase_reference_number, vendor_id } = order;
  const rows = rowsOf(call, purchase_order_id);
  const bought = rows.map(({ part_id, purchase_quantity: quantity, purchase_price: price }) => {
    const { part_number, part_name } = find(call, Part, part_id);
    return { name: withNumber(part_number, part_name), quantity, price };
  });
  const { purchase_date, payment_reference_number, tax_amount } = rows[0] ?? {};
  const { total: cost } = sumOf(bought.map(({ quantity = 0, price = 0 }) => ({ total: quantity * price, tax: 0 })));
  const others = sum(otherCosts(call, purchase_order_id).map(({ amount }) => amount));
  return keepDocument(call, `stock-in-${purchase_reference_number}`, titleOf(call, order), [
    letterhead(call, { date: purchase_date, vendor_id }),
    notes(call, [['Invoice number', payment_reference_number]]),
    purchaseTable(call, bought, cost),
    sums(call, ['Total', cost + others], [...(others ? [['Other costs', others] satisfies Sum] : []), ['Tax included', tax_amount]]),
  ]);
}

/** Mails the delivery's document to the user who stored it, if the form says so. */
function mailReport(call: Call, rows: StockPurchase[]): StockPurchase[] {
  const { send_email, purchase_order_id = rows[0]?.purchase_order_id } = readBody(call);
  if (!send_email) return rows;
  const order = find(call, PurchaseOrder, purchase_order_id);
  send(call, { channel: 'EMAIL', type: 'STOCK_IN', to: ownAddress(call), subject: titleOf(call, order), data: print(call, order) });
  return rows;
}

/** Adds the number of the purchase order, by which users identify a delivery. */
const numberedRow = (row: StockPurchase, { store }: Call) => ({
  ...row,
  purchase_reference_number: store.get(PurchaseOrder, row.purchase_order_id ?? 0)?.purchase_reference_number,
});

export const stockIn: Requests = {
  'POST oms/stock_purchase/v1': (call) => mailReport(call, storeDelivery(call, readBody(call))),
  'PUT oms/stock_purchase/v1': (call) => mailReport(call, correctDelivery(call)),
  'GET oms/stock_purchase/v2': list(
    search(StockPurchase, {
      payment_reference_number: where((row, input) => plain(row.payment_reference_number) === plain(input)),
      purchase_order_id: among('purchase_order_id'),
      stock_purchase_ids: among('stock_purchase_id'),
      vendor_id: among('vendor_id'),
      from: since('purchase_date', inLocalTime),
      to: until('purchase_date', inLocalTime),
    }),
    numberedRow,
  ),
  'GET oms/stock_purchase/:purchase_order_id': (call) => {
    const { purchase_order_id } = find(call, PurchaseOrder, call.params['purchase_order_id']);
    const expenses = otherCosts(call, purchase_order_id).map((otherCost) => expenseView(otherCost, call));
    return { stock_purchases: rowsOf(call, purchase_order_id), expenses };
  },
  'GET oms/stock_purchase/regenerate/:purchase_order_id': plainText((call) =>
    print(call, find(call, PurchaseOrder, call.params['purchase_order_id'])),
  ),
};
