import { randomUUID } from 'node:crypto';
import { partsTable, stockTable } from './csv/parts';
import { servicesTable } from './csv/services';
import { customerPartsTable, customerServicesTable, vendorTable } from './csv/prices';
import { acceptUpload, Upload } from './csv/uploads';
import { page, type Requests, type Handler } from './engine/answers';
import { find, garageOf, type Call } from './engine/call';
import { among, where } from './engine/filters';
import { search } from './engine/search';
import { asText, ignored, numbers, read, texts, type RecordOf } from './engine/records';
import { keepFile } from './files';
import { send } from './mail';
import { Customer } from './records/customers';
import { Vendor } from './records/vendors';

const uploadView = ({ id, file_name, csv_type, status, created_at, ...upload }: RecordOf<typeof Upload>) => ({
  id,
  file_name,
  csv_type,
  status,
  created_at,
  faults: upload.faults,
  fault_count: upload.fault_count,
  repriced: upload.repriced,
  repriced_count: upload.repriced_count,
});

/** Accepts a table in a member of the body, which also names the table's type unless the path determines it. */
const acceptsUpload =
  (fixedType?: string): Handler =>
  (call) => {
    const members = { ...texts('file_to_upload file_name csv_type'), ...numbers('customer_id vendor_id'), ...ignored('group_id') };
    const { file_to_upload = '', csv_type, ...details } = read(members, call.body);
    return uploadView(acceptUpload(call, file_to_upload, { ...details, csv_type: fixedType ?? csv_type }));
  };
/** Accepts a table that is sent as the whole body. */
const acceptsText =
  (csv_type: string): Handler =>
  (call) =>
    uploadView(acceptUpload(call, asText(call.body), { csv_type, file_name: call.query['file_name'] }));

const storeTable = (call: Call, name: string, table: string) =>
  keepFile(call, `${name}-${randomUUID()}.csv`, 'text/csv; charset=utf-8', Buffer.from(table));

function mail(call: Call, name: string, table: string): void {
  send(call, { channel: 'EMAIL', type: 'CSV', to: garageOf(call).email, data: storeTable(call, name, table) });
}

export const catalogueCsv: Requests = {
  'POST oms/part/csv': acceptsUpload('PART'),
  'POST oms/service/csv': acceptsText('SERVICE'),
  'POST oms/stock/csv': acceptsText('PART'),
  'GET oms/stock/sample': (call) => ({ link: storeTable(call, 'inventory', stockTable(call)) }),
  'GET oms/vendor_price/csv': (call) => {
    const { garage_vendor_id } = find(call, Vendor, call.query['vendor_id']);
    return { link: storeTable(call, 'vendor-prices', vendorTable(call, garage_vendor_id, call.query['csv_type'])) };
  },
  'POST oms/vendor_price/csv': acceptsUpload('VENDOR_PRICE'),
  'GET oms/part_customer_price/csv': (call) => {
    find(call, Customer, call.query['customer_id']);
    return { link: storeTable(call, 'customer-part-prices', customerPartsTable(call)) };
  },
  'POST oms/part_customer_price/csv': acceptsUpload('CUSTOMER_PART_PRICE'),
  'GET oms/service_customer_price/csv': (call) => {
    find(call, Customer, call.query['customer_id']);
    return { link: storeTable(call, 'customer-service-prices', customerServicesTable(call)) };
  },
  'POST oms/service_customer_price/csv': acceptsUpload('CUSTOMER_SERVICE_PRICE'),
  // the list of parts uploads includes those of tyres
  'GET oms/ho/csv': page(
    'content',
    search(Upload, {
      type: where(({ csv_type }, input) => csv_type === input || (input === 'PART' && csv_type === 'TYRE')),
      customer_id: among('customer_id'),
      vendor_id: among('vendor_id'),
    }),
    uploadView,
  ),
  'POST oms/ho/csv': acceptsUpload(),
  'POST oms/outsource_work': acceptsUpload('OUTSOURCED_WORK_HISTORY'),
  'GET analytics/sample/csv/part': (call) => {
    const { including_non_inventory, part_type } = call.query;
    if (including_non_inventory === 'true') mail(call, 'parts', partsTable(call, part_type === 'TYRE' ? 'TYRE' : 'PART'));
    else mail(call, 'inventory', stockTable(call, part_type));
  },
  'GET analytics/sample/csv/service': (call) => mail(call, 'services', servicesTable(call)),
};
