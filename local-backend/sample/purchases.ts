/*
 * Fills the purchasing side of a sample garage with vendors, agreed prices, purchase orders and
 * deliveries. The vendors have to be added first, because the other steps need their ids and their
 * `sells` tests. Deliveries and purchase orders take their quantities from the stock at the moment
 * they are made, so the result depends on which orders have used parts by then. That is why
 * deliveryEvents returns callbacks with times and checks the stock only when they run, while
 * addPurchases does its work when called and sets past times with at().
 */
import { withoutTax } from '#rules/money/tax';
import { round } from '#rules/money/rounding';
import { add, change, garageOf, type Call } from '../engine/call';
import { at, utcNow } from '../engine/times';
import { sum } from '../money';
import { storePurchaseOrder } from '../purchase-orders';
import type { Part } from '../records/catalogue';
import { PurchaseOrder } from '../records/purchases';
import { Vendor, VendorPrice } from '../records/vendors';
import { StockEntry, stockOf } from '../stock-entries';
import { storeDelivery } from '../stock-in';
import type { Event, WorkingHours } from './hours';
import { VENDORS } from './lists';
import type { Masters } from './masters';
import { createRandom, type Random } from './random';

/** A stored vendor, and which parts it sells. */
interface SampleVendor {
  garage_vendor_id: number;
  sells: (part: Part) => boolean;
}

export function addVendors(call: Call, random: Random): SampleVendor[] {
  const country = garageOf(call).country_code === 'SA' ? 'SA' : 'IN';
  const listed = VENDORS[country];
  // The categories that at least one vendor claims. Vendors without a list of their own leave
  // these out.
  const specialCategories = listed.flatMap(({ sells = [] }) => sells);
  return listed.map(({ area, sells, ...vendor }) => {
    const address = `${random.number(2, 90)}, ${area}`;
    const phone = random.code(country === 'SA' ? '55#######' : '98########');
    const { garage_vendor_id } = add(call, Vendor, { ...vendor, address, phone });
    // A vendor with a list sells just those categories, and one without a list sells whatever
    // nobody has claimed. If only one vendor lists a category, its parts come from that vendor
    // alone.
    const isSold = (category = '') => (sells ? sells.includes(category) : !specialCategories.includes(category));
    return { garage_vendor_id, sells: ({ component_category }) => isSold(component_category) };
  });
}

/** The lines of a delivery that fills the shelves again, at the current purchase price. */
function itemsOf(call: Call, parts: Part[], taxes: Masters['taxes']) {
  return parts.map((part) => {
    const { part_id, mrp: mrp_per_quantity, purchase_price = 0, tax_category_id, purchase_tax_category_id } = part;
    const tax_value = taxes.find((tax) => tax.tax_category_id === purchase_tax_category_id)?.total_value;
    const { capacity = 4, running_stock = 0 } = stockOf(call, part_id) ?? {};
    // Fills up to the capacity, in whole units and at least 2. A capacity of 10 with 3.5 in stock
    // gives 7, and with 9 in stock it gives 2. Negative stock adds to the quantity: 4 and -2 give
    // 6.
    const purchase_quantity = Math.max(2, Math.ceil(capacity - running_stock));
    const prices = { purchase_price, mrp_per_quantity, tax_category_id, purchase_tax_category_id, tax_value };
    return { part_id, purchase_quantity, purchase_quantity_original: purchase_quantity, ...prices };
  });
}

/**
 * With `order`, the delivery refers to that purchase order. The quantities are still worked out
 * anew from the stock and not copied, so the two agree only if the stock hasn't changed in
 * between.
 */
function addDelivery(
  call: Call,
  random: Random,
  vendor: SampleVendor,
  parts: Part[],
  taxes: Masters['taxes'],
  order?: PurchaseOrder,
): void {
  const purchase_items = itemsOf(call, parts, taxes);
  const cost = ({ purchase_quantity, purchase_price }: (typeof purchase_items)[number]) => purchase_quantity * purchase_price;
  const payment_amount = round(sum(purchase_items.map(cost)));
  // The tax is the part of the cost that withoutTax takes off. The differences are rounded once,
  // after adding, so that rounding errors of single lines don't pile up.
  const tax_amount = round(sum(purchase_items.map((item) => cost(item) - withoutTax(cost(item), item.tax_value ?? 0))));
  // Repeated values in the list of paid amounts act as weights: two in five deliveries are unpaid,
  // one is half paid and two are paid in full.
  storeDelivery(call, {
    vendor_id: vendor.garage_vendor_id,
    purchase_order_id: order?.purchase_order_id,
    purchase_items,
    payment_amount,
    tax_amount,
    purchase_item_tax: tax_amount,
    paid_amount: random.pick([0, 0, round(payment_amount / 2), payment_amount, payment_amount]),
    payment_mode: random.pick(['CASH', 'BANK_TRANSFER']),
    payment_reference_number: random.code('INV-#####'),
    purchase_date: utcNow(),
  });
}

/** Adds a purchase order. Unless it is still new, the user has approved or rejected it. */
function addPurchaseOrder(
  call: Call,
  vendor: SampleVendor,
  { parts, taxes }: Pick<Masters, 'parts' | 'taxes'>,
  status: string,
  comment?: string,
) {
  // A purchase order names some fields differently from a delivery, such as `quantity` and `mrp`.
  // Only the fields listed here are passed on, so purchase_quantity_original is dropped.
  const items = itemsOf(call, parts, taxes).map(({ part_id, purchase_quantity: quantity, purchase_price, tax_value, ...prices }) => {
    const { part_name, part_number, unit } = parts.find((part) => part.part_id === part_id)!;
    const tax = { purchase_price_tax_value: tax_value, purchase_price_tax: round(withoutTax(purchase_price, tax_value ?? 0)) };
    const { purchase_tax_category_id, tax_category_id, mrp_per_quantity: mrp } = prices;
    const details = { part_id, part_name, part_number, unit, mrp, tax_category_id };
    return { ...details, quantity, purchase_price, purchase_tax_category_id, ...tax };
  });
  const { user_id: approved_by, display_name: approved_by_name } = call.user;
  // A rejected order also records the user here, as the one who decided.
  const decided = status === 'CREATED' ? {} : { approved_by, approved_by_name };
  return change(call, PurchaseOrder, storePurchaseOrder(call, { vendor_id: vendor.garage_vendor_id, items, comment }), {
    status,
    ...decided,
  });
}

/**
 * Only an explicit false excludes a part. A missing value counts as everyday.
 */
const isEveryday = ({ is_generic }: Part) => is_generic !== false;

/** Every other morning, one of the vendors delivers the parts that have run short. Half of the deliveries have a purchase order. */
export function deliveryEvents(call: Call, hours: WorkingHours, { parts, taxes }: Masters, vendors: SampleVendor[], days: number): Event[] {
  // With a capacity of 10, a part is short at 4 but not at 5. A part without a stock entry
  // compares 0 with 0 and is never short.
  const isShort = ({ part_id }: Part) => {
    const { capacity = 0, running_stock = 0 } = stockOf(call, part_id) ?? {};
    return running_stock < capacity / 2;
  };
  // Seven days give three events, and the vendors take turns. Each event has a generator seeded
  // with its index, so the draws of one delivery don't shift those of another.
  return Array.from({ length: Math.floor(days / 2) }, (_, index) => {
    const random = createRandom(index);
    const vendor = vendors[index % vendors.length]!;
    const deliverShortParts = () => {
      const short = parts.filter((part) => isEveryday(part) && vendor.sells(part) && isShort(part));
      if (!short.length) return;
      const ordered = random.percent(50) ? addPurchaseOrder(call, vendor, { parts: short, taxes }, 'APPROVED') : undefined;
      addDelivery(call, random, vendor, short, taxes, ordered);
    };
    // The first delivery is 1.70 to 1.95 days ago and the next one two days earlier, give or take
    // the draw. The time is drawn while the list is built, before the callback draws anything.
    return [hours.ago(2 * index + 1 + random.number(70, 95) / 100), deliverShortParts];
  });
}

/** Stores the usual vendors of parts, agreed prices, and purchase orders that aren't delivered yet. */
export function addPurchases(call: Call, random: Random, hours: WorkingHours, { parts, taxes }: Masters, vendors: SampleVendor[]): void {
  const everyday = parts.filter(isEveryday);
  const order = (vendor: SampleVendor, status: string, comment?: string) => {
    const chosen = random.some(everyday.filter(vendor.sells), random.number(1, 4));
    return addPurchaseOrder(call, vendor, { parts: chosen, taxes }, status, comment);
  };
  for (const item of everyday) {
    const entry = stockOf(call, item.part_id);
    // Takes the first vendor that sells the part. Every everyday part needs one, or this line
    // throws.
    const { garage_vendor_id: vendor_id, sells } = vendors.find((vendor) => vendor.sells(item))!;
    if (entry && random.percent(40)) change(call, StockEntry, entry, { vendor_id });
    // at least one price is agreed with each vendor
    const isAgreed = random.percent(20) || everyday.find(sells) === item;
    // The agreed price is 95 percent of the usual one in whole units, so 99 becomes 94.
    if (isAgreed)
      add(call, VendorPrice, { part_id: item.part_id, vendor_id, purchase_price: Math.round((item.purchase_price ?? 0) * 0.95) });
  }
  // The purchase orders here and below use the vendors at index 0 to 3, so each country's list
  // needs at least four.
  at(hours.ago(1.4), () => {
    change(call, PurchaseOrder, order(vendors[1]!, 'REJECTED'), { approval_comment: 'Too expensive. Please ask for an offer' });
    order(vendors[0]!, 'APPROVED', 'Before noon, please');
    order(vendors[2]!, 'APPROVED');
  });
  at(hours.ago(0.5), () => {
    // parts that orders used before they were delivered
    const missing = parts.filter(({ part_id }) => (stockOf(call, part_id)?.running_stock ?? 0) < 0);
    // This delivery isn't limited to what the vendor sells, so that no part is left out. A stock
    // of -3 with a capacity of 10 is delivered as 13.
    if (missing.length) addDelivery(call, createRandom(missing.length), vendors[0]!, missing, taxes);
    order(vendors[0]!, 'CREATED');
    order(vendors[3]!, 'CREATED', 'Before Saturday, please');
  });
}
