import { Injectable } from '@angular/core';
import { whenSet } from '#core/backend/address';
import { BackendService } from './backend-service';
import type { Page } from './paging';
import type { StockMaster } from './stock';
import type { AuditStatus } from './value-types';

const AUDITS = 'oms/stock_audit';
const REPORTS = 'oms/stock_audit/report';

/** The page itself tells the user that a colleague has deleted the audit. */
const GONE = { handledStatus: 404 };

export interface StockAudit {
  stock_audit_id: number;
  garage_id: number;
  status: AuditStatus;
  partial: boolean;
  /** The URL of the CSV file, once it was created. */
  csv_link?: string;
  created_at: string;
  updated_at?: string;
}
/** The stock of a part when the audit began, and as it was counted. */
export interface StockAuditPart {
  stock_audit_part_map_id: number;
  stock_audit_id: number;
  part_id: number;
  current_stock: number;
  /** Null until the part is counted. */
  actual_stock: number | null;
  purchase_price: number;
  comment: string | null;
  /** Null in requests. */
  stock_master: StockMaster | null;
}
export type AuditSheet = Page<StockAuditPart, 'stock_audit_part_maps'> & Pick<StockAudit, 'status'>;
/** What the user entered for a part. Members that are left out keep their stored value, null clears it. */
export type StockAuditEntry = Omit<StockAuditPart, 'actual_stock' | 'comment'> &
  Partial<Pick<StockAuditPart, 'actual_stock' | 'comment'>> & {
    /**
     * How many seconds ago the part was counted. The backend compares the count with the stock at that time. It is sent as a duration
     * because the device's clock may be wrong.
     */
    counted_ago?: number;
  };

@Injectable({ providedIn: 'root' })
export class StockAuditService extends BackendService {
  getStockAuditReports(garage_id: number, page: number, status?: AuditStatus) {
    return this.get<Page<StockAudit, 'stock_audits'>>(AUDITS, { garage_id, page, status });
  }
  postStockAuditReports(garage_id: number, is_partial: boolean) {
    return this.post<StockAudit>(AUDITS, { garage_id, status: 'DRAFT', is_partial });
  }
  getStockAuditReportForEdit(
    auditId: number,
    page: number,
    garage_id: number,
    empty_only: boolean,
    part_name?: string,
    category_name?: string,
  ) {
    const query = { garage_id, page, empty_only, part_name: whenSet(part_name), category_name: whenSet(category_name) };
    return this.get<AuditSheet>(`${AUDITS}/${auditId}`, query, GONE);
  }
  updateStockAuditParts(auditId: number, parts: readonly StockAuditEntry[]) {
    return this.put<object>(`${AUDITS}/part/${auditId}`, parts, undefined, GONE);
  }
  /** Completes the audit: the counted quantities become the stock. */
  putStockAuditReport(auditId: number, garage_id: number, parts_list: readonly StockAuditEntry[], is_partial: boolean) {
    return this.put<object>(`${AUDITS}/${auditId}`, { garage_id, parts_list, is_partial, status: 'COMPLETED' }, undefined, GONE);
  }
  deleteStockAuditReport(auditId: number) {
    return this.delete<object>(`${AUDITS}/${auditId}`);
  }
  getStockAuditStats(auditId: number) {
    return this.get<{ audited: number; non_audited: number }>(`${AUDITS}/${auditId}/stats`, undefined, GONE);
  }
  /** Starts creating the CSV file. `getCsvReport` returns its URL a little later. */
  postCsvReport(auditId: number) {
    return this.post<object>(`${REPORTS}/${auditId}`, undefined, undefined, GONE);
  }
  /** Returns the URL of the CSV file, or "" while it isn't ready. */
  getCsvReport(auditId: number) {
    return this.get<string>(`${REPORTS}/${auditId}`, undefined, GONE);
  }
}
