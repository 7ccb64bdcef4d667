import { afterAll, vi } from 'vitest';
import { REPORTS, type ReportRequest, type ReportType, type ReportEndpoint } from '#backend/report-endpoints';
import { linesOfPdf, startForTest } from '../engine/testing';

/** Starts the service and signs in the owner of its first garage. `time` must be later than all sample records. */
export async function startReports(time: string) {
  const { app, ask, signIn } = startForTest();
  await signIn('anita');
  vi.useFakeTimers({ toFake: ['Date'], now: Date.parse(time) });
  afterAll(() => void vi.useRealTimers());
  const { headers, user_id } = await signIn('anita');
  const send = async <T = Record<string, number>>(address: string, body: object = {}) => {
    const input = Array.isArray(body) ? body : { garage_id: 1, ...body };
    const answer = await ask<T>(address, address.startsWith('GET') ? undefined : input, headers);
    if (answer.status !== 200) throw new Error(`${address}: ${JSON.stringify(answer.body)}`);
    return answer.body;
  };

  const addAsha = async () => {
    const asha = { display_name: 'Asha', mobile_number: '9000000001', country_phone_code: '91' };
    return (await send('POST customer/customer', asha))['user_id']!;
  };
  const addCar = async (customer_id: number) =>
    (await send(`POST customer/customer/${customer_id}/user_car`, { reg_number: `KA01AS${customer_id}` }))['user_car_id']!;
  /** Adds a code that returns half of an order's amount as points, once the order is paid. */
  async function addCashback() {
    const cashback = { is_discount_in_loyalty: true, loyalty_discount_type: 'PERCENTAGE', loyalty_discount_value: 50 };
    const code = { discount_code: 'BACK', status: true, unlimited: true, valid_from: '2024-01-01T00:00:00' };
    return (await send('POST coupon/discount_code', { ...cashback, ...code }))['discount_code_id']!;
  }

  const read = async (link: string) => (await app.inject({ url: new URL(link).pathname, headers })).rawPayload;

  /** The files of the latest report. */
  async function latest(type: ReportType) {
    const now = Date.now();
    vi.setSystemTime(now + 3000);
    const { content } = await send<{ content: { csv_link?: string; pdf_link: string }[] }>(
      `GET analytics/reports/v3/garage/1?type=${type}&date_from=2020-01-01T00:00:00&date_to=2090-01-01T00:00:00`,
    );
    vi.setSystemTime(now);
    const { csv_link, pdf_link } = content[0]!;
    return { csv: csv_link && (await read(csv_link)).toString(), pdf: linesOfPdf(await read(pdf_link)) };
  }

  /** Requests a report as its page does, and returns its files. */
  async function createReport(type: ReportType, requested: ReportRequest = {}) {
    const endpoint: ReportEndpoint = REPORTS[type];
    const parameters = new Map(Object.entries({ ...endpoint.always, ...requested }));
    const query = Object.entries(endpoint.query).flatMap(([key, member]) =>
      parameters.has(member) ? `${key}=${String(parameters.get(member))}` : [],
    );
    await send(`${endpoint.verb} ${endpoint.path.replace('{garage}', '1')}?${query.join('&')}`, Object.fromEntries(parameters));
    return latest(type);
  }

  /** The values in these columns of a report, without the sums. */
  async function report(type: ReportType, columns: string, requested?: ReportRequest): Promise<string[]> {
    const lines = (await createReport(type, requested)).csv!.replace('\uFEFF', '').replaceAll('"', '').trim().split('\r\n');
    const [head = [], ...rows] = lines.map((line) => line.split(','));
    const plain = (cell = '') => (/^-?\d+\.\d+$/.test(cell) ? String(Number(cell)) : cell);
    const indexes = columns.split(', ').map((name) => head.indexOf(name));
    return rows.filter(([first]) => first !== 'Total').map((row) => indexes.map((index) => plain(row[index])).join(' '));
  }
  /** The balance of each account in Tally after the files of a period were imported. Debits are below 0. */
  async function tallyBalances({ from, to }: { from: string; to: string }, ...kinds: string[]) {
    const accounts: Record<string, number> = {};
    const vouchers: string[] = [];
    for (const kind of kinds) {
      const { sales_xml_link } = await send<{ sales_xml_link: string }>(
        `POST oms/tally${kind}?garage_id=1&date_from=${from}&date_to=${to}`,
      );
      const file = (await read(sales_xml_link)).toString();
      vouchers.push(...Array.from(file.matchAll(/VCHTYPE="(.*?)"/g), ([, type]) => type!));
      for (const [, name = '', amount] of file.matchAll(/<LEDGERNAME>(.*?)<.*?<AMOUNT>(.*?)</gs))
        accounts[name] = Math.round(100 * (accounts[name] ?? 0) + 100 * Number(amount)) / 100;
    }
    return { accounts, vouchers };
  }

  return { user_id, send, addAsha, addCar, addCashback, read, latest, made: createReport, report, booked: tallyBalances };
}
