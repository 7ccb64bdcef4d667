import { Injectable } from '@angular/core';
import { whenSet } from '#core/backend/address';
import { BackendService } from './backend-service';
import type { Page } from './paging';
import type { CsvType } from './value-types';

const UPLOADS = 'oms/ho/csv';
const BY_MAIL = 'analytics/sample/csv';

interface CsvFile {
  file_name: string;
  /** Encoded as base64. */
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
/** The customer or vendor that the prices in a file apply to. */
export interface PriceOwner {
  customer_id?: number;
  vendor_id?: number;
}
/** An upload for several garages at once. With a customer or vendor, the file contains their prices. */
export interface CsvUploadRequest extends CsvFile, PriceOwner {
  csv_type: CsvType;
  garage_ids: number[];
}
export interface OutsourcedWorkCsvRequest extends CsvFile {
  group_id?: number;
  csv_type: 'OUTSOURCED_WORK_HISTORY';
}
/**
 * Why a row wasn't imported. `UNKNOWN`: nothing matches the value in this cell. `SEVERAL`: more than one thing matches. `NOT_ALLOWED`: the
 * user lacks the right to make this change.
 */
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
  /** Counted as in a spreadsheet: the row with the column names is 1. */
  row: number;
  /** The column's name in the file. */
  column: string;
  reason: CsvErrorReason;
}
/** A part whose selling price was recalculated from its new purchase price and its margin. */
export interface RepricedPart {
  row: number;
  part_name?: string;
  from?: number;
  to?: number;
}
/** An uploaded file. The backend processes it later. */
export interface CsvUpload {
  id: number;
  file_name: string;
  csv_type: CsvType;
  /** "FAILED" means that no row was imported. */
  status: 'PENDING' | 'COMPLETED' | 'FAILED';
  created_at: string;
  /** The first errors, ordered by row. */
  faults?: CsvError[];
  /** The number of all errors. */
  fault_count?: number;
  /** The first repriced parts, ordered by row. */
  repriced?: RepricedPart[];
  repriced_count?: number;
}
interface Link {
  link: string;
}

/** Import and export of catalogue data, prices and stock as CSV files. */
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

  /** Returns the uploads of one type, or of all. With a customer or vendor, only the uploads of their prices. */
  getCsvUploadHistory(garage_id: number, type?: CsvType, page_number = 0, { customer_id, vendor_id }: PriceOwner = {}) {
    const owner = { customer_id: whenSet(customer_id), vendor_id: whenSet(vendor_id) };
    return this.get<Page<CsvUpload>>(UPLOADS, { garage_id, type: whenSet(type), page_number, ...owner });
  }
  /** Returns the latest uploads of all types, or undefined if the request fails. */
  getLatestCsvUploads() {
    return this.getQuietly<Page<CsvUpload>>(UPLOADS, { garage_id: this.garageId });
  }
  uploadCsv(upload: CsvUploadRequest) {
    return this.post<CsvUpload>(UPLOADS, upload);
  }
  uploadOutsourceCsv(upload: OutsourcedWorkCsvRequest) {
    return this.post<CsvUpload>('oms/outsource_work', upload);
  }

  /** Sends the file by e-mail. */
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
