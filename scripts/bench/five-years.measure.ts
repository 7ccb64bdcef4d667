import { existsSync, mkdirSync, renameSync, rmSync } from 'node:fs';
import type { FastifyInstance } from 'fastify';
import { createServer } from '../../local-backend/server';
import { Store } from '../../local-backend/engine/store';
import { fill } from '../../local-backend/sample/fill';
import { people } from '../../local-backend/sample/people';
import { SIZES } from '../../local-backend/sample/sizes';
import { median, type Measure } from './measure';

const FOLDER = '.cache/bench/five-years';
const FILE = 'velmora.db';
const FIVE_YEARS = { ...SIZES, indiranagar: { ...SIZES.indiranagar, customers: 15_000, orders: 40_000, daily: 26 } };
const TIMES = 15;
/** A response may take three times as long as in a new garage, or 20 ms if that is more. */
const [MAX_FACTOR, MIN_LIMIT_MS] = [3, 20];

const STATUSES = 'CREATED,IN_PROGRESS,VEHICLE_READY,PAYMENT_DUE,PAYMENT_DONE,COMPLETED,CANCELLED';
const INCLUDED = 'include_invoice=true&include_payment=true';
/** The requests that the pages send. */
const REQUESTS = {
  Home: ['oms/order/count?garage_id=1', 'oms/order/due/v2?garageId=1', 'oms/appointment/count?garage_id=1&statuses=SCHEDULED'],
  'Order list': [`oms/order/summary?garage_id=1&statuses=${STATUSES}&page=0&include_review=true&${INCLUDED}`],
  'Customer search': ['customer/customer/serach/universal?garage_id=1&page=0&search_param=ka'],
  'Stock summary': ['oms/stock/summary?garage_id=1'],
};

/** Takes some minutes, but only at the first run. */
function fillFiveYears(): void {
  if (existsSync(FOLDER)) return;
  console.log('Filling a garage with five years of work …');
  // renamed at the end, so that an interrupted run doesn't leave an incomplete garage
  const unfinished = `${FOLDER}.new`;
  rmSync(unfinished, { recursive: true, force: true });
  mkdirSync(unfinished, { recursive: true });
  fill(new Store(`${unfinished}/${FILE}`), FIVE_YEARS).close();
  renameSync(unfinished, FOLDER);
}

/** Starts the service in this process. Requests don't use the network. */
async function open(dataFile: string) {
  let code = '';
  const app: FastifyInstance = createServer({ dataFile, appFolder: 'dist/app', print: (line) => (code = line.split(': ')[1]!) });
  const headers: Record<string, string> = { 'content-type': 'application/json', 'x-garage-id': '1' };
  const request = async <T>(address: string, body?: object): Promise<T> => {
    const [method, url] = body ? ['POST' as const, address] : ['GET' as const, address];
    const response = await app.inject({ method, url: `/api/${url}`, headers, payload: body && JSON.stringify(body) });
    if (response.statusCode !== 200) throw new Error(response.body);
    return response.json();
  };
  const { mobile_number } = people.anita;
  await request('auth/g/otp', { mobile_number, country_phone_code: '91' });
  const { access_token } = await request<{ access_token: string }>(`auth/g/otp/${mobile_number}`, { otp: code, country_phone_code: '91' });
  headers['authorization'] = `Bearer ${access_token}`;
  return { request, close: () => app.close() };
}

/** Returns the processor time in ms, because other programs may be running on this machine. */
async function measureCost(work: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let time = 0; time < TIMES; time++) {
    const before = process.cpuUsage();
    await work();
    const { user, system } = process.cpuUsage(before);
    times.push((user + system) / 1000);
  }
  return median(times);
}

async function measureRequests(dataFile: string): Promise<Record<string, number>> {
  const { request, close } = await open(dataFile);
  const costs: Record<string, number> = {};
  for (const [name, addresses] of Object.entries(REQUESTS))
    costs[name] = await measureCost(() => Promise.all(addresses.map((address) => request(address))));

  const { orders } = await request<{ orders: { order_id: number; customer_id: number; user_car_id: number; parts_break_up: object[] }[] }>(
    `oms/order/search/v3?garage_id=1&statuses=PAYMENT_DUE`,
  );
  const { order_id, customer_id, user_car_id, parts_break_up } = orders[0]!;
  costs['Order page'] = await measureCost(() => request(`oms/order/search/v3?garage_id=1&order_id=${order_id}&${INCLUDED}`));
  const input = { garage_id: 1, order_type: 'REPAIR_ORDER', customer_id, user_car_id, services_break_up: [], parts_break_up };
  costs['New order'] = await measureCost(() => request('oms/order/order', input));
  await close();
  return costs;
}

const measure: Measure = async () => {
  fillFiveYears();
  const newGarage = await measureRequests(':memory:');
  const oldGarage = await measureRequests(`${FOLDER}/${FILE}`);
  return Object.entries(oldGarage).map(([name, value]) => ({
    name: `${name} after five years`,
    value,
    limit: MIN_LIMIT_MS,
    relativeLimit: MAX_FACTOR * newGarage[name]!,
    unit: 'ms',
  }));
};
export default measure;
