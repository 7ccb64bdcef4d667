import { find, type Call } from '../engine/call';
import { Refusal } from '../engine/errors';
import { Customer } from '../records/customers';
import { Vendor } from '../records/vendors';
import { memberOf, createRowHandler, type Columns, type StoresRow, type RowResult } from './columns';
import { partColumns, takeParts } from './parts';
import { serviceColumns, takeServices } from './services';
import { outsourcedColumns, takeOutsourcedWork } from './outsourced';
import * as prices from './prices';
import { readTable, type Row, type Table } from './read-table';

/** The details of an upload that aren't in its file. */
export interface UploadDetails {
  csv_type?: string;
  customer_id?: number;
  vendor_id?: number;
}
/** Stores a row, or returns the errors that prevent it. */
export type TakesRow = (row: Row) => RowResult;
interface Kind {
  /** A request. Users who may send it may also upload these files. */
  request: string;
  columns: Columns;
  /** The column without which the file has nothing to store. */
  needed?: string;
  begin: (call: Call, details: UploadDetails, table: Table) => TakesRow;
}

const defineKind = <C extends Columns>(
  request: string,
  columns: C,
  begin: (call: Call, details: UploadDetails) => StoresRow<C>,
  needed?: keyof C & string,
): Kind => ({
  request,
  columns,
  needed,
  begin: (call, details, table) => createRowHandler(columns, table, begin(call, details)),
});

const parts = defineKind('POST oms/part/csv', partColumns, (call, { csv_type = '' }) => takeParts(call, csv_type));

export const kinds: Record<string, Kind | undefined> = {
  PART: parts,
  TYRE: parts,
  SERVICE: defineKind('POST oms/service/csv', serviceColumns, takeServices),
  CUSTOMER_PART_PRICE: defineKind(
    'POST oms/part_customer_price/csv',
    prices.customerPartColumns,
    (call, { customer_id }) => prices.takeCustomerParts(call, find(call, Customer, customer_id).user_id),
    'agreed',
  ),
  CUSTOMER_SERVICE_PRICE: defineKind(
    'POST oms/service_customer_price/csv',
    prices.customerServiceColumns,
    (call, { customer_id }) => prices.takeCustomerServices(call, find(call, Customer, customer_id).user_id),
    'agreed',
  ),
  VENDOR_PRICE: defineKind(
    'POST oms/vendor_price/csv',
    prices.vendorColumns,
    (call, { vendor_id }) => prices.takeVendorPrices(call, find(call, Vendor, vendor_id).garage_vendor_id),
    'agreed',
  ),
  OUTSOURCED_WORK_HISTORY: defineKind('POST oms/outsource_work', outsourcedColumns, takeOutsourcedWork),
};

/** Reads the table of a file. Refuses unknown columns, because a misspelt column would be ignored without notice. */
export function tableIn(file: string, { columns, needed }: Kind): Table {
  const table = readTable(Buffer.from(file, 'base64'), (name) => !!memberOf(columns, name));
  const names = table.columns.filter((name) => name.trim());
  const members = names.map((name) => memberOf(columns, name));
  if (!members.some(Boolean)) throw new Refusal('The first row must name the columns, as in the sample file');
  const unknown = names[members.indexOf(undefined)];
  if (unknown) throw new Refusal(`The column "${unknown}" is not known: keep the headers of the sample file`);
  const repeated = names.find((_, index) => members.indexOf(members[index]) < index);
  if (repeated) throw new Refusal(`The column "${repeated}" is there twice`);
  if (needed && !members.includes(needed)) throw new Refusal(`The column "${columns[needed]!.label}" is missing`);
  if (!table.rows.length) throw new Refusal('The file contains no rows');
  return table;
}
