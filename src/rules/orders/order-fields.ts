import { mergeChoices } from '#core/typed/merge-choices';
import { mergeRows, baseRows, keyRows } from '#core/typed/merge-rows';
import { text } from '#core/words/text';
import type { Invoice } from '#backend/invoices';
import type { InspectedItem, OrderPackage, OrderProperty, OrderRequest } from '#backend/orders';
import type { Amount } from '#rules/money/rounding';
import { joinRequests, storedRequests } from './requests';
import { taxRateOf, type TaxRates } from '#rules/money/tax';

/** The three versions of a value in a merge: the user's, the one that both started from, and the one stored now. */
export type Versions<T> = readonly [mine: T, before: T, stored: T];

/** A conflict: both users have changed the same value. */
export interface OrderConflict {
  /** The label on the screen or, if `isTyped` is set, a text that a user has entered. */
  name: string;
  isTyped?: boolean;
  /** The stored value, if it can be shown to users. */
  now?: string | number;
}
export interface Merged<T> {
  value: T;
  conflicts: OrderConflict[];
}

/**
 * How to read, write and merge one value of a record. `sent` are the user's own earlier attempts that got no response and may have been
 * stored. In a conflict the stored value wins, unless `keepsMine` is set.
 */
export interface MergeableField<T, R> {
  /** Reads the value from the record. */
  of: (record: R) => T;
  /** The members of the record that contain the value. */
  as: (value: T) => object;
  /** The text by which two values are compared. */
  contentOf: (value: T) => string;
  merge: (versions: Versions<T>, sent: readonly T[], keepsMine: boolean) => Merged<T>;
}
type Place<T, R> = Pick<MergeableField<T, R>, 'of' | 'as'>;

/** Merges a value that can't be combined: one version wins. `contentOf` returns the text by which two values are compared. */
export function mergeValue<T>(
  [mine, before, stored]: Versions<T>,
  contentOf: (value: T) => string,
  sent: readonly T[] = [],
  keepsMine = false,
): { value: T; hasConflict: boolean } {
  const now = contentOf(stored);
  if ([mine, before, ...sent].some((item) => contentOf(item) === now)) return { value: mine, hasConflict: false };
  const hasConflict = contentOf(mine) !== contentOf(before);
  return { value: hasConflict && keepsMine ? mine : stored, hasConflict };
}
function single<T, R>({ of, as }: Place<T, R>, name: string, by: (value: T) => unknown = (value) => value): MergeableField<T, R> {
  const contentOf = (value: T) => JSON.stringify(by(value) || null);
  return {
    of,
    as,
    contentOf,
    merge(versions, sent, keepsMine) {
      const { value, hasConflict } = mergeValue(versions, contentOf, sent, keepsMine);
      return { value, conflicts: hasConflict ? [{ name, now: versions[2] as string | number | undefined }] : [] };
    },
  };
}

export interface Rows<R> {
  keyOf: (row: R) => unknown;
  /** The part of a row that users can change. */
  contentOf?: (row: R, index: number) => unknown;
  /** Describes a conflict in a row. By default, its name is the row's key. */
  conflictOf?: (row: R) => OrderConflict;
}
/** Merges a list in which each user may have changed different rows. Rows are matched by their keys. */
export function mergeByKeys<R>(
  [mine, before, stored]: Versions<readonly R[]>,
  { keyOf, contentOf = () => '' }: Rows<R>,
  sent: readonly (readonly R[])[] = [],
  keepsMine = false,
) {
  const previousRows = keyRows(before, keyOf, contentOf);
  const keyed = (rows: readonly R[]) => keyRows(rows, keyOf, contentOf, previousRows);
  const [ownRows, storedRows, attempts] = [keyed(mine), keyed(stored), sent.map(keyed)];
  const merged = mergeRows([ownRows, baseRows(previousRows, storedRows, attempts), storedRows], keepsMine);
  return { ownRows, previousRows, storedRows, attempts, ...merged };
}
function mergedOf<R>(versions: Versions<readonly R[]>, rows: Rows<R>, sent: readonly (readonly R[])[], keepsMine: boolean): Merged<R[]> {
  const { conflictOf = (row) => ({ name: String(rows.keyOf(row)), isTyped: true }) } = rows;
  const merged = mergeByKeys(versions, rows, sent, keepsMine);
  return { value: [...merged.rows.values()], conflicts: merged.conflicts.map(conflictOf) };
}
const list = <R>(place: Place<readonly R[], EditableOrder>, rows: Rows<R>): MergeableField<readonly R[], EditableOrder> => ({
  ...place,
  contentOf: (value) => JSON.stringify(value.map((row, index) => [rows.keyOf(row), rows.contentOf?.(row, index)])),
  merge: (versions, sent, keepsMine) => mergedOf(versions, rows, sent, keepsMine),
});

/** The progress of a line's work and parts. It is stored by other requests, never together with the order. */
export interface Progress {
  done?: boolean;
  part_stock_status?: string;
}
export interface Line extends Progress {
  service_id?: number;
  service_name?: string;
  part_id?: number;
  part_name?: string;
  quantity?: Amount;
  unit_price?: Amount;
  discount?: Amount;
  own_discount?: Amount;
  tax_category?: TaxRates | null;
  insurance_percentage?: Amount;
  description?: string;
}
type Plain =
  | Exclude<DetailField, 'packages' | 'inspected_items' | 'order_properties'>
  | 'discount_code_id'
  | 'split_bill_enabled'
  | 'customer_amc_package_id';
/** The members of an order, or of a request for one, that users can edit. */
export interface EditableOrder extends Partial<Pick<OrderRequest, Plain>> {
  services_break_up?: readonly Line[];
  parts_break_up?: readonly Line[];
  packages?: readonly unknown[];
  inspected_items?: readonly unknown[];
  order_properties?: readonly Partial<OrderProperty>[];
  whole_discount?: object | null;
  tags?: readonly { tag_id?: number }[];
}

/** The line's own discount, in percent. */
export const ownDiscountOf = ({ discount, own_discount }: Line) => Number(own_discount ?? discount ?? 0);
/** Everything that determines the price of a line. `price` doesn't: it is the rate as it was entered. */
export const pricingOf = (line: Line) => [
  Number(line.quantity),
  Number(line.unit_price),
  ownDiscountOf(line),
  taxRateOf(line.tax_category),
  Number(line.insurance_percentage ?? 100),
];
/** Everything that users can edit in a line. Its progress isn't included, since it is always taken from the stored line. */
export const editableLineContent = (line: Line) => [...pricingOf(line), line.description || ''];
export const itemOf = ({ service_id, part_id }: Line) => service_id ?? part_id;

/** A stored order may have both `tags` and `tag_ids`. Pages keep only `tags` up to date. */
const tagIds = ({ tag_ids = [], tags }: EditableOrder) => tags?.map(({ tag_id }) => tag_id!) ?? tag_ids;
const sorted = (ids: readonly number[]) => JSON.stringify([...ids].sort((a, b) => a - b));
const pictures = (member: 'pre_service_images' | 'post_service_images') =>
  list<string>({ of: (order) => order[member] ?? [], as: (value) => ({ [member]: value }) }, { keyOf: String });

/** Members that identify the order or never change. */
type FixedMember =
  | 'uuid'
  | 'order_type'
  | 'status'
  | 'garage_id'
  | 'customer_id'
  | 'user_car_id'
  | 'appointment_id'
  | 'inspection_id'
  | 'fuel_tank_value'
  | 'order_fulfilment_date'
  | 'purchase_date'
  | 'updated_at';
/** Lines, discounts and payers. They are merged separately. */
type Priced =
  | 'services_break_up'
  | 'parts_break_up'
  | 'labour_estimate'
  | 'parts_estimate'
  | 'total_invoice_amount'
  | 'item_wise_discount'
  | 'whole_discount'
  | 'discount_code_id'
  | 'discount_code'
  | 'split_bill_enabled'
  | 'insurance_company_id'
  | 'customer_amc_package_id'
  | 'amc_invoice';
export type DetailField = Exclude<keyof OrderRequest, FixedMember | Priced>;

/**
 * The other members that users can edit, with how each is merged. A new member of `OrderRequest` must be added here, to `FixedMember` or to
 * `Priced`. Otherwise this doesn't compile, because changes to it would be lost when two users edit an order.
 */
const DETAILS = {
  comments: list<string>(
    { of: ({ comments }) => storedRequests(comments ?? undefined), as: (requests) => ({ comments: joinRequests(requests) }) },
    { keyOf: String },
  ),
  garage_recommendation: single(
    { of: (order: EditableOrder) => order.garage_recommendation, as: (garage_recommendation) => ({ garage_recommendation }) },
    text('Garage recommendations'),
  ),
  odometer_reading: single(
    { of: (order: EditableOrder) => order.odometer_reading, as: (odometer_reading) => ({ odometer_reading }) },
    text('Odometer'),
  ),
  order_properties: list<OrderProperty>(
    { of: ({ order_properties = [] }) => order_properties as OrderProperty[], as: (rows) => ({ order_properties: [...rows] }) },
    {
      keyOf: ({ key }) => key,
      contentOf: ({ value }) => value,
      conflictOf: ({ key, value }) => ({ name: key, isTyped: true, now: value }),
    },
  ),
  estimated_delivery_time: single(
    { of: (order: EditableOrder) => order.estimated_delivery_time, as: (estimated_delivery_time) => ({ estimated_delivery_time }) },
    text('Estimated delivery time'),
    (time) => time?.slice(0, 16),
  ),
  tag_ids: {
    of: tagIds,
    as: (tag_ids) => ({ tag_ids: [...tag_ids] }),
    contentOf: sorted,
    merge: ([mine, before, stored], sent) => ({ value: mergeChoices(mine, stored, before, sent.at(-1)), conflicts: [] }),
  } satisfies MergeableField<readonly number[], EditableOrder>,
  pre_service_images: pictures('pre_service_images'),
  post_service_images: pictures('post_service_images'),
  packages: list<OrderPackage>(
    { of: ({ packages = [] }) => packages as OrderPackage[], as: (packages) => ({ packages: [...packages] }) },
    { keyOf: ({ package_id }) => package_id },
  ),
  inspected_items: list<InspectedItem>(
    { of: ({ inspected_items = [] }) => inspected_items as InspectedItem[], as: (items) => ({ inspected_items: [...items] }) },
    { keyOf: ({ inspection_id, item_type, item_id }) => [inspection_id, item_type, item_id] },
  ),
} satisfies Record<DetailField, unknown>;
export const DETAIL_FIELDS = Object.values(DETAILS) as unknown as MergeableField<unknown, EditableOrder>[];

/** What users can edit in an invoice, in addition to its order. */
export const INVOICE_FIELDS = [
  single({ of: (bill: Partial<Invoice>) => bill.invoice_date, as: (invoice_date) => ({ invoice_date }) }, text('Invoice date'), (time) =>
    time?.slice(0, 16),
  ),
  single({ of: ({ warranty_id }: Partial<Invoice>) => warranty_id, as: (warranty_id) => ({ warranty_id }) }, text('Warranty')),
  single({ of: (bill: Partial<Invoice>) => bill.adjustment, as: (adjustment) => ({ adjustment }) }, text('Adjustment'), Number),
  single({ of: (bill: Partial<Invoice>) => bill.salvage_charge, as: (salvage_charge) => ({ salvage_charge }) }, text('Salvage'), Number),
  single(
    { of: (bill: Partial<Invoice>) => bill.claim_charge, as: (claim_charge) => ({ claim_charge }) },
    text('Deductibles (as per policy)'),
    Number,
  ),
] as MergeableField<unknown, Partial<Invoice>>[];

/** Serializes a value so that equal contents give equal texts: members are sorted, and empty ones left out. */
const serialize = (value: unknown) =>
  JSON.stringify(value, (_, member: unknown) =>
    member && typeof member === 'object' && !Array.isArray(member)
      ? Object.fromEntries(
          Object.entries(member)
            .filter(([, member]) => member !== null && member !== undefined)
            .sort(([a], [b]) => (a < b ? -1 : 1)),
        )
      : member,
  );
/** What applies to the whole order, each as a text to compare: discount, insurance and contract. */
export const TERMS: Record<'discount' | 'shares' | 'contract', (order: EditableOrder) => string> = {
  discount: ({ whole_discount, discount_code_id }) => serialize([whole_discount || null, discount_code_id || null]),
  shares: ({ split_bill_enabled }) => String(!!split_bill_enabled),
  contract: ({ customer_amc_package_id }) => String(customer_amc_package_id || ''),
};
export const TERM_NAMES = { discount: text('Discount'), shares: text('Insurance'), contract: text('Maintenance contract') };
export const termsIn = (order: EditableOrder) =>
  Object.values(TERMS)
    .map((textOf) => textOf(order))
    .join();

export const linesIn = ({ services_break_up = [], parts_break_up = [] }: EditableOrder) => [...services_break_up, ...parts_break_up];

export const progressIn = (order: EditableOrder) =>
  JSON.stringify(linesIn(order).map(({ done, part_stock_status }: Progress) => [done, part_stock_status]));

/** Everything that users can edit in an order, as a text to compare. Excludes what the backend adds, and totals, which are calculated. */
export const editableContentIn = (order: EditableOrder) =>
  JSON.stringify([
    termsIn(order),
    linesIn(order).map((line) => [itemOf(line), ...editableLineContent(line)]),
    DETAIL_FIELDS.map(({ of, contentOf }) => contentOf(of(order))),
  ]);
