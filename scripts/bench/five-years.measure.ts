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
/** An answer may take so many times as long as in a new garage, or so many ms if that is more. */
const [LONGER, ENOUGH] = [3, 20];

const STATUSES = 'CREATED,IN_PROGRESS,VEHICLE_READY,PAYMENT_DUE,PAYMENT_DONE,COMPLETED,CANCELLED';
const SHOWN = 'include_invoice=true&include_payment=true';
/** What the pages ask for. */
const QUESTIONS = {
  Home: ['oms/order/count?garage_id=1', 'oms/order/due/v2?garageId=1', 'oms/appointment/count?garage_id=1&statuses=SCHEDULED'],
  'Order list': [`oms/order/summary?garage_id=1&statuses=${STATUSES}&page=0&include_review=true&${SHOWN}`],
  'Customer search': ['customer/customer/serach/universal?garage_id=1&page=0&search_param=ka'],
  'Stock summary': ['oms/stock/summary?garage_id=1'],
};

/** Takes some minutes, once. */
function fillFiveYears(): void {
  if (existsSync(FOLDER)) return;
  console.log('Filling a garage with five years of work …');
  // what was interrupted isn't taken for the whole
  const begun = `${FOLDER}.new`;
  rmSync(begun, { recursive: true, force: true });
  mkdirSync(begun, { recursive: true });
  fill(new Store(`${begun}/${FILE}`), FIVE_YEARS).close();
  renameSync(begun, FOLDER);
}

/** The service itself, asked without a network between. */
async function open(dataFile: string) {
  let code = '';
  const app: FastifyInstance = createServer({ dataFile, appFolder: 'dist/app', print: (line) => (code = line.split(': ')[1]!) });
  const headers: Record<string, string> = { 'content-type': 'application/json', 'x-garage-id': '1' };
  const ask = async <T>(address: string, body?: object): Promise<T> => {
    const [method, url] = body ? ['POST' as const, address] : ['GET' as const, address];
    const answer = await app.inject({ method, url: `/api/${url}`, headers, payload: body && JSON.stringify(body) });
    if (answer.statusCode !== 200) throw new Error(answer.body);
    return answer.json();
  };
  const { mobile_number } = people.anita;
  await ask('auth/g/otp', { mobile_number, country_phone_code: '91' });
  const { access_token } = await ask<{ access_token: string }>(`auth/g/otp/${mobile_number}`, { otp: code, country_phone_code: '91' });
  headers['authorization'] = `Bearer ${access_token}`;
  return { ask, close: () => app.close() };
}

/** In processor time: others may be at work on this machine. */
async function cost(work: () => Promise<unknown>): Promise<number> {
  const times: number[] = [];
  for (let time = 0; time < TIMES; time++) {
    const before = process.cpuUsage();
    await work();
    const { user, system } = process.cpuUsage(before);
    times.push((user + system) / 1000);
  }
  return median(times);
}

async function costsIn(dataFile: string): Promise<Record<string, number>> {
  const { ask, close } = await open(dataFile);
  const costs: Record<string, number> = {};
  for (const [name, addresses] of Object.entries(QUESTIONS))
    costs[name] = await cost(() => Promise.all(addresses.map((address) => ask(address))));

  const { orders } = await ask<{ orders: { order_id: number; customer_id: number; user_car_id: number; parts_break_up: object[] }[] }>(
    `oms/order/search/v3?garage_id=1&statuses=PAYMENT_DUE`,
  );
  const { order_id, customer_id, user_car_id, parts_break_up } = orders[0]!;
  costs['Order page'] = await cost(() => ask(`oms/order/search/v3?garage_id=1&order_id=${order_id}&${SHOWN}`));
  const input = { garage_id: 1, order_type: 'REPAIR_ORDER', customer_id, user_car_id, services_break_up: [], parts_break_up };
  costs['New order'] = await cost(() => ask('oms/order/order', input));
  await close();
  return costs;
}

const measure: Measure = async () => {
  fillFiveYears();
  const young = await costsIn(':memory:');
  const old = await costsIn(`${FOLDER}/${FILE}`);
  return Object.entries(old).map(([name, value]) => ({
    name: `${name} after five years`,
    value,
    limit: ENOUGH,
    limitHere: LONGER * young[name]!,
    unit: 'ms',
  }));
};
export default measure;
