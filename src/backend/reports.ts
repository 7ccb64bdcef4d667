import { Injectable } from '@angular/core';
import type { Query, QueryValue } from '#core/backend/address';
import { dayEnd, dayStart, wholeDays } from '#core/words/dates';
import { BackendService } from './backend-service';
import type { Page } from './paging';
import { GROUP_REPORTS, type MasterData, REPORTS, type ReportRequest, type ReportType, type SentReport, type Way } from './report-ways';

const LISTS = 'analytics/reports/v3/garage';
const STATS = 'analytics/stats';

/** Reports of several garages are listed under names of their own. */
export type ListedReport =
  ReportType | `DASHBOARD_${ReportType}` | `${Exclude<MasterData, 'GARAGE_USER'> | 'USER'}_MASTER_DETAIL_REPORT` | 'CUSTOMER';

export interface GeneratedReport {
  id: number;
  type: ListedReport;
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
/** What a customer owes, on credit or beyond its term. */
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
/** Asks for the kinds that are true. */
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
/** By day, "DD-MM-YYYY", or by month, "YYYY-MM", and by garage; and the other way round. */
type Series<T> = Record<string, Record<string, T>>;
export interface GarageAnalytics {
  income_details: { income_per_interval_per_garage: Series<number>; income_per_garage_per_interval: Series<number> };
  order_count_details: { order_counts_per_interval_per_garage: Series<number>; order_counts_per_garage_per_interval: Series<number> };
  expense_details: {
    expense_stats_per_interval_per_garage: Series<{ total_expense: number }>;
    expense_stats_per_garage_per_interval: Series<{ total_expense: number }>;
  };
}

/** Reports are made later: this asks for them, and lists those that are there. */
@Injectable({ providedIn: 'root' })
export class ReportService extends BackendService {
  generateReport(type: ReportType, request: ReportRequest) {
    const way: Way = (request.garage_ids && GROUP_REPORTS[type]) ?? REPORTS[type];
    const from = request.from && dayStart(request.from);
    const to = request.to && dayEnd(request.to);
    const fixed = way.always && { ...way.always, date_from: from };
    const sent: SentReport = this.inUtc({ garage_id: this.garageId, ...fixed, ...request, from, to }, ...way.utc);
    const query: Query = Object.fromEntries(Object.entries(way.query).map(([name, member]) => [name, sent[member] as QueryValue]));
    const path = way.path.replace('{garage}', String(this.garageId));
    if (way.verb === 'GET') return this.get<object>(path, query);
    const requested = new Set<string>(Object.values(way.query));
    return this.post<object>(path, Object.fromEntries(Object.entries(sent).filter(([member]) => !requested.has(member))), query);
  }
  generateCustomerCreditReport(request: CustomerCreditReportRequest) {
    return this.post<object>(REPORTS.CUSTOMER_INVOICE_REPORT.path, this.inUtc(request, 'from'));
  }
  /** What one customer owes, as a PDF. */
  generateRecevicableReportForPDF(user_id: number, firstDay: string, lastDay: string) {
    const [from, to] = wholeDays(firstDay, lastDay);
    return this.get<object>(`${REPORTS.ACCOUNT_RECEIVABLE.path}/summary`, { from, garage_id: this.garageId, to, user_id });
  }

  /** The reports that were asked for in these days. `customer_id`: the invoices of one customer. */
  getGeneratedReportsV2(type: ListedReport, from: string, to: string, page: number, customer_id?: number) {
    const [date_from, date_to] = type.startsWith('ACCOUNT_') ? wholeDays(from, to) : this.daysInUtc(from, to);
    const address = `${LISTS}/${this.garageId}${customer_id ? '/customer' : ''}`;
    return this.get<Page<GeneratedReport>>(address, { date_from, date_to, type, customer_id, page });
  }
  /** Asked for again and again while a report is being made. */
  lookForReport(report_id: number) {
    return this.getQuietly<GeneratedReport>('analytics/reports', { report_id });
  }
  getReportByReportId(report_id: number) {
    return this.get<GeneratedReport>('analytics/reports', { report_id });
  }
  getDailyReport(page: number) {
    return this.get<DailyReport[]>(`oms/reports/get/analytics/${this.garageId}`, { page });
  }

  // these change nothing, though they are posted
  getStatsForGarage(request: DashboardStatsRequest) {
    return this.post<DashboardStats>(STATS, this.inUtc(request, 'date_from', 'date_to'), undefined, { background: true });
  }
  getAnalyticsForGarage(request: DateFilterOptions) {
    return this.post<GarageAnalytics>(`${STATS}/grouped`, this.inUtc(request, 'date_from', 'date_to'), undefined, { background: true });
  }
}
