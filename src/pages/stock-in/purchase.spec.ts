import { describe, expect, it } from 'vitest';
import type { Garage } from '#core/session/records';
import type { GarageInventoryService } from '#backend/garage-inventory.service';
import type { PartRecord } from '#backend/catalogue';
import type { TaxCategory } from '#backend/lists';
import type { PurchaseOrder, PurchaseOrderItem } from '#backend/purchase-orders';
import type { StockMaster } from '#backend/stock';
import type { StockPurchase } from '#backend/stock-in';
import type { GarageVendor } from '#backend/vendors';
import { priceWithTax } from '#rules/money/purchase-price';
import { fromCatalogue, fromStored, type PurchasedPart } from '#rules/stock-in/purchased-part';
import { mergedPurchase } from './changed-meanwhile';
import { Purchase } from './purchase';
import { purchaseError } from './purchase-faults';
import { orderedPurchase, storedPurchase } from './stored-purchase';

const garage = { garage_id: 1, is_tax_applicable: true, time_zone: 'Asia/Kolkata' } as Garage;
const [gst18, gst5] = [18, 5].map((total_value): TaxCategory => ({
  tax_category_id: total_value,
  total_value,
  tax_name: 'GST',
  tax_component_list: [],
})) as [TaxCategory, TaxCategory];
const taxes = [gst18, gst5];
const vendor = { garage_vendor_id: 7, vendor_name: 'Bosch', garage_id: 1 } satisfies GarageVendor;
const filter = { part_id: 3, part_name: 'Oil filter', purchase_price: 118, mrp: 200, purchase_tax_category_id: 18, tax_category_id: 18 };
const shelf = { running_stock: 10, part_id: 3 } as StockMaster;

const line = (changes: Partial<PurchasedPart> = {}): PurchasedPart => ({
  ...fromCatalogue(filter, { isTaxed: true, taxes, stock: shelf }),
  ...changes,
});
function purchase(...lines: PurchasedPart[]): Purchase {
  const one = new Purchase(garage);
  one.set({ vendor, date: '2026-03-05T10:20:30' });
  one.setLines(lines);
  return one;
}

describe('A purchase', () => {
  it('is sent with what its parts and expenses cost', () => {
    const one = purchase(line({ quantity: '3' }));
    const expense = { key: 1, head: 'Freight', amount: 100, comment: '', tax: gst18 };
    one.set({ expenses: [expense], isPaid: true, invoiceNumber: ' A/1 ', currency: { currency_symbol: '$' }, conversionRate: 0.012 });
    expect(one.rows()[0]!.stock()).toBe(13);
    expect(one.request('a,b', false)).toMatchObject({
      vendor_id: 7,
      payment_amount: 472,
      tax_amount: 72,
      purchase_item_tax: 54,
      paid_amount: 472,
      payment_mode: 'CASH',
      payment_reference_number: 'A/1',
      invoice_pdf_link: 'a,b',
      currency: '$',
      conversion_rate: 0.012,
      expenses: [{ expense_head: 'Freight', amount: 118, tax_amount: 18, status: 'PAID', paid_amount: 118 }],
      purchase_items: [
        {
          part_id: 3,
          purchase_quantity: 3,
          purchase_price: 118,
          purchase_tax_category_id: 18,
          tax_value: 18,
          mrp_per_quantity: 200,
          tax_category_id: 18,
          margin: null,
        },
      ],
    });
    one.set({ isPaid: false });
    expect(one.request('', false).paid_amount).toBe(0);
    expect(one.request('', true)).not.toHaveProperty('paid_amount');
  });

  it('without tax is sent without the taxes of its parts', () => {
    const one = purchase(line({ quantity: 3 }));
    one.set({ isTaxed: false });
    expect(one.request('', false)).toMatchObject({
      payment_amount: 300,
      tax_amount: 0,
      purchase_items: [{ purchase_price: 100, purchase_tax_category_id: null, tax_value: null }],
    });
  });

  it.each<[string, number, { hasTax?: boolean; pays?: boolean }, untaxed: number, taxed: number]>([
    ['that holds its tax', 118, {}, 100, 118],
    ['in odd cents', 10.01, {}, 8.4831, 10.01],
    ['of a part without a tax', 118, { hasTax: false }, 118, 118],
    ['of a garage that pays none', 118, { pays: false }, 118, 118],
  ])('has the price without tax while none applies: one %s', (_case, price, { hasTax = true, pays = true }, untaxed, taxed) => {
    const part = { ...filter, purchase_price: price, purchase_tax_category_id: hasTax ? 18 : undefined };
    const one = purchase(fromCatalogue(part, { isTaxed: pays, taxes: [gst18] }));
    const cost = (isTaxed: boolean) => {
      one.set({ isTaxed });
      return one.request('', false).purchase_items[0]!.purchase_price;
    };
    expect([cost(false), cost(true), cost(false), cost(true)]).toEqual([untaxed, taxed, untaxed, taxed]);
    // with its tax again it is the part's price, not a dearer one
    expect(priceWithTax(untaxed, hasTax && pays ? 18 : 0, price)).toBe(price);
  });

  it('gives up its order with the vendor it was for, unless it is stored', () => {
    const order = { purchase_order_id: 9, date: '' };
    const one = purchase(line());
    one.set({ order });
    one.setVendor({ ...vendor, phone: '1' });
    expect([one.form().order, one.rows().length]).toEqual([order, 1]);
    one.setVendor({ ...vendor, garage_vendor_id: 8 });
    expect([one.form().order, one.rows().length]).toEqual([undefined, 0]);
  });

  it('takes the discount off before tax, whichever is said first', () => {
    const one = purchase(line());
    one.setTaxed(false);
    one.set({ discounts: 'PERCENTAGE' });
    one.rows()[0]!.setDiscount('PERCENTAGE', { priceBefore: 200, discount: 10 });
    expect(one.total()).toBe(180);
    one.setTaxed(true);
    expect(one.total()).toBe(212.4);
    one.setTaxed(false);
    expect(one.total()).toBe(180);
  });

  it('takes the discount off a price that is typed digit by digit', () => {
    const one = purchase(line());
    one.setTaxed(false);
    const [row] = one.rows();
    row!.setDiscount('AMOUNT', { priceBefore: 200, discount: 50 });
    for (const priceBefore of ['3', '30', '300']) row!.setDiscount('AMOUNT', { priceBefore });
    expect(one.total()).toBe(250);
  });

  it('with margins sells at what they come to, and keeps the prices when they go', () => {
    const one = purchase(line());
    one.setMargins(true);
    const [row] = one.rows();
    row!.setMargin(20);
    row!.setPrice('200');
    expect(row!.given().sellingPrice).toBe(283.2);
    one.setMargins(false);
    expect(one.request('', false).purchase_items).toMatchObject([{ mrp_per_quantity: 283.2, margin: null }]);
  });

  it.each<[string, Purchase, string | undefined]>([
    ['nothing to store', purchase(), 'Please add parts'],
    ['no quantity', purchase(line(), line({ quantity: '' })), 'Please enter purchase price and quantity.'],
    ['a quantity that takes away', purchase(line({ quantity: -1 })), 'Please enter purchase price and quantity.'],
    ['no price', purchase(line({ price: '' })), 'Please enter purchase price and quantity.'],
    ['a price below 0', purchase(line({ price: '-1' })), 'Purchase price cannot be negative'],
    ['for free', purchase(line({ price: 0 })), undefined],
  ])('is refused or not: %s', (_case, one, error) => expect(purchaseError(one, '2026-03-05T10:20:30')).toBe(error));

  it('may be dated less than two days ahead', () => {
    expect(purchaseError(purchase(line()), '2026-03-03T10:20:31')).toBeUndefined();
    expect(purchaseError(purchase(line()), '2026-03-03T10:20:30')).toBe('Future stock-in dates are not allowed');
  });
});

describe('A purchase order', () => {
  const item = { ...filter, quantity: 5 } as PurchaseOrderItem;
  /** Never was in stock. */
  const wiper = { part_id: 5, part_name: 'Wiper', mrp: 450.125, tax_category_id: 5 };
  const order = (...items: PurchaseOrderItem[]) => ({ purchase_order_id: 9, garage_vendor: vendor, items }) as PurchaseOrder;
  const receive = (purchaseOrder: PurchaseOrder, stock: Partial<StockMaster> = shelf) =>
    orderedPurchase(
      { getGarageStockInfo: () => Promise.resolve([stock as StockMaster]), getPartsByIds: () => Promise.resolve([wiper as PartRecord]) },
      purchaseOrder,
      { garage, taxes },
    );

  it("comes with its vendor, quantities and prices, and with the part's present tax and selling price", async () => {
    const part = { ...filter, mrp: 480, purchase_tax_category_id: 5 };
    const { lines, ...ordered } = await receive(order(item), { ...shelf, part } as StockMaster);
    expect(ordered).toMatchObject({ vendor, isTaxed: true });
    const one = purchase(...lines);
    expect(one.rows()[0]!.price()).toBeCloseTo(118 / 1.05, 10);
    expect(one.request('', false)).toMatchObject({
      payment_amount: 590,
      purchase_items: [{ purchase_quantity: 5, purchase_price: 118, purchase_tax_category_id: 5, tax_value: 5, mrp_per_quantity: 480 }],
    });
    expect([5, 6].map((quantity) => one.rows()[0]!.isMoreThanOrdered(quantity))).toEqual([false, true]);
  });

  it('for a repair order names no selling prices: its parts have those of the catalogue, in stock or not', async () => {
    const { lines } = await receive(order({ ...item, mrp: undefined }, { ...item, ...wiper, mrp: undefined }), {
      ...shelf,
      part: filter,
    } as StockMaster);
    const one = purchase(...lines);
    expect(
      one.request('', false).purchase_items.map(({ mrp_per_quantity, tax_category_id }) => [mrp_per_quantity, tax_category_id]),
    ).toEqual([
      [200, 18],
      [450.13, 5],
    ]);
  });

  it('with an item that has no purchase tax is untaxed as a whole, and that one costs what it was ordered for', async () => {
    const { isTaxed, lines } = await receive(order(item, { ...item, part_id: 4, purchase_tax_category_id: null }));
    expect(isTaxed).toBe(false);
    const one = purchase(...lines);
    one.set({ isTaxed });
    expect(one.rows().map((row) => row.cost())).toEqual([100, 118]);
    expect(one.amounts()).toEqual({ total: 1090, tax: 0 });
  });
});

describe('A stored purchase', () => {
  const row = (changes: Partial<StockPurchase>): StockPurchase => ({
    purchase_order_id: 9,
    stock_purchase_id: 1,
    part_id: 3,
    purchase_quantity: 4,
    purchase_price: 100,
    vendor_id: 7,
    purchase_tax_category_id: 18,
    tax_value: 18,
    mrp_per_quantity: 150,
    tax_category_id: 5,
    margin: null,
    purchase_date: '2024-03-05T04:50:30',
    tax_amount: 61.02,
    payment_reference_number: 'A/1',
    invoice_pdf_link: 'a,b',
    ...changes,
  });
  const order = { purchase_order_id: 9, currency: '$', conversion_rate: 0.012, send_email: true, updated_at: '2024-03-05T04:50:31' };
  const freight = { expense_id: 1, expense_head: 'FREIGHT', amount: 50, paid_amount: 50, status: 'PAID', payment_mode: 'CASH' };
  const backend = {
    getStockInExpenseByPurchaseOrderId: () =>
      Promise.resolve({
        stock_purchases: [row({}), row({ stock_purchase_id: 2, purchase_quantity: 1, purchase_price: 10 })],
        expenses: [freight],
      }),
    getPurchaseOrderById: () => Promise.resolve(order),
    getAllGaragePartVendors: () => Promise.resolve([vendor]),
    getGarageExpensesV3: () =>
      Promise.resolve({ expenses: [freight, { expense_head: 'PART PURCHASE', amount: 410, paid_amount: 400, payment_mode: 'UPI' }] }),
    getGarageStockInfo: () => Promise.resolve([{ ...shelf, running_stock: 20 }]),
    // the part has become dearer meanwhile
    getPartsByIds: () => Promise.resolve([{ ...filter, mrp: 999, purchase_tax_category_id: 5 }]),
  } as unknown as GarageInventoryService;
  const read = () => storedPurchase(backend, 9, { garage, taxes });
  const open = async () => {
    const one = new Purchase(garage);
    one.restore(await read());
    return one;
  };

  it('is sent back as it came, one line for each of its rows, with the present selling price of its part', async () => {
    const one = await open();
    expect(one.form()).toMatchObject({ isTaxed: true, hasMargins: false, date: '2024-03-05T10:20:30', pictures: ['a', 'b'] });
    expect(one.request('a,b', true)).toMatchObject({
      purchase_order_id: '9',
      vendor_id: 7,
      payment_amount: 460,
      payment_mode: 'UPI',
      send_email: true,
      currency: '$',
      updated_at: order.updated_at,
      purchase_items: [
        { stock_purchase_id: 1, purchase_quantity: 4, purchase_price: 100, tax_value: 18, mrp_per_quantity: 999, tax_category_id: 18 },
        { stock_purchase_id: 2, purchase_quantity: 1, purchase_price: 10 },
      ],
    });
    const [first] = one.rows();
    first!.setQuantity(6);
    expect(first!.stock()).toBe(22);
  });

  it("leaves its part's present price alone when it cost something else, unless a margin is typed", () => {
    const one = purchase(fromStored(row({ margin: 20 }), filter, { taxes }));
    one.setMargins(true);
    const [line] = one.rows();
    line!.setPrice(100);
    expect(line!.given()).toMatchObject({ sellingPrice: 200, margin: 20 });
    line!.setMargin(10);
    line!.setPrice(200);
    expect(line!.given().sellingPrice).toBe(259.6);
  });

  it('keeps its margins on a page that shows none, until another selling price is typed', () => {
    const one = purchase(fromStored(row({ margin: 20 }), filter, { taxes }));
    const margin = () => one.request('', true).purchase_items[0]!.margin;
    expect(margin()).toBe(20);
    one.rows()[0]!.setSellingPrice(500);
    expect(margin()).toBeNull();
  });

  it.each<[string, Partial<StockPurchase>, cost: number, tax: number]>([
    ["bought without tax has the part's on top", { tax_amount: 0 }, 118, 18],
    ['taxed when one tax was known for both sides goes on with that', { tax_amount: 19.05 }, 100, 5],
  ])('%s, when it is corrected with tax', (_case, changes, cost, tax) => {
    const stored = row({ purchase_tax_category_id: undefined, tax_value: undefined, ...changes });
    const one = purchase(fromStored(stored, filter, { taxes }));
    expect(one.request('', true).purchase_items).toMatchObject([
      { purchase_price: cost, purchase_tax_category_id: tax, tax_value: tax, tax_category_id: 18 },
    ]);
  });

  it.each<[string, StockPurchase[], tax_amount: number]>([
    ['parts', [row({})], 0],
    ['other costs', [], 61.02],
  ])('leaves a part untaxed beside taxed %s', async (_case, taxed, tax_amount) => {
    const untaxed = row({ stock_purchase_id: 2, purchase_tax_category_id: null, tax_value: null });
    const getStockInExpenseByPurchaseOrderId = () =>
      Promise.resolve({ stock_purchases: [...taxed, untaxed], expenses: [{ ...freight, tax_amount }] });
    const stored = { ...backend, getStockInExpenseByPurchaseOrderId } as unknown as GarageInventoryService;
    const one = purchase();
    one.restore(await storedPurchase(stored, 9, { garage, taxes }));
    expect(one.request('', true).purchase_items?.at(-1)).toMatchObject({ purchase_price: 100, purchase_tax_category_id: null });
    expect(one.amounts().tax).toBe(taxed.length ? 61.02 : 0);
  });

  it('tells what was paid of it, and what too much', async () => {
    const one = await open();
    const figures = () => [one.paid(), one.due(), one.overpaid()];
    expect(figures()).toEqual([450, 10, 0]);
    one.rows()[0]!.setQuantity(3);
    one.set({ expenses: [...one.form().expenses, { key: 2, head: 'RENT', amount: 20, comment: '', tax: gst5 }] });
    expect(figures()).toEqual([450, 21, 90]);
  });

  it('that two correct has what both have changed, and of the very same what is said to stay', async () => {
    const one = await open();
    const [first, second] = one.rows();
    first!.setPrice(200);
    second!.setQuantity(9);
    const [wiper, bulb] = [5, 6].map((part_id) => line({ part: { part_id, part_name: `Part ${part_id}` }, sellingPrice: 999 }));
    one.add(wiper!, bulb!);
    one.set({ comments: 'Counted', expenses: [...one.form().expenses, { key: 2, head: 'RENT', amount: 20, comment: '' }] });

    const latest = await read();
    const [changed, removed] = latest.lines;
    const added = [3, 4].map((id) => ({ ...changed!, stock_purchase_id: id, part: { part_id: id + 1, part_name: `Part ${id + 1}` } }));
    const others = { invoiceNumber: 'A/2', comments: 'Theirs', lines: [{ ...changed!, quantity: 8 }, ...added] };
    const join = (keepsOwn: boolean) => {
      const { value, conflicts } = mergedPurchase(one.draft(), { ...latest, ...others }, keepsOwn);
      const lines = value.lines.map(({ stock_purchase_id, part, quantity, price }) => [stock_purchase_id, part.part_id, quantity, price]);
      return { value, conflicts: conflicts, lines };
    };
    const mine = join(true);
    expect(mine.value).toMatchObject({ invoiceNumber: 'A/2', comments: 'Counted', corrects: latest.corrects });
    expect(mine.value.expenses.map(({ key, head }) => [key, head])).toEqual([
      [1, 'FREIGHT'],
      [2, 'RENT'],
    ]);
    expect(mine.conflicts).toEqual([
      { name: 'Comments', now: 'Theirs' },
      { name: 'Part 5: Qty', now: '4' },
      { name: 'Part 5: Purchase price', now: '84.75 + 18%' },
      { name: 'Oil filter' },
    ]);
    expect(removed).toMatchObject({ quantity: 1 });
    // each part comes once, and what was taken out comes back as another row
    expect(mine.lines).toEqual([
      [1, 3, 8, 200],
      [3, 4, 4, 100],
      [4, 5, 1, 118],
      [undefined, 3, 9, 10],
      [undefined, 6, 1, 118],
    ]);
    const theirs = join(false);
    expect(theirs.value.comments).toBe('Theirs');
    expect(theirs.lines).toEqual([
      [1, 3, 8, 200],
      [3, 4, 4, 100],
      [4, 5, 4, 100],
      [undefined, 6, 1, 118],
    ]);
  });

  it("takes what it sent itself, of which no answer came, for nobody else's", async () => {
    const one = await open();
    one.rows()[0]!.setQuantity(6);
    one.set({ comments: 'First' });
    const { corrects, ...sent } = one.draft();
    one.set({ comments: 'Second', corrects: { ...corrects!, sent } });
    one.rows()[0]!.setQuantity(4);
    const { value, conflicts } = mergedPurchase(one.draft(), { ...(await read()), lines: sent.lines, comments: 'First' }, true);
    expect(conflicts).toEqual([]);
    expect([value.comments, value.lines[0]!.quantity]).toEqual(['Second', 4]);
  });
});
