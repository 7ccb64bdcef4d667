import { expect, test, vi } from 'vitest';
import { GROUP_REPORTS, REPORTS, type ReportEndpoint } from '#backend/report-endpoints';
import { DASHBOARD_REPORTS } from '#rules/reports/dashboard-reports';
import { CATALOGUE } from '#pages/reports/all-reports/catalogue';
import { listedType, requestOf } from '#pages/reports/report/report';
import { reportPage } from '#pages/reports/report/report-pages';
import { linesOfPdf, startForTest } from './engine/testing';
import { REPORT_NAMES } from './report-tables/names';

const { app, ask, signIn } = startForTest();
const { headers } = await signIn('rajesh');
const send = async <T = Record<string, unknown>>(address: string, body?: object) => ask<T>(address, body, headers);

interface Report {
  type: string;
  report_status: string;
  csv_link?: string;
}
const listed = async (type: string) =>
  (
    await send<{ content: Report[] }>(
      `GET analytics/reports/v3/garage/1?type=${type}&date_from=2020-01-01T00:00:00&date_to=2090-01-01T00:00:00`,
    )
  ).body.content;
async function rowsOf({ csv_link = '' }: Report): Promise<string[][]> {
  const { body } = await app.inject({ url: new URL(csv_link).pathname, headers });
  const lines = body.replace('\uFEFF', '').trim().split('\r\n');
  return lines.map((line) => line.split(',').map((cell) => cell.replaceAll('"', '')));
}
/** Adds a delivery, because whether the small sample contains a recent one depends on the time of day. */
async function stockIn(): Promise<void> {
  const garage_id = 1;
  const { garage_vendor_id: vendor_id } = (await send('POST oms/garage_vendor', { garage_id, vendor_name: 'Wheel House' })).body;
  const { part_id } = (await send('POST oms/part', { garage_id, part_name: 'Tow bar', mrp: 150, purchase_price: 100 })).body;
  const purchase_items = [{ part_id, purchase_quantity: 1, purchase_price: 118, mrp_per_quantity: 150, tax_value: 18 }];
  const bill = {
    payment_amount: 118,
    tax_amount: 18,
    paid_amount: 0,
    payment_mode: 'CASH',
    purchase_date: new Date().toISOString().slice(0, 19),
  };
  expect((await send('POST oms/stock_purchase/v1', { garage_id, vendor_id, purchase_items, ...bill })).status).toBe(200);
}
await stockIn();

const soon = () => vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 3000 });

test("every report is generated with the rows of its period, in the garage's language", async () => {
  expect((await send('PUT customer/garage/1', { language_code: 'ar' })).status).toBe(200);
  // in the garage's time zone: in its first hours it is still yesterday in UTC
  const dayBefore = (days: number) => new Date(Date.now() - days * 86_400_000).toLocaleDateString('sv', { timeZone: 'Asia/Kolkata' });
  const [from, to] = [dayBefore(90), dayBefore(0)];
  const [{ customer_id }] = (await send<{ orders: [{ customer_id: number }] }>('GET oms/order/search/v3?garage_id=1&statuses=COMPLETED'))
    .body.orders;
  const period: Record<string, string> = { from: `${from}T00:00:00`, to: `${to}T23:59:59`, garage_id: '1' };
  const empty: string[] = [];
  const english: string[] = [];
  for (const [type, way] of Object.entries<ReportEndpoint>(REPORTS)) {
    period['from'] = `${'date' in way.query ? to : from}T00:00:00`;
    const query = new URLSearchParams(
      Object.entries(way.query).flatMap(([name, member]) => (period[member] ? [[name, period[member]]] : [])),
    );
    // other reports cover all customers, because the latest customer may owe nothing
    const details = type === 'CUSTOMER_INVOICE_REPORT' ? { customer_id } : { type: 'CUSTOMER' };
    const body = way.verb === 'GET' ? undefined : { garage_id: 1, from: period['from'], to: period['to'], ...details };
    const { status } = await send(`${way.verb} ${way.path.replace('{garage}', '1')}?${query}`, body);
    expect([type, status]).toEqual([type, 200]);
    const name = type === 'MASTER_DETAIL_REPORT' ? `CUSTOMER_${type}` : type;
    expect(await listed(name)).toMatchObject([{ report_status: 'GENERATING' }]);
    soon();
    const [report] = await listed(name);
    vi.useRealTimers();
    expect(report).toMatchObject({ report_status: 'SUCCESS' });
    const [head, ...rows] = await rowsOf(report!);
    if (!rows.some(([first]) => first !== 'الإجمالي')) empty.push(type);
    english.push(...head!.filter((name) => /[a-z]/i.test(name)));
  }
  expect(empty).toEqual([]);
  expect(english).toEqual([]);
  await send('PUT customer/garage/1', { language_code: 'en' });
});

test('a report has the same name as on its page', () => {
  const pages = CATALOGUE.flatMap(({ cards }) => cards).flatMap(({ page, params }) => reportPage(page, params) ?? []);
  const names = pages.flatMap(({ title, reports }) => {
    const isOne = new Set(reports.map(({ type }) => type)).size === 1;
    return reports.map(({ type, name }): [string, string | undefined] => [type, isOne ? title : name]);
  });
  expect({ ...REPORT_NAMES, ...Object.fromEntries(names) }).toEqual(REPORT_NAMES);
});

test('a report on several branches contains the rows of the selected ones only', async () => {
  const period = { from: '2020-01-01T00:00:00', to: '2090-01-01T00:00:00' };
  const [first, second] = ['Shree Ganesh Motors', 'Shree Ganesh Motors Whitefield'];
  for (const { name } of DASHBOARD_REPORTS.flatMap(({ reports }) => [...reports]))
    for (const report of reportPage('DashboardReportsPage', { report_name: name })!.reports) {
      const way: ReportEndpoint = GROUP_REPORTS[report.type] ?? REPORTS[report.type];
      const question = { ...requestOf(report, {}, period), garage_id: 1, garage_ids: [1, 2], statuses: way.always?.statuses };
      const requested = new Map(Object.entries(question));
      const query = Object.entries(way.query).flatMap(([key, member]) =>
        requested.get(member) === undefined ? [] : `${key}=${String(requested.get(member))}`,
      );
      const { status } = await send(`POST ${way.path.replace('{garage}', '1')}?${query.join('&')}`, question);
      expect([name, status]).toEqual([name, 200]);
      soon();
      const [generated] = await listed(listedType(report));
      vi.useRealTimers();
      const [head, ...rows] = await rowsOf(generated!);
      const found = new Set(rows.map(([outlet]) => outlet).filter((outlet) => outlet !== 'Total'));
      // only the first branch logs its technicians' hours
      expect([name, head![0], [...found]]).toEqual([name, 'Outlet', name === 'Technician Report' ? [first] : [first, second]]);
    }
});

test('only users who work in a branch or manage the head office can open its reports', async () => {
  const asks = async (who: 'anita' | 'imran') => {
    const { headers: own } = await signIn(who);
    const day = { from: '2024-03-05T00:00:00', to: '2024-03-05T23:59:59' };
    const { status } = await ask('POST analytics/reports/vat/input', { ...day, garage_id: 1, garage_ids: [1, 2] }, own);
    const reports = 'GET analytics/reports/v3/garage/1?type=DASHBOARD_TAX_INPUT_REPORT';
    return [status, (await ask<{ content: Report[] }>(reports, undefined, own)).body.content.length > 0];
  };
  expect(await asks('anita')).toEqual([200, true]);
  expect(await asks('imran')).toEqual([400, false]);
});

test('the dashboard, its chart and the report show the same income and expenses', async () => {
  const period = { date_from: '2020-01-01T00:00:00', date_to: '2090-01-01T00:00:00', garage_ids: ['1', '2'] };
  const switches = { income_statistics: true, expense_statistics: true };
  interface Stats {
    income_statistics: { total_income: number };
    expense_statistics: { total_expense: number; total_paid: number; total_due: number };
  }
  const { body: stats } = await send<Stats>('POST analytics/stats', { ...period, ...switches });
  type Details = Record<string, Record<string, Record<string, number>>>;
  const { body: charts } = await send<{ income_details: Details }>('POST analytics/stats/grouped', { ...period, grouped_by: 'MONTH' });
  const months = Object.values(charts.income_details['income_per_interval_per_garage']!).flatMap((garages) => Object.values(garages));
  expect(months.reduce((sum, income) => sum + income, 0)).toBeCloseTo(stats.income_statistics.total_income, 2);

  await send('POST analytics/reports/garage/1/v1', { garage_id: 1, garage_ids: ['1', '2'], from: period.date_from, to: period.date_to });
  soon();
  const [report] = await listed('DASHBOARD_GENERAL');
  vi.useRealTimers();
  const rows = await rowsOf(report!);
  const total = (column: string) => Number(rows.at(-1)![rows[0]!.indexOf(column)]);
  expect(total('Income')).toBe(stats.income_statistics.total_income);
  const { total_expense, total_paid, total_due } = stats.expense_statistics;
  expect(['Expense', 'Expense paid', 'Expense due'].map(total)).toEqual([total_expense, total_paid, total_due]);
});

test('there is a report for each past day, which includes later entries for that day', async () => {
  interface Daily {
    created_date: string;
    pdf_link: string;
  }
  const daily = async (page: number) => (await send<Daily[]>(`GET oms/reports/get/analytics/1?page=${page}`)).body;
  const textOf = async ({ pdf_link }: Daily) => linesOfPdf((await app.inject({ url: new URL(pdf_link).pathname, headers })).rawPayload);
  const [latest, ...before] = await daily(0);
  // midnight in the garage's time zone, which is 5:30 hours ahead of UTC
  expect(latest!.created_date).toMatch(/T18:29:59$/);
  expect(latest!.created_date < new Date().toISOString()).toBe(true);
  expect((await daily(1))[0]!.created_date < before.at(-1)!.created_date).toBe(true);

  await send('POST oms/expense', { garage_id: 1, expense_head: 'Tea', amount: 77.5, expense_date: latest!.created_date });
  const [corrected, ...same] = await daily(0);
  expect(same).toEqual(before);
  expect((await textOf(corrected!)).join()).toContain('77.5');
  expect((await textOf(latest!)).join()).not.toContain('77.5');
});

test('only the owner can open exports of master data', async () => {
  await send('POST analytics/reports/master/detail', {
    garage_id: 1,
    type: 'VENDOR',
    from: '2024-03-05T00:00:00',
    to: '2024-03-05T23:59:59',
  });
  const [{ id } = {}] = (await listed('VENDOR_MASTER_DETAIL_REPORT')) as { id?: number }[];
  const { headers: own } = await signIn('suresh');
  const list = 'GET analytics/reports/v3/garage/1?type=VENDOR_MASTER_DETAIL_REPORT';
  expect((await ask(list, undefined, own)).body).toMatchObject({ content: [] });
  expect((await ask(`GET analytics/reports?report_id=${id}`, undefined, own)).status).toBe(400);
  expect((await send(`GET analytics/reports?report_id=${id}`)).status).toBe(200);
});
