import { lineAmounts } from '#rules/money/line';
import { round } from '#rules/money/rounding';
import { Category } from '../catalogue';
import { Garage } from '../engine/accounts';
import { hoursBetween } from '../engine/times';
import { sum } from '../money';
import { Part, Service } from '../records/catalogue';
import { billedAt, invoicesOf } from '../records/invoices';
import { Order, type Line } from '../records/orders';
import { PurchaseOrder, StockPurchase } from '../records/purchases';
import { codesToWords } from '../printed';
import { Vendor } from '../records/vendors';
import { Movement, StockEntry, stockOf } from '../stock-entries';
import { LOST_SALE_REASONS } from '#rules/stock/lost-sale-reasons';
import { LostSale } from '../stock';
import { Transfer, TransferLine } from '../transfers';
import { billsOf, returnsOf } from './bills';
import { table, type ReportQuery, type TableBuilder } from './table';

const partOf = ({ call }: ReportQuery, id = 0) => call.store.get(Part, id);
const partCells = (reportQuery: ReportQuery, id: number | undefined) => [
  partOf(reportQuery, id)?.part_number,
  partOf(reportQuery, id)?.part_name,
];

/** Returns a function that checks whether a part or service belongs to the requested category, or to one below it. */
function createCategoryFilter({ call: { store }, request: { category_id } }: ReportQuery) {
  if (!category_id) return () => true;
  const namesFrom = (id: number): (string | undefined)[] => [
    store.get(Category, id)?.component_category_name,
    ...store.all(Category, { parent_id: id }).flatMap((category) => namesFrom(category.component_category_id)),
  ];
  const names = new Set(namesFrom(category_id));
  return (item?: { component_category?: string }) => names.has(item?.component_category);
}

/** Orders and deliveries both store "SYSTEM", but only orders have an `order_id`. */
const isDelivery = ({ modified_by_type, order_id }: Movement) => modified_by_type === 'SYSTEM' && !order_id;
const causeOf = ({ t }: ReportQuery, movement: Movement) =>
  t(isDelivery(movement) ? 'Delivery' : movement.modified_by_type === 'SYSTEM' ? 'Order' : codesToWords(movement.modified_by_type));

/**
 * Parts that came into stock, by the day of their arrival or by that of the vendor's invoice. Less the quantities of `stockOut`, they are
 * the change in stock. Deliveries that were corrected later are listed with the corrected values. Parts without a vendor's invoice have no
 * price.
 */
const stockIn: TableBuilder = (reportQuery) => {
  const isInCategory = createCategoryFilter(reportQuery);
  const { by_invoice_date } = reportQuery.request;
  const delivered = reportQuery
    .all(StockPurchase)
    .map((row) => ({ ...row, arrivedAt: by_invoice_date ? row.purchase_date : row.created_at }))
    .filter(({ arrivedAt, part_id }) => reportQuery.inPeriod(arrivedAt) && isInCategory(partOf(reportQuery, part_id)))
    .map(({ arrivedAt, vendor_id, payment_reference_number, part_id, purchase_quantity = 0, purchase_price = 0 }) => [
      reportQuery.day(arrivedAt),
      reportQuery.call.store.get(Vendor, vendor_id ?? 0)?.vendor_name,
      payment_reference_number,
      ...partCells(reportQuery, part_id),
      reportQuery.t('Delivery'),
      purchase_quantity,
      purchase_price,
      round(purchase_quantity * purchase_price),
    ]);
  const others = by_invoice_date
    ? []
    : reportQuery
        .findInPeriod(Movement)
        .filter((row) => (row.quantity ?? 0) > 0 && !row.order_id && !isDelivery(row) && isInCategory(partOf(reportQuery, row.part_id)))
        .map((row) => [
          reportQuery.day(row.created_at),
          '',
          '',
          ...partCells(reportQuery, row.part_id),
          causeOf(reportQuery, row),
          row.quantity,
        ]);
  return table(
    'Date, Vendor, Invoice number, Part number, Part name, Reason, Quantity, Price, Amount',
    [...delivered, ...others],
    'Quantity, Amount',
  );
};

/**
 * Parts that left the stock, by that day or by the date of their invoice. Parts that an order returned on a later day have a negative
 * quantity.
 */
const stockOut: TableBuilder = (reportQuery) => {
  const { by_invoice_date, is_invoice_date = by_invoice_date } = reportQuery.request;
  const isInCategory = createCategoryFilter(reportQuery);
  const dayOnBill = (order_id: number | undefined) => {
    const [bill] = order_id ? invoicesOf(reportQuery.call, { order_id }) : [];
    return bill && billedAt(bill);
  };
  const rows = reportQuery
    .all(Movement)
    .filter((row) => (row.order_id || (row.quantity ?? 0) < 0) && !isDelivery(row) && isInCategory(partOf(reportQuery, row.part_id)))
    .map((row) => ({ ...row, leftAt: is_invoice_date ? dayOnBill(row.order_id) : row.created_at }))
    .filter(({ leftAt }) => reportQuery.inPeriod(leftAt))
    .map(({ leftAt, quantity = 0, ...row }) => ({
      id: row.part_id,
      order_id: row.order_id,
      day: reportQuery.day(leftAt),
      why: causeOf(reportQuery, row),
      quantity: -quantity,
      amount: 0,
    }));
  return table(
    'Date, Part number, Part name, Reason, Order, Quantity',
    sumUp(rows, ({ day, why, order_id }) => [day, why, order_id]).map(({ id, order_id = 0, day, why, quantity }) => [
      day,
      ...partCells(reportQuery, id),
      why,
      reportQuery.call.store.get(Order, order_id)?.external_order_id,
      quantity,
    ]),
    'Quantity',
  );
};

/** The billed quantity and amount of a part or service. */
interface SoldItem {
  order_id?: number;
  day?: string;
  id?: number;
  number?: string;
  name?: string;
  component_category?: string;
  quantity: number;
  amount: number;
}

/** The item of a line. The line's name begins with the number, but the catalogue has number and name separately. */
function itemOf({ call: { store } }: ReportQuery, line: Line): Pick<SoldItem, 'id' | 'number' | 'name' | 'component_category'> {
  if ('part_name' in line) {
    const { part_number: number, part_name: name = line.part_name, component_category } = store.get(Part, line.part_id ?? 0) ?? {};
    return { id: line.part_id, number, name, component_category };
  }
  if (!('service_name' in line)) return {};
  const {
    service_number: number,
    service_name: name = line.service_name,
    component_category,
  } = store.get(Service, line.service_id ?? 0) ?? {};
  return { id: line.service_id, number, name, component_category };
}

/** The items that were billed in the period. Those that customers returned in it have negative quantities. */
function soldItems(reportQuery: ReportQuery, kind: 'parts_break_up' | 'services_break_up'): SoldItem[] {
  const itemsOf = ({ order_id }: Order, time: string | undefined, lines: Line[] = [], sign = 1): SoldItem[] =>
    lines.map((line) => ({
      order_id,
      day: reportQuery.day(time),
      quantity: sign * (line.quantity ?? 0),
      amount: sign * lineAmounts(line).total,
      ...itemOf(reportQuery, line),
    }));
  // both invoices of a split order contain all of its lines
  const bills = billsOf(reportQuery).filter(({ bill }) => bill.invoice_type !== 'INSURANCE');
  return [
    ...bills.flatMap(({ bill, sold }) => itemsOf(sold, billedAt(bill), kind === 'parts_break_up' ? bill.parts_list : bill.labour_list)),
    ...returnsOf(reportQuery).flatMap(({ back, sold }) => itemsOf(sold, back.created_at, back[kind], -1)),
  ];
}

/**
 * Adds up the rows with the same key, with the day of the first. Those that come to 0 are left out. Items that were sold and returned at
 * different prices stay, because their quantity may be 0, but not their amount.
 */
function sumUp<Row extends SoldItem>(rows: Row[], keyOf: (row: Row) => unknown[]): Row[] {
  const sums = new Map<string, Row>();
  for (const row of rows) {
    const key = JSON.stringify([...keyOf(row), row.id ?? row.name]);
    const first = sums.get(key);
    const { quantity = 0, amount = 0 } = first ?? {};
    sums.set(key, { ...(first ?? row), quantity: round(quantity + row.quantity, 3), amount: amount + row.amount });
  }
  return [...sums.values()].filter(({ quantity, amount }) => quantity || round(amount));
}

/** The sold quantity of each item, the largest first. On request, for each day or month. */
function trendTable(reportQuery: ReportQuery, what: string, rows: SoldItem[]) {
  const { group_by, is_price = true } = reportQuery.request;
  const periodOf = ({ day = '' }: SoldItem) => (group_by ? day.slice(0, group_by === 'month' ? 7 : 10) : '');
  // without prices, a row with the quantity 0 would say nothing
  const found = sumUp(rows, (item) => [periodOf(item)]).filter(({ quantity }) => quantity || is_price);
  const heads = [group_by && (group_by === 'month' ? 'Month' : 'Date'), 'Number', what, 'Quantity', is_price && 'Amount'];
  return table(
    heads.filter(Boolean).join(', '),
    found
      .sort((a, b) => periodOf(a).localeCompare(periodOf(b)) || b.quantity - a.quantity)
      .map((item) => [
        ...(group_by ? [periodOf(item)] : []),
        item.number,
        item.name,
        item.quantity,
        ...(is_price ? [round(item.amount)] : []),
      ]),
    is_price ? 'Quantity, Amount' : 'Quantity',
  );
}
const partTrend: TableBuilder = (reportQuery) => trendTable(reportQuery, 'Part', soldItems(reportQuery, 'parts_break_up'));
const serviceTrend: TableBuilder = (reportQuery) => trendTable(reportQuery, 'Service', soldItems(reportQuery, 'services_break_up'));

/** A row for each item of an order. */
function salesList(reportQuery: ReportQuery, what: string, rows: SoldItem[]) {
  const found = sumUp(rows, ({ order_id }) => [order_id]);
  return table(
    `Date, Order, Customer, Vehicle, Number, ${what}, Quantity, Amount`,
    found.map(({ order_id = 0, day, number, name, quantity, amount }) => [
      day,
      ...reportQuery.orderCells(reportQuery.call.store.get(Order, order_id)!),
      number,
      name,
      quantity,
      round(amount),
    ]),
    'Quantity, Amount',
  );
}
const partsSold: TableBuilder = (reportQuery) => salesList(reportQuery, 'Part', soldItems(reportQuery, 'parts_break_up'));
const servicesSold: TableBuilder = (reportQuery) =>
  salesList(reportQuery, 'Service', soldItems(reportQuery, 'services_break_up').filter(createCategoryFilter(reportQuery)));

/** The current stock, as a list for counting the shelves. */
const partAudit: TableBuilder = (reportQuery) => {
  const rows = reportQuery
    .all(StockEntry)
    .map(({ part_id, rack_id, running_stock = 0 }) => [...partCells(reportQuery, part_id), rack_id, running_stock]);
  const nameOf = ([number, name]: (typeof rows)[number]) => `${name ?? ''} ${number ?? ''}`;
  return table(
    'Part number, Part name, Rack, Stock',
    rows.sort((row, other) => nameOf(row).localeCompare(nameOf(other))),
    'Stock',
  );
};

/** How long the parts have been in stock on the requested day. */
const ageing: TableBuilder = (reportQuery) => {
  /** By part, how much its stock has changed after the requested day. */
  const changesSince = new Map<number, number>();
  for (const { part_id = 0, quantity = 0, created_at = '' } of reportQuery.all(Movement))
    if (created_at > reportQuery.to) changesSince.set(part_id, (changesSince.get(part_id) ?? 0) + quantity);
  const arrivals = new Map(
    reportQuery
      .all(Movement)
      // parts that are returned from an order were in stock before
      .filter(({ quantity = 0, created_at = '', order_id }) => quantity > 0 && !order_id && created_at <= reportQuery.to)
      .map(({ part_id, created_at }) => [part_id, created_at]),
  );
  const rows = reportQuery.all(StockEntry).map(({ part_id = 0, running_stock = 0, rack_id }) => {
    const stock = round(running_stock - (changesSince.get(part_id) ?? 0), 3);
    const arrivedAt = arrivals.get(part_id);
    const days = arrivedAt && Math.floor(hoursBetween(arrivedAt, reportQuery.to) / 24);
    return [
      ...partCells(reportQuery, part_id),
      rack_id,
      stock,
      round(stock * (partOf(reportQuery, part_id)?.purchase_price ?? 0)),
      reportQuery.day(arrivedAt),
      days,
    ];
  });
  return table('Part number, Part name, Rack, Stock, Value, Last arrival, Days since', rows, 'Stock, Value');
};

const purchaseOrders: TableBuilder = (reportQuery) =>
  table(
    'Date, Number, Vendor, Status, Decided by, Items, Amount',
    reportQuery
      .findInPeriod(PurchaseOrder)
      .map(({ date, purchase_reference_number, vendor_id, status, approved_by_name, items = [] }) => [
        reportQuery.day(date),
        purchase_reference_number,
        reportQuery.call.store.get(Vendor, vendor_id ?? 0)?.vendor_name,
        status,
        approved_by_name,
        items.length,
        round(sum(items.map(({ quantity = 0, purchase_price = 0 }) => quantity * purchase_price))),
      ]),
    'Amount',
  );

const transfers: TableBuilder = (reportQuery) => {
  const branch = (id = 0) => reportQuery.call.store.get(Garage, id)?.garage_name;
  const ownGarages = new Set(reportQuery.call.garage_ids);
  const all = reportQuery.call.store
    .all(Transfer)
    .filter(({ garage_id = 0, giver = 0 }) => ownGarages.has(garage_id) || ownGarages.has(giver));
  const rows = all
    .filter(({ created_at, status }) => status !== 'DRAFT' && reportQuery.inPeriod(created_at))
    .flatMap(({ transfer_id, garage_id, giver, number, status, created_at }) =>
      reportQuery.call.store
        .all(TransferLine, { transfer_id })
        .map(({ given_part, requested_quantity, dispatched_quantity, is_sent }) => [
          reportQuery.day(created_at),
          number,
          branch(giver),
          branch(garage_id),
          status,
          ...partCells(reportQuery, given_part),
          requested_quantity,
          is_sent ? dispatched_quantity : 0,
        ]),
    );
  return table('Date, Number, From, To (branch), Status, Part number, Part name, Requested, Sent', rows, 'Requested, Sent');
};

const lostSales: TableBuilder = (reportQuery) =>
  table(
    'Date, Part, Customer, Mobile number, Reason, In stock now',
    reportQuery
      .findInPeriod(LostSale)
      .map(({ created_at, part_id, part_name, customer_name, mobile_number, reason }) => [
        reportQuery.day(created_at),
        part_name,
        customer_name,
        mobile_number,
        reason && reason in LOST_SALE_REASONS ? reportQuery.t(LOST_SALE_REASONS[reason]!) : reason,
        stockOf(reportQuery.call, part_id)?.running_stock,
      ]),
  );

export const stock = {
  STOCK_IN_REPORT: stockIn,
  STOCK_OUT_REPORT: stockOut,
  SALES_REPORT: partTrend,
  SERVICE_SALES_REPORT: serviceTrend,
  SERVICE_OUT_REPORT: servicesSold,
  PART_WITHOUT_INVENTORY_REPORT: partsSold,
  PART_AUDIT: partAudit,
  STOCK_STATUS: ageing,
  PURCHASE_ORDER: purchaseOrders,
  INTER_BRANCH_TRANSFER_REPORT: transfers,
  LOST_SALE_REPORT: lostSales,
} satisfies Record<string, TableBuilder>;
