import { lineAmounts } from '../../src/domain/money/line';
import { round } from '../../src/domain/money/rounding';
import { garage } from '../engine/accounts';
import { sum } from '../money';
import { part, service } from '../records/catalogue';
import { invoice, invoicesOf } from '../records/invoices';
import { order, type Line } from '../records/orders';
import { purchaseOrder, stockPurchase } from '../records/purchases';
import { vendor } from '../records/vendors';
import { movement, stockEntry, stockOf } from '../shelf';
import { lostSale } from '../stock';
import { transfer, transferLine } from '../transfers';
import { table, type Asked, type Maker } from './table';

const partOf = ({ call }: Asked, id = 0) => call.store.get(part, id);
const named = (asked: Asked, id: number | undefined) => [partOf(asked, id)?.part_number, partOf(asked, id)?.part_name];

const stockIn: Maker = (asked) =>
  table(
    'Date, Vendor, Invoice number, Part number, Part name, Quantity, Price, Amount',
    asked
      .all(stockPurchase)
      .filter(({ created_at, purchase_date }) => asked.inPeriod(asked.request.by_invoice_date ? purchase_date : created_at))
      .map(({ purchase_date, vendor_id, payment_reference_number, part_id, purchase_quantity = 0, purchase_price = 0 }) => [
        ...[asked.day(purchase_date), asked.call.store.get(vendor, vendor_id ?? 0)?.vendor_name, payment_reference_number],
        ...[...named(asked, part_id), purchase_quantity, purchase_price, round(purchase_quantity * purchase_price)],
      ]),
    'Quantity, Amount',
  );
/** On the day it left, or on that of the invoice it is on. */
const stockOut: Maker = (asked) => {
  const { by_invoice_date, is_invoice_date = by_invoice_date } = asked.request;
  const billedAt = (order_id: number | undefined) => order_id && invoicesOf(asked.call, { order_id })[0]?.created_at;
  return table(
    'Date, Part number, Part name, Why, Order, Quantity',
    asked
      .all(movement)
      .filter(({ quantity = 0 }) => quantity < 0)
      .map((one) => ({ ...one, left: (is_invoice_date ? billedAt(one.order_id) : one.created_at) || undefined }))
      .filter(({ left }) => asked.inPeriod(left))
      .map(({ left, part_id, modified_by_type, order_id, quantity = 0 }) => [
        ...[asked.day(left), ...named(asked, part_id), modified_by_type],
        ...[asked.call.store.get(order, order_id ?? 0)?.external_order_id, -quantity],
      ]),
    'Quantity',
  );
};

interface Sold {
  /** The day or month, where the report has rows for each. */
  period?: string;
  number?: string;
  name?: string;
  quantity: number;
  amount: number;
}
/** What was billed of each thing, most first, and of each day or month if that is asked for. */
function sales(asked: Asked, lines: (bill: { parts_list?: Line[]; labour_list?: Line[] }) => Line[] | undefined): Sold[] {
  const sold = new Map<string, Sold>();
  const { group_by } = asked.request;
  for (const bill of asked.made(invoice).filter(({ is_void }) => !is_void)) {
    const period = group_by && asked.day(bill.created_at)?.slice(0, group_by === 'month' ? 7 : 10);
    for (const line of lines(bill) ?? []) {
      const [number, name] =
        'service_name' in line
          ? [line.service_number, line.service_name]
          : 'part_name' in line
            ? [line.part_number ?? line.hsn, line.part_name]
            : [];
      const id = JSON.stringify([period, number, name]);
      const known = sold.get(id) ?? { period, number, name, quantity: 0, amount: 0 };
      known.quantity += line.quantity ?? 0;
      known.amount += lineAmounts(line).total;
      sold.set(id, known);
    }
  }
  return [...sold.values()].sort((a, b) => (a.period ?? '').localeCompare(b.period ?? '') || b.quantity - a.quantity);
}
const soldTable = ({ request: { group_by, is_price = true } }: Asked, what: string, sold: Sold[]) =>
  table(
    [...(group_by ? [group_by === 'month' ? 'Month' : 'Date'] : []), 'Number', what, 'Quantity', ...(is_price ? ['Amount'] : [])].join(
      ', ',
    ),
    sold.map(({ period, number, name, quantity, amount }) => [
      ...(group_by ? [period] : []),
      ...[number, name, quantity],
      ...(is_price ? [round(amount)] : []),
    ]),
    is_price ? 'Quantity, Amount' : 'Quantity',
  );
const partSales: Maker = (asked) =>
  soldTable(
    asked,
    'Part',
    sales(asked, ({ parts_list }) => parts_list),
  );
const serviceSales: Maker = (asked) =>
  soldTable(
    asked,
    'Service',
    sales(asked, ({ labour_list }) => labour_list),
  );

/** Parts that were sold though the garage keeps no stock of them. */
const withoutStock: Maker = (asked) => {
  const kept = new Set(asked.all(stockEntry).map(({ part_id }) => partOf(asked, part_id)?.part_name));
  return soldTable(
    asked,
    'Part',
    sales(asked, ({ parts_list }) => parts_list?.filter((line) => 'part_name' in line && !kept.has(line.part_name))),
  );
};

/** Every movement of the parts and what was left after it. */
const partAudit: Maker = (asked) => {
  const left = new Map<number, number>();
  const rows = asked
    .all(movement)
    .map(({ created_at, part_id = 0, modified_by_type, vendor_name, branch_name, quantity = 0, created_by_name }) => {
      left.set(part_id, round((left.get(part_id) ?? 0) + quantity, 3));
      const who = [modified_by_type, vendor_name ?? branch_name, created_by_name];
      return [asked.day(created_at), ...named(asked, part_id), ...who, quantity, left.get(part_id)];
    });
  return table('Date, Part number, Part name, Why, With whom, By, Quantity, Stock', rows);
};

/** How long the parts lie already, on the day that was asked for. */
const ageing: Maker = (asked) => {
  const later = new Map<number, number>();
  for (const { part_id = 0, quantity = 0, created_at = '' } of asked.all(movement))
    if (created_at > asked.until()) later.set(part_id, (later.get(part_id) ?? 0) + quantity);
  const arrivals = new Map(
    asked
      .all(movement)
      .filter(({ quantity = 0, created_at = '' }) => quantity > 0 && created_at <= asked.until())
      .map(({ part_id, created_at }) => [part_id, created_at]),
  );
  const rows = asked.all(stockEntry).map(({ part_id = 0, running_stock = 0, rack_id }) => {
    const stock = round(running_stock - (later.get(part_id) ?? 0), 3);
    const came = arrivals.get(part_id);
    const days = came && Math.floor((Date.parse(asked.until()) - Date.parse(came)) / 86_400_000);
    return [...named(asked, part_id), rack_id, stock, round(stock * (partOf(asked, part_id)?.purchase_price ?? 0)), asked.day(came), days];
  });
  return table('Part number, Part name, Rack, Stock, Value, Last arrival, Days since', rows, 'Stock, Value');
};

const purchaseOrders: Maker = (asked) =>
  table(
    'Date, Number, Vendor, Status, Decided by, Parts, Amount',
    asked
      .made(purchaseOrder)
      .map(({ date, purchase_reference_number, vendor_id, status, approved_by_name, items = [] }) => [
        ...[
          asked.day(date),
          purchase_reference_number,
          asked.call.store.get(vendor, vendor_id ?? 0)?.vendor_name,
          status,
          approved_by_name,
        ],
        ...[items.length, round(sum(items.map(({ quantity = 0, purchase_price = 0 }) => quantity * purchase_price)))],
      ]),
    'Amount',
  );

const transfers: Maker = (asked) => {
  const branch = (id = 0) => asked.call.store.get(garage, id)?.garage_name;
  const ours = new Set(asked.call.garage_ids);
  const all = asked.call.store.all(transfer).filter(({ garage_id = 0, giver = 0 }) => ours.has(garage_id) || ours.has(giver));
  const rows = all
    .filter(({ created_at, status }) => status !== 'DRAFT' && asked.inPeriod(created_at))
    .flatMap(({ transfer_id, garage_id, giver, number, status, created_at }) =>
      asked.call.store
        .all(transferLine, { transfer_id })
        .map(({ given_part, requested_quantity, dispatched_quantity, is_sent }) => [
          ...[asked.day(created_at), number, branch(giver), branch(garage_id), status, ...named(asked, given_part)],
          ...[requested_quantity, is_sent ? dispatched_quantity : 0],
        ]),
    );
  return table('Date, Number, From, To, Status, Part number, Part name, Asked for, Sent', rows, 'Asked for, Sent');
};

const lostSales: Maker = (asked) =>
  table(
    'Date, Part, Customer, Mobile number, Reason, In stock now',
    asked
      .made(lostSale)
      .map(({ created_at, part_id, part_name, customer_name, mobile_number, reason }) => [
        ...[asked.day(created_at), part_name, customer_name, mobile_number, reason, stockOf(asked.call, part_id)?.running_stock],
      ]),
  );

const serviceList: Maker = (asked) => {
  const sold = new Map(sales(asked, ({ labour_list }) => labour_list).map((one) => [one.name, one]));
  const rows = asked
    .all(service)
    .filter(({ active }) => active !== false)
    .map(({ service_number, service_name, hours, price }) => [
      service_number,
      service_name,
      hours,
      price,
      sold.get(service_name)?.quantity ?? 0,
    ]);
  return table('Number, Service, Hours, Price, Done in the period', rows, 'Done in the period');
};

export const stock = {
  STOCK_IN_REPORT: stockIn,
  STOCK_OUT_REPORT: stockOut,
  SALES_REPORT: partSales,
  SERVICE_SALES_REPORT: serviceSales,
  SERVICE_OUT_REPORT: serviceList,
  PART_WITHOUT_INVENTORY_REPORT: withoutStock,
  PART_AUDIT: partAudit,
  STOCK_STATUS: ageing,
  PURCHASE_ORDER: purchaseOrders,
  INTER_BRANCH_TRANSFER_REPORT: transfers,
  LOST_SALE_REPORT: lostSales,
} satisfies Record<string, Maker>;
