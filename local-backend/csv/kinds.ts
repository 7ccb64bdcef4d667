/*
 * Ties each `csv_type` to the columns of its file, the request that grants the right to upload it,
 * and the importer that stores its rows. An upload goes through `readUpload` first, which decodes
 * the file and checks its header against the columns of the kind. The resulting table then goes to
 * `createHandler` of the same kind, which returns the function that stores one row.
 */
import { find, type Call } from '../engine/call';
import { NamingRefusal, Refusal } from '../engine/errors';
import { Customer } from '../records/customers';
import { Vendor } from '../records/vendors';
import { memberOf, createRowHandler, type Columns, type RowImporter, type RowResult } from './columns';
import { partColumns, partImporter } from './parts';
import { serviceColumns, serviceImporter } from './services';
import { outsourcedColumns, outsourcedWorkImporter } from './outsourced';
import * as prices from './prices';
import { readTable, type Row, type Table } from './read-table';

/** The details of an upload that aren't in its file. */
export interface UploadDetails {
  csv_type?: string;
  customer_id?: number;
  vendor_id?: number;
}
/** Stores a row, or returns the errors that prevent it. */
export type RowHandler = (row: Row) => RowResult;
/** A kind of file that users can upload. */
interface Kind {
  /** A request. Users who may send it may also upload these files. */
  request: string;
  columns: Columns;
  /** The column without which the file has nothing to store. */
  requiredColumn?: string;
  createHandler: (call: Call, details: UploadDetails, table: Table) => RowHandler;
}

/**
 * `C` makes the compiler check that the importer fits the columns. The returned `Kind` no longer
 * mentions it, so that different kinds fit into one record.
 */
const defineKind = <C extends Columns>(
  request: string,
  columns: C,
  createImporter: (call: Call, details: UploadDetails) => RowImporter<C>,
  requiredColumn?: keyof C & string,
): Kind => ({
  request,
  columns,
  requiredColumn,
  // The importer is created once per handler, before the first row. Importers keep what they have
  // loaded and stored, so all rows of a file need the same handler.
  createHandler: (call, details, table) => createRowHandler(columns, table, createImporter(call, details)),
});

/**
 * The type applies to new parts whose row has none: such a row becomes a tyre in an upload of
 * `TYRE`. Existing parts keep their type.
 */
const parts = defineKind('POST oms/part/csv', partColumns, (call, { csv_type = '' }) => partImporter(call, csv_type));

/** By `csv_type`. */
export const kinds: Record<string, Kind | undefined> = {
  PART: parts,
  TYRE: parts,
  SERVICE: defineKind('POST oms/service/csv', serviceColumns, serviceImporter),
  CUSTOMER_PART_PRICE: defineKind(
    'POST oms/part_customer_price/csv',
    prices.customerPartColumns,
    (call, { customer_id }) => prices.customerPartPriceImporter(call, find(call, Customer, customer_id).user_id),
    'agreed',
  ),
  CUSTOMER_SERVICE_PRICE: defineKind(
    'POST oms/service_customer_price/csv',
    prices.customerServiceColumns,
    (call, { customer_id }) => prices.customerServicePriceImporter(call, find(call, Customer, customer_id).user_id),
    'agreed',
  ),
  VENDOR_PRICE: defineKind(
    'POST oms/vendor_price/csv',
    prices.vendorColumns,
    (call, { vendor_id }) => prices.vendorPriceImporter(call, find(call, Vendor, vendor_id).garage_vendor_id),
    'agreed',
  ),
  OUTSOURCED_WORK_HISTORY: defineKind('POST oms/outsource_work', outsourcedColumns, outsourcedWorkImporter),
};

/** Reads the table of a file. Refuses unknown columns, because a misspelt column would be ignored without notice. */
export function readUpload(file: string, { columns, requiredColumn }: Kind): Table {
  const table = readTable(Buffer.from(file, 'base64'), (name) => !!memberOf(columns, name));
  const names = table.columns.filter((name) => name.trim());
  const members = names.map((name) => memberOf(columns, name));
  if (!members.some(Boolean)) throw new Refusal('The first row must contain the column names of the sample file');
  // If all names are known, `indexOf` returns -1 and `names[-1]` is undefined, so nothing is
  // refused.
  const unknown = names[members.indexOf(undefined)];
  if (unknown)
    throw new NamingRefusal('The column "{{column}}" is unknown. Please use the column names of the sample file.', { column: unknown });
  // Compares members instead of spellings. For the members a, b, a, the third has its first
  // position at 0, which is below 2.
  const repeated = names.find((_, index) => members.indexOf(members[index]) < index);
  if (repeated) throw new NamingRefusal('The file contains the column "{{column}}" twice', { column: repeated });
  // Without this column, the price importers would skip each row and the upload would seem to
  // succeed.
  if (requiredColumn && !members.includes(requiredColumn))
    throw new NamingRefusal('The column "{{column}}" is missing', { column: columns[requiredColumn]!.label });
  if (!table.rows.length) throw new Refusal('The file contains no rows');
  return table;
}
