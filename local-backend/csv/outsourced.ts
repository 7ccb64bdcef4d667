import { add, type Call } from '../engine/call';
import { search } from '../engine/search';
import { asText } from '../engine/records';
import { OutsourcedWork } from '../records/contracts';
import { code, number, RowError, text, word, type Values } from './columns';

export const outsourcedColumns = {
  reg_number: word('Registration number'),
  external_workshop_name: word('Workshop'),
  external_workshop_vat_no: code('Workshop VAT number'),
  invoice_number: code('Invoice number'),
  service_date: word('Service date'),
  item_list: text('Items'),
  total: number('Total'),
};
const MEMBERS = Object.keys(outsourcedColumns) as (keyof typeof outsourcedColumns)[];
const contentOf = (row: Values<typeof outsourcedColumns>) => MEMBERS.map((member) => asText(row[member])).join('\n');

/**
 * Returns a function that stores a row. It skips rows that are already stored, because users add rows to such a file and upload all of it
 * again.
 */
export function outsourcedWorkImporter(call: Call) {
  const existing = new Set(search(OutsourcedWork)(call).map(contentOf));
  return (row: Values<typeof outsourcedColumns>): void => {
    if (!row.reg_number) throw new RowError(outsourcedColumns.reg_number.label, 'MISSING');
    if (existing.has(contentOf(row))) return;
    add(call, OutsourcedWork, row);
    existing.add(contentOf(row));
  };
}
