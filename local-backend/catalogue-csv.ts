import { randomUUID } from 'node:crypto';
import { partsTable, stockTable } from './csv/parts';
import { servicesTable } from './csv/services';
import { customerPartsTable, customerServicesTable, vendorTable } from './csv/prices';
import { accept, Upload } from './csv/uploads';
import { page, type Requests, type Rule } from './engine/answers';
import { find, garageOf, type Call } from './engine/call';
import { among, where } from './engine/filters';
import { search } from './engine/search';
import { asText, ignored, numbers, read, texts, type RecordOf } from './engine/records';
import { keepFile } from './files';
import { send } from './mail';
import { Customer } from './records/customers';
import { Vendor } from './records/vendors';

const uploadView = ({ id, file_name, csv_type, status, created_at, ...found }: RecordOf<typeof Upload>) => ({
  id,
  file_name,
  csv_type,
  status,
  created_at,
  faults: found.faults,
  fault_count: found.fault_count,
  repriced: found.repriced,
  repriced_count: found.repriced_count,
});

/** What the address doesn't say of a file's kind, its body does. */
const uploads =
  (usual?: string): Rule =>
  (call) => {
    const sent = { ...texts('file_to_upload file_name csv_type'), ...numbers('customer_id vendor_id'), ...ignored('group_id') };
    const { file_to_upload = '', csv_type, ...about } = read(sent, call.body);
    return uploadView(accept(call, file_to_upload, { ...about, csv_type: usual ?? csv_type }));
  };
/** The body is the file itself. */
const uploadsText =
  (csv_type: string): Rule =>
  (call) =>
    uploadView(accept(call, asText(call.body), { csv_type, file_name: call.query['file_name'] }));

const keepTable = (call: Call, name: string, table: string) =>
  keepFile(call, `${name}-${randomUUID()}.csv`, 'text/csv; charset=utf-8', Buffer.from(table));

function mail(call: Call, name: string, table: string): void {
  send(call, { channel: 'EMAIL', type: 'CSV', to: garageOf(call).email, data: keepTable(call, name, table) });
}

export const catalogueCsv: Requests = {
  'POST oms/part/csv': uploads('PART'),
  'POST oms/service/csv': uploadsText('SERVICE'),
  'POST oms/stock/csv': uploadsText('PART'),
  'GET oms/stock/sample': (call) => ({ link: keepTable(call, 'inventory', stockTable(call)) }),
  'GET oms/vendor_price/csv': (call) => {
    const { garage_vendor_id } = find(call, Vendor, call.query['vendor_id']);
    return { link: keepTable(call, 'vendor-prices', vendorTable(call, garage_vendor_id, call.query['csv_type'])) };
  },
  'POST oms/vendor_price/csv': uploads('VENDOR_PRICE'),
  'GET oms/part_customer_price/csv': (call) => {
    find(call, Customer, call.query['customer_id']);
    return { link: keepTable(call, 'customer-part-prices', customerPartsTable(call)) };
  },
  'POST oms/part_customer_price/csv': uploads('CUSTOMER_PART_PRICE'),
  'GET oms/service_customer_price/csv': (call) => {
    find(call, Customer, call.query['customer_id']);
    return { link: keepTable(call, 'customer-service-prices', customerServicesTable(call)) };
  },
  'POST oms/service_customer_price/csv': uploads('CUSTOMER_SERVICE_PRICE'),
  // tyres are uploaded where parts are
  'GET oms/ho/csv': page(
    'content',
    search(Upload, {
      type: where(({ csv_type }, input) => csv_type === input || (input === 'PART' && csv_type === 'TYRE')),
      customer_id: among('customer_id'),
      vendor_id: among('vendor_id'),
    }),
    uploadView,
  ),
  'POST oms/ho/csv': uploads(),
  'POST oms/outsource_work': uploads('OUTSOURCED_WORK_HISTORY'),
  'GET analytics/sample/csv/part': (call) => {
    const { including_non_inventory, part_type } = call.query;
    if (including_non_inventory === 'true') mail(call, 'parts', partsTable(call, part_type === 'TYRE' ? 'TYRE' : 'PART'));
    else mail(call, 'inventory', stockTable(call, part_type));
  },
  'GET analytics/sample/csv/service': (call) => mail(call, 'services', servicesTable(call)),
};
