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
import { purchaseError } from './purchase-errors';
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
function purchaseWith(...lines: PurchasedPart[]): Purchase {
  const purchase = new Purchase(garage);
  purchase.set({ vendor, date: '2026-03-05T10:20:30' });
  purchase.setLines(lines);
  return purchase;
}

describe('A purchase', () => {
  it('is sent with the costs of its parts and expenses', () => {
    const purchase = purchaseWith(line({ quantity: '3' }));
    const expense = { key: 1, head: 'Freight', amount: 100, comment: '', tax: gst18 };
    purchase.set({ expenses: [expense], isPaid: true, invoiceNumber: ' A/1 ', currency: { currency_symbol: '$' }, conversionRate: 0.012 });
    expect(purchase.rows()[0]!.stock()).toBe(13);
    expect(purchase.request('a,b', false)).toMatchObject({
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
    purchase.set({ isPaid: false });
    expect(purchase.request('', false).paid_amount).toBe(0);
    expect(purchase.request('', true)).not.toHaveProperty('paid_amount');
  });

  it('is sent without the taxes of its parts if taxes are switched off', () => {
    const purchase = purchaseWith(line({ quantity: 3 }));
    purchase.set({ isTaxed: false });
    expect(purchase.request('', false)).toMatchObject({
      payment_amount: 300,
      tax_amount: 0,
      purchase_items: [{ purchase_price: 100, purchase_tax_category_id: null, tax_value: null }],
    });
  });

  it.each<[string, number, { hasTax?: boolean; pays?: boolean }, untaxed: number, taxed: number]>([
    ['includes tax', 118, {}, 100, 118],
    ['has odd cents', 10.01, {}, 8.4831, 10.01],
    ['belongs to a part without a tax category', 118, { hasTax: false }, 118, 118],
    ['belongs to a garage without taxes', 118, { pays: false }, 118, 118],
  ])(
    'is sent with the price without tax while taxes are switched off, if the price %s',
    (_case, price, { hasTax = true, pays = true }, untaxed, taxed) => {
      const part = { ...filter, purchase_price: price, purchase_tax_category_id: hasTax ? 18 : undefined };
      const purchase = purchaseWith(fromCatalogue(part, { isTaxed: pays, taxes: [gst18] }));
      const cost = (isTaxed: boolean) => {
        purchase.set({ isTaxed });
        return purchase.request('', false).purchase_items[0]!.purchase_price;
      };
      expect([cost(false), cost(true), cost(false), cost(true)]).toEqual([untaxed, taxed, untaxed, taxed]);
      // adding the tax again results in the original price, not in a higher one
      expect(priceWithTax(untaxed, hasTax && pays ? 18 : 0, price)).toBe(price);
    },
  );

  it('loses its purchase order and its parts when the vendor changes', () => {
    const order = { purchase_order_id: 9, date: '' };
    const purchase = purchaseWith(line());
    purchase.set({ order });
    purchase.setVendor({ ...vendor, phone: '1' });
    expect([purchase.form().order, purchase.rows().length]).toEqual([order, 1]);
    purchase.setVendor({ ...vendor, garage_vendor_id: 8 });
    expect([purchase.form().order, purchase.rows().length]).toEqual([undefined, 0]);
  });

  it('subtracts the discount before tax, regardless of which is entered first', () => {
    const purchase = purchaseWith(line());
    purchase.setTaxed(false);
    purchase.set({ discounts: 'PERCENTAGE' });
    purchase.rows()[0]!.setDiscount('PERCENTAGE', { priceBefore: 200, discount: 10 });
    expect(purchase.total()).toBe(180);
    purchase.setTaxed(true);
    expect(purchase.total()).toBe(212.4);
    purchase.setTaxed(false);
    expect(purchase.total()).toBe(180);
  });

  it('subtracts the discount from a price that is typed digit by digit', () => {
    const purchase = purchaseWith(line());
    purchase.setTaxed(false);
    const [row] = purchase.rows();
    row!.setDiscount('AMOUNT', { priceBefore: 200, discount: 50 });
    for (const priceBefore of ['3', '30', '300']) row!.setDiscount('AMOUNT', { priceBefore });
    expect(purchase.total()).toBe(250);
  });

  it('calculates selling prices from margins, and keeps these prices when margins are switched off', () => {
    const purchase = purchaseWith(line());
    purchase.setMargins(true);
    const [row] = purchase.rows();
    row!.setMargin(20);
    row!.setPrice('200');
    expect(row!.purchased().sellingPrice).toBe(283.2);
    purchase.setMargins(false);
    expect(purchase.request('', false).purchase_items).toMatchObject([{ mrp_per_quantity: 283.2, margin: null }]);
  });

  it.each<[string, Purchase, string | undefined]>([
    ['no parts', purchaseWith(), 'Please add parts'],
    ['no quantity', purchaseWith(line(), line({ quantity: '' })), 'Please enter purchase price and quantity.'],
    ['a negative quantity', purchaseWith(line({ quantity: -1 })), 'Please enter purchase price and quantity.'],
    ['no price', purchaseWith(line({ price: '' })), 'Please enter purchase price and quantity.'],
    ['a negative price', purchaseWith(line({ price: '-1' })), 'Purchase price cannot be negative'],
    ['a price of 0', purchaseWith(line({ price: 0 })), undefined],
  ])('is checked before it is saved: %s', (_case, purchase, error) => expect(purchaseError(purchase, '2026-03-05T10:20:30')).toBe(error));

  it('can have a date that is less than two days in the future', () => {
    expect(purchaseError(purchaseWith(line()), '2026-03-03T10:20:31')).toBeUndefined();
    expect(purchaseError(purchaseWith(line()), '2026-03-03T10:20:30')).toBe('Future stock-in dates are not allowed');
  });
});

describe('A purchase order', () => {
  const item = { ...filter, quantity: 5 } as PurchaseOrderItem;
  /** A part that has never been in stock. */
  const wiper = { part_id: 5, part_name: 'Wiper', mrp: 450.125, tax_category_id: 5 };
  const order = (...items: PurchaseOrderItem[]) => ({ purchase_order_id: 9, garage_vendor: vendor, items }) as PurchaseOrder;
  const receive = (purchaseOrder: PurchaseOrder, stock: Partial<StockMaster> = shelf) =>
    orderedPurchase(
      { getGarageStockInfo: () => Promise.resolve([stock as StockMaster]), getPartsByIds: () => Promise.resolve([wiper as PartRecord]) },
      purchaseOrder,
      { garage, taxes },
    );

  it('is received with its vendor, quantities and prices, and with the current tax and selling price of the part', async () => {
    const part = { ...filter, mrp: 480, purchase_tax_category_id: 5 };
    const { lines, ...ordered } = await receive(order(item), { ...shelf, part } as StockMaster);
    expect(ordered).toMatchObject({ vendor, isTaxed: true });
    const purchase = purchaseWith(...lines);
    expect(purchase.rows()[0]!.price()).toBeCloseTo(118 / 1.05, 10);
    expect(purchase.request('', false)).toMatchObject({
      payment_amount: 590,
      purchase_items: [{ purchase_quantity: 5, purchase_price: 118, purchase_tax_category_id: 5, tax_value: 5, mrp_per_quantity: 480 }],
    });
    expect([5, 6].map((quantity) => purchase.rows()[0]!.isMoreThanOrdered(quantity))).toEqual([false, true]);
  });

  it('without selling prices is received with those of the parts, whether these are in stock or not', async () => {
    const { lines } = await receive(order({ ...item, mrp: undefined }, { ...item, ...wiper, mrp: undefined }), {
      ...shelf,
      part: filter,
    } as StockMaster);
    const purchase = purchaseWith(...lines);
    expect(
      purchase.request('', false).purchase_items.map(({ mrp_per_quantity, tax_category_id }) => [mrp_per_quantity, tax_category_id]),
    ).toEqual([
      [200, 18],
      [450.13, 5],
    ]);
  });

  it('is received without taxes if an item has no purchase tax, and the price of that item stays the same', async () => {
    const { isTaxed, lines } = await receive(order(item, { ...item, part_id: 4, purchase_tax_category_id: null }));
    expect(isTaxed).toBe(false);
    const purchase = purchaseWith(...lines);
    purchase.set({ isTaxed });
    expect(purchase.rows().map((row) => row.cost())).toEqual([100, 118]);
    expect(purchase.amounts()).toEqual({ total: 1090, tax: 0 });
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
    // the price of the part has risen since
    getPartsByIds: () => Promise.resolve([{ ...filter, mrp: 999, purchase_tax_category_id: 5 }]),
  } as unknown as GarageInventoryService;
  const read = () => storedPurchase(backend, 9, { garage, taxes });
  const open = async () => {
    const purchase = new Purchase(garage);
    purchase.restore(await read());
    return purchase;
  };

  it('is sent unchanged, with a line for each stored row and the current selling price of the part', async () => {
    const purchase = await open();
    expect(purchase.form()).toMatchObject({ isTaxed: true, hasMargins: false, date: '2024-03-05T10:20:30', pictures: ['a', 'b'] });
    expect(purchase.request('a,b', true)).toMatchObject({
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
    const [first] = purchase.rows();
    first!.setQuantity(6);
    expect(first!.stock()).toBe(22);
  });

  it("doesn't change the current selling price when the purchase price changes, unless the user enters a margin", () => {
    const purchase = purchaseWith(fromStored(row({ margin: 20 }), filter, { taxes }));
    purchase.setMargins(true);
    const [line] = purchase.rows();
    line!.setPrice(100);
    expect(line!.purchased()).toMatchObject({ sellingPrice: 200, margin: 20 });
    line!.setMargin(10);
    line!.setPrice(200);
    expect(line!.purchased().sellingPrice).toBe(259.6);
  });

  it('keeps its margins on a page without margins, until the user enters another selling price', () => {
    const purchase = purchaseWith(fromStored(row({ margin: 20 }), filter, { taxes }));
    const margin = () => purchase.request('', true).purchase_items[0]!.margin;
    expect(margin()).toBe(20);
    purchase.rows()[0]!.setSellingPrice(500);
    expect(margin()).toBeNull();
  });

  it.each<[string, Partial<StockPurchase>, cost: number, tax: number]>([
    ['adds the tax of the part if it was bought without tax', { tax_amount: 0 }, 118, 18],
    ['uses the selling tax if it was bought with tax', { tax_amount: 19.05 }, 100, 5],
  ])('without a purchase tax %s', (_case, changes, cost, tax) => {
    const stored = row({ purchase_tax_category_id: undefined, tax_value: undefined, ...changes });
    const purchase = purchaseWith(fromStored(stored, filter, { taxes }));
    expect(purchase.request('', true).purchase_items).toMatchObject([
      { purchase_price: cost, purchase_tax_category_id: tax, tax_value: tax, tax_category_id: 18 },
    ]);
  });

  it.each<[string, StockPurchase[], tax_amount: number]>([
    ['parts', [row({})], 0],
    ['other costs', [], 61.02],
  ])('keeps a part without tax next to taxed %s', async (_case, taxed, tax_amount) => {
    const untaxed = row({ stock_purchase_id: 2, purchase_tax_category_id: null, tax_value: null });
    const getStockInExpenseByPurchaseOrderId = () =>
      Promise.resolve({ stock_purchases: [...taxed, untaxed], expenses: [{ ...freight, tax_amount }] });
    const stored = { ...backend, getStockInExpenseByPurchaseOrderId } as unknown as GarageInventoryService;
    const purchase = purchaseWith();
    purchase.restore(await storedPurchase(stored, 9, { garage, taxes }));
    expect(purchase.request('', true).purchase_items?.at(-1)).toMatchObject({ purchase_price: 100, purchase_tax_category_id: null });
    expect(purchase.amounts().tax).toBe(taxed.length ? 61.02 : 0);
  });

  it('shows what was paid, what is due and what is overpaid', async () => {
    const purchase = await open();
    const figures = () => [purchase.paid(), purchase.due(), purchase.overpaid()];
    expect(figures()).toEqual([450, 10, 0]);
    purchase.rows()[0]!.setQuantity(3);
    purchase.set({ expenses: [...purchase.form().expenses, { key: 2, head: 'RENT', amount: 20, comment: '', tax: gst5 }] });
    expect(figures()).toEqual([450, 21, 90]);
  });

  it('contains the changes of both users who correct it, and the user decides about conflicts', async () => {
    const purchase = await open();
    const [first, second] = purchase.rows();
    first!.setPrice(200);
    second!.setQuantity(9);
    const [wiper, bulb] = [5, 6].map((part_id) => line({ part: { part_id, part_name: `Part ${part_id}` }, sellingPrice: 999 }));
    purchase.add(wiper!, bulb!);
    purchase.set({ comments: 'Counted', expenses: [...purchase.form().expenses, { key: 2, head: 'RENT', amount: 20, comment: '' }] });

    const latest = await read();
    const [changed, removed] = latest.lines;
    const added = [3, 4].map((id) => ({ ...changed!, stock_purchase_id: id, part: { part_id: id + 1, part_name: `Part ${id + 1}` } }));
    const others = { invoiceNumber: 'A/2', comments: 'Theirs', lines: [{ ...changed!, quantity: 8 }, ...added] };
    const merge = (keepsOwn: boolean) => {
      const { value, conflicts } = mergedPurchase(purchase.draft(), { ...latest, ...others }, keepsOwn);
      const lines = value.lines.map(({ stock_purchase_id, part, quantity, price }) => [stock_purchase_id, part.part_id, quantity, price]);
      return { value, conflicts, lines };
    };
    const mine = merge(true);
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
    // each part is listed once, and a removed row that is kept becomes a new one
    expect(mine.lines).toEqual([
      [1, 3, 8, 200],
      [3, 4, 4, 100],
      [4, 5, 1, 118],
      [undefined, 3, 9, 10],
      [undefined, 6, 1, 118],
    ]);
    const theirs = merge(false);
    expect(theirs.value.comments).toBe('Theirs');
    expect(theirs.lines).toEqual([
      [1, 3, 8, 200],
      [3, 4, 4, 100],
      [4, 5, 4, 100],
      [undefined, 6, 1, 118],
    ]);
  });

  it("has no conflict with the user's own correction if it was saved but the response was lost", async () => {
    const purchase = await open();
    purchase.rows()[0]!.setQuantity(6);
    purchase.set({ comments: 'First' });
    const { corrects, ...sent } = purchase.draft();
    purchase.set({ comments: 'Second', corrects: { ...corrects!, sent } });
    purchase.rows()[0]!.setQuantity(4);
    const { value, conflicts } = mergedPurchase(purchase.draft(), { ...(await read()), lines: sent.lines, comments: 'First' }, true);
    expect(conflicts).toEqual([]);
    expect([value.comments, value.lines[0]!.quantity]).toEqual(['Second', 4]);
  });
});
