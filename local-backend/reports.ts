import { randomUUID } from 'node:crypto';
import { CUSTOMER_READERS, EDIT_INVENTORY, MANAGEMENT_DASHBOARD, REPORT_MANAGEMENT } from '#core/session/roles';
import { GROUP_REPORTS, REPORTS, type ReportRequest, type ReportType, type ReportEndpoint } from '#backend/report-endpoints';
import { fromHeadOffice, only, page, type Requests, type Handler } from './engine/answers';
import { add, find, garageOf, idList, zoneOf, type Call } from './engine/call';
import { hasRole, OWNER } from './engine/accounts';
import { ACCESS_DENIED, Refusal } from './engine/errors';
import { among, since, until } from './engine/filters';
import { search } from './engine/search';
import { anything, flag, flags, defineRecord, listOf, number, numbers, read, text, texts, times, type RecordOf } from './engine/records';
import { addHours, localToUtc, toUtc, utcNow, utcToLocal } from './engine/times';
import { dailyReports } from './daily-reports';
import { newDocument, newFile } from './files';
import { languageOf } from './language';
import { inBackground } from './background-files';
import { accounts } from './report-tables/accounts';
import { nameOfReport } from './report-tables/names';
import { people } from './report-tables/people';
import { statement } from './report-tables/statement';
import { stock } from './report-tables/stock';
import { ReportQuery, csvOf, sectionOf, mergeTables, type TableBuilder } from './report-tables/table';
import { grouped, stats } from './statistics';

const makers: Record<ReportType, TableBuilder> = { ...accounts, ...stock, ...people };

/** The minimum time that a report appears to take, in seconds, so that users can see how waiting for it looks. */
const MAKING_SECONDS = 2;
const Report = defineRecord(
  'report',
  'id',
  {},
  {
    ...texts('type pdf_link csv_link'),
    ...times('report_from_date report_to_date'),
    customer_id: number,
    garages: listOf(number),
    has_failed: flag,
  },
);
type Report = RecordOf<typeof Report>;

function reportView({ pdf_link, csv_link, has_failed, garages: _, ...report }: Report) {
  const isOver = addHours(report.created_at!, MAKING_SECONDS / 3600) <= utcNow();
  if (isOver && has_failed) return { ...report, report_status: 'FAIL' };
  return isOver && pdf_link ? { ...report, report_status: 'SUCCESS', pdf_link, csv_link } : { ...report, report_status: 'GENERATING' };
}

const members = {
  ...texts('from to group_by type'),
  ...numbers('customer_id vendor_id category_id'),
  ...flags('by_created_date include_expense include_income include_payment_details is_price by_invoice_date is_invoice_date'),
  ...flags('inspection_wise summary_pdf credit_due credit_over_due'),
  statuses: listOf(text),
  order_statuses: listOf(text),
  appointment_statuses: listOf(text),
  head_id: listOf(text),
  vendor_ids: anything,
  tag_ids: anything,
  customer_tag_ids: anything,
  user_ids: anything,
  garage_ids: anything,
  // constants that clients send with some reports
  date_from: anything,
  report_type: anything,
};
const LISTS = ['vendor_ids', 'tag_ids', 'customer_tag_ids', 'user_ids'] as const;

/** Reads the parameters of a report, which may be in the query or in the body. */
function requestOf({ query, body }: Call, way: ReportEndpoint): ReportRequest {
  const fromQuery = Object.fromEntries(
    Object.entries(way.query).flatMap(([name, member]) => (query[name] === undefined ? [] : [[member, query[name]]])),
  );
  const input = read(members, { ...(typeof body === 'object' ? body : {}), ...fromQuery });
  const ids = LISTS.flatMap((name) => (input[name] ? [[name, idList(input[name])]] : []));
  const request = { ...input, ...Object.fromEntries(ids) } as ReportRequest;
  // removes constant parameters, since the user didn't choose them
  return Object.fromEntries(Object.entries(request).filter(([name]) => !(name in (way.always ?? {}))));
}

interface ReportSubject {
  type: string;
  garages: readonly number[];
  customer_id?: number;
}
/**
 * The roles that may read a report, in addition to the owner. Some reports are also open to the users of another page: the invoices of one
 * customer, the reports of several branches, and the count of the shelves. Only the owner may export master data.
 */
function readersOf({ type, garages, customer_id }: ReportSubject): readonly string[] {
  if (type.endsWith('MASTER_DETAIL_REPORT')) return [];
  if (garages.length > 1 || type.startsWith('DASHBOARD_') || type === 'CUSTOMER') return [MANAGEMENT_DASHBOARD];
  if (type === 'PART_AUDIT') return [REPORT_MANAGEMENT, EDIT_INVENTORY];
  return customer_id && type === 'CUSTOMER_INVOICE_REPORT' ? [REPORT_MANAGEMENT, ...CUSTOMER_READERS] : [REPORT_MANAGEMENT];
}

/** A requested report with its period in UTC. */
interface ReportTask {
  report_id: number;
  type: ReportType;
  request: ReportRequest;
  garages: number[];
  from: string;
  to: string;
  isPeriod: boolean;
}
const makeFiles = inBackground<ReportTask>('report', {
  generate(call, { type, request, garages, from, to, isPeriod }) {
    const { t, isFromRight } = languageOf(call);
    const table = mergeTables(
      garages.map((id) => {
        const outlet = { ...call, garage_ids: [id] };
        return [garageOf(outlet).garage_name, makers[type](new ReportQuery(outlet, request, from, to, t))];
      }),
    );
    const name = nameOfReport(type, request);
    // dates are written from left to right in Arabic, too
    const [first, last] = [from, to].map((time) => (isFromRight ? '\u200e' : '') + utcToLocal(time, zoneOf(call)).slice(0, 10));
    // the file can be read without sign-in, so its address must be impossible to guess
    const file = `${name.toLowerCase().replace(/[^a-z]+/g, '-')}-${randomUUID()}`;
    const toCustomer = type === 'ACCOUNT_RECEIVABLE' && request.summary_pdf && request.customer_id;
    const report = {
      title: `${garageOf(call).garage_name}: ${nameOfReport(type, request, t)}`,
      about: isPeriod ? t('{{first}} to {{last}}', { first, last }) : t('As of {{day}}', { day: last }),
      sections: [sectionOf(call, table)],
      isFromRight,
    };
    const files = [newDocument(call, `${file}.pdf`, toCustomer ? statement(call, toCustomer, table, to) : report)];
    if (!request.summary_pdf) files.push(newFile(call, `${file}.csv`, 'text/csv; charset=utf-8', Buffer.from(csvOf(call, table))));
    return files;
  },
  storeResult({ store }, { report_id }, links) {
    const [pdf_link, csv_link] = links ?? [];
    store.save(Report, { ...store.get(Report, report_id)!, pdf_link, csv_link, has_failed: !links });
  },
});

/** Stores a report and starts to generate its files. */
function make(call: Call, type: ReportType, way: ReportEndpoint): void {
  const request = requestOf(call, way);
  const inUtc = (name: 'from' | 'to') => (input: string) => (way.utc.includes(name) ? toUtc(input) : localToUtc(input, zoneOf(call)));
  const from = request.from ? inUtc('from')(request.from) : '2000-01-01T00:00:00';
  const today = localToUtc(`${utcToLocal(utcNow(), zoneOf(call)).slice(0, 10)}T23:59:59`, zoneOf(call));
  // this report can only show what customers owe now
  const requestedEnd = type === 'ACCOUNT_RECEIVABLE' ? undefined : request.to;
  // a report for a single date covers that day until its end
  const to = requestedEnd ? inUtc('to')(requestedEnd) : request.from && way.query['date'] ? addHours(from, 24 - 1 / 3600) : today;
  const garages = [...new Set(request.garage_ids?.length ? idList(request.garage_ids) : call.garage_ids)];
  const specificType = type === 'MASTER_DETAIL_REPORT' ? `${request.type === 'GARAGE_USER' ? 'USER' : request.type}_${type}` : type;
  const listedType = request.garage_ids?.length ? (type === 'CUSTOMERS_TAG_REPORT' ? 'CUSTOMER' : `DASHBOARD_${type}`) : specificType;
  if (!hasRole(call.user, OWNER, ...readersOf({ type: listedType, garages, customer_id: request.customer_id })))
    throw new Refusal(ACCESS_DENIED);
  // reports on what the garage owes cover all previous days
  const isPeriod = !!request.from && !!requestedEnd && type !== 'ACCOUNT_PAYABLE' && type !== 'MASTER_DETAIL_REPORT';
  const { id: report_id } = add(call, Report, {
    type: listedType,
    garages,
    customer_id: request.customer_id,
    report_from_date: isPeriod ? from : undefined,
    report_to_date: to,
  });
  makeFiles(call, { report_id, type, request, garages, from, to, isPeriod });
}

/** Several reports can share a path. They differ in whether the request names several garages, and whether it has `statuses` of orders. */
function rulesOfReports(): Requests {
  const ways = [
    ...Object.entries(REPORTS).map(([type, way]) => ({ type: type as ReportType, way: way, isGroup: false })),
    ...Object.entries(GROUP_REPORTS).map(([type, way]) => ({ type: type as ReportType, way, isGroup: true })),
  ];
  const addressOf = ({ verb, path }: ReportEndpoint) => `${verb} ${path.replace('{garage}', ':g')}`;
  const handlers = new Map<string, Handler>();
  for (const address of new Set(ways.map(({ way }) => addressOf(way)))) {
    const candidates = ways.filter(({ way }) => addressOf(way) === address);
    const handler: Handler = (call) => {
      const { garage_ids, statuses } = { ...(call.body as { garage_ids?: unknown[]; statuses?: unknown } | undefined) };
      const matching = candidates.filter(({ isGroup }) => isGroup === !!garage_ids?.length);
      const [first = candidates[0]!, second] = matching;
      const { type, way } = second && !statuses ? second : first;
      make(call, type, way);
    };
    handlers.set(address, fromHeadOffice(handler));
  }
  return Object.fromEntries(handlers);
}

/** Whether the user may see all garages of a report and has one of its roles. */
const isOpenTo = ({ reach, user }: Call, { garages = [], type = '', customer_id }: Report) =>
  garages.every((id) => reach.includes(id)) && hasRole(user, OWNER, ...readersOf({ type, garages, customer_id }));

const filters = { type: among<Report>('type'), customer_id: among<Report>('customer_id') };
const listed = (call: Call) => {
  // the accounting pages send times in the garage's time zone
  const isLocal = () => !!call.query['type']?.startsWith('ACCOUNT_');
  const found = search(Report, { ...filters, date_from: since('created_at', isLocal), date_to: until('created_at', isLocal) })(call);
  return found.filter((item) => isOpenTo(call, item));
};

export const reports: Requests = {
  ...rulesOfReports(),
  'GET analytics/reports/v3/garage/:g': fromHeadOffice(page('content', listed, reportView)),
  'GET analytics/reports/v3/garage/:g/customer': page('content', listed, reportView),
  'GET analytics/reports': fromHeadOffice((call) => {
    const report = find(call, Report, call.query['report_id']);
    if (!isOpenTo(call, report)) throw new Refusal(ACCESS_DENIED);
    return reportView(report);
  }),
  'GET oms/reports/get/analytics/:g': only([REPORT_MANAGEMENT], dailyReports),
  'POST analytics/stats': fromHeadOffice(stats),
  'POST analytics/stats/grouped': fromHeadOffice(grouped),
  'GET analytics/accounting/receivable/summary': (call) =>
    make({ ...call, body: { summary_pdf: true } }, 'ACCOUNT_RECEIVABLE', {
      ...REPORTS.ACCOUNT_RECEIVABLE,
      query: { from: 'from', to: 'to', user_id: 'customer_id' },
    }),
};
