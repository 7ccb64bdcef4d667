import { Injectable } from '@angular/core';
import { whenSet } from '#core/backend/address';
import { BackendService } from './backend-service';
import type { Page } from './paging';
import type { CsvType } from './words';

const UPLOADS = 'oms/ho/csv';
const BY_MAIL = 'analytics/sample/csv';

interface CsvFile {
  file_name: string;
  /** Base64. */
  file_to_upload: string;
  garage_id: number;
}
export interface CustomerPriceCsvUploadRequest extends CsvFile {
  customer_id: number;
}
export interface VendorPriceCsvUploadRequest extends CsvFile {
  vendor_id: number;
  csv_type: CsvType;
  garage_ids: number[];
}
/** Whose prices a file holds. */
export interface PriceOwner {
  customer_id?: number;
  vendor_id?: number;
}
/** For several garages at once; with a customer or vendor when the prices are theirs. */
export interface CsvUploadRequest extends CsvFile, PriceOwner {
  csv_type: CsvType;
  garage_ids: number[];
}
export interface OutsourcedWorkCsvRequest extends CsvFile {
  group_id?: number;
  csv_type: 'OUTSOURCED_WORK_HISTORY';
}
/** What keeps a row out: a cell that is empty, can't be read, names nothing or is outdated, or a right that the uploader lacks. */
export type CsvErrorReason =
  | 'MISSING'
  | 'NOT_A_NUMBER'
  | 'UNCLEAR_NUMBER'
  | 'TOO_LOW'
  | 'SHORTENED'
  | 'TOO_LONG'
  | 'TOO_MANY_CELLS'
  | 'UNKNOWN'
  | 'SEVERAL'
  | 'OUTDATED'
  | 'NOT_ALLOWED';
export interface CsvError {
  /** As a spreadsheet counts: the row of the column names is 1. */
  row: number;
  /** As the file names it. */
  column: string;
  reason: CsvErrorReason;
}
/** A part whose selling price followed its purchase price by its margin. */
export interface RepricedPart {
  row: number;
  part_name?: string;
  from?: number;
  to?: number;
}
/** A file that was handed in; it is worked off later. */
export interface CsvUpload {
  id: number;
  file_name: string;
  csv_type: CsvType;
  /** Failed: no row was taken in. */
  status: 'PENDING' | 'COMPLETED' | 'FAILED';
  created_at: string;
  /** The first faults, row by row. */
  faults?: CsvError[];
  /** How many faults there are in all. */
  fault_count?: number;
  /** The first ones, row by row. */
  repriced?: RepricedPart[];
  repriced_count?: number;
}
interface Link {
  link: string;
}

/** Masters, prices and stock in and out as CSV files. */
@Injectable({ providedIn: 'root' })
export class CsvService extends BackendService {
  uploadPartsCsv(file_to_upload: string, file_name: string) {
    return this.post<CsvUpload>('oms/part/csv', { file_name, file_to_upload, garage_id: this.garageId });
  }
  uploadServicesCsv(base64: string, file_name: string) {
    return this.post<CsvUpload>('oms/service/csv', base64, { file_name, garage_id: this.garageId });
  }
  uploadPartsInventoryCsv(base64: string, file_name: string) {
    return this.post<CsvUpload>('oms/stock/csv', base64, { file_name, garage_id: this.garageId });
  }
  downloadSampleCsv() {
    return this.get<Link>('oms/stock/sample', { garage_id: this.garageId });
  }

  getVendorCSV(garage_id: number, vendor_id: number, csv_type?: CsvType) {
    return this.get<Link>('oms/vendor_price/csv', { garage_id, vendor_id, csv_type });
  }
  uploadVendorCSVFile(upload: VendorPriceCsvUploadRequest) {
    return this.post<CsvUpload>('oms/vendor_price/csv', upload);
  }
  customerPartCsvDownload(garage_id: number, customer_id: number) {
    return this.get<Link>('oms/part_customer_price/csv', { garage_id, customer_id });
  }
  uploadCustomerPartCsv(upload: CustomerPriceCsvUploadRequest) {
    return this.post<CsvUpload>('oms/part_customer_price/csv', upload);
  }
  customerServiceCsvDownload(garage_id: number, customer_id: number) {
    return this.get<Link>('oms/service_customer_price/csv', { garage_id, customer_id });
  }
  uploadCustomerServiceCsv(upload: CustomerPriceCsvUploadRequest) {
    return this.post<CsvUpload>('oms/service_customer_price/csv', upload);
  }

  /** The uploads of one kind, or of all; of prices, only those of one customer or vendor. */
  getCsvUploadHistory(garage_id: number, type?: CsvType, page_number = 0, { customer_id, vendor_id }: PriceOwner = {}) {
    const whose = { customer_id: whenSet(customer_id), vendor_id: whenSet(vendor_id) };
    return this.get<Page<CsvUpload>>(UPLOADS, { garage_id, type: whenSet(type), page_number, ...whose });
  }
  /** The latest uploads of all kinds; undefined when they can't be had just now. */
  getLatestCsvUploads() {
    return this.getQuietly<Page<CsvUpload>>(UPLOADS, { garage_id: this.garageId });
  }
  uploadCsv(upload: CsvUploadRequest) {
    return this.post<CsvUpload>(UPLOADS, upload);
  }
  uploadOutsourceCsv(upload: OutsourcedWorkCsvRequest) {
    return this.post<CsvUpload>('oms/outsource_work', upload);
  }

  /** The file comes by e-mail. */
  getSampleCsvReportForPart(
    garage_id: number,
    content: { including_inventory: boolean } | { including_non_inventory: boolean; part_type: 'PART' | 'TYRE' },
  ) {
    return this.get<object>(`${BY_MAIL}/part`, { garage_id, ...content });
  }
  getSampleCsvReportForService(garage_id: number) {
    return this.get<object>(`${BY_MAIL}/service`, { garage_id });
  }
}
