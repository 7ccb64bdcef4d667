import { find, type Call } from '../engine/call';
import { Refusal } from '../engine/errors';
import { Customer } from '../records/customers';
import { Vendor } from '../records/vendors';
import { memberOf, rowTaker, type Columns, type StoresRow, type Taken } from './columns';
import { partColumns, takeParts } from './parts';
import { serviceColumns, takeServices } from './services';
import { outsourcedColumns, takeOutsourcedWork } from './outsourced';
import * as prices from './prices';
import { readTable, type Row, type Table } from './read-table';

/** What an upload says beside its file. */
export interface About {
  csv_type?: string;
  customer_id?: number;
  vendor_id?: number;
}
/** Stores a row, or answers what keeps it out. */
export type TakesRow = (row: Row) => Taken;
interface Kind {
  /** The request whose roles may upload such files. */
  like: string;
  columns: Columns;
  /** The column without which such a file says nothing. */
  needed?: string;
  begin: (call: Call, details: About, table: Table) => TakesRow;
}

const holding = <C extends Columns>(
  like: string,
  columns: C,
  begin: (call: Call, details: About) => StoresRow<C>,
  needed?: keyof C & string,
): Kind => ({
  like,
  columns,
  needed,
  begin: (call, details, table) => rowTaker(columns, table, begin(call, details)),
});

const parts = holding('POST oms/part/csv', partColumns, (call, { csv_type = '' }) => takeParts(call, csv_type));

export const kinds: Record<string, Kind | undefined> = {
  PART: parts,
  TYRE: parts,
  SERVICE: holding('POST oms/service/csv', serviceColumns, takeServices),
  CUSTOMER_PART_PRICE: holding(
    'POST oms/part_customer_price/csv',
    prices.customerPartColumns,
    (call, { customer_id }) => prices.takeCustomerParts(call, find(call, Customer, customer_id).user_id),
    'agreed',
  ),
  CUSTOMER_SERVICE_PRICE: holding(
    'POST oms/service_customer_price/csv',
    prices.customerServiceColumns,
    (call, { customer_id }) => prices.takeCustomerServices(call, find(call, Customer, customer_id).user_id),
    'agreed',
  ),
  VENDOR_PRICE: holding(
    'POST oms/vendor_price/csv',
    prices.vendorColumns,
    (call, { vendor_id }) => prices.takeVendorPrices(call, find(call, Vendor, vendor_id).garage_vendor_id),
    'agreed',
  ),
  OUTSOURCED_WORK_HISTORY: holding('POST oms/outsource_work', outsourcedColumns, takeOutsourcedWork),
};

/** The table in a file. A misspelt column would be left out unseen. */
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
  if (!table.rows.length) throw new Refusal('The file holds no rows');
  return table;
}
