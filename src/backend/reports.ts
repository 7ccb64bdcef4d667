import { Injectable } from '@angular/core';
import type { Query, QueryValue } from '#core/backend/address';
import { dayEnd, dayStart, wholeDays } from '#core/words/dates';
import { BackendService } from './backend-service';
import type { Page } from './paging';
import {
  GROUP_REPORTS,
  type MasterData,
  REPORTS,
  type ReportRequest,
  type ReportType,
  type SentReport,
  type ReportEndpoint,
} from './report-endpoints';

const LISTS = 'analytics/reports/v3/garage';
const STATS = 'analytics/stats';

/** Reports of several garages have types of their own in the list. */
export type ListedReportType =
  ReportType | `DASHBOARD_${ReportType}` | `${Exclude<MasterData, 'GARAGE_USER'> | 'USER'}_MASTER_DETAIL_REPORT` | 'CUSTOMER';

export interface GeneratedReport {
  id: number;
  type: ListedReportType;
  created_at: string;
  report_status: 'GENERATING' | 'SUCCESS' | 'FAIL';
  report_from_date?: string;
  report_to_date?: string;
  pdf_link?: string;
  csv_link?: string;
}
export interface DailyReport {
  created_date: string;
  pdf_link: string;
}
/** A report of what a customer owes on credit, or of what is overdue. */
export interface CustomerCreditReportRequest {
  customer_id: number;
  garage_id: number;
  credit_due: boolean;
  credit_over_due: boolean;
  /** Today. */
  from: string;
}

interface Period {
  garage_ids: readonly (number | string)[];
  date_from: string;
  date_to: string;
}
/** Requests only the statistics that are true. */
export interface DashboardStatsRequest extends Period {
  income_statistics: boolean;
  expense_statistics: boolean;
  stock_statistics: boolean;
  order_counts: boolean;
  appointment_counts: boolean;
  notification_usage: boolean;
}
export type Figures = Record<string, number | undefined>;
export interface DashboardStats {
  income_statistics?: Figures;
  expense_statistics?: Figures;
  stock_statistics?: Figures;
  order_statistics?: Figures;
  notification_statistics?: Figures;
}
export interface DateFilterOptions extends Period {
  grouped_by: 'DAY' | 'MONTH';
}
/** Values by date and garage, or by garage and date. A date is a day, "DD-MM-YYYY", or a month, "YYYY-MM". */
type Series<T> = Record<string, Record<string, T>>;
export interface GarageAnalytics {
  income_details: { income_per_interval_per_garage: Series<number>; income_per_garage_per_interval: Series<number> };
  order_count_details: { order_counts_per_interval_per_garage: Series<number>; order_counts_per_garage_per_interval: Series<number> };
  expense_details: {
    expense_stats_per_interval_per_garage: Series<{ total_expense: number }>;
    expense_stats_per_garage_per_interval: Series<{ total_expense: number }>;
  };
}

/** The backend creates reports in the background. This service requests them and lists the finished ones. */
@Injectable({ providedIn: 'root' })
export class ReportService extends BackendService {
  generateReport(type: ReportType, request: ReportRequest) {
    const endpoint: ReportEndpoint = (request.garage_ids && GROUP_REPORTS[type]) ?? REPORTS[type];
    const from = request.from && dayStart(request.from);
    const to = request.to && dayEnd(request.to);
    const fixed = endpoint.always && { ...endpoint.always, date_from: from };
    const sent: SentReport = this.inUtc({ garage_id: this.garageId, ...fixed, ...request, from, to }, ...endpoint.utc);
    const query: Query = Object.fromEntries(Object.entries(endpoint.query).map(([name, member]) => [name, sent[member] as QueryValue]));
    const path = endpoint.path.replace('{garage}', String(this.garageId));
    if (endpoint.verb === 'GET') return this.get<object>(path, query);
    const inQuery = new Set<string>(Object.values(endpoint.query));
    return this.post<object>(path, Object.fromEntries(Object.entries(sent).filter(([member]) => !inQuery.has(member))), query);
  }
  generateCustomerCreditReport(request: CustomerCreditReportRequest) {
    return this.post<object>(REPORTS.CUSTOMER_INVOICE_REPORT.path, this.inUtc(request, 'from'));
  }
  /** Requests a PDF of what one customer owes. */
  generateRecevicableReportForPDF(user_id: number, firstDay: string, lastDay: string) {
    const [from, to] = wholeDays(firstDay, lastDay);
    return this.get<object>(`${REPORTS.ACCOUNT_RECEIVABLE.path}/summary`, { from, garage_id: this.garageId, to, user_id });
  }

  /** Returns the reports that were requested in a period. With `customer_id`, only reports of this customer's invoices. */
  getGeneratedReportsV2(type: ListedReportType, from: string, to: string, page: number, customer_id?: number) {
    const [date_from, date_to] = type.startsWith('ACCOUNT_') ? wholeDays(from, to) : this.daysInUtc(from, to);
    const address = `${LISTS}/${this.garageId}${customer_id ? '/customer' : ''}`;
    return this.get<Page<GeneratedReport>>(address, { date_from, date_to, type, customer_id, page });
  }
  /** Called repeatedly while a report is being created. */
  lookForReport(report_id: number) {
    return this.getQuietly<GeneratedReport>('analytics/reports', { report_id });
  }
  getReportByReportId(report_id: number) {
    return this.get<GeneratedReport>('analytics/reports', { report_id });
  }
  getDailyReport(page: number) {
    return this.get<DailyReport[]>(`oms/reports/get/analytics/${this.garageId}`, { page });
  }

  // these requests change nothing, although they are POST requests
  getStatsForGarage(request: DashboardStatsRequest) {
    return this.post<DashboardStats>(STATS, this.inUtc(request, 'date_from', 'date_to'), undefined, { background: true });
  }
  getAnalyticsForGarage(request: DateFilterOptions) {
    return this.post<GarageAnalytics>(`${STATS}/grouped`, this.inUtc(request, 'date_from', 'date_to'), undefined, { background: true });
  }
}
