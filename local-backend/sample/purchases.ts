import { priceWithoutTax } from '#rules/money/purchase-price';
import { round } from '#rules/money/rounding';
import { add, change, type Call } from '../engine/call';
import { at, later, utcNow } from '../engine/times';
import { sum } from '../money';
import { file } from '../purchase-orders';
import type { Part } from '../records/catalogue';
import { purchaseOrder, type PurchaseOrder } from '../records/purchases';
import { vendor, vendorPrice } from '../records/vendors';
import { stockEntry, stockOf } from '../shelf';
import { stockUp } from '../stock-in';
import { VENDORS } from './lists';
import type { Masters } from './masters';
import type { Chance } from './random';

type Vendor = ReturnType<typeof addVendors>[number];

const addVendors = (call: Call, luck: Chance) =>
  VENDORS.map(({ area, ...known }) =>
    add(call, vendor, { ...known, address: `${luck.number(2, 90)}, ${area}`, phone: luck.code('98########') }),
  );

/** The lines of a delivery: what is missing on the shelves and some more, at the price that was paid last. */
function itemsOf(call: Call, luck: Chance, parts: Part[], taxes: Masters['taxes']) {
  return parts.map((one) => {
    const { part_id, mrp: mrp_per_quantity, purchase_price = 0, tax_category_id, purchase_tax_category_id } = one;
    const tax_value = taxes.find((tax) => tax.tax_category_id === purchase_tax_category_id)?.total_value;
    const { capacity, running_stock = 0 } = stockOf(call, part_id) ?? {};
    const missing = Math.max(0, -running_stock);
    const purchase_quantity = missing + Math.max(2, Math.round(((capacity ?? 20) * luck.number(1, 3)) / 10));
    const prices = { purchase_price, mrp_per_quantity, tax_category_id, purchase_tax_category_id, tax_value };
    return { part_id, purchase_quantity, purchase_quantity_original: purchase_quantity, ...prices };
  });
}

function deliver(call: Call, luck: Chance, from: Vendor, parts: Part[], taxes: Masters['taxes'], order?: PurchaseOrder): void {
  const purchase_items = itemsOf(call, luck, parts, taxes);
  const cost = ({ purchase_quantity, purchase_price }: (typeof purchase_items)[number]) => purchase_quantity * purchase_price;
  const payment_amount = round(sum(purchase_items.map(cost)));
  const tax_amount = round(sum(purchase_items.map((item) => cost(item) - priceWithoutTax(cost(item), item.tax_value ?? 0))));
  stockUp(call, {
    vendor_id: from.garage_vendor_id,
    purchase_order_id: order?.purchase_order_id,
    purchase_items,
    payment_amount,
    tax_amount,
    purchase_item_tax: tax_amount,
    paid_amount: luck.pick([0, 0, round(payment_amount / 2), payment_amount, payment_amount]),
    payment_mode: luck.pick(['CASH', 'BANK_TRANSFER']),
    payment_reference_number: luck.code('INV-#####'),
    purchase_date: utcNow(),
  });
}

/** Two months of orders and deliveries, and some orders that still wait for somebody. */
export function addPurchases(call: Call, luck: Chance, { parts, taxes }: Masters): void {
  const vendors = addVendors(call, luck);
  const everyday = parts.filter(({ is_generic }) => is_generic !== false);
  const write = (from: Vendor, status: string, comment?: string) => {
    const ordered = itemsOf(call, luck, luck.some(everyday, luck.number(1, 4)), taxes);
    const items = ordered.map(({ part_id, purchase_quantity: quantity, purchase_price, tax_value, ...prices }) => {
      const { part_name, part_number, unit } = parts.find((one) => one.part_id === part_id)!;
      const tax = { purchase_price_tax_value: tax_value, purchase_price_tax: round(priceWithoutTax(purchase_price, tax_value ?? 0)) };
      const { purchase_tax_category_id, tax_category_id, mrp_per_quantity: mrp } = prices;
      const about = { part_id, part_name, part_number, unit, mrp, tax_category_id };
      return { ...about, quantity, purchase_price, purchase_tax_category_id, ...tax };
    });
    const { user_id: approved_by, display_name: approved_by_name } = call.user;
    const decided = status === 'CREATED' ? {} : { approved_by, approved_by_name };
    return change(call, purchaseOrder, file(call, { vendor_id: from.garage_vendor_id, items, comment }), { status, ...decided });
  };
  for (const [index, one] of everyday.entries()) {
    const entry = stockOf(call, one.part_id);
    const usual = vendors[index % vendors.length]!;
    if (entry && luck.percent(40)) change(call, stockEntry, entry, { vendor_id: usual.garage_vendor_id });
    const agreed = { part_id: one.part_id, vendor_id: usual.garage_vendor_id };
    if (luck.percent(20)) add(call, vendorPrice, { ...agreed, purchase_price: Math.round((one.purchase_price ?? 0) * 0.95) });
  }
  for (let day = -60; day < -2; day += 6)
    at(later(utcNow(), 24 * day), () => {
      const from = luck.pick(vendors);
      if (luck.percent(50)) deliver(call, luck, from, luck.some(everyday, luck.number(1, 4)), taxes);
      else {
        const ordered = write(from, 'APPROVED');
        const ids = ordered.items!.map(({ part_id }) => part_id);
        deliver(
          call,
          luck,
          from,
          parts.filter(({ part_id }) => ids.includes(part_id)),
          taxes,
          ordered,
        );
      }
    });
  at(later(utcNow(), -30), () => {
    change(call, purchaseOrder, write(vendors[1]!, 'REJECTED'), { approval_comment: 'Too dear: please ask for an offer' });
    write(vendors[0]!, 'APPROVED', 'Before noon, please');
    write(vendors[2]!, 'APPROVED');
  });
  // parts that the orders took before they were there
  const missing = parts.filter(({ part_id }) => (stockOf(call, part_id)?.running_stock ?? 0) < 0);
  if (missing.length) deliver(call, luck, vendors[0]!, missing, taxes);
  write(vendors[0]!, 'CREATED');
  write(vendors[3]!, 'CREATED', 'The bulbs in the box of ten');
}
